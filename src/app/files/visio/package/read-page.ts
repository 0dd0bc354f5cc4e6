/*
 * Converts one raw page into a page of the drawing, along with a state that ties the file's shape
 * numbers to new ids. The page's cells are read first, then the private page row is laid over
 * them, then the shapes are read one by one, and a shape that fails is undone without stopping the
 * rest. Passes over the whole page follow, for containers, glue, records and fields. Formulas are
 * worked out before these on an unscaled page, after the lengths are scaled on a scaled page with
 * a private row, and not at all on other scaled pages.
 */
import { recalcPageFormulas } from '../../../core/cells/recalc.ts';
import { geomFromVgeom } from '../../../core/cells/vgeom.ts';
import { pageScaleFactor, scalePageLengths } from '../../../core/model/page-scale.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import type { Page } from '../../../core/types/index.ts';
import { guarded } from '../../../lib/guarded.ts';
import { newId } from '../../../lib/ids.ts';
import { type OwnPage, PRIVATE_ROWS, readPageRow } from '../private-rows.ts';
import { keepContainers, readContainers } from './containers.ts';
import { findFigurePoints } from './figure-points.ts';
import { glueEnds, glueOf } from './glue-ends.ts';
import { holdEnds } from './hold-ends.ts';
import type { VisioImportContext } from './import-context.ts';
import { importFields, importFormulas, shownFormulas } from './import-formulas.ts';
import { readPageLook } from './page-look.ts';
import { PageCells, readLayers, readLayout, readPrintAndGrid } from './page-sheet.ts';
import type { PageImportState } from './page-state.ts';
import type { RawPage } from './raw-page.ts';
import { type VisioSheet, visioUnit } from './raw-shape.ts';
import { readVisioShape } from './read-shape.ts';
import { keepTextReadable } from './readable-text.ts';
import { restoreRecords } from './restore-records.ts';
import { readUserCells, readUserFormulas } from './sheet-user-cells.ts';
import { restoreSolutionData } from './solution-data.ts';
import { straightenKin } from './straight-kin.ts';

/** Units that a scale may have, but no page. */
const SCALE_UNITS: Record<string, string> = { YD: 'yd', MI: 'mi', KM: 'km' };

