/*
 * Reads and writes the cells of a shape that are named by section, turning a name such as
 * "Prop.Cost.Label" into a lookup in the shape's record. The text before the first dot picks a
 * section from a table, or a numbered geometry section, and the remainder goes to that section's
 * reader or writer. Writers here don't store anything: they hand back the fields of the shape that
 * would change, or nothing when the cell is missing or read-only. Link addresses carry an extra
 * mark that tells written ones from typed ones.
 */
import { valueText } from '../formula/text.ts';
import type { CellValue } from '../formula/types.ts';
import { boolValue, numValue, textValue } from '../formula/value.ts';
import { adjustsOf, shapeGeometry } from '../style/geometry.ts';
import type { ConnPoint, ControlHandle, Hyperlink, Shape, ShapeAction } from '../types/index.ts';
import { geometryChange, geometryValue } from './geometry-cells.ts';
import {
  type Column,
  type Columns,
  cutRow,
  keyOf,
  optionalText,
  placeOf,
  rowValue,
  sameName,
  withRow,
  writtenRows,
} from './rows.ts';
import { type Change, flag, flagOf, inches, numberOf, type ShapeSheet, truthOf, wholeOf } from './shape-cell.ts';
import { PROP, SCRATCH, USER } from './text-sections.ts';

/** A section whose cells are named by row and column. Nothing is read from, or written to, a cell that isn't there. */
interface Section {
  read(sheet: ShapeSheet, rest: string): CellValue | undefined;
  write(sheet: ShapeSheet, rest: string, value: CellValue): Change<Shape> | undefined;
}

/** The value of a cell in a section such as "Prop.Cost" or "Geometry1.X2". */
export function sectionValue(sheet: ShapeSheet, name: string): CellValue | undefined {
  const found = sectionOf(name);
  return found?.section.read(sheet, found.rest);
}

/**
 * The counterpart of sectionValue: it resolves the name in the same way but returns a change that
 * the caller still has to apply. An unknown section gives undefined, just as an unknown cell does.
 */
export function sectionChange(sheet: ShapeSheet, name: string, value: CellValue): Change<Shape> | undefined {
  const found = sectionOf(name);
  return found?.section.write(sheet, found.rest, value);
}

/**
 * Only the first dot cuts, so "Prop.Cost.Label" gives the title "prop" and the rest "Cost.Label",
 * which the section takes apart itself. The title is lowered for the lookup; the rest keeps its
 * letter case. A name without a dot belongs to no section.
 */
function sectionOf(name: string): { section: Section; rest: string } | undefined {
  const dot = name.indexOf('.');
  if (dot < 0) return undefined;
  const title = name.slice(0, dot).toLowerCase();
  const rest = name.slice(dot + 1);
  const number = /^geometry(\d+)$/.exec(title)?.[1];
  if (number) return { section: geometrySection(Number(number)), rest };
  const section = SECTIONS.get(title);
  return section && { section, rest };
}

const LINK_COLUMNS: Columns<Hyperlink> = {
  address: {
    read: link => textValue(link.address ?? ''),
    // A write through the cell marks the address as put together. typedLink takes this mark off
    // again, so both must use the same field.
    write: (_, value) => ({ address: valueText(value), isMade: true }),
  },
  subaddress: { read: link => textValue(link.sub ?? ''), write: (_, value) => ({ sub: valueText(value) }) },
  description: { read: link => textValue(link.desc ?? ''), write: (_, value) => ({ desc: valueText(value) }) },
  newwindow: { read: link => flag(link.newWindow), write: (_, value) => ({ newWindow: truthOf(value) }) },
  default: { read: link => flag(link.isDefault) },
};

/**
 * The computed key lets one column serve four fields: a write changes just the field that the
 * column was made for.
 */
const actionFlag = (key: 'checked' | 'disabled' | 'flyout' | 'sep'): Column<ShapeAction> => ({
  read: action => flag(action[key]),
  write: (_, value) => ({ [key]: flagOf(value) }),
});

const ACTION_COLUMNS: Columns<ShapeAction> = {
  action: { read: action => textValue(action.action) },
  menu: { read: action => textValue(action.menu), write: (_, value) => ({ menu: valueText(value) }) },
  checked: actionFlag('checked'),
  disabled: actionFlag('disabled'),
  flyoutchild: actionFlag('flyout'),
  begingroup: actionFlag('sep'),
};

/**
 * Adapts sections that need only the shape, not the document, to the common signature.
 */
