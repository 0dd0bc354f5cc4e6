/*
 * Adds, deletes and renames the rows of a shape, page or document sheet, and sets the texts of its
 * actions and events. `addRow`, `dropRow` and `renameRow` work on a draft they are given; the
 * exported wrappers below them run these through `editSheet` under a label. An edit reads the
 * record through `plain`, builds new tables and writes them back, mostly with `applyChange`.
 * Deleting and renaming then describe the affected cells by a test or a mapping of cell names,
 * which `followCells` or `deleteConnPoint` needs to bring formulas along.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { deleteConnPoint } from '../../core/cells/connection-point.ts';
import { followCells, type RenameCell, withoutRow } from '../../core/cells/rename-cells.ts';
import { sameName } from '../../core/cells/rows.ts';
import { without } from '../../core/fields.ts';
import { renamedField } from '../../core/masters/merged.ts';
import type { CellTarget } from '../../core/model/sheet.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape, ShapeAction, ShapeEvents } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { type RowSection, scratchRows } from './sections.ts';
import { withPoints } from './sheet-state.ts';
import { editSheet } from './sheet-target.ts';

/**
 * The two tables that shapes, pages and documents share. User-defined and Scratch rows live in
 * them, which is why these two sections work on any target and the others need a shape.
 */
type Cells = Pick<Shape, 'user' | 'cells'>;

const recordOf = (doc: Doc, page: Page, target: CellTarget): Cells =>
  target.t === 'shape' ? target.s : target.t === 'page' ? page : doc;

/**
 * Takes the lowest free number, so a gap is filled: with `row_1` and `Row_3` taken it gives
 * `Row_2`. Letter case is ignored because formulas ignore it.
 */
function freeName(taken: readonly (string | undefined)[]): string {
  for (let number = 1; ; number++) {
    const name = `Row_${number}`;
    if (!taken.some(other => sameName(other, name))) return name;
  }
}

/**
 * The same letters stand in `scratchRows` and in the rows built in sections.ts; a change has to
 * reach all three.
 */
const SCRATCH_COLUMNS = [...'XYABCD'];

/** Adds a row at the end of a section. */
export function addRow(doc: Doc, page: Page, target: CellTarget, section: RowSection): void {
  const record = recordOf(doc, page, target);
  const { user, cells } = plain(record);
  if (section === 'User-defined Cells') {
    applyChange(record, { user: { ...user, [freeName(Object.keys(user ?? {}))]: '0' } });
    return;
  }
  if (section === 'Scratch') {
    // Counts on from the highest number and leaves gaps alone: rows 1 and 3 are followed by 4, and
    // an empty section starts at 1.
    const number = (scratchRows(cells).at(-1) ?? 0) + 1;
    // A Scratch row exists only through the names of its cells, so the cells must be written for
    // the row to show up.
    const row = SCRATCH_COLUMNS.map(column => [`Scratch.${column}${number}`, '0']);
    applyChange(record, { cells: { ...cells, ...Object.fromEntries(row) } });
    return;
  }
  if (target.t !== 'shape') return;
  const shape = plain(target.s);
  const { data = [], links = [], actions = [] } = shape;
  if (section === 'Shape Data') {
    const key = freeName(data.map(field => field.key));
    applyChange(target.s, { data: [...data, { key, label: '', type: 'string', value: '' }] });
  } else if (section === 'Connection Points') {
    // Starts from the points the geometry has now, the same list the sheet shows, so the new row
    // lands behind the last one on view.
    const points = shapeGeometry(plain(doc), shape).cxn.map(point => deepCopy(point));
    applyChange(target.s, { conns: [...points, { x: 0.5, y: 0.5, dir: null }] });
  } else if (section === 'Hyperlinks') {
    const id = `h${Date.now().toString(36)}`;
    applyChange(target.s, { links: [...links, { id, address: '', desc: '' }] });
  } else {
    const name = freeName(actions.map(action => action.name));
    // Counts the actions, while the name takes the first free number, so the two can differ: if
    // just `Row_2` is left, the next action is `Row_1` with the menu text "Action 2".
    const menu = `Action ${actions.length + 1}`;
    applyChange(target.s, { actions: [...actions, { name, menu, action: '' }] });
  }
}