/** Converts a page; gives it with the ids of its shapes by their numbers in the file. */
export function readVisioPage(context: VisioImportContext, raw: RawPage): PageImportState {
  const cells = new PageCells(raw.sheet);
  // A page that lacks both cells gets 1 and 1 and so counts as unscaled.
  const [scale, drawing] = [cells.size('PageScale', 1), cells.size('DrawingScale', 1)];
  const isScaled = Math.abs(scale - drawing) > 1e-9;
  const units = cells.unit('PageWidth') || 'in';
  const own = readPageRow(cells.user(PRIVATE_ROWS.page));
  const layers = readLayers(context, cells);
  // The private row may name a layer by its number as the one for hidden shapes. While that layer
  // is invisible it is taken off the page, and hidesShapes in the state carries its meaning on;
  // once made visible, it stays an ordinary layer.
  const hiding = own?.hiddenLayer ?? -1;
  const hidesShapes = layers.get(hiding)?.visible === false;
  if (hidesShapes) layers.delete(hiding);
  const page: Page = {
    id: newId('pg'),
    name: raw.name || 'Page',
    bg: raw.background,
    w: cells.size('PageWidth', 8.5),
    h: cells.size('PageHeight', 11),
    units,
    print: { paper: 'Letter', w: 8.5, h: 11, landscape: false },
    autoSize: cells.get('DrawingResizeType') === 1,
    shapes: {},
    root: [],
    layers: [...layers.values()],
    guides: [],
    layout: { routeStyle: 'rightAngle', jumpStyle: 'arc', jumpOn: 'last', jumpSize: 0.066, spacing: 0.5 },
    comments: [],
  };
  if (isScaled) {
    const unit =
      SCALE_UNITS[raw.sheet.cells.get('DrawingScale')?.u?.toUpperCase() ?? ''] ?? (cells.unit('DrawingScale') || units);
    // Both scale cells are read in inches, but page.scale wants the drawing side in its own unit.
    // For 1 inch to 4 feet the cell gives 48, and 48 times 1/12 makes 4.
    const unitsPerInch = pageScaleFactor({ scale: { page: 1, drawing: 1, unit } });
    page.scale = { page: scale, drawing: drawing * unitsPerInch, unit };
  }
  const factor = isScaled ? scale / drawing : 1;
  readPrintAndGrid(page, cells, factor);
  readLayout(page, cells);
  const fill = raw.sheet.cells.get('FillForegnd');
  if (fill?.v && cells.get('FillPattern') !== 0) page.fill = context.themed(fill, context.color(fill.v, '#ffffff'));

  // This one object goes through the reading of each shape and the passes after it. The id map and
  // fxq start empty and fill up as shapes are read.
  const state: PageImportState = {
    page,
    isOwn: own !== undefined,
    look: readPageLook(cells, isScaled),
    rels: raw.rels,
    layerIds: new Map([...layers].map(([number, { id }]) => [number, id])),
    hidesShapes,
    glue: glueOf(raw.connects),
    idMap: new Map(),
    fxq: [],
  };
  // Comes before the user cells are read, so those found in the sheet replace the restored ones.
  // With a private row no formulas are read from the page sheet, so restored ones stay.
  if (own) restorePage(context, page, own, raw.sheet);
  const user = readUserCells(raw.sheet, own && (own.user ?? {}));
  if (Object.keys(user).length) page.user = user;
  const formulas = own || isScaled ? {} : readUserFormulas(context.doc, page, 'page', raw.sheet);
  if (Object.keys(formulas).length) page.fx = formulas;
  // Serves as the page's theme only while the page is being read; it is deleted again before the
  // state is returned.
  if (own?.seenIn) page.theme = own.seenIn;
  for (const shape of raw.shapes) {
    // Marks where this shape's entries begin, including those of shapes inside it. With 5 entries
    // before and 3 added, a failure takes out entries 5 to 7 and their shapes. The root list needs
    // no undoing, as an id is added there only after the reading has succeeded.
    const count = state.fxq.length;
    try {
      const made = readVisioShape(context, state, shape, { height: page.h, left: 0 });
      if (made) page.root.push(made.id);
      guarded('Choosing text colours', () => keepTextReadable(context, state, state.fxq.slice(count)));
    } catch (error) {
      console.warn('Reading a shape failed', error);
      context.skipped('Some shapes could not be read and were skipped.');
      for (const { id } of state.fxq.splice(count)) delete page.shapes[id];
    }
  }

  // Without a scale, lengths on paper and in the drawing are the same, so formulas can run now and
  // the passes below see their results.
  if (!isScaled) useFormulas(context, state);
  guarded('Reading containers', () => readContainers(state));
  guarded('Reading diagram data', () => restoreSolutionData(state));
  if (!own) {
    // The inner own is that of the shape, not of the page: shapes with a record of their own are
    // left out of the search.
    const shapes = state.fxq.flatMap(({ id, own }) => (own ? [] : page.shapes[id]!));
    guarded('Finding figures', () => findFigurePoints(context.doc, page, shapes));
  }
  glueEnds(state, raw.connects);
  straightenKin(state);
  guarded('Reading own records', () => restoreRecords(context, state));
  guarded('Reading fields', () => importFields(state));
  if (page.fx) page.fx = shownFormulas(page.fx, state.idMap);
  // Needs the id map of all shapes, so it follows the loop. Numbers whose shape was not read drop
  // out.
  if (own?.readingOrder) page.readingOrder = own.readingOrder.flatMap(number => state.idMap.get(number) ?? []);
  // Takes the factor from page.scale, which restorePage may have replaced by the same scale in
  // another unit.
  scalePageLengths(page, page.scale ? pageScaleFactor(page) : 1, true);
  guarded('Fitting containers', () => keepContainers(state));
  // Lengths in formulas are those of the drawing; only the program itself writes them as they are on paper.
  if (isScaled && own) useFormulas(context, state);
  // Needed here too, because useFormulas, which also does this, doesn't run for scaled pages
  // without a private row.
  dropLooseHandles(page);
  if (!own) guarded('Holding ends', () => holdEnds(context.doc, page));
  if (own?.seenIn) delete page.theme;
  return state;
}

