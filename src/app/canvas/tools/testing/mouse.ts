import type { Hit, Keys } from '../../../core/registries/canvas.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Point } from '../../../core/types/index.ts';
import { toScreen } from '../../../core/view/viewport.ts';
import { dragMove, endDrag } from '../../gesture/drag.ts';
import { shapeAt } from '../../snap/shape-at.ts';
import { startDrag } from '../press.ts';

type Place = readonly [x: number, y: number];

export const NO_KEYS: Keys = { shiftKey: false, ctrlKey: false, metaKey: false, altKey: false };
export const SHIFT: Keys = { ...NO_KEYS, shiftKey: true };
export const CTRL: Keys = { ...NO_KEYS, ctrlKey: true };
export const ALT: Keys = { ...NO_KEYS, altKey: true };

const onCanvas = ([x, y]: Place): Point => toScreen({ x, y });

/** Shows a drawing at zoom 1 with the pointer tool, nothing selected. */
export function open(doc: Doc): void {
  store.setDoc(doc);
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
  store.setTool('pointer');
  store.toast = null;
}

/** Presses the left button at a page point, on the shape there unless something else is named. */
export function press(at: Place, keys = NO_KEYS, on?: Hit): void {
  const p = { x: at[0], y: at[1] };
  const hit = on ?? { sid: shapeAt(store.doc, store.docPage, p)?.id };
  startDrag({ button: 0, keys, hit, at: onCanvas(at), p });
}

export const move = (to: Place, keys = NO_KEYS): boolean => dragMove(keys, onCanvas(to));

export const release = (at: Place, keys = NO_KEYS): void => endDrag(keys, onCanvas(at));

export function click(at: Place, keys = NO_KEYS, on?: Hit): void {
  press(at, keys, on);
  release(at, keys);
}

/** Drags from the first point through all others, with keys held from the press to the release. */
export function drag(way: readonly Place[], keys = NO_KEYS, on?: Hit): void {
  press(way[0]!, keys, on);
  for (const to of way.slice(1)) move(to, keys);
  release(way.at(-1)!, keys);
}

/** Drags a handle of the selection. */
export const dragHandle = (handle: string, way: readonly Place[], keys = NO_KEYS, index = 0): void =>
  drag(way, keys, { handle, index });

/** The pin and size of a shape, rounded. */
export function box(id: string): number[] {
  const { x, y, w, h } = store.docPage.shapes[id]!;
  return [x, y, w, h].map(value => Number(value.toFixed(3)) || 0);
}