/**
 * For deletions that move no other row: undefined leaves a cell name as it is.
 */
const NO_RENAME: RenameCell = () => undefined;

/** Whether a cell belongs to a named row: "User.Cost" and "User.Cost.Prompt" do, "User.Cost2" doesn't. */
const ofRow = (head: string) => (cell: string) =>
  sameName(cell, head) || cell.toLowerCase().startsWith(`${head}.`.toLowerCase());

const keysOf = (table: object | undefined, isOne: (key: string) => boolean) => Object.keys(table ?? {}).filter(isOne);

/** Deletes a row with the formulas of its cells. */
export function dropRow(doc: Doc, page: Page, target: CellTarget, section: RowSection, row: string): void {
  const record = recordOf(doc, page, target);
  const { user, cells } = plain(record);
  const forget = (isGone: (cell: string) => boolean) => followCells(doc, page, target, NO_RENAME, isGone);
  if (section === 'User-defined Cells') {
    // One test serves both the stored cells, such as the prompt, and the formulas, so the two
    // cannot drift apart.
    const isGone = ofRow(`User.${row}`);
    applyChange(record, { user: without(user, [row]), cells: without(cells, keysOf(cells, isGone)) });
    forget(isGone);
    return;
  }
  if (section === 'Scratch') {
    const isGone = (cell: string) => SCRATCH_COLUMNS.some(column => sameName(cell, `Scratch.${column}${row}`));
    applyChange(record, { cells: without(cells, keysOf(cells, isGone)) });
    forget(isGone);
    return;
  }
  if (target.t !== 'shape') return;
  const { id, data, links, actions } = plain(target.s);
  // Gives undefined instead of an empty list, so a shape that loses its last row has no list at
  // all.
  const left = <T>(list: readonly T[] | undefined, stays: (item: T, at: number) => boolean) => {
    const kept = list?.filter(stays);
    return kept?.length ? kept : undefined;
  };
  // Takes an index from 0, so row 2 is point 1. Formulas and glue are left to this call, and
  // `forget` is not needed here.
  if (section === 'Connection Points') deleteConnPoint(doc, page, id, Number(row) - 1);
  else if (section === 'Shape Data') {
    applyChange(target.s, { data: left(data, field => field.key !== row) });
    forget(ofRow(`Prop.${row}`));
  } else if (section === 'Actions') {
    // An action without a name goes by the empty text, as it does in the rows of the sheet.
    applyChange(target.s, { actions: left(actions, action => (action.name ?? '') !== row) });
    forget(ofRow(`Actions.${row}`));
  } else {
    applyChange(target.s, { links: left(links, (_, at) => at !== Number(row)) });
    // The list counts from 0 and the cells from 1: index 1 is `Hyperlink.Row_2`. The links behind
    // it move up by one, so their cells need new names as well as the deleted ones a test.
    const { rename, gone } = withoutRow(/^(Hyperlink\.Row_)(\d+)(\..*)?$/i, Number(row) + 1);
    followCells(doc, page, target, rename, gone);
  }
}

/**
 * Sections without an entry here have numbered rows, and `renameRow` leaves them alone.
 */
const PREFIXES: Partial<Record<RowSection, string>> = {
  'User-defined Cells': 'User.',
  'Shape Data': 'Prop.',
  Actions: 'Actions.',
};

