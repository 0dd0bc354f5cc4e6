import { clamp, rectInside, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { printedLength, SAME_LENGTH } from '../../core/model/paper.ts';
import type { Doc, Page, Rect } from '../../core/types/index.ts';
import { type ExportArea, exportBounds } from '../../render/page-svg.tsx';
import { drawnAreas, isCovered, isPrinted, type Printed } from './drawn-areas.ts';
import { type SheetFit, type SheetLayout, type SheetPlace, type Size, sheetLayout } from './sheets.ts';

export interface PageSheetsOptions extends SheetFit, Printed {
  /** Only this part of the page, in page inches. */
  view?: Rect;
  /** Without it each page gets a sheet of its own size. */
  paper?: Size;
  /** Each page turns the paper as it is set up itself. */
  ownWay?: boolean;
}

export interface PageSheets extends SheetLayout {
  /** What of the page they show. */
  area: ExportArea;
  paper: Size;
  /** How many shapes that would fit on one sheet are cut between several. */
  cut: number;
}

/** How many sheets long or wide a poster is, at least. */
const LARGE = 1.5;

/** The sheets of paper that a page is printed on. Those that would stay white beside its drawing are left out. */
export function pageSheets(doc: Doc, page: Page, options: PageSheetsOptions): PageSheets {
  const paper = paperFor(page, options);
  const area = printedArea(doc, page, { ...options, paper });
  const bounds = exportBounds(doc, page, area);
  if (!paper) return { area, paper: bounds, cut: 0, ...sheetLayout(bounds, bounds, {}) };
  const { margins, center } = page.print ?? {};
  const { scale, places } = sheetLayout(bounds, paper, { ...options, margins, center });
  if (places.length === 1) return { area, paper, scale, places, cut: 0 };
  const drawn = drawnAreas(doc, page, options);
  const shownOn = ({ at, frame }: SheetPlace): Rect => {
    const [x, y] = [bounds.x + (frame.x - at.x) / scale, bounds.y + (frame.y - at.y) / scale];
    return { x, y, w: frame.w / scale, h: frame.h / scale };
  };
  const isUsed = (place: SheetPlace) => drawn.some(box => rectsIntersect(box, shownOn(place), -SAME_LENGTH));
  // The background belongs to the whole of a poster. A page that is hardly larger than a sheet needs no second one for it.
  const isLarge = scale * Math.max(bounds.w / paper.w, bounds.h / paper.h) > LARGE;
  const isPoster = isLarge && !page.autoBase && isCovered(doc, page, options);
  const used = isPoster ? places : places.filter(isUsed);
  const cut = cutShapes(page, options, used.map(shownOn));
  return { area, paper, scale, places: used.length > 0 ? used : places.slice(0, 1), cut };
}

function paperFor({ print }: Page, { paper, ownWay }: PageSheetsOptions): Size | undefined {
  if (!paper || !ownWay || paper.w > paper.h === (print?.landscape === true)) return paper;
  return { w: paper.h, h: paper.w };
}

/** Counts the shapes that stand on no sheet as a whole, though they are small enough. Lines and containers may go on. */
function cutShapes(page: Page, { ids }: Printed, sheets: readonly Rect[]): number {
  const [first] = sheets;
  const isCut = (id: string) => {
    const shape = page.shapes[id];
    if (!shape || shape.kind === 'line' || shape.cont || isChartPart(shape) || !isPrinted(page, shape)) return false;
    const box = shapeBounds(page, shape);
    const isSmall = box.w <= first!.w && box.h <= first!.h;
    return (
      isSmall &&
      sheets.filter(sheet => rectsIntersect(box, sheet, -SAME_LENGTH)).length > 1 &&
      !sheets.some(sheet => rectInside(box, sheet, SAME_LENGTH))
    );
  };
  return first ? (ids ?? page.root).filter(isCut).length : 0;
}

/** What of a page the options print. A page that grew by itself is fitted to its sheets without the empty ones. */
function printedArea(doc: Doc, page: Page, options: PageSheetsOptions): ExportArea {
  const { ids, view, fit, paper } = options;
  if (ids) return { area: 'selection', ids };
  if (view) return { area: 'view', view };
  const isFitted = paper && (fit === 'fit' || fit === 'sheets');
  if (!isFitted || !page.autoBase) return {};
  const drawn = drawnAreas(doc, page, options).reduce<Rect | null>((all, box) => unionRect(all, box), null);
  if (!drawn) return {};
  const { margins } = page.print;
  const [x, w] = withRoom(drawn.x, drawn.w, printedLength(paper.w, margins), page.w);
  const [y, h] = withRoom(drawn.y, drawn.h, printedLength(paper.h, margins), page.h);
  return { area: 'view', view: { x, y, w, h } };
}

/** A part of a page's side, as long as its paper at least: a small drawing isn't magnified. It stays on the page if it can. */
function withRoom(start: number, length: number, least: number, side: number): [start: number, length: number] {
  const all = Math.max(length, least);
  const centred = start - (all - length) / 2;
  return [Math.min(start, clamp(centred, 0, Math.max(0, side - all))), all];
}
