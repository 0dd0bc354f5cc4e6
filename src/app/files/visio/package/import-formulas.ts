import { getCell } from '../../../core/cells/cell.ts';
import { evalFormula } from '../../../core/cells/formula.ts';
import { canonicalCellName, NAMED_CELLS } from '../../../core/cells/names.ts';
import { geomFromVgeom } from '../../../core/cells/vgeom.ts';
import { FUNCTION_NAMES } from '../../../core/formula/functions.ts';
import { parseFormula } from '../../../core/formula/parse.ts';
import type { FormulaNode } from '../../../core/formula/types.ts';
import { isError } from '../../../core/formula/value.ts';
import { shapeByName } from '../../../core/model/sheet.ts';
import { runsCommands } from '../../../core/store/macros.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { isGroupShare } from '../group-share.ts';
import { givesSameEnd } from '../line-end-cells.ts';
import { PRIVATE_ROWS } from '../private-rows.ts';
import type { FormulaQueueEntry, PageImportState } from './page-state.ts';
import { inheritedFormula, type RawShape, type VisioRow } from './raw-shape.ts';
import { EVENT_CELLS, ownFormula } from './read-sections.ts';

/** Cells whose formulas only say where pin, text and picture lie in the box. */
const PLACING = /^(?:LocPin|Txt|Img)/;

const FORMULA_CELLS = Object.keys(NAMED_CELLS).filter(name => /^[A-Za-z]+$/.test(name) && !PLACING.test(name));

/** The ends of a line say these. */
const OF_BOXES = new Set(['PinX', 'PinY', 'Width', 'Height', 'Angle', 'FlipX', 'FlipY']);

const LINE_ENDS = new Set(['BeginArrow', 'EndArrow']);

/** Cells of formatted text whose formulas stand in the first row of a section. */
const TEXT_CELLS = {
  Character: ['Char', 'Size Font Color Style Case Pos Strikethru Letterspace ColorTrans'.split(' ')],
  Paragraph: ['Para', 'HorzAlign IndFirst IndLeft IndRight SpLine SpBefore SpAfter Bullet BulletStr'.split(' ')],
} as const;

const known = new Set(FUNCTION_NAMES);

/** Keeps the formulas that work on the page as it was read. */
export function importFormulas(doc: Doc, { page, fxq, idMap }: PageImportState): void {
  const names = shapeNames(fxq);
  const translate = (formula: string) => translated(formula, names, idMap);
  const usable = (shape: Shape, name: string, formula: string | undefined) => {
    const text = formula && translate(formula);
    return text && formulaUsable(doc, page, shape, name, text) ? text : undefined;
  };
  for (const { id, raw, chain, own } of fxq) {
    const shape = page.shapes[id];
    if (!shape) continue;
    importActions(shape, raw, formula => translate(formula) ?? formula);
    const fx: Record<string, string> = {};
    for (const [name, formula] of ownFormulas(raw)) {
      if (isPlainValue(formula) || isGroupShare(formula) || (shape.kind === 'line' && OF_BOXES.has(name))) continue;
      if (LINE_ENDS.has(name) && !own && !givesSameEnd(formula)) continue;
      const text = usable(shape, name, formula);
      if (text) fx[canonicalCellName(name)] = text;
    }
    if (shape.vgeom && shape.controls) {
      const driving = handleFormulas(shape, raw, chain).map(
        ([name, formula]) => [canonicalCellName(name), usable(shape, name, formula)] as const,
      );
      if (driving.length && driving.every(([, text]) => text)) {
        Object.assign(fx, Object.fromEntries(driving));
        geomFromVgeom(shape);
      } else {
        delete shape.vgeom;
        delete shape.controls;
      }
    }
    if (Object.keys(fx).length) shape.fx = fx;
  }
}

/**
 * What a shape does at events and from its menu names shapes as well. The macros that it runs are there when the file is
 * one of this program.
 */
function importActions(shape: Shape, raw: RawShape, translate: (formula: string) => string): void {
  const rows = [...(raw.sections.get('User')?.rows.values() ?? [])];
  const isOwn = rows.some(({ n }) => n === PRIVATE_ROWS.shape);
  for (const [event, name] of EVENT_CELLS) {
    const formula = ownFormula(raw.cells.get(name)?.f);
    if (!formula || !(shape.events?.[event] || (isOwn && runsCommands(formula)))) continue;
    shape.events = { ...shape.events, [event]: translate(formula) };
  }
  if (!shape.actions || !raw.sections.has('Actions')) return;
  shape.actions = shape.actions.map(action => ({ ...action, action: translate(action.action) }));
}

/** The numbers of shapes by their names in lower case. */
function shapeNames(fxq: readonly FormulaQueueEntry[]): Map<string, string> {
  const names = new Map<string, string>();
  for (const { raw } of fxq) {
    for (const name of [raw.nameU, raw.name]) if (name) names.set(name.toLowerCase(), raw.id);
  }
  return names;
}