const ofShape = ({ read, write }: typeof PROP): Section => ({
  read: ({ s }, rest) => read(s, rest),
  write: ({ s }, rest, value) => write(s, rest, value),
});

/**
 * A name of the form Row_2 counts as a place before ids are compared, so it means index 1. When
 * neither fits the result is -1, at which a list holds nothing, and reads and writes then give
 * undefined.
 */
const linkAt = (s: Shape, row: string): number => {
  const place = placeOf(row);
  return place >= 0 ? place : (s.links?.findIndex(link => sameName(link.id, row)) ?? -1);
};

/** The row of a cell that holds the address of a link, by any of its names. */
function addressRow(name: string): string | undefined {
  const [, rest] = /^hyperlink\.(.*)$/is.exec(name) ?? [];
  const [row, column] = cutRow(rest ?? '', 'address');
  return rest !== undefined && column === 'address' ? row : undefined;
}

/**
 * The column may be left out: "Hyperlink.Row_1" and "Hyperlink.Row_1.Address" both count,
 * "Hyperlink.Row_1.Description" doesn't.
 */
export const isLinkAddress = (name: string): boolean => addressRow(name) !== undefined;

/** What a link no longer is when a person has typed into a cell: one whose address was put together. */
export function typedLink(s: Shape, name: string): Change<Shape> | undefined {
  const row = addressRow(name);
  const at = row === undefined ? -1 : linkAt(s, row);
  // Setting the field to undefined makes withRow take it away. A link without the mark needs no
  // change, so nothing is returned.
  return s.links?.[at]?.isMade ? { links: withRow(s.links, at, { isMade: undefined }) } : undefined;
}

const HYPERLINKS: Section = {
  read: ({ s }, rest) => {
    const [row, column] = cutRow(rest, 'address');
    return rowValue(s.links?.[linkAt(s, row)], LINK_COLUMNS, column);
  },
  write: ({ s }, rest, value) => {
    const [row, column] = cutRow(rest, 'address');
    const links = writtenRows(s.links, linkAt(s, row), LINK_COLUMNS, column, value);
    return links && { links };
  },
};

/**
 * Unlike links, actions are found by name alone; Row_1 finds one only if it is called that.
 */
const actionAt = (s: Shape, row: string): number => s.actions?.findIndex(action => sameName(action.name, row)) ?? -1;

const ACTIONS: Section = {
  read: ({ s }, rest) => {
    const [row, column] = cutRow(rest, 'action');
    return rowValue(s.actions?.[actionAt(s, row)], ACTION_COLUMNS, column);
  },
  write: ({ s }, rest, value) => {
    const [row, column] = cutRow(rest, 'action');
    const actions = writtenRows(s.actions, actionAt(s, row), ACTION_COLUMNS, column, value);
    return actions && { actions };
  },
};

/**
 * Numbers start at 1 without leading zeros, so X1 is the point at index 0.
 */
const CONNECTION_CELL = /^(X|Y|DirX|DirY|Type)([1-9]\d*)$/i;
/** What the Type cell of a connection point says; points that others plug into are the usual ones. */
export const CONNECTION_KINDS = [undefined, 'out', 'inout'] as const;

const CONNECTIONS: Section = {
  read: ({ doc, s }, rest) => {
    const [, column, number] = CONNECTION_CELL.exec(rest) ?? [];
    const point = column && shapeGeometry(doc, s).cxn[Number(number) - 1];
    if (!point) return undefined;
    switch (column.toLowerCase()) {
      case 'x':
        return inches(point.x * s.w);
      case 'y':
        // Points are stored as fractions of the size with y running down, while the cell counts up
        // from the bottom: with a height of 2, a stored 0.25 reads as (1 - 0.25) * 2 = 1.5.
        return inches((1 - point.y) * s.h);
      case 'dirx':
        return numValue(point.dir?.x ?? 0);
      case 'diry':
        // Adding 0 turns the -0 that negating a zero gives into a plain 0.
        return numValue(-(point.dir?.y ?? 0) + 0);
      default:
        // The position in the list is the number of the cell; a kind that isn't listed gives -1,
        // which is raised to 0.
        return numValue(Math.max(0, CONNECTION_KINDS.indexOf(point.kind as 'out' | 'inout' | undefined)));
    }
  },
  write: ({ doc, s }, rest, value) => {
    const [, column, number] = CONNECTION_CELL.exec(rest) ?? [];
    // A shape without points of its own starts from those of its geometry. The change then holds
    // the whole list, so after one write the shape has its own copy of all of them.
    const points = s.conns ?? shapeGeometry(doc, s).cxn;
    const at = Number(number) - 1;
    const point = column && points[at];
    if (!point) return undefined;
    const v = numberOf(value);
    const fields: Record<string, () => Partial<ConnPoint>> = {
      // A shape without width has no fraction to compute, and dividing would give infinity or NaN.
      x: () => ({ x: s.w ? v / s.w : 0 }),
      y: () => ({ y: s.h ? 1 - v / s.h : 0 }),
      dirx: () => ({ dir: { x: v, y: point.dir?.y ?? 0 } }),
      diry: () => ({ dir: { x: point.dir?.x ?? 0, y: -v + 0 } }),
      // A number outside the list gives undefined, which is the kind at index 0.
      type: () => ({ kind: CONNECTION_KINDS[wholeOf(value)] }),
    };
    // The pattern admits just the five names that have an entry here, so the lookup can't miss.
    return { conns: withRow(points, at, fields[column.toLowerCase()]!()) };
  },
};

