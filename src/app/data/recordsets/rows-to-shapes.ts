import { snapBox } from '../../canvas/snap/snap-box.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { autoSizeBox, setPageBox } from '../../core/pages/auto-size.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import { longestWord } from '../../core/style/text-area.ts';
import type { DataRow, Doc, LinkMatch, Master, Page, Point, Recordset, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { isRecord, textsOf } from '../../lib/untrusted.ts';
import { masterById } from '../../library/master-by-id.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { def } from '../../ui/commands.ts';
import { showShapes } from '../../ui/go-to.ts';
import { freePlace, viewCenter } from '../../ui/view-area.ts';
import { showLinked } from '../graphics/default-graphic.ts';
import { SHAPE_TEXT } from './auto-link.ts';
import { recordsetById, showExternalData } from './commands.ts';
import { linkRow } from './link-row.ts';
import { rowsById } from './recordset.ts';
import { clearPlaces, gridPlaces, type Reach } from './row-grid.ts';
import { madeRowsHooks, type RowHome, rowHomes, standingRows } from './row-homes.ts';

const LABEL = 'Create Shapes from Data';

/** Inches that the first row keeps from the top of the page, and from what is there. */
const EDGE = 0.5;

/** No shape is widened by more, however long its words are. */
const WIDEST = 3;

const pointFrom = (value: unknown): Point | undefined =>
  isRecord(value) && Number.isFinite(value.x) && Number.isFinite(value.y) ? (value as unknown as Point) : undefined;

/** How much wider a shape has to be to hold the words that stand in it. */
function widening(doc: Doc, shape: Shape): number {
  const { text } = shapeGeometry(doc, shape);
  const isWithin = text.l >= 0 && text.r <= shape.w && text.t >= 0 && text.b <= shape.h;
  if (!isWithin || text.r <= text.l) return 1;
  return longestWord(shape, effectiveStyle(doc, shape, store.theme)) / (text.r - text.l);
}

/** How far the shapes reach with what they show beside them. */
function reachOf(doc: Doc, page: Page, shapes: readonly Shape[]): Reach {
  const reach = { left: 0, right: 0, above: 0, below: 0 };
  for (const shape of shapes) {
    const { x, y, w, h } = unionRect(besideBounds(doc, page, shape), shapeBounds(page, shape));
    reach.left = Math.max(reach.left, shape.x - x);
    reach.right = Math.max(reach.right, x + w - shape.x);
    reach.above = Math.max(reach.above, shape.y - y);
    reach.below = Math.max(reach.below, y + h - shape.y);
  }
  return reach;
}

/** What nearly all of some lengths are at most: of many rows a few long values don't set the measure. */
function usualMost(lengths: readonly number[]): number {
  const sorted = [...lengths].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor(0.9 * sorted.length))] ?? 0;
}

/** Texts that are so much longer than the others are broken. */
const LONG = 1.3;

/** Breaks the few long values that new shapes show beside them, so that the others can stand close to each other. */
function breakLongValues(ids: readonly string[]): void {
  const { doc, docPage } = store;
  const shapes = ids.flatMap(id => docPage.shapes[id] ?? []);
  const widths = shapes.map(shape => extrasBounds(doc, docPage, shape)?.w ?? 0);
  const most = usualMost(widths);
  const dg = shapes[0]?.dg;
  const items = dg === undefined ? undefined : doc.dataGraphics[dg]?.items;
  const isOnlyHere = doc.pages.every(({ shapes }) =>
    Object.values(shapes).every(shape => shape.dg !== dg || ids.includes(shape.id)),
  );
  if (!items || !isOnlyHere || most === 0 || Math.max(...widths) <= LONG * most) return;
  store.exec(LABEL, draft => {
    for (const item of draft.dataGraphics[dg!]!.items) if (item.kind === 'text') item.room = rounded(most, 2);
  });
}

/** New shapes are called like their rows. */
const namedBy = ({ key }: Recordset, { sol }: Shape): LinkMatch | undefined =>
  sol?.org ? undefined : { column: key, field: SHAPE_TEXT };

/** Makes the shapes where something takes them in, and then looks for room for their data. */
function makeAtHome(
  recordset: Recordset,
  rows: readonly DataRow[],
  masterFor: (row: DataRow) => Master,
  home: RowHome,
  at: Point,
): void {
  let made: string[] = [];
  const isDone = store.exec(LABEL, (doc, page) => {
    made = rows.map(row => {
      const text = row.cells[recordset.key] ?? '';
      const shape = placeMaster(doc, page, masterFor(row), at.x, at.y, { text });
      home.place(doc, page, shape, row);
      return shape.id;
    });
    return made;
  });
  if (!isDone) return;
  store.exec(LABEL, (doc, page) => {
    for (const [i, id] of made.entries()) {
      const shape = page.shapes[id];
      if (shape) linkRow(shape, recordset, rows[i]!.id, namedBy(recordset, shape));
    }
    showLinked(doc, page, recordset, made);
  });
}

