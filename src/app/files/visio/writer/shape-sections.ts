/*
 * Turns the optional properties of a shape into single cells and into the rows of its Property,
 * Hyperlink, Scratch and Actions sections. Each helper gets a new section and appends to it in the
 * order of its input; a section that stays without rows is left out of the XML. Formulas of events
 * and actions pass through renumbered before they are set. User-defined cells go through userRows,
 * which finish calls with a User section that it shares with other rows.
 */
import { DATA_TYPES } from '../../../core/cells/stored.ts';
import { hidesText } from '../../../core/style/hides-text.ts';
import type { DataField, Hyperlink, Shape, ShapeAction } from '../../../core/types/index.ts';
import { LOCK_CELLS } from '../lock-cells.ts';
import { measureCell } from '../measure-cell.ts';
import { dataRowNames, rowNames } from '../row-names.ts';
import type { PageJob } from './page-job.ts';
import type { Section, Sheet } from './sheet.ts';

/** What a shape has beyond its place, outline, style and text; its user-defined cells stand apart. */
export function shapeSections(
  sheet: Sheet,
  { doc, page, hidden, text: { renumbered } }: Pick<PageJob, 'doc' | 'page' | 'hidden' | 'text'>,
  shape: Shape,
): void {
  const { layers = [], tip, prot, data = [], links = [], actions = [], cells = {}, events = {} } = shape;
  // A hidden shape gets the index just after the page's own layers, so with three layers it is
  // written as "3". Otherwise ids become positions, and ids that the page doesn't have are
  // dropped.
  const places = hidden.has(shape.id)
    ? [page.layers.length]
    : layers.map(id => page.layers.findIndex(layer => layer.id === id)).filter(at => at >= 0);
  if (places.length) sheet.set('LayerMember', places.join(';'));
  if (tip) sheet.set('Comment', tip);
  // Once there is any protection, every lock cell is written, those that aren't set as 0.
  if (prot)
    for (const [key, name] of Object.entries(LOCK_CELLS)) sheet.set(name, prot[key as keyof typeof prot] === true);
  if (hidesText(doc, shape)) sheet.set('HideText', 1);
  for (const [name, formula] of Object.entries({
    EventDblClick: events.dblClick,
    EventDrop: events.drop,
    EventXFMod: events.xfmod,
  })) {
    // The value is only a placeholder 0; what counts is the formula. Events without one get no
    // cell.
    if (formula) sheet.set(name, 0, undefined, renumbered(formula));
  }
  dataRows(sheet.section('Property'), data);
  linkRows(sheet.section('Hyperlink'), links);
  scratchRows(sheet.section('Scratch'), cells);
  actionRows(
    sheet.section('Actions'),
    actions.map(each => ({ ...each, action: renumbered(each.action) })),
  );
}

function dataRows(section: Section, data: readonly DataField[]): void {
  // Names run parallel to the data. They may differ from the keys, and finish records those that
  // do by calling dataRowNames in the same way.
  const names = dataRowNames(data);
  for (const [i, { type, value, label, prompt, format, sort, hidden, ask }] of data.entries()) {
    // Missing texts become empty cells, so that each row has the same set. A type that DATA_TYPES
    // doesn't list gives -1, which is raised to 0.
    section
      .row({ n: names[i]! })
      .set('Value', value ?? '', isNumber(value) ? undefined : 'STR')
      .set('Prompt', prompt ?? '')
      .set('Label', label ?? '')
      .set('Format', format ?? '')
      .set('SortKey', sort ?? '')
      .set('Type', Math.max(0, DATA_TYPES.indexOf(type)))
      .set('Invisible', hidden === true)
      .set('Verify', ask === true)
      .set('DataLinked', 0)
      .set('LangID', 'en-US')
      .set('Calendar', 0);
  }
}

/**
 * Decides whether a value goes without the unit STR: "-12.5" does, while "1e3", ".5", "+4" and an
 * empty text are written as strings.
 */
const isNumber = (text: string | undefined) => /^-?\d+(?:\.\d+)?$/.test(text ?? '');

/** Rows of user-defined cells; the names of those that the writer adds itself can't be used by others. */
export function userRows(section: Section, cells: Record<string, string>): void {
  // Object.keys and Object.values run in the same order, so names[i] belongs to the value at i.
  const names = rowNames(Object.keys(cells));
  for (const [i, value] of Object.values(cells).entries()) {
    section
      .row({ n: names[i]! })
      .set('Value', value, isNumber(value) ? undefined : 'STR')
      .set('Prompt', '');
  }
}

function linkRows(section: Section, links: readonly Hyperlink[]): void {
  for (const [i, link] of links.entries()) {
    const { desc = '', address = '', sub = '', newWindow = false, isDefault = false, isMade } = link;
    // A made address also gets a formula, in which quotes are doubled: a"b becomes "a""b"&"". The
    // value stays the plain address.
    section
      .row({ n: `Row_${i + 1}` })
      .set('Description', desc)
      .set('Address', address, undefined, isMade ? `"${address.replaceAll('"', '""')}"&""` : undefined)
      .set('SubAddress', sub)
      .set('ExtraInfo', '')
      .set('Frame', '')
      .set('SortKey', '')
      .set('NewWindow', newWindow)
      .set('Default', isDefault)
      .set('Invisible', 0);
  }
}

/** A row with a higher number is none that anybody made. */
const MOST_ROWS = 1000;

function scratchRows(section: Section, cells: Record<string, string>): void {
  // Keeps only names such as Scratch.B3, in any case of letters, with a row from 1 to MOST_ROWS.
  // The limit matters because one high number would make the loop below create all the rows before
  // it.
  const found = Object.entries(cells).flatMap(([name, value]) => {
    const [, letter, number] = /^Scratch\.([XYABCD])(\d+)$/i.exec(name) ?? [];
    const row = Number(number);
    return letter && row > 0 && row <= MOST_ROWS ? [{ letter: letter.toUpperCase(), row, value }] : [];
  });
  // Rows are known by their number, so those between stand there too.
  const count = Math.max(0, ...found.map(({ row }) => row));
  // For Scratch.B3 alone the count is 3 and rows 0 to 2 are made, of which the first two stay
  // empty.
  for (let ix = 0; ix < count; ix++) section.row({ ix });
  for (const { letter, row, value } of found) {
    // Cell names count rows from 1, the array from 0. This holds only because the section had no
    // rows before the loop above.
    const cell = section.rows[row - 1]!;
    // A measure is tried first, then true or false, and whatever is left is kept as a string.
    const measure = measureCell(value);
    if (measure) cell.set(letter, measure.value, measure.unit);
    else if (/^(?:true|false)$/i.test(value)) cell.set(letter, /true/i.test(value), 'BOOL');
    else cell.set(letter, value, 'STR');
  }
}

function actionRows(section: Section, actions: readonly ShapeAction[]): void {
  // Actions without a name are passed as empty texts, which leaves it to rowNames to name them and
  // keeps the indexes in step.
  const names = rowNames(actions.map(({ name }) => name ?? ''));
  for (const [i, { menu, action, checked, disabled, sep, flyout }] of actions.entries()) {
    // An empty action is written as the formula 0, so the Action cell has a formula in every row.
    section
      .row({ n: names[i]! })
      .set('Menu', menu)
      .set('Action', 0, undefined, action || '0')
      .set('Checked', checked === true)
      .set('Disabled', disabled === true)
      .set('BeginGroup', sep === true)
      .set('FlyoutChild', flyout === true)
      .set('ReadOnly', 0)
      .set('Invisible', 0);
  }
}
