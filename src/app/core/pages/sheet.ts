import { rectInside } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { isPageSized, paperOfSize } from '../model/paper.ts';
import { geomOf } from '../style/geometry.ts';
import type { Doc, GenGeom, Geom, Page, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { autoSizeBox, movePageContents, setPageBox, wayOntoSheet } from './auto-size.ts';

interface Size {
  w: number;
  h: number;
}

/**
 * Gives a draft page sheets of another size. One that sizes itself holds its drawing afterwards: on one sheet when that is
 * large enough, else on several.
 */
export function setSheet(doc: Doc, page: Page, w: number, h: number): void {
  if (page.fitted) delete page.fitted;
  const { w: oldW, h: oldH } = (page.autoSize && page.autoBase) || page;
  if (Math.abs(oldW - w) < 1e-6 && Math.abs(oldH - h) < 1e-6) return;
  if (page.autoBase) delete page.autoBase;
  page.w = w;
  page.h = h;
  fitBorders(doc, page, { w: oldW, h: oldH }, { w, h });
  if (!page.autoSize || page.bg) return;
  const now = plain(page);
  const isHeld = (shape: Shape | undefined) => shape?.prot?.x || shape?.prot?.y || isOnLockedLayer(now, shape);
  const way = now.root.some(id => isHeld(now.shapes[id])) ? null : wayOntoSheet(doc, now, now.root, { w, h });
  if (way) movePageContents(page, now.root, way.x, way.y);
  const box = way ? null : autoSizeBox(doc, now);
  if (box) setPageBox(page, box);
}

/** Whether a shape of that geometry is the border of a sheet of paper, with its title block. */
export const isSheetBorder = (geom: Geom | null | undefined): geom is GenGeom =>
  geom?.t === 'gen' && geom.g === 'titleBlockSheet';

/** What drawing offices call papers that have other names in the shops. */
const OFFICE_NAMES: Record<string, string | undefined> = {
  Letter: 'A',
  Tabloid: 'B',
  Ledger: 'B',
  'ANSI C': 'C',
  'ANSI D': 'D',
  'ANSI E': 'E',
};

/** Borders that went around the old sheets of a draft page go around the new ones. */
function fitBorders(doc: Doc, page: Page, old: Size, { w, h }: Size): void {
  const { root, shapes } = plain(page);
  const middle = (at: number, oldSide: number, side: number) => (Math.max(0, Math.floor(at / oldSide)) + 0.5) * side;
  for (const id of root) {
    const shape = shapes[id];
    if (!shape || shape.angle || !isPageSized(old, shape)) continue;
    const geom = geomOf(doc, shape);
    if (!isSheetBorder(geom)) continue;
    const border = page.shapes[id]!;
    Object.assign(border, { x: middle(shape.x, old.w, w), y: middle(shape.y, old.h, h), w, h });
    const paper = paperOfSize(w, h);
    const size = paper && (OFFICE_NAMES[paper] ?? paper);
    if (size && geom.p?.size !== size) border.geom = { ...geom, p: { ...geom.p, size } };
    keepTables(page, shapeBounds(plain(page), shape), shapeBounds(plain(page), border));
  }
}

/** So far from the edge of its sheet a table stands at the border at most. */
const AT_BORDER = 0.5;

/** Parts lists and other tables that stand at the border of a draft page's sheet stay at its corners. */
function keepTables(page: Page, old: Rect, now: Rect): void {
  const { root, shapes } = plain(page);
  for (const id of root) {
    const shape = shapes[id]!;
    const box = shapeBounds(plain(page), shape);
    if (!shape.master?.startsWith('tb.') || isPageSized(old, shape) || !rectInside(box, old, 0.01)) continue;
    const [left, right] = [box.x - old.x, old.x + old.w - box.x - box.w];
    const [top, bottom] = [box.y - old.y, old.y + old.h - box.y - box.h];
    if (Math.min(left, right) > AT_BORDER) continue;
    const table = page.shapes[id]!;
    table.x += now.x - old.x + (right < left ? now.w - old.w : 0);
    table.y += now.y - old.y + (bottom < top ? now.h - old.h : 0);
  }
}