/** Moves a new shape onto what is near it, as one that is dragged there. */
function snapNew(id: string): void {
  const { docPage } = store;
  const shape = docPage.shapes[id];
  if (!shape) return;
  const { dx, dy } = snapBox(docPage, shapeBounds(docPage, shape), new Set([id]));
  if (dx === 0 && dy === 0) return;
  store.exec(LABEL, (_, page) => void Object.assign(page.shapes[id]!, { x: shape.x + dx, y: shape.y + dy }));
}

/** Where so many shapes in a square hide nothing. */
function freePlaceFor(page: Page, count: number, master: Master): Point {
  const { w, h } = sizeOnPage(master, page);
  const columns = Math.ceil(Math.sqrt(count));
  const lines = Math.ceil(count / columns);
  const size = { w: columns * (w + EDGE) - EDGE, h: lines * (h + EDGE) - EDGE };
  // More than a page holds find their own way below what is there.
  if (size.w > page.w || size.h > page.h) return viewCenter();
  const { x, y } = freePlace(size);
  return { x, y: y - (size.h - h) / 2 };
}

function makeShapes(recordset: Recordset, rows: readonly DataRow[], master: Master, given: Point | undefined): void {
  const before = store.docPage;
  const at = given ?? freePlaceFor(before, rows.length, master);
  const taken = boundsOfIds(before, before.root);
  const top = taken ? (given?.y ?? taken.y + taken.h + EDGE) : EDGE;
  const places = (reach: Reach) => gridPlaces(before, rows.length, reach, at, top);
  let made: string[] = [];
  const isDone = store.exec(LABEL, (doc, page) => {
    const { w, h } = sizeOnPage(master, before);
    const first = places({ left: w / 2, right: w / 2, above: h / 2, below: h / 2 });
    made = rows.map(({ id, cells }, i) => {
      const { x, y } = first[i]!;
      const shape = placeMaster(doc, page, master, x, y, { text: cells[recordset.key] ?? '' });
      linkRow(shape, recordset, id, namedBy(recordset, shape));
      return shape.id;
    });
    showLinked(doc, page, recordset, made);
    return made;
  });
  const shapesOf = ({ shapes }: Page) => made.flatMap(id => shapes[id] ?? []);
  if (!isDone || master.kind === 'line') return;

  const by = Math.min(WIDEST, Math.max(1, usualMost(shapesOf(store.docPage).map(shape => widening(store.doc, shape)))));
  if (by > 1 && master.kind === 'shape')
    store.exec(LABEL, (_, page) => {
      for (const shape of shapesOf(page)) shape.w *= by;
    });
  breakLongValues(made);
  const { doc, docPage } = store;
  const reach = reachOf(doc, docPage, shapesOf(docPage));
  const now = given ? places(reach) : clearPlaces(doc, before, rows.length, reach, at, top);
  store.exec(LABEL, (_, page) => {
    for (const [i, shape] of shapesOf(page).entries()) Object.assign(shape, now[i]);
  });
  if (given && made.length === 1) snapNew(made[0]!);
  for (const hook of madeRowsHooks) hook(made);
  // Sheets are added for what goes on beyond the page, also where it doesn't size itself.
  const box = autoSizeBox(store.doc, { ...store.docPage, autoSize: true });
  if (box && !store.docPage.autoSize) store.exec(LABEL, (_, page) => void setPageBox(page, box));
  if (!given) showShapes(store.sel);
}

/** What most rows of a table are on a plain page. */
function usualMaster(page: Page, rs: string): Master | undefined {
  const times = new Map<string, number>();
  for (const { dlink, master } of Object.values(page.shapes)) {
    if (dlink?.rs === rs && master) times.set(master, (times.get(master) ?? 0) + 1);
  }
  const [usual] = [...times].sort(([, a], [, b]) => b - a);
  return usual && masterById(store.doc, usual[0]);
}

def('rowsToShapes', {
  label: 'Create Shapes from Rows',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) return showExternalData();
    const recordset = recordsetById(arg.rs);
    if (!recordset) return;
    const wanted = textsOf(arg.rows).flatMap(id => rowsById(recordset).get(id) ?? []);
    const chosen = typeof arg.master === 'string' ? masterById(store.doc, arg.master) : undefined;
    const master = chosen ?? usualMaster(store.docPage, recordset.id) ?? builtinMaster('flow.process');
    if (wanted.length === 0 || !master) return;
    const standing = standingRows.map(find => find(recordset, wanted, master));
    const rows = wanted.filter(({ id }) => !standing.some(known => known.has(id)));
    if (rows.length === 0) return;
    const at = pointFrom(arg.at);
    const home = at && rowHomes.map(homeAt => homeAt(store.docPage, at)).find(Boolean);
    store.asOneStep(() =>
      home
        ? makeAtHome(recordset, rows, row => home.masterFor(row, chosen) ?? master, home, at)
        : makeShapes(recordset, rows, master, at),
    );
  },
});
