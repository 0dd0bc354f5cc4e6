import { NAMED_CELLS } from '../../../core/cells/names.ts';
import type { RawShape, VisioCell } from './raw-shape.ts';
import { ownFormula } from './read-sections.ts';

/** Cells whose formulas only say where pin, text and picture lie in the box. */
const PLACING = /^(?:LocPin|Txt|Img)/;

const FORMULA_CELLS = new Set(Object.keys(NAMED_CELLS).filter(name => /^[A-Za-z]+$/.test(name) && !PLACING.test(name)));

/** Cells of formatted text whose formulas stand in the first row of a section. */
const TEXT_CELLS = {
  Character: ['Char', 'Size Font Color Style Case Pos Strikethru Letterspace ColorTrans'.split(' ')],
  Paragraph: ['Para', 'HorzAlign IndFirst IndLeft IndRight SpLine SpBefore SpAfter Bullet BulletStr'.split(' ')],
} as const;

/** The cells of one shape or master that may have formulas, by cell name. */
function* cellsOf({ cells, sections }: RawShape): Generator<[string, VisioCell]> {
  for (const entry of cells) if (FORMULA_CELLS.has(entry[0])) yield entry;
  const rows = (section: string) => [...(sections.get(section)?.rows.values() ?? [])];
  for (const [section, prefix] of [
    ['User', 'User.'],
    ['Property', 'Prop.'],
  ] as const) {
    for (const { n, cells } of rows(section)) {
      const value = cells.get('Value');
      if (n && value) yield [prefix + n.replace(/^(?:User|Prop)\./i, ''), value];
    }
  }
  for (const { n, cells } of rows('Actions')) {
    for (const column of ['Menu', 'Checked', 'Disabled', 'BeginGroup', 'FlyoutChild']) {
      const cell = cells.get(column);
      if (n && cell) yield [`Actions.${n.replace(/^Actions\./i, '')}.${column}`, cell];
    }
  }
  for (const [i, { cells }] of rows('Scratch').entries()) {
    for (const letter of 'XYABCD') {
      const cell = cells.get(letter);
      if (cell) yield [`Scratch.${letter}${i + 1}`, cell];
    }
  }
  for (const [section, [prefix, names]] of Object.entries(TEXT_CELLS)) {
    const [first] = rows(section);
    for (const name of names) {
      const cell = first?.cells.get(name);
      if (cell) yield [`${prefix}.${name}`, cell];
    }
  }
}

export interface RawFormula {
  name: string;
  formula: string;
  cell: VisioCell;
  /** The shape of a master that has it, and names others by their numbers there; nothing for one of the shape itself. */
  master?: RawShape;
  /** The file says what it gives for this shape. */
  hasValue: boolean;
}

/** The formulas of a shape's cells, and those of its master where the shape leaves them to that. */
export function rawFormulas(raw: RawShape, chain: readonly RawShape[]): RawFormula[] {
  const found = new Map<string, RawFormula | undefined>();
  const withValue = new Set<string>();
  for (const source of [raw, ...chain]) {
    for (const [name, cell] of cellsOf(source)) {
      const { v, f = '' } = cell;
      if (found.has(name) || !(v || f)) continue;
      if (source === raw && v) withValue.add(name);
      if (/^inh$/i.test(f)) continue;
      const formula = ownFormula(f);
      const entry = { name, formula, cell, hasValue: withValue.has(name), ...(source !== raw && { master: source }) };
      found.set(name, formula ? entry : undefined);
    }
  }
  return [...found.values()].filter(entry => entry !== undefined);
}
