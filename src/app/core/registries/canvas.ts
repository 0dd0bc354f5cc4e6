import type { ComponentType } from 'preact';
import type { MarkedWord } from '../text/marked-words.ts';
import type { ControlHandle, Doc, Master, Page, Point, Shape } from '../types/index.ts';

/*
 * Where the other parts of the canvas join in. This file knows none of them: each adds itself to these lists while it
 * loads.
 */

export type Direction = 'up' | 'right' | 'down' | 'left';

/** What lies under the pointer: a handle, an arrow that connects to the next shape, a shape, or nothing. */
export interface Hit {
  /** `data-handle` and `data-index` of a handle. */
  handle?: string;
  index?: number;
  /** The shape of an AutoConnect arrow, and where the arrow points. */
  ac?: string;
  acDir?: Direction;
  /** The innermost shape. */
  sid?: string;
}

export type Keys = Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>;

/** A button pressed on the canvas. */
export interface Press {
  /** 0 left, 1 middle, 2 right. */
  button: number;
  keys: Keys;
  hit: Hit;
  /** Canvas pixels. */
  at: Point;
  /** Page inches. */
  p: Point;
}

/**
 * A gesture from the press to the release. It changes the document with `store.preview`, always from the document of the
 * press, and makes the preview a step when it is dropped. Escape drops the preview and the gesture.
 */
export interface Drag {
  kind: string;
  /** The pointer has moved, for the first time by more than a click does; `q` is in page inches. */
  move(q: Point, keys: Keys, at: Point): void;
  /** Released after such a move. */
  drop(q: Point, keys: Keys): void;
  /** Released before one. */
  click?(keys: Keys): void;
}

/** What answers a press: the gesture that begins, true when the press is dealt with, or nothing to leave it to others. */
export type PressAnswer = Drag | true | undefined;

/** Presses with a tool, by the tool's name; asked when no handle was hit. */
export const toolPresses: Record<string, (press: Press) => PressAnswer> = {};

/** Presses on handles, by `data-handle`. */
export const handlePresses: Record<string, (press: Press) => PressAnswer> = {};

/** Asked before a press selects, moves or draws, when no handle was hit; the first answer counts. */
export const pressHooks: ((press: Press) => PressAnswer)[] = [];

/**
 * A diagram type whose control handles do something of their own names the place of one that is dragged to a page point,
 * and what it holds on to there.
 */
export const controlRules: ((
  doc: Doc,
  page: Page,
  shape: Shape,
  p: Point,
) => Pick<ControlHandle, 'x' | 'y' | 'glue'> | undefined)[] = [];

/** Asked before a handle of the selection changes its size; the first answer counts. */
export const sizeHooks: ((press: Press) => PressAnswer)[] = [];

/**
 * Asked about a key that is for the drawing and no shortcut, before it moves, scrolls or selects; and about the Enter or
 * Tab that ended the typing of a text with one line. The first that answers true has it.
 */
export const keyHooks: ((event: KeyboardEvent) => boolean | undefined)[] = [];

/**
 * Asked before what is typed on a selected shape takes the place of its text: who has just entered a row may be going on with
 * the next one. The first that answers true has it.
 */
export const typingHooks: ((id: string, typed: string) => boolean)[] = [];

/**
 * Asked before an arrow beside a shape connects it to the next one: a diagram type whose shapes follow each other in a way
 * of their own adds that one, and answers true. The master is what the user picked, if anything;
 * `isAsked` tells that it was picked at the arrow.
 */
export const arrowHooks: ((shape: Shape, direction: Direction, master?: Master, isAsked?: boolean) => boolean)[] = [];

/**
 * A diagram type that gives shapes places of their own, such as days, names the place where one is; nothing for any other
 * shape. Dragged, such a shape keeps to these places and snaps to nothing else, and the name stands beside the pointer.
 */
export const placeNames: ((page: Page, shape: Shape) => string | undefined)[] = [];

export function placeName(page: Page, shape: Shape | undefined): string | undefined {
  for (const nameOf of shape ? placeNames : []) {
    const name = nameOf(page, shape!);
    if (name !== undefined) return name;
  }
  return undefined;
}

/** SVG drawn on top of the page in canvas pixels, such as further handles; an element answers presses by `data-handle`. */
export const overlayParts: ComponentType<{ page: Page }>[] = [];

/**
 * HTML over the page, in canvas pixels from its top-left corner: the text editor, spelling marks. What happens in an
 * element with the attribute `data-own-pointer` is left to it.
 */
export const canvasLayers: ComponentType[] = [];

/** Called for a right click. */
export const rightClicks: ((event: MouseEvent, hit: Hit, at: Point) => void)[] = [];

/** Called for a double-click, after its two presses. */
export const doubleClicks: ((event: MouseEvent, hit: Hit, at: Point) => void)[] = [];

/** Called after the canvas was drawn. */
export const drawnHooks: (() => void)[] = [];

/** What marks words in the texts of the page, such as misspelt ones. */
export const wordMarks: {
  /**
   * The words of each paragraph of a shape's text, if there is anything to say about it; asked whenever a text is drawn.
   * Lists in which nothing changed are the same ones as before.
   */
  of?: (shape: Shape) => readonly (readonly MarkedWord[])[] | undefined;
  /** Another number when there are other answers; they show at the next notification of the store. */
  version: number;
} = { version: 0 };
