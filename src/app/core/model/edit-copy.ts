import type { Doc, Page, Shape } from '../types/index.ts';

type Shapes = Page['shapes'];

/**
 * The copies that edits have made of all shapes of a page, and that nobody shows yet. What follows from such an edit is
 * written there too: in a large drawing another copy takes longer than all the rest.
 */
const copies = new WeakSet<Shapes>();

/** The copies that were written in, with the shapes that the edit itself had left there. */
const written = new WeakMap<Shapes, Map<string, Shape>>();

const caches: WeakMap<Shapes, unknown>[] = [];

/** A `WeakMap` for what is known of all shapes of a page, which forgets a copy that is going to be written in. */
export function keptByShapes<T>(): WeakMap<Shapes, T> {
  const kept = new WeakMap<Shapes, T>();
  caches.push(kept);
  return kept;
}

/** Offers the shapes of a page that an edit has just copied. Who reads the page again later asks `asEdited`. */
export const noteCopy = ({ shapes }: Page): void => void copies.add(shapes);

/** The copies that an edit offers with its drawing. They are offered once: later edits start from them. */
export const takeCopies = ({ pages }: Doc): ReadonlySet<Shapes> =>
  new Set(pages.map(({ shapes }) => shapes).filter(shapes => copies.delete(shapes)));

/** Forgets what was found among shapes of which some have been replaced since. */
export function forgetFound(shapes: Shapes): void {
  for (const kept of caches) kept.delete(shapes);
}

/** Has to be called before such a copy is written in. The shapes that the edit left there go into the given map. */
export function openCopy(shapes: Shapes): Map<string, Shape> {
  forgetFound(shapes);
  const edited = new Map<string, Shape>();
  written.set(shapes, edited);
  return edited;
}

/** What an edit had left in a copy where others have written since. */
export const leftByEdit = (shapes: Shapes): ReadonlyMap<string, Shape> | undefined => written.get(shapes);

/** Twice as quick as spreading a record with thousands of keys. */
export function copyOf<T>(record: Record<string, T>): Record<string, T> {
  const copy: Record<string, T> = {};
  for (const key in record) copy[key] = record[key]!;
  return copy;
}
