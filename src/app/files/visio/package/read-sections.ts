/*
 * Reads the row sections and single cells of a shape into the optional fields of a document
 * `Shape`, such as connection points, data, links and locks. `readSections` calls one helper after
 * another; they take their values from `ShapeCells` and return arrays or records, and its local
 * `put` stores those that aren't empty. The shape must already have its kind, box and outline,
 * because connection points are divided by the box and a group's behaviour depends on kind and
 * outline.
 */
import { CONNECTION_KINDS } from '../../../core/cells/section-cells.ts';
import { DATA_TYPES } from '../../../core/cells/stored.ts';
import type { FormulaUnit } from '../../../core/formula/types.ts';
import { fromBase } from '../../../core/formula/units.ts';
import type {
  Behavior,
  ConnPoint,
  DataField,
  Hyperlink,
  Point,
  Protection,
  Shape,
  ShapeAction,
  ShapeEvents,
} from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';
import { rounded } from '../../../lib/round.ts';
import { LOCK_CELLS } from '../lock-cells.ts';
import { PRIVATE_ROWS } from '../private-rows.ts';
import { dataText } from './data-text.ts';
import type { VisioCell, VisioRow } from './raw-shape.ts';
import type { ShapeCells } from './shape-cells.ts';

/**
 * A cell that isn't there reads as an empty string, so callers treat absent and empty alike.
 */
const text = (row: VisioRow, name: string) => row.cells.get(name)?.v ?? '';
const isOn = (row: VisioRow, name: string) => text(row, name) === '1';

/** A formula that says something of its own. */
export const ownFormula = (formula: string | undefined): string =>
  formula && !/^(?:no formula|inh)$/i.test(formula) ? formula : '';

const dataFields = (cells: ShapeCells, drawingUnit: string): DataField[] =>
  cells.rows('Property').map(row => {
    // The prefix goes in any letter case, so `Prop.Cost` becomes `Cost`. Without a row name the
    // key falls back to the label and then to `Prop`.
    const name = row.n?.replace(/^Prop\./i, '');
    const label = text(row, 'Label');
    // An empty or unreadable type counts as 0, and a number outside the table gives a string.
    const type = DATA_TYPES[Number(text(row, 'Type')) || 0] ?? 'string';
    const field: DataField = {
      key: name || label || 'Prop',
      label: label || name || '',
      type,
      value: dataText(row.cells.get('Value'), type, drawingUnit),
    };
    for (const [key, cell] of [
      ['format', 'Format'],
      ['prompt', 'Prompt'],
      ['sort', 'SortKey'],
    ] as const) {
      const value = text(row, cell);
      if (value) field[key] = value;
    }
    if (isOn(row, 'Invisible')) field.hidden = true;
    if (isOn(row, 'Ask') || isOn(row, 'Verify')) field.ask = true;
    return field;
  });

function userCells(cells: ShapeCells): Record<string, string> {
  // The private row is read by `readVisioShape` and must not turn up among the user's own cells.
  // Rows without a name go too, which is what permits `row.n!` below.
  const rows = cells.rows('User').filter(({ n }) => n && n !== PRIVATE_ROWS.shape);
  // When two names are the same after the prefix is cut, the later row wins.
  return Object.fromEntries(rows.map(row => [row.n!.replace(/^User\./i, ''), text(row, 'Value')]));
}

/** A value as it is typed, such as "2 mm". */
export function inUnit({ v, u = '' }: VisioCell = { v: '' }): string {
  if (u === 'BOOL') return v === '0' ? 'FALSE' : 'TRUE';
  // Text, empty values and units outside this list come back unchanged.
  if (!/^(?:IN|MM|CM|PT|FT|DEG)$/.test(u) || !v || Number.isNaN(Number(v))) return v;
  const unit = u.toLowerCase() as FormulaUnit;
  // Rounding hides the dust of the conversion: 2.00000000004 with the unit MM gives "2 mm".
  return `${rounded(fromBase(Number(v), unit), 6)} ${unit}`;
}

