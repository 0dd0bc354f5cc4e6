import type { ConnEnd, DataField, Matrix, Page, Point, Rect, Shape } from '../types/index.ts';

/*
 * What diagram types say about the shapes of theirs: plain functions that the editor asks whenever it does something of
 * the kind, whoever wants it.
 */

/**
 * What a diagram type says about a container that lies under a shape: whether it takes the shape in. Nothing leaves the
 * answer to the other rules. `shape` may not be on the page yet; its middle comes to lie `at` a page point.
 */
export type DropRule = (page: Page, container: Shape, shape: Shape, at: Point) => boolean | undefined;

/** The first rule that answers decides; without an answer every container takes what lies on it, but no chart does. */
export const dropRules: DropRule[] = [];

/** A diagram type names what a container must hold besides its members, as a page rectangle. */
export const fitRules: ((page: Page, container: Shape) => Rect | null)[] = [];

/** A diagram type names the shapes that go wherever a shape goes, though it doesn't hold them. */
export const companionRules: ((page: Page, shape: Shape) => readonly string[])[] = [];

/** Ids of further shapes that are copied with a shape. They find their way themselves when it moves, as doors go with their wall. */
export const copiedWithRules: ((page: Page, shape: Shape) => Iterable<string>)[] = [];

/** A diagram type names what stands at a shape and means nothing without it: it is deleted with that. */
export const dependentRules: ((page: Page, shape: Shape) => readonly string[])[] = [];

/** A diagram type adds what else of a shape stretches with its sides, such as the height of a title in it. */
export const stretchRules: ((shape: Shape, by: { w: number; h: number }) => Partial<Shape> | undefined)[] = [];

/** How the texts of a shape are edited that its procedure writes in cells, in the order of its text items. */
export interface CellTexts {
  /** The cell that is meant where none was pointed at; without one that is the shape's own text. */
  usual?: number;
  /** Enters in a draft what was typed in a cell. */
  write(shape: Shape, cell: number, text: string): void;
}

/** A diagram type names the shapes whose cells are edited each by itself. */
export const cellRules: ((shape: Shape) => CellTexts | undefined)[] = [];

export function cellTexts(shape: Shape): CellTexts | undefined {
  for (const rule of cellRules) {
    const texts = rule(shape);
    if (texts) return texts;
  }
  return undefined;
}

/** A diagram type names the shapes that always stand upright. */
export const uprightRules: ((shape: Shape) => boolean)[] = [];

/**
 * A diagram type says what else changes of a line of a draft page that is turned or mirrored with both its ends. It is still
 * where it was; the matrix holds in its own frame.
 */
export const lineTurnRules: ((line: Shape, M: Matrix) => void)[] = [];

/**
 * A diagram type says of a shape that stands on a line of another one how far it has to be dragged away from that to leave it:
 * until then it slides along.
 */
export const slideRules: ((page: Page, shape: Shape) => { away: 'x' | 'y'; least: number } | undefined)[] = [];

/** A diagram type says what the end of a line at a page point holds on to when its shape is deleted. */
export const heirRules: ((page: Page, deleted: Shape, at: Point) => ConnEnd | undefined)[] = [];

/**
 * A diagram type whose shapes take connectors anywhere along a line of theirs names the place next to a page point, if it
 * lies within the radius; such places count before connection points. `from` is the other end of the connector.
 */
export type GlueRule = (
  page: Page,
  shape: Shape,
  point: Point,
  radius: number,
  from: Point | undefined,
) => { glue: ConnEnd; at: Point } | undefined;

export const glueRules: GlueRule[] = [];

/**
 * By the id of its master: whether a line says something of the two shapes at its ends, such as a relationship or a
 * message. Unlike a flow it takes in no shape on its way, and doesn't go on without one of the two.
 */
export const relationRules: ((master: string) => boolean)[] = [];

/** Whether a line at a shape is no part of what flows through that, such as the signal to a valve: without the shape it goes, too. */
export const asideRules: ((page: Page, line: Shape, shape: Shape) => boolean)[] = [];

/** A diagram type says what a line of a draft page takes over from another one, when nothing is left between the two and it goes on as both. */
export const joinedRules: ((line: Shape, gone: Shape) => void)[] = [];

/** Whether the end of a line is at a part of its shape that says what the line is about: a layout leaves it there. */
export const meantEndRules: ((page: Page, end: ConnEnd) => boolean)[] = [];

/** Whether the end of a line is at a pin, such as that of a battery: no layout takes it to another one, either. */
export const pinRules: ((page: Page, end: ConnEnd) => boolean)[] = [];

/** Whether lines leave a shape to its right or left wherever they meet it: the line under a participant of a sequence. */
export const sidewaysRules: ((shape: Shape) => boolean)[] = [];

/** What is written on things that the shapes at the ends of a line stand in, such as the unit numbers of a rack. */
export const writingRules: ((page: Page, line: Shape) => readonly Rect[])[] = [];

/** The writing among that over which a line runs all the same, as it is on the page: the line is cut for it. */
export const cutRules: ((page: Page, line: Shape) => readonly Rect[])[] = [];

type PointRule = (page: Page, line: Shape, shape: Shape, point: number) => boolean;

/** A diagram type says whether a line may end at the connection point of a shape with this number at all: see `mayEnd`. */
export const endRules: PointRule[] = [];

/**
 * Whether a line may end at a connection point. Whoever gives a line an end asks: the canvas while it is dragged, routing,
 * and the check of what an edit did. `line` need not be on the page yet.
 */
export const mayEnd: PointRule = (page, line, shape, point) => endRules.every(rule => rule(page, line, shape, point));

/** Whether a line that may end anywhere on a shape is led to the connection point with this number: see `suits`. */
export const pointRules: PointRule[] = [];

/** Whether a line that may end anywhere on a shape may be led to a connection point. */
export const suits: PointRule = (page, line, shape, point) =>
  mayEnd(page, line, shape, point) && pointRules.every(rule => rule(page, line, shape, point));

/**
 * A diagram type says that a straight line should rather not end at a page point on the shape with this id, such as where the
 * arrow of another one does.
 */
export const avoidRules: ((page: Page, line: Shape, shape: string, at: Point) => boolean)[] = [];

/** Whether a diagram type works out what a field of shape data says, as the area of a room: it isn't the user's text. */
export const workedOutRules: ((shape: Shape, field: DataField) => boolean)[] = [];