const SHEET = /(?<![\p{L}\p{N}_."])(?:([\p{L}_][\p{L}\p{N}_.]*)|'([^']*)')!/gu;

/** Colours that a theme gives are references into it already. */
const THEMED = /THEMEVAL|THEMEGUARD/i;

/** The formula with the new names of the shapes that it names; nothing when one of them isn't on the page. */
function translated(
  formula: string,
  names: ReadonlyMap<string, string>,
  idMap: ReadonlyMap<string, string>,
): string | undefined {
  if (formula.includes('[') || THEMED.test(formula)) return undefined;
  let isWhole = true;
  const text = formula.replace(SHEET, (reference, plain: string | undefined, quoted: string | undefined) => {
    const name = plain ?? quoted ?? '';
    if (/^(?:thepage|thedoc)$/i.test(name)) return reference;
    const id = idMap.get(/^sheet\.(\d+)$/i.exec(name)?.[1] ?? names.get(name.toLowerCase()) ?? '');
    if (id === undefined) isWhole = false;
    return `Sheet.${id?.slice(1)}!`;
  });
  return isWhole ? text : undefined;
}

/** The formulas of a page that the program itself wrote; those that name shapes which are gone are left out. */
export const shownFormulas = (
  formulas: Record<string, string>,
  idMap: ReadonlyMap<string, string>,
): Record<string, string> =>
  Object.fromEntries(
    Object.entries(formulas).flatMap(([name, formula]) => {
      const text = translated(formula, new Map(), idMap);
      return text === undefined ? [] : [[name, text]];
    }),
  );

/** Whether the formula only says the value, which the record has anyway. */
const isPlainValue = (formula: string): boolean =>
  /^\s*=?\s*-?[\d.]+(?:e[+-]?\d+)?\s*[a-z%]*\.?\s*$|^\s*"[^"]*"\s*$/i.test(formula);

/** The formulas of the shape's own cells, by cell name. */
function* ownFormulas(raw: RawShape): Generator<[string, string]> {
  for (const name of FORMULA_CELLS) {
    const formula = ownFormula(raw.cells.get(name)?.f);
    if (formula) yield [name, formula];
  }
  const rows = (section: string): VisioRow[] => [...(raw.sections.get(section)?.rows.values() ?? [])];
  for (const [section, prefix] of [
    ['User', 'User.'],
    ['Property', 'Prop.'],
  ] as const) {
    for (const { n, cells } of rows(section)) {
      const formula = ownFormula(cells.get('Value')?.f);
      if (n && formula) yield [prefix + n.replace(/^(?:User|Prop)\./i, ''), formula];
    }
  }
  for (const [i, { cells }] of rows('Scratch').entries()) {
    for (const letter of 'XYABCD') {
      const formula = ownFormula(cells.get(letter)?.f);
      if (formula) yield [`Scratch.${letter}${i + 1}`, formula];
    }
  }
  for (const [section, [prefix, names]] of Object.entries(TEXT_CELLS)) {
    const [first] = rows(section);
    for (const name of names) {
      const formula = ownFormula(first?.cells.get(name)?.f);
      if (formula) yield [`${prefix}.${name}`, formula];
    }
  }
}

/** The formulas by which control handles drive an outline. */
function handleFormulas(shape: Shape, raw: RawShape, chain: readonly RawShape[]): [string, string][] {
  const found: [string, string][] = [];
  const add = (name: string, formula: string | undefined) => {
    if (formula) found.push([name, formula]);
  };
  for (const { n, rows } of shape.vgeom!) {
    for (const { ix, v } of rows) {
      for (const cell of Object.keys(v)) {
        add(`Geometry${n}.${cell}${ix}`, inheritedFormula(raw, chain, `Geometry|${n - 1}`, String(ix), cell));
      }
    }
  }
  const sections = [raw, ...chain].flatMap(({ sections }) => sections.get('Controls') ?? []);
  for (const [i, { name }] of shape.controls!.entries()) {
    // Rows go by their number where they have one beside the name.
    const row = sections.flatMap(({ rows }) => [...rows]).find(([, { n }], place) => (n ? n === name : place === i));
    for (const axis of ['X', 'Y']) {
      add(`Controls.${name}.${axis}`, inheritedFormula(raw, chain, 'Controls', row?.[0] ?? name, axis));
    }
  }
  return found;
}

/** Whether a formula can be worked out where it stands, with the functions and cells that there are. */
function formulaUsable(doc: Doc, page: Page, shape: Shape, cell: string, formula: string): boolean {
  const target = { t: 'shape', s: shape } as const;
  const resolves = (node: FormulaNode): boolean => {
    switch (node.t) {
      case 'call':
        return known.has(node.name.toUpperCase()) && node.args.every(resolves);
      case 'bin':
        return resolves(node.a) && resolves(node.b);
      case 'neg':
      case 'pct':
        return resolves(node.a);
      case 'ref': {
        if (/^thetext$/i.test(node.cell)) return true;
        const sheet = node.sheet?.toLowerCase();
        if (sheet === 'thepage') return getCell(doc, page, { t: 'page' }, node.cell) !== undefined;
        if (sheet === 'thedoc') return getCell(doc, page, { t: 'doc' }, node.cell) !== undefined;
        const other = node.sheet === undefined ? shape : shapeByName(page, node.sheet);
        return other !== undefined && getCell(doc, page, { t: 'shape', s: other }, node.cell) !== undefined;
      }
      default:
        return true;
    }
  };
  try {
    if (!resolves(parseFormula(formula))) return false;
  } catch {
    return false;
  }
  if (!/^(?:user|prop|scratch)\./i.test(cell) && !getCell(doc, page, target, cell)) return false;
  return !isError(evalFormula(doc, page, target, formula));
}
