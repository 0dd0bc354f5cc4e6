import { FRAME_CELLS } from './frame-cells.ts';
import { OTHER_CELLS } from './other-cells.ts';
import type { ShapeCell, ShapeCells } from './shape-cell.ts';
import { STYLE_CELLS } from './style-cells.ts';

/** The cells that shapes have under a name of their own. */
export const NAMED_CELLS: ShapeCells = { ...FRAME_CELLS, ...STYLE_CELLS, ...OTHER_CELLS };

const PAGE_CELL_NAMES = [
  'PageWidth',
  'PageHeight',
  'PageScale',
  'DrawingScale',
  'DrawingSizeType',
  'XGridSpacing',
  'YGridSpacing',
  'XRulerOrigin',
  'YRulerOrigin',
  'XGridOrigin',
  'YGridOrigin',
];

/** The proper form of cell names by their upper-case form. */
export const CELL_NAMES: ReadonlyMap<string, string> = new Map(
  [...Object.keys(NAMED_CELLS), ...PAGE_CELL_NAMES].map(name => [name.toUpperCase(), name]),
);

const SECTION = /^(prop|user|scratch|connections|geometry\d+|controls|hyperlink|actions)\.(.*)$/is;
const ROWLESS = /^(?:scratch|connections|geometry)/i;
const MIXED_CASE: readonly [RegExp, string][] = [
  [/^DIRX/, 'DirX'],
  [/^DIRY/, 'DirY'],
  [/^NOFILL/, 'NoFill'],
  [/^NOLINE/, 'NoLine'],
  [/^NOSHOW/, 'NoShow'],
  [/^TYPE/, 'Type'],
];

/** The form of a cell name under which formulas are stored. */
export function canonicalCellName(name: string): string {
  const full = normalizeControlsName(name);
  const known = CELL_NAMES.get(full.toUpperCase());
  if (known) return known;
  const [, section, rest = ''] = SECTION.exec(full) ?? [];
  if (!section) return full;
  const title = section[0]!.toUpperCase() + section.slice(1).toLowerCase();
  if (!ROWLESS.test(section)) return `${title}.${rest}`;
  return `${title}.${MIXED_CASE.reduce((text, [form, proper]) => text.replace(form, proper), rest.toUpperCase())}`;
}

/** Writes out the short names of control handles: Controls.X2 is Controls.Row_2.X, Controls.Grip is Controls.Grip.X. */
export function normalizeControlsName(name: string): string {
  if (!/^controls\./i.test(name)) return name;
  const rest = name.slice(9);
  const short = /^([xy])(\d+)$/i.exec(rest);
  if (short) return `Controls.Row_${short[2]}.${short[1]!.toUpperCase()}`;
  return rest.includes('.') ? name : `Controls.${rest}.X`;
}

const CELLS_BY_KEY = new Map(Object.entries(NAMED_CELLS).map(([name, cell]) => [name.toUpperCase(), cell]));

export const namedCell = (name: string): ShapeCell | undefined => CELLS_BY_KEY.get(name.toUpperCase());