/** Control handles of their own, as files bring them; every other shape shows its adjust values as controls. */
const CONTROLS: Section = {
  read: (sheet, rest) => {
    const { s } = sheet;
    const [row, column] = cutRow(rest, 'x');
    if (!s.controls?.length) {
      // An adjust value is a single number, so only the x column exists for it.
      const key = column === 'x' ? adjustKey(sheet, row) : undefined;
      return key === undefined ? undefined : numValue(adjusts(sheet)[key] ?? 0);
    }
    const handle = s.controls[controlAt(s, row)];
    if (!handle) return undefined;
    switch (column) {
      case 'x':
      case 'xdyn':
        return inches(handle.x);
      case 'y':
      case 'ydyn':
        return inches(handle.y);
      case 'xcon':
        return numValue(handle.xCon ?? 0);
      case 'ycon':
        return numValue(handle.yCon ?? 0);
      case 'prompt':
      case 'tip':
        return textValue(handle.prompt ?? '');
      case 'canglue':
        return boolValue(false);
      default:
        return undefined;
    }
  },
  write: (sheet, rest, value) => {
    const { s } = sheet;
    const [row, column] = cutRow(rest, 'x');
    if (!s.controls?.length) {
      const key = column === 'x' ? adjustKey(sheet, row) : undefined;
      // The other adjust values that the shape holds are spread in first, since the change
      // replaces the whole record.
      return key === undefined ? undefined : { adj: { ...s.adj, [key]: numberOf(value) } };
    }
    const at = controlAt(s, row);
    if (!s.controls[at]) return undefined;
    const change = (fields: Partial<ControlHandle>) => ({ controls: withRow(s.controls!, at, fields) });
    switch (column) {
      case 'x':
        return change({ x: numberOf(value) });
      case 'y':
        return change({ y: numberOf(value) });
      case 'xcon':
        return change({ xCon: wholeOf(value) });
      case 'ycon':
        return change({ yCon: wholeOf(value) });
      case 'prompt':
      case 'tip':
        return change({ prompt: optionalText(value) });
      default:
        return undefined;
    }
  },
};

/**
 * Here a name wins over a place, the reverse of linkAt. Callers must have checked that the shape
 * has controls.
 */
function controlAt(s: Shape, row: string): number {
  const named = s.controls!.findIndex(handle => sameName(handle.name, row));
  return named < 0 ? placeOf(row) : named;
}

const adjusts = ({ doc, s }: ShapeSheet): Record<string, number> => adjustsOf(doc, s);

function adjustKey(sheet: ShapeSheet, row: string): string | undefined {
  const values = adjusts(sheet);
  // Without a key of that name, Row_2 means the second key in the order of the record.
  return keyOf(values, row) ?? Object.keys(values)[placeOf(row)];
}

/**
 * Keys must be in lower case, as sectionOf lowers the title before it looks here. Geometry is
 * absent because its title carries a number.
 */
const SECTIONS: ReadonlyMap<string, Section> = new Map([
  ['prop', ofShape(PROP)],
  ['user', ofShape(USER)],
  ['scratch', ofShape(SCRATCH)],
  ['hyperlink', HYPERLINKS],
  ['actions', ACTIONS],
  ['connections', CONNECTIONS],
  ['controls', CONTROLS],
]);

const geometrySection = (n: number): Section => ({
  read: (sheet, rest) => geometryValue(sheet, n, rest),
  write: (sheet, rest, value) => geometryChange(sheet, n, rest, value),
});
