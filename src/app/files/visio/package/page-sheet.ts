import { PAPER, sheetSize } from '../../../core/model/paper.ts';
import type { GridMode, Layer, Page, PrintSetup, RulerGrid } from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';
import { type VisioSheet, visioUnit } from './raw-shape.ts';

/** The cells of a page sheet, which inherits nothing. */
export class PageCells {
  constructor(readonly sheet: VisioSheet) {}

  /** The number in a cell; nothing when there is none. */
  get(name: string): number | undefined {
    const text = this.sheet.cells.get(name)?.v;
    const value = text ? Number(text) : Number.NaN;
    return Number.isFinite(value) ? value : undefined;
  }

  /** The same for what must be more than nothing. */
  size(name: string, standard: number): number {
    const value = this.get(name) ?? 0;
    return value > 0 ? value : standard;
  }

  unit(name: string): string {
    return visioUnit(this.sheet.cells.get(name));
  }

  user(name: string): string | undefined {
    const rows = this.sheet.sections.get('User')?.rows.values() ?? [];
    return [...rows].find(({ n }) => n === name)?.cells.get('Value')?.v;
  }
}

/** The bit of a layer's status that says so. */
const DELETED = 2;

/** The layers by their number in the file. */
export function readLayers(context: { color(value: string): string }, { sheet }: PageCells): Map<number, Layer> {
  const found = new Map<number, Layer>();
  for (const [place, { del, ix = place, cells }] of [...(sheet.sections.get('Layer')?.rows.values() ?? [])].entries()) {
    const value = (name: string) => cells.get(name)?.v ?? '';
    // One that was deleted keeps its place, and sometimes its name.
    if (del || (Number(value('Status')) & DELETED) !== 0) continue;
    const color = value('Color');
    const layer: Layer = {
      id: newId('ly'),
      name: value('Name') || 'Layer',
      visible: value('Visible') !== '0',
      print: value('Print') !== '0',
      active: value('Active') === '1',
      lock: value('Lock') === '1',
      snap: value('Snap') !== '0',
      glue: value('Glue') !== '0',
      color: color && color !== '255' ? context.color(color) : null,
    };
    const transparency = Number(value('ColorTrans'));
    if (layer.color && transparency > 0) layer.transparency = transparency;
    found.set(Number(ix), layer);
  }
  return found;
}

/** The paper of a page's size, whichever way it lies; else the usual one where the page's unit is. */
function paperOf(w: number, h: number, units: string): Pick<PrintSetup, 'paper' | 'w' | 'h'> {
  const [short, long] = [Math.min(w, h), Math.max(w, h)];
  const isSize = ([a, b]: readonly [number, number]) =>
    Math.abs(Math.min(a, b) - short) < 0.02 && Math.abs(Math.max(a, b) - long) < 0.02;
  const paper = Object.keys(PAPER).find(name => isSize(PAPER[name]!)) ?? (/^(?:in|ft)$/.test(units) ? 'Letter' : 'A4');
  return { paper, ...sheetSize(...PAPER[paper]!, false) };
}

const GRIDS: Record<number, GridMode> = { 0: 'fixed', 4: 'coarse', 8: 'normal', 16: 'fine' };
const RULERS: Record<number, string> = { 8: 'coarse', 16: 'normal', 32: 'fine' };

/** Print setup, rulers and grid of the page; `factor` is a page length by its length in the drawing. */
export function readPrintAndGrid(page: Page, cells: PageCells, factor: number): void {
  const print: PrintSetup = {
    ...paperOf(page.w * factor, page.h * factor, page.units),
    landscape: page.w > page.h,
    fit: 'actual',
    margins: 0.25,
  };
  const orientation = cells.get('PrintPageOrientation');
  if (orientation === 1 || orientation === 2) print.landscape = orientation === 2;
  print.margins = cells.get('PageLeftMargin') ?? print.margins;
  if (cells.get('CenterX') === 1 || cells.get('CenterY') === 1) print.center = true;
  if (cells.get('PrintGrid') === 1) print.gridlines = true;
  if (cells.get('OnPage') === 1) {
    Object.assign(print, {
      fit: 'fit',
      fitW: Math.max(1, cells.get('PagesX') ?? 1),
      fitH: Math.max(1, cells.get('PagesY') ?? 1),
    });
  }
  page.print = print;

  const rg: RulerGrid = {};
  for (const [axis, side] of [
    ['X', 'H'],
    ['Y', 'V'],
  ] as const) {
    const ruler = RULERS[cells.get(`${axis}RulerDensity`) ?? -1];
    const grid = GRIDS[cells.get(`${axis}GridDensity`) ?? -1];
    const spacing = cells.get(`${axis}GridSpacing`);
    const [rulerOrigin, gridOrigin] = [cells.get(`${axis}RulerOrigin`), cells.get(`${axis}GridOrigin`)];
    if (ruler) rg[`sub${side}`] = ruler;
    if (grid) rg[`grid${side}`] = grid;
    if (spacing) rg[grid === 'fixed' ? (`fixed${side}` as const) : (`min${side}` as const)] = spacing;
    if (rulerOrigin) rg[`zero${axis}`] = rulerOrigin;
    if (gridOrigin) rg[`origin${axis}`] = gridOrigin;
  }
  if (Object.keys(rg).length) page.rg = rg;
}

const JUMPS: Record<number, string> = { 2: 'gap', 3: 'square', 4: '2', 5: '3', 6: '4', 7: '5', 8: '6' };

/** How connectors run on the page. */
export function readLayout(page: Page, cells: PageCells): void {
  const { layout } = page;
  const route = cells.get('RouteStyle');
  if (route === 2 || route === 16) layout.routeStyle = 'straight';
  const spacing = cells.get('AvenueSizeX') ?? 0;
  if (spacing > 0) layout.spacing = spacing;
  const jump = cells.get('LineJumpStyle');
  if (jump) layout.jumpStyle = JUMPS[jump] ?? 'arc';
  if (cells.get('LineJumpCode') === 0) layout.jumpOn = 'none';
}