/** Renames a row; its formulas go along, and all that read its cells follow. */
export function renameRow(
  doc: Doc,
  page: Page,
  target: CellTarget,
  section: RowSection,
  from: string,
  to: string,
): void {
  const prefix = PREFIXES[section];
  const record = recordOf(doc, page, target);
  const { user, cells } = plain(record);
  if (!prefix) return;
  const isRow = ofRow(prefix + from);
  // Keeps what follows the row name: `User.Row_1.Prompt` loses its first 5 + 5 characters and
  // becomes `User.Size.Prompt`. Cutting by length works for other letter case too.
  const rename: RenameCell = cell => (isRow(cell) ? prefix + to + cell.slice(prefix.length + from.length) : undefined);
  // Letter case makes no difference to formulas: two rows must differ in more.
  const isTaken = (names: readonly (string | undefined)[]) =>
    !names.includes(from) || names.some(name => name !== from && sameName(name, to));

  if (section === 'User-defined Cells') {
    if (isTaken(Object.keys(user ?? {}))) return;
    // Rebuilds the table entry by entry, so the renamed row keeps its place among the others.
    const renamed = (table: Readonly<Record<string, string>> | undefined, name: (key: string) => string) =>
      table && Object.fromEntries(Object.entries(table).map(([key, value]) => [name(key), value]));
    applyChange(record, { cells: renamed(cells, key => rename(key) ?? key) });
    // An equal table in another order would count as the same.
    record.user = renamed(user, key => (key === from ? to : key));
  } else {
    if (target.t !== 'shape') return;
    const { data, actions } = plain(target.s);
    if (section === 'Shape Data') {
      if (isTaken((data ?? []).map(({ key }) => key))) return;
      applyChange(target.s, {
        data: data?.map(field => (field.key === from ? renamedField(page, { ...field, key: to }, from) : field)),
      });
    } else {
      if (isTaken((actions ?? []).map(({ name = '' }) => name))) return;
      const named = actions?.map(action => ((action.name ?? '') === from ? { ...action, name: to } : action));
      applyChange(target.s, { actions: named });
    }
  }
  // Reached only after the row has its new name: the branches above return early on a taken name,
  // and formulas then stay untouched.
  followCells(doc, page, target, rename);
}

export const insertSheetRow = (section: RowSection): void =>
  editSheet(`Insert ${section} Row`, (doc, page, target) => addRow(doc, page, target, section));

export const deleteSheetRow = (section: RowSection, row: string): void =>
  editSheet(`Delete ${section} Row`, (doc, page, target) => dropRow(doc, page, target, section, row));

export function renameSheetRow(section: RowSection, from: string, typed: string): void {
  // Letters and digits of any script and the underscore stay, and other characters become
  // underscores: " Unit cost " gives `Unit_cost`. A dot must not get through, since it separates a
  // row from its sub-cells.
  const to = typed.trim().replace(/[^\p{L}\p{N}_]/gu, '_');
  // A saved drawing holds no cell of the last name.
  if (!to || to === from || to === '__proto__') return;
  editSheet('Rename Row', (doc, page, target) => renameRow(doc, page, target, section, from, to));
}

/**
 * Changes just the fields that are given, so setting the menu text keeps the action and the other
 * way round.
 */
export function editSheetAction(name: string, typed: Partial<Pick<ShapeAction, 'menu' | 'action'>>): void {
  const fields = typed.action === undefined ? typed : { ...typed, action: withPoints(typed.action) };
  editSheet('Edit Action', (_doc, _page, target) => {
    if (target.t !== 'shape') return;
    const actions = plain(target.s).actions?.map(action =>
      (action.name ?? '') === name ? { ...action, ...fields } : action,
    );
    applyChange(target.s, { actions });
  });
}

export function editSheetEvent(event: keyof ShapeEvents, typed: string): void {
  // One leading equals sign is dropped with the spaces around it: " =1+1 " is stored as "1+1".
  const formula = withPoints(typed).replace(/^\s*=/, '').trim();
  editSheet('Edit Event', (_doc, _page, target) => {
    if (target.t !== 'shape') return;
    // The old formula is taken out first, so an empty entry deletes the event, and `events`
    // becomes undefined when no other is left.
    const { [event]: _, ...others } = plain(target.s).events ?? {};
    const events = formula ? { ...others, [event]: formula } : others;
    applyChange(target.s, { events: Object.keys(events).length > 0 ? events : undefined });
  });
}
