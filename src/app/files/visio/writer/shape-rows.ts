/*
 * Finishes the sheet of a shape: its relations, its own sections, the user-defined rows, and last
 * a private row with what the cells can't hold. The order matters, since the private row takes up
 * the result of attachFormulas and the row names that shapeSections gave to the data. All the rows
 * made here go into a single User section.
 */
import { getCell } from '../../../core/cells/cell.ts';
import type { RichText, Shape } from '../../../core/types/index.ts';
import { PRIVATE_ROWS, type ShownShape, shapeRow } from '../private-rows.ts';
import { dataRowNames } from '../row-names.ts';
import { attachFormulas } from './formulas.ts';
import type { PageJob } from './page-job.ts';
import { shapeSections, userRows } from './shape-sections.ts';
import type { Sheet } from './sheet.ts';
import { relationshipCell, solutionText, structureRows } from './structure.ts';

/** Rows that the writer makes itself. */
const MADE = /^(?:msvStructureType|msvSD(?:Container|List).*|qvStructure|qvSol|qvShape)$/;

/** Writes all that a shape has beside its drawing and its text, and what ties it to others. */
export function finish(job: PageJob, sheet: Sheet, shape: Shape, { text: written, ...shown }: ShownShape): void {
  const { page, numbers } = job;
  const owner = shape.name || 'a shape';
  relationshipCell(sheet, page, shape, numbers, job.callouts);
  shapeSections(sheet, job, shape);
  const user = sheet.section('User');
  // Names that the writer makes are dropped first: structureRows and put append rows without
  // looking for one of the same name, so such a name could stand twice.
  userRows(user, Object.fromEntries(Object.entries(shape.user ?? {}).filter(([name]) => !MADE.test(name))));
  structureRows(user, shape, numbers);
  const put = (name: string, value: string | undefined) => {
    // An undefined value adds no row at all, whereas an empty text does add one.
    if (value !== undefined) user.row({ n: name }).set('Value', value, 'STR').set('Prompt', '');
  };
  put('qvSol', job.fitting(solutionText(shape, numbers, shown.drawsText === true && !written), owner));
  const valueIn = (cell: string) => getCell(job.doc, page, { t: 'shape', s: shape }, cell);
  const fx = attachFormulas(sheet, shape, job.text.renumbered, valueIn);
  job.sheets.leaveToSheets(sheet, shape);
  const own: ShownShape = { ...shown, fx, hasMaster: job.hasMasters, ...(job.isExtra && { isExtra: true }) };
  // The text is kept in the private row when the shape draws its text itself, or when cells and
  // runs alone would lose some of it.
  if (written && (shown.drawsText || !isHeld(written))) own.text = withRenumbered(written, job.text.renumbered);
  const names = dataRowNames(shape.data ?? []);
  // Only keys that had to change are recorded, as written name to original key; dataRows calls
  // dataRowNames with the same data, so both agree.
  const renamed = (shape.data ?? []).flatMap(({ key }, i) => (names[i] === key ? [] : [[names[i]!, key]]));
  if (renamed.length) own.keys = Object.fromEntries(renamed);
  if (job.hidden.has(shape.id) && shape.layers) {
    // A hidden shape's LayerMember names another layer, so its real layers are kept here as
    // positions: with page layers a, b, c, a shape on c and a gives [2, 0]. Unknown ids give -1
    // and are dropped.
    own.layers = shape.layers.map(id => page.layers.findIndex(layer => layer.id === id)).filter(at => at >= 0);
  }
  put(PRIVATE_ROWS.shape, job.rowText(shapeRow(job.doc, shape, numbers, own), owner));
}

/** The text whose fields name shapes as the file does. */
const withRenumbered = (text: RichText, renumbered: (formula: string) => string): RichText => ({
  ...text,
  paras: text.paras.map(para => ({
    ...para,
    runs: para.runs.map(run =>
      run.f?.type === 'formula' && run.f.arg ? { ...run, f: { ...run.f, arg: renumbered(run.f.arg) } } : run,
    ),
  })),
});

/** Whether the file holds all that a text is: one format throughout, no fields, and no empty lines at its end. */
const isHeld = ({ paras }: RichText): boolean =>
  paras.every(({ runs, s }) => !s && runs.every(run => !run.s && !run.f && !run.t.includes('\n'))) &&
  Boolean(paras.at(-1)?.runs.length);
