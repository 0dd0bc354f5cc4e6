/*
 * Builds the cells and rows that describe a page as a whole: size, scale, line jumps, printing,
 * grid, layers and user-defined cells. pageSheetXml fills one Sheet step by step and returns its
 * XML. The layer rows and the private row are also put into the sheets of masters, so a change to
 * them shows in both places. Formulas pass through the job's text for renumbering before they are
 * stored.
 */
import { newLayer } from '../../../core/model/create.ts';
import { pageScaleFactor } from '../../../core/model/page-scale.ts';
import type { Page, PrintSetup, RulerGrid } from '../../../core/types/index.ts';
import { themeInFront } from '../../../render/back-pages.ts';
import { measureCell } from '../measure-cell.ts';
import { PRIVATE_ROWS, pageRow } from '../private-rows.ts';
import type { PageJob } from './page-job.ts';
import { userRows } from './shape-sections.ts';
import { type Section, Sheet } from './sheet.ts';
import { hexColor } from './style-cells.ts';

const SCALE_UNITS = new Set(['in', 'ft', 'yd', 'mi', 'mm', 'cm', 'm', 'km', 'pt']);
const PAGE_UNITS = new Set(['mm', 'cm', 'm', 'ft', 'in', 'pt']);

/**
 * Styles that aren't listed here fall back to 1, the arc, where this is read.
 */
const JUMPS: Record<string, number> = { arc: 1, gap: 2, square: 3, '2': 4, '3': 5, '4': 6, '5': 7, '6': 8, none: 0 };

/** What stands in the list of pages about one of them. */
export function pageSheetXml(job: PageJob): string {
  const { page } = job;
  const { w, h, scale, autoSize, layout, fill } = page;
  const shown = scale?.unit || page.units;
  // A unit outside the set leaves the size without one: a scale in "ft" gives FT, while "yd" or
  // "km" gives none, though scaleCells accepts both.
  const unit = PAGE_UNITS.has(shown) ? shown.toUpperCase() : undefined;
  const sheet = new Sheet()
    .set('PageWidth', w, unit)
    .set('PageHeight', h, unit)
    .set('ShdwOffsetX', 0.125)
    .set('ShdwOffsetY', -0.125) as Sheet;
  scaleCells(sheet, page);
  sheet
    .set('DrawingSizeType', autoSize)
    .set('DrawingResizeType', autoSize ? 1 : 2)
    .set('InhibitSnap', 0)
    .set('UIVisibility', 0)
    .set('LineJumpCode', layout.jumpOn !== 'none')
    .set('LineJumpStyle', JUMPS[layout.jumpStyle ?? 'arc'] ?? 1)
    .set('RouteStyle', layout.routeStyle === 'straight' ? 2 : 0);
  printCells(sheet, page.print);
  if (page.rg) gridCells(sheet, page.rg);
  if (layout.spacing) sheet.set('AvenueSizeX', layout.spacing).set('AvenueSizeY', layout.spacing);
  if (fill) sheet.set('FillForegnd', hexColor(job.text.palette, fill, '#ffffff'));
  layerRows(job, sheet);
  privateRow(job, sheet);
  return sheet.xml;
}

/**
 * Stores what the program itself needs to know of the page in one User row, behind the user's own
 * cells. If something had no place in that row, the page's name is noted as left out; without a
 * text no row is added.
 */
export function privateRow(job: PageJob, sheet: Sheet): void {
  const { page, text } = job;
  // Only the page of a master has an entry under its id; hasOwn keeps inherited names of the
  // object from counting as one.
  const scale = Object.hasOwn(job.doc.masters, page.id) ? job.doc.masters[page.id]!.scale : undefined;
  const fx = Object.entries(page.fx ?? {}).map(([name, formula]) => [name, text.renumbered(formula)]);
  const row = pageRow({ ...page, fx: Object.fromEntries(fx) }, job.numbers, themeInFront(job.doc, page), scale);
  const own = job.rowText(row, page.name);
  const section = sheet.section('User');
  // Must come before the private row, since the user's cells are found by index from 0 and a row
  // in front would shift them.
  sheetUserRows(section, page, text.renumbered);
  if (own) section.row({ n: PRIVATE_ROWS.page }).set('Value', own, 'STR').set('Prompt', '');
}

