import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Layer, Master, Page, Shape } from '../types/index.ts';

export interface NewDocOptions {
  theme?: string;
  units?: 'us' | 'metric';
  template?: string;
  landscape?: boolean;
  pageW?: number;
  pageH?: number;
}

/** A document with one page. */
export function newDoc(_options: NewDocOptions = {}): Doc {
  return notBuilt('newDoc');
}

/** A page record, not yet in the document. */
export function newPage(_doc: Doc, _name: string, _overrides: Partial<Page> = {}): Page {
  return notBuilt('newPage');
}

/** A layer record, not yet on a page. */
export function newLayer(_name: string): Layer {
  return notBuilt('newLayer');
}

/** The next free shape id of a draft document. */
export function nextShapeId(doc: Doc): string {
  return `s${doc.nextId++}`;
}

export function uniqueShapeName(_page: Page, _name: string, _id: string): string {
  return notBuilt('uniqueShapeName');
}

export interface PlaceOptions {
  w?: number;
  h?: number;
  text?: string;
  parent?: string;
}

/** Makes a shape from a master on a draft page, its pin at (x, y). */
export function placeMaster(
  _doc: Doc,
  _page: Page,
  _master: Master,
  _x: number,
  _y: number,
  _options: PlaceOptions = {},
): Shape {
  return notBuilt('placeMaster');
}

/** Makes the members of a group again from the master's parts. */
export function rebuildGroupInstance(_doc: Doc, _page: Page, _shape: Shape, _master: Master): void {
  notBuilt('rebuildGroupInstance');
}

/** A rectangle, an ellipse or a text box on a draft page, its pin at (x, y). */
export function placeBasic(
  _doc: Doc,
  _page: Page,
  _kind: 'rect' | 'ellipse' | 'text',
  _x: number,
  _y: number,
  _w: number,
  _h: number,
): Shape {
  return notBuilt('placeBasic');
}
