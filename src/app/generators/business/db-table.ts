import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, ResolvedGeom, Segments, Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { enlarged } from '../magnified.ts';
import { fittingSize, inOneLine, textWidth } from '../text-width.ts';
import { rowScale } from './row-scale.ts';

export interface TableColumn {
  name: string;
  type?: string;
  /** "PK", "FK", "PK,FK", "UK" or "FK,UK". */
  key?: string;
  nullable?: boolean;
  /** The capitals of its name count. */
  exact?: boolean;
}

export interface DbTable {
  /** Its schema may stand before it, as in "sales.users". */
  name: string;
  /** The points in its name part no schema from it. */
  isDotted?: boolean;
  /** The capitals of its name count. */
  exact?: boolean;
  /** The one that it is in, where its name doesn't say it. */
  schema?: string;
  cols: TableColumn[];
  /** Columns, by their names, that have no values twice together. */
  unique?: string[][];
}

/** The sets of columns that are unique only together. */
export const uniqueSets = ({ cols, unique }: DbTable): TableColumn[][] =>
  (Array.isArray(unique) ? unique : []).flatMap(names => {
    const set = Array.isArray(names) ? names.flatMap(name => cols.find(column => column.name === name) ?? []) : [];
    return set.length > 1 && set.length === names.length ? [set] : [];
  });

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    table?: DbTable;
    /** "idef1x" writes the name above the box of a database table. */
    notation?: string;
    /** An entity that another one identifies; its corners are round. */
    dependent?: boolean;
  }
}

const { rect, line, P, sides } = PATH_KIT;

const TABLE_HEADER_H = 0.3;
const TABLE_ROW_H = 0.19;
/** Between the header and the first row. */
const GAP = 0.03;
/** Width of the column of keys. */
const KEYS = 0.32;

/** What the names of columns take of the room beside their keys; their types have the rest. */
const NAMES = 0.55;

/** How wide a table has to be to show its rows whole, with letters of the usual size. */
export const tableWidth = ({ cols }: DbTable): number =>
  KEYS +
  Math.max(
    0,
    ...cols.map(({ name }) => textWidth(name, 8) / NAMES),
    ...cols.map(({ type = '' }) => (textWidth(type, 7) + 0.05) / (1 - NAMES)),
  );

const SAMPLE: DbTable = {
  name: 'Table',
  cols: [
    { name: 'ID', type: 'int', key: 'PK' },
    { name: 'Name', type: 'varchar(50)' },
  ],
};

const isPrimary = ({ key }: TableColumn) => Boolean(key?.includes('PK'));

/** A rectangle whose corners are round, a little flatter than circles. */
function softRect(w: number, h: number): Segments {
  const f = Math.min(0.12, w / 4, h / 4);
  const k = 0.45 * f;
  return [
    [0, f, 0],
    [1, w - f, 0],
    [2, w - k, 0, w, k, w, f],
    [1, w, h - f],
    [2, w, h - k, w - k, h, w - f, h],
    [1, f, h],
    [2, k, h, 0, h - k, 0, h - f],
    [1, 0, f],
    [2, 0, k, k, 0, f, 0],
    [3],
  ];
}

/** One connection point for each column on either side: first all left ones, then all right ones. */
function rowPoints(rows: number, top: number, h: number): ConnPoint[] {
  const side = (x: number): ConnPoint[] =>
    Array.from({ length: rows }, (_, i) => ({
      x,
      y: h ? (top + (i + 0.5) * TABLE_ROW_H) / h : 0.5,
      dir: { x: x ? 1 : -1, y: 0 },
    }));
  return [...side(0), ...side(1)];
}

/** How much larger than usual the rows of a table are drawn. */
export const tableScale = (shape: Pick<Shape, 'style' | 'sol' | 'h'>, h = shape.h): number =>
  rowScale(shape, h, TABLE_HEADER_H + GAP + (shape.sol?.table ?? SAMPLE).cols.length * TABLE_ROW_H);

const headerOf = ({ sol }: Pick<Shape, 'sol'>) => (sol?.notation === 'idef1x' ? 0 : TABLE_HEADER_H);

/** How far the middle of a row lies below the upper edge of its table. */
export const tableRowAt = (shape: Shape, row: number): number =>
  tableScale(shape) * (headerOf(shape) + GAP + (row + 0.5) * TABLE_ROW_H);

GENERATORS.dbTable = (shape, w, h) => enlarged((w, h) => drawTable(shape, w, h), tableScale(shape, h), w, h);

function drawTable(shape: Shape, w: number, h: number): ResolvedGeom {
  const { sol } = shape;
  const { name, cols } = sol?.table ?? SAMPLE;
  const idef1x = sol?.notation === 'idef1x';
  const header = headerOf(shape);
  const top = header + GAP;
  const outline = idef1x && sol?.dependent ? softRect(w, h) : rect(0, 0, w, h);
  const rules = line({ x: KEYS, y: header }, { x: KEYS, y: h });
  const keys = cols.filter(isPrimary).length;
  // A line that parts the keys from the rest would part others where these don't come first.
  if (keys && cols.slice(0, keys).every(isPrimary)) {
    const y = top + keys * TABLE_ROW_H + 0.01;
    rules.push(...line({ x: 0, y }, { x: w, y }));
  }
  const paths = [
    P(outline, 'white'),
    ...(idef1x ? [] : [P(rect(0, 0, w, header), 'norm', true, false)]),
    P(outline, 'none'),
    P(rules, 'line', false),
  ];

  const title: TextItem = {
    ...(idef1x
      ? { x: 0, y: -0.26, w, h: 0.24, align: 'left', color: '@dk1' }
      : { x: 0, y: 0, w, h: header, color: 'light', isOnFill: true }),
    text: name,
    size: 9,
    bold: true,
    isTitle: true,
  };
  const nameW = NAMES * (w - KEYS);
  const sets = uniqueSets(sol?.table ?? SAMPLE);
  const rows = cols.flatMap((column, i): TextItem[] => {
    const row = { y: top + i * TABLE_ROW_H, h: TABLE_ROW_H, color: '@dk1', oneLine: true };
    const { name, type } = column;
    const together = sets.flatMap((set, k) => (set.includes(column) ? [`U${k + 1}`] : []));
    const key = [column.key, ...together].filter(Boolean).join(',');
    const items: TextItem[] = [
      { ...row, x: 0.03, w: 0.28, text: key, size: fittingSize(key, 7, 0.31, TABLE_ROW_H), bold: true, align: 'left' },
      { ...row, x: 0.37, w: nameW, text: inOneLine(name, 8, nameW), size: 8, bold: isPrimary(column), align: 'left' },
    ];
    const typeW = w - KEYS - nameW - 0.05;
    if (type)
      items.push({
        ...row,
        x: KEYS + nameW,
        w: typeW,
        text: inOneLine(type, 7, typeW),
        size: 7,
        color: 'dim',
        align: 'right',
      });
    return items;
  });
  const text = textRect(0, title.y, w, title.y + title.h);
  return drawing(paths, text, [...sides, ...rowPoints(cols.length, top, h)], [title, ...rows]);
}