/** User-defined cells of a page or document, which formulas of its shapes may read. */
export function sheetUserRows(
  section: Section,
  { user = {}, fx = {} }: Pick<Page, 'user' | 'fx'>,
  renumbered: (formula: string) => string = formula => formula,
): void {
  userRows(section, user);
  // Row i has to belong to entry i, so userRows must have added one row per entry, in this order,
  // to an empty section. A value that reads as a measure is set again with its unit, and a formula
  // kept under "User." and the cell's name is tied to it.
  for (const [i, [name, value]] of Object.entries(user).entries()) {
    const measure = measureCell(value);
    if (measure?.unit) section.rows[i]!.set('Value', measure.value, measure.unit);
    const formula = fx[`User.${name}`];
    if (formula) section.rows[i]!.tie('Value', renumbered(formula));
  }
}

function scaleCells(sheet: Sheet, { units, scale }: Page): void {
  if (!scale) {
    const unit = units === 'mm' ? 'MM' : undefined;
    sheet.set('PageScale', 1, unit).set('DrawingScale', 1, unit);
    return;
  }
  // Dividing by the factor makes PageScale to DrawingScale equal to it: a page length of 1 and a
  // factor of 1/48 give a DrawingScale of 48. Unknown units are written as IN.
  const { page, unit } = scale;
  sheet
    .set('PageScale', page, 'IN')
    .set('DrawingScale', page / pageScaleFactor({ scale }), SCALE_UNITS.has(unit) ? unit.toUpperCase() : 'IN')
    .set('DrawingScaleType', 3);
}

function printCells(sheet: Sheet, print: PrintSetup): void {
  const { landscape, margins = 0.25, center = false, gridlines, fit, fitW = 1, fitH = 1 } = print;
  sheet.set('PrintPageOrientation', landscape ? 2 : 1).set('PaperKind', 0);
  for (const side of ['Left', 'Right', 'Top', 'Bottom']) sheet.set(`Page${side}Margin`, margins);
  sheet.set('CenterX', center).set('CenterY', center);
  if (gridlines) sheet.set('PrintGrid', 1);
  // Page counts are written only for this choice, with one sheet across and one down unless others
  // are given.
  if (fit === 'fit') sheet.set('OnPage', 1).set('PagesX', fitW).set('PagesY', fitH);
}

const RULERS: Record<string, number> = { coarse: 8, normal: 16, fine: 32 };
const GRIDS = { fixed: 0, coarse: 4, normal: 8, fine: 16 };

/** Origins count from the page's bottom-left corner, as in files. */
function gridCells(sheet: Sheet, rg: RulerGrid): void {
  // Leaves out a cell without a value but still writes 0, which is a real density and a real
  // origin.
  const put = (name: string, value: number | undefined) => {
    if (value !== undefined) sheet.set(name, value);
  };
  for (const [axis, side] of [
    ['X', 'H'],
    ['Y', 'V'],
  ] as const) {
    // Settings named H go to the X cells and those named V to the Y cells, while origins carry the
    // axis letter itself. With gridH "fixed" and fixedH 0.25, XGridDensity is 0 and XGridSpacing
    // 0.25; any other grid takes its spacing from minH. A spacing of 0 is left out.
    const grid = rg[`grid${side}`];
    put(`${axis}RulerDensity`, RULERS[rg[`sub${side}`] ?? '']);
    put(`${axis}GridDensity`, grid && GRIDS[grid]);
    put(`${axis}GridSpacing`, (grid === 'fixed' ? rg[`fixed${side}`] : rg[`min${side}`]) || undefined);
    put(`${axis}RulerOrigin`, rg[`zero${axis}`]);
    put(`${axis}GridOrigin`, rg[`origin${axis}`]);
  }
}

export function layerRows({ page, text, hidden }: PageJob, sheet: Sheet): void {
  const section = sheet.section('Layer');
  // Files hide single shapes by a layer of their own.
  const more = hidden.size ? [{ ...newLayer('Hidden'), visible: false, print: false }] : [];
  // The extra layer comes last so that the page's own layers keep their indexes: after three
  // layers it gets ix 3.
  for (const [ix, layer] of [...page.layers, ...more].entries()) {
    section
      .row({ ix })
      .set('Name', layer.name)
      .set('Color', layer.color ? hexColor(text.palette, layer.color) : 255)
      .set('Status', 0)
      .set('Visible', layer.visible)
      .set('Print', layer.print)
      .set('Active', layer.active)
      .set('Lock', layer.lock)
      .set('Snap', layer.snap)
      .set('Glue', layer.glue)
      .set('NameUniv', layer.name)
      .set('ColorTrans', layer.transparency ?? 0);
  }
}