function scratchCells(cells: ShapeCells): Record<string, string> {
  const found: Record<string, string> = {};
  for (const [i, row] of cells.rows('Scratch').entries()) {
    for (const letter of 'XYABCD') {
      const value = inUnit(row.cells.get(letter));
      // Rows are numbered by their place from 1, so `X` in the second row becomes `Scratch.X2`;
      // empty cells leave no entry.
      if (value) found[`Scratch.${letter}${i + 1}`] = value;
    }
  }
  return found;
}

const actions = (cells: ShapeCells): ShapeAction[] =>
  cells.rows('Actions').flatMap((row, i) => {
    const menu = text(row, 'Menu');
    // Dropped rows still count in `i`, so a nameless third row is `Row_3` even when the first two
    // are left out.
    if (!menu || isOn(row, 'Invisible')) return [];
    const action: ShapeAction = {
      name: row.n?.replace(/^Actions\./i, '') || `Row_${i + 1}`,
      menu,
      action: ownFormula(row.cells.get('Action')?.f),
    };
    if (isOn(row, 'Checked')) action.checked = true;
    if (isOn(row, 'Disabled')) action.disabled = true;
    if (isOn(row, 'BeginGroup')) action.sep = true;
    if (isOn(row, 'FlyoutChild')) action.flyout = true;
    return [action];
  });

/** What shapes do without being told, and add-ons that aren't there. */
const NO_EVENT = /^(?:0|_defaultevent\(\)|opentextwin\(\))?$|callthis|runaddon|runmacro/i;

export const EVENT_CELLS = [
  ['dblClick', 'EventDblClick'],
  ['drop', 'EventDrop'],
  ['xfmod', 'EventXFMod'],
] as const;

function events(cells: ShapeCells): ShapeEvents {
  const found: ShapeEvents = {};
  for (const [key, name] of EVENT_CELLS) {
    // `ownFormula` makes an absent cell an empty string, which `NO_EVENT` matches as well, so one
    // test covers absent, default and unusable formulas.
    const formula = ownFormula(cells.cell(name)?.f);
    if (!NO_EVENT.test(formula)) found[key] = formula;
  }
  return found;
}

const links = (cells: ShapeCells): Hyperlink[] =>
  cells.rows('Hyperlink').map(row => {
    const link: Hyperlink = { id: newId('hl') };
    for (const [key, cell] of [
      ['address', 'Address'],
      ['sub', 'SubAddress'],
      ['desc', 'Description'],
    ] as const) {
      const value = text(row, cell);
      if (value) link[key] = value;
    }
    // A formula may have made it of anything.
    if (link.address && !/^(?:"(?:[^"]|"")*")?$/.test(ownFormula(row.cells.get('Address')?.f))) link.isMade = true;
    if (isOn(row, 'NewWindow')) link.newWindow = true;
    if (isOn(row, 'Default')) link.isDefault = true;
    return link;
  });

function protection(cells: ShapeCells): Protection {
  // Locks that are off leave no key, so a shape without locks gives an empty record and `put`
  // stores nothing.
  const on = Object.entries(LOCK_CELLS).filter(([, name]) => cells.num(name) === 1);
  return Object.fromEntries(on.map(([key]) => [key, true]));
}

function behavior(cells: ShapeCells, shape: Shape): Behavior {
  const beh: Behavior = {};
  if (cells.num('HideText') !== 0) beh.hideText = true;
  if (shape.kind !== 'group') return beh;
  // Tells a cell without a value from one that says 0, since 0 has a meaning of its own in the
  // cells tested with it.
  const has = (name: string) => !!cells.cell(name)?.v;
  // Without a value the mode counts as 1, which sets neither of the two flags below.
  const select = has('SelectMode') ? cells.num('SelectMode') : 1;
  if (select === 0) beh.groupOnly = true;
  if (select === 2) beh.selectGroupFirst = false;
  if (has('IsTextEditTarget') && cells.num('IsTextEditTarget') === 0) beh.groupTextEdit = false;
  if (cells.num('IsDropTarget') === 1) beh.acceptDrop = true;
  if (has('IsSnapTarget') && cells.num('IsSnapTarget') === 0) beh.snapMembers = false;
  // Modes other than 0 and 1 are recorded as `front` only when the group has an outline of its
  // own; without a value nothing is recorded.
  if (has('DisplayMode')) {
    const mode = cells.num('DisplayMode');
    if (mode === 0) beh.groupData = 'hide';
    else if (mode === 1) beh.groupData = 'behind';
    else if (shape.geom?.t === 'path') beh.groupData = 'front';
  }
  return beh;
}