function useFormulas(context: VisioImportContext, state: PageImportState): void {
  const { page } = state;
  const isDue = guarded('Reading formulas', () => importFormulas(context, state));
  // Has to precede the filter, or shapes with a loose outline would count as driven and get their
  // geometry from it.
  dropLooseHandles(page);
  const driven = Object.values(page.shapes).filter(({ vgeom }) => vgeom);
  if (!driven.length && !isDue) return;
  guarded('Working out formulas', () => {
    // The outlines get their numbers from the formulas, so the geometry is taken from them only
    // after this.
    recalcPageFormulas(context.doc, undefined, page, new Set());
    for (const shape of driven) geomFromVgeom(shape);
  });
}

/** Raw outlines are of use only where formulas tie them to handles. */
function dropLooseHandles({ shapes }: Page): void {
  for (const shape of Object.values(shapes)) {
    // An outline stays only if the shape has both handles and formulas; otherwise its handles go
    // with it. Shapes without an outline keep theirs.
    if (!shape.vgeom || (shape.controls && shape.fx)) continue;
    delete shape.vgeom;
    delete shape.controls;
  }
}

/** What no cell says of a page. */
const OWN_FIELDS = [
  'theme',
  'autoBase',
  'fitted',
  'alt',
  'fx',
  'user',
  'cells',
  'data',
  'dv',
  'masterEdit',
  'masterBack',
  'masterStencil',
] as const;

/** What the program itself wrote about the page, where no cell says otherwise. */
function restorePage({ doc }: VisioImportContext, page: Page, own: OwnPage, sheet: VisioSheet): void {
  const { id, print, scale, layout, ...others } = own;
  // If another page already has the stored id, as with a copied page, the new one from newId
  // stays, so ids remain unique.
  if (id && !doc.pages.some(other => other.id === id)) page.id = id;
  if (print) {
    const { fit, fitW, fitH, margins, landscape, center, gridlines } = page.print;
    // The cells decide as soon as either side says 'fit', so a stored 'fit' yields when the cells
    // say something else. Any other stored choice stays.
    const said = fit === 'fit' || print.fit === 'fit' ? { fit, fitW, fitH } : {};
    // No cell tells "no" from nothing.
    const flags = {
      center: center ?? (print.center && undefined),
      gridlines: gridlines ?? (print.gridlines && undefined),
    };
    // Margins and landscape come from the cells. Where a flag has no cell, a stored true turns
    // into undefined and the loop below removes it, while a stored false stays.
    page.print = { ...print, ...said, margins, landscape, ...flags };
    for (const key in page.print) if (page.print[key as 'fit'] === undefined) delete page.print[key as 'fit'];
  }
  // The same scale, perhaps in a unit that cells don't know.
  if (scale && Math.abs(pageScaleFactor({ scale }) / pageScaleFactor(page) - 1) < 1e-6) page.scale = scale;
  if (layout) {
    // Cells tell some values of these settings from the rest only.
    const told = { routeStyle: ['straight'], jumpOn: ['none'], jumpStyle: ['gap', 'square', '2', '3', '4', '5', '6'] };
    const cells = page.layout;
    page.layout = { ...cells, ...layout, ...(cells.spacing !== undefined && { spacing: cells.spacing }) };
    for (const key of ['routeStyle', 'jumpOn', 'jumpStyle'] as const) {
      // Values outside the list become undefined and so count as equal. Cells with 'arc' leave a
      // stored style that isn't listed in place, but cells with 'gap' win over a stored 'arc'.
      const ofCell = (value: string | undefined) => told[key].find(name => name === value);
      if (ofCell(cells[key]) !== ofCell(layout[key])) Object.assign(page.layout, { [key]: cells[key] });
    }
  }
  // The cell has the unit of the scale, or none.
  const unit = visioUnit(sheet.cells.get('PageWidth'));
  // A unit in the cell that differs from the stored scale's wins over the stored one.
  if (others.units && (!unit || unit === scale?.unit)) page.units = others.units;
  // The stored fill may depend on the theme, so it returns only while it resolves to the colour
  // that the cells gave. The document's theme must therefore be set before pages are read.
  if (page.fill && resolveColor(others.fill, resolveTheme(own.theme ?? doc.theme)) === page.fill)
    page.fill = others.fill!;
  // Copying by list keeps out fields such as hiddenLayer, seenIn and readingOrder, which
  // readVisioPage handles itself.
  for (const key of OWN_FIELDS) {
    if (others[key] !== undefined) Object.assign(page, { [key]: others[key] });
  }
}
