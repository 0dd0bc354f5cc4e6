import type { ConnEnd, Page, Rect, Shape } from '../types/index.ts';

/**
 * By the id of its master: whether a line says something of the two shapes at its ends, such as a relationship or a
 * message. Unlike a flow it takes in no shape on its way, and doesn't go on without one of the two.
 */
export const relationRules: ((master: string) => boolean)[] = [];

/** Whether the end of a line is at a part of its shape that says what the line is about: a layout leaves it there. */
export const meantEndRules: ((page: Page, end: ConnEnd) => boolean)[] = [];

/** Whether lines leave a shape to its right or left wherever they meet it: the line under a participant of a sequence. */
export const sidewaysRules: ((shape: Shape) => boolean)[] = [];

/** What is written on things that the shapes at the ends of a line stand in, such as the unit numbers of a rack. */
export const writingRules: ((page: Page, line: Shape) => readonly Rect[])[] = [];

/** Whether a line that may end anywhere on a shape may end at the connection point with this number. */
export const pointRules: ((page: Page, line: Shape, shape: Shape, point: number) => boolean)[] = [];