/** A point this far from where its direction leaves the shape lies on the other side. */
const ACROSS = 0.9;

/** The way out of the shape at a point of its box; files say it the other way round, but for a few programs. */
function wayOut({ x, y }: Point, dir: Point): Point {
  // The larger part of the direction decides which pair of sides is compared; a tie goes to top
  // and bottom.
  const isAcross = Math.abs(dir.x) > Math.abs(dir.y);
  const [at, way] = isAcross ? [x, dir.x] : [y, dir.y];
  // At x = 1 the direction (-1, 0) has the whole box before it, 1 > 0.9, and is reversed to (1,
  // 0). The direction (1, 0) has 0 before it there and stays.
  const isThrough = (way > 0 ? 1 - at : at) > ACROSS;
  return isThrough ? { x: 0 - dir.x, y: 0 - dir.y } : dir;
}

/** The connection points in fractions of the box; `lead` tells where their directions do, if that is known. */
function connectionPoints(cells: ShapeCells, { w, h }: Shape, lead: 'in' | 'out' | undefined): ConnPoint[] {
  const { width, height, left, top, masterX, masterY } = cells.frame;
  const { rows, fromMaster } = cells.merged('Connection');
  // What has no extent lies in the middle of its box, which has some.
  const [middleX, middleY] = [width ? 0 : 0.5, height ? 0 : 0.5];
  return rows.map(row => {
    const [x, y, dx, dy] = ['X', 'Y', 'DirX', 'DirY'].map(name => Number(text(row, name)) || 0) as [
      number,
      number,
      number,
      number,
    ];
    const kind = CONNECTION_KINDS[Number(text(row, 'Type'))];
    // Rows taken from the master are in the master's measures and must be scaled to this shape;
    // its own rows already fit.
    const [sx, sy] = fromMaster.has(row) ? [masterX, masterY] : [1, 1];
    // The file counts y upwards and the box downwards. With left 0, top 1, a box of 2 by 1 and no
    // scaling, the point (1, 0.25) lands at (0.5, 0.75).
    const at = { x: middleX + (x * sx - left) / w, y: middleY + (top - y * sy) / h };
    // Turning the axis over and then reversing the direction cancel out for y, so only x changes
    // its sign. Subtracting from 0 avoids a negative zero.
    const turned = { x: 0 - dx, y: dy };
    // With `out` just the axis is turned over, with `in` the direction is reversed as well, and
    // with neither known `wayOut` judges by where the point lies.
    const dir = lead === 'out' ? { x: dx, y: 0 - dy } : lead ? turned : wayOut(at, turned);
    return { ...at, ...((dx || dy) && { dir }), ...(kind && { kind }) };
  });
}

/** What a shape has beyond its place, outline, style and text. */
export function readSections(
  cells: ShapeCells,
  shape: Shape,
  layerIds: ReadonlyMap<number, string>,
  drawingUnit: string,
  pointsLead: 'in' | 'out' | undefined,
): void {
  const put = <K extends keyof Shape>(key: K, value: Shape[K] & object) => {
    if (Array.isArray(value) ? value.length : Object.keys(value).length) shape[key] = value;
  };
  if (shape.kind !== 'line') put('conns', connectionPoints(cells, shape, pointsLead));
  put('data', dataFields(cells, drawingUnit));
  put('user', userCells(cells));
  put('cells', scratchCells(cells));
  put('actions', actions(cells));
  put('events', events(cells));
  put('links', links(cells));
  // Blank entries must go before `Number` makes them 0, which would put the shape on layer 0.
  // Unknown numbers are dropped, and a layer named twice is kept once.
  const members = cells.str('LayerMember').split(/[;,]/);
  put('layers', [...new Set(members.flatMap(at => (at.trim() ? (layerIds.get(Number(at)) ?? []) : [])))]);
  put('prot', protection(cells));
  const tip = cells.str('Comment');
  if (tip) shape.tip = tip;
  put('beh', behavior(cells, shape));
}
