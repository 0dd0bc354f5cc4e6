import { canonicalCellName } from '../../../core/cells/names.ts';
import { geomFromVgeom } from '../../../core/cells/vgeom.ts';
import { runsCommands } from '../../../core/store/macros.ts';
import type { Page, Shape, ShapeAction, TextRun } from '../../../core/types/index.ts';
import { isGroupShare } from '../group-share.ts';
import { givesSameEnd } from '../line-end-cells.ts';
import { PRIVATE_ROWS } from '../private-rows.ts';
import { formulaValue, isSettled } from './formula-value.ts';
import type { VisioImportContext } from './import-context.ts';
import { dropUnneeded, isHelper, type KeptFormulas } from './needed-formulas.ts';
import type { FormulaQueueEntry, PageImportState } from './page-state.ts';
import { type RawFormula, rawFormulas } from './raw-formulas.ts';
import { inheritedFormula, type RawShape } from './raw-shape.ts';
import { EVENT_CELLS, ownFormula } from './read-sections.ts';

/** The ends of a line say these. */
const OF_BOXES = new Set(['PinX', 'PinY', 'Width', 'Height', 'Angle', 'FlipX', 'FlipY']);

const LINE_ENDS = new Set(['BeginArrow', 'EndArrow']);

/**
 * Keeps the formulas that work on the page as it was read, and give there what the file says. Gives whether some have
 * yet to be worked out: those that a shape has from its master without a value of its own.
 */
export function importFormulas(
  { doc, provenFormulas }: VisioImportContext,
  { page, fxq, idMap }: PageImportState,
): boolean {
  let isDue = false;
  /** They wait, since all are compared with what the file says. */
  const kept: KeptFormulas[] = [];
  const ofPage: Numbering = { names: shapeNames(fxq.map(({ raw }) => raw)), ids: idMap };
  const ofMasters = masterNumberings(page, fxq);
  for (const { id, raw, chain, own } of fxq) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const translate = (formula: string, master?: RawShape) =>
      translated(formula, (master && ofMasters.get(id)?.get(master)) ?? ofPage, own !== undefined);
    const usable = (name: string, formula: string | undefined, from?: RawFormula) => {
      const text = formula && translate(formula, from?.master);
      const value = text && formulaValue(doc, page, shape, name, text);
      if (!value) return undefined;
      // The program itself wrote what they gave.
      if (own || isSettled(doc, page, shape, name, text, value)) {
        if (from) provenFormulas.add(from.cell);
        return text;
      }
      if (!from || from.hasValue || !provenFormulas.has(from.cell)) return undefined;
      isDue = true;
      return text;
    };
    importActions(shape, raw, chain, translate);
    const formulas: Record<string, string> = {};
    const helpers = new Set<string>();
    for (const from of rawFormulas(raw, chain)) {
      const { name, formula, master } = from;
      if (isPlainValue(formula) || isGroupShare(formula) || (shape.kind === 'line' && OF_BOXES.has(name))) continue;
      // Menus of other programs are built on cells that only serve them.
      if (!own && name.startsWith('Actions.')) continue;
      if (LINE_ENDS.has(name) && !own && !givesSameEnd(formula)) continue;
      if (master && (IS_STRETCHED.test(formula) || !namesCells(formula))) continue;
      const text = usable(name, formula, from);
      if (!text) continue;
      formulas[canonicalCellName(name)] = text;
      if (master && isHelper(name)) helpers.add(canonicalCellName(name));
    }
    if (shape.vgeom && shape.controls) {
      const driving = handleFormulas(shape, raw, chain).map(
        ([name, formula]) => [canonicalCellName(name), usable(name, formula)] as const,
      );
      if (driving.length && driving.every(([, text]) => text)) {
        Object.assign(formulas, Object.fromEntries(driving));
        geomFromVgeom(shape);
      } else {
        delete shape.vgeom;
        delete shape.controls;
      }
    }
    // Another program may have given the cell another value since.
    for (const [name, formula] of Object.entries(own?.fx ?? {})) {
      const text = translate(formula);
      const value = text && formulaValue(doc, page, shape, name, text);
      if (value && isSettled(doc, page, shape, name, text, value)) formulas[name] ??= text;
    }
    kept.push({ shape, formulas, helpers });
  }
  dropUnneeded(kept);
  for (const { shape, formulas } of kept) if (Object.keys(formulas).length) shape.fx = formulas;
  return isDue;
}

/**
 * What a shape does at events and from its menu names shapes as well. The macros that it runs are there when the file is
 * one of this program.
 */
function importActions(
  shape: Shape,
  raw: RawShape,
  chain: readonly RawShape[],
  translate: (formula: string, master?: RawShape) => string | undefined,
): void {
  const rows = [...(raw.sections.get('User')?.rows.values() ?? [])];
  const isOwn = rows.some(({ n }) => n === PRIVATE_ROWS.shape);
  for (const [event, name] of EVENT_CELLS) {
    const own = ownFormula(raw.cells.get(name)?.f);
    const formula = own || shape.events?.[event];
    if (!formula || !(shape.events?.[event] || (isOwn && runsCommands(formula)))) continue;
    const master = own ? undefined : chain.find(({ cells }) => ownFormula(cells.get(name)?.f));
    shape.events = { ...shape.events, [event]: translate(formula, master) ?? formula };
  }
  if (!shape.actions) return;
  /** A shape may have some rows or cells of its own, and the others from its master. */
  const sourceOf = ({ action }: ShapeAction) =>
    [raw, ...chain].find(({ sections }) =>
      [...(sections.get('Actions')?.rows.values() ?? [])].some(({ cells }) => cells.get('Action')?.f === action),
    );
  shape.actions = shape.actions.map(action => {
    const source = sourceOf(action);
    return { ...action, action: translate(action.action, source === raw ? undefined : source) ?? action.action };
  });
}

/**
 * Makes the fields of the program's own texts name the shapes of the page; one whose shape is gone is a text like any other.
 * Fields of other programs that name shapes are read as texts.
 */
export function importFields({ page, fxq, idMap }: PageImportState): void {
  const isOfOthers = ({ f }: TextRun) => f?.type === 'formula' && f.arg?.includes('!');
  const redirected = (run: TextRun): TextRun => {
    if (!isOfOthers(run)) return run;
    const { f, ...text } = run;
    const arg = translated(f!.arg!, { names: new Map(), ids: idMap });
    return arg === undefined ? text : { ...run, f: { ...f!, arg } };
  };
  for (const { id } of fxq) {
    const text = page.shapes[id]?.text;
    if (!text?.paras.some(({ runs }) => runs.some(isOfOthers))) continue;
    page.shapes[id]!.text = { ...text, paras: text.paras.map(para => ({ ...para, runs: para.runs.map(redirected) })) };
  }
}

/** How formulas name shapes: numbers by their names in lower case, and the shapes by their numbers. */
interface Numbering {
  names: Map<string, string>;
  ids: Map<string, string>;
}

/** Of several shapes with the same name, formulas mean the first. */
function shapeNames(shapes: readonly RawShape[]): Map<string, string> {
  const names = new Map<string, string>();
  for (const { id, nameU, name } of shapes) {
    for (const each of [nameU, name]) if (each && !names.has(each.toLowerCase())) names.set(each.toLowerCase(), id);
  }
  return names;
}

/** How the masters' shapes name each other, and the shapes that they became on the page: by page shape and master shape. */
function masterNumberings({ shapes }: Page, fxq: readonly FormulaQueueEntry[]) {
  const found = new Map<string, Map<RawShape, Numbering>>();
  for (const { id, chain } of fxq) {
    const around = [...(found.get(shapes[id]?.parent ?? '') ?? [])];
    const numberings = new Map<RawShape, Numbering>();
    for (const source of chain) {
      const instance = around.find(([group]) => group.children.includes(source))?.[1];
      const numbering = instance ?? { names: new Map(), ids: new Map() };
      numbering.ids.set(source.id, id);
      for (const [name, number] of shapeNames([source])) numbering.names.set(name, number);
      numberings.set(source, numbering);
    }
    found.set(id, numberings);
  }
  return found;
}

const SHEET = /(?<![\p{L}\p{N}_."])(?:([\p{L}_][\p{L}\p{N}_.]*)|'([^']*)')!/gu;

/** How the program itself ties the colour of a fill or a line to the theme. */
const TIED = /^THEMEVAL\("(?:Fill|Line)Color"\)$/;

/** Colours that a theme gives are references into it already. What people wrote into a cell here stays as it is. */
const isOfTheme = (formula: string, isOwn: boolean): boolean => (isOwn ? TIED : /THEMEVAL|THEMEGUARD/i).test(formula);

/**
 * The formula with the new names of the shapes that it names; nothing when one of them isn't on the page. `isOwn` says that
 * this program wrote it.
 */
function translated(formula: string, { names, ids }: Numbering, isOwn = false): string | undefined {
  if (formula.includes('[') || isOfTheme(formula, isOwn)) return undefined;
  let isWhole = true;
  const text = formula.replace(SHEET, (reference, plain: string | undefined, quoted: string | undefined) => {
    const name = plain ?? quoted ?? '';
    if (/^(?:thepage|thedoc)$/i.test(name)) return reference;
    const id = ids.get(/^sheet\.(\d+)$/i.exec(name)?.[1] ?? names.get(name.toLowerCase()) ?? '');
    if (id === undefined) isWhole = false;
    return `Sheet.${id?.slice(1)}!`;
  });
  return isWhole ? text : undefined;
}

/** The formulas of a page that the program itself wrote; those that name shapes which are gone are left out. */
export const shownFormulas = (formulas: Record<string, string>, ids: Map<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(formulas).flatMap(([name, formula]) => {
      const text = translated(formula, { names: new Map(), ids });
      return text === undefined ? [] : [[name, text]];
    }),
  );

/** Whether the formula only says the value, which the record has anyway. */
const isPlainValue = (formula: string): boolean =>
  /^\s*=?\s*-?[\d.]+(?:e[+-]?\d+)?\s*[a-z%]*\.?\s*$|^\s*"[^"]*"\s*$/i.test(formula);

/** A part of a group's size, which members have without a formula. */
const IS_STRETCHED = /^Sheet\.\d+!(?:Width|Height)\*-?[\d.]+$/;

/** A formula that names no cell gives the same for ever, and needn't be taken over from a master. */
const namesCells = (formula: string): boolean =>
  /[\p{L}_][\p{L}\p{N}_.]*(?![\p{L}\p{N}_.]|\s*\()/u.test(formula.replace(/"[^"]*"|\d\s*\p{L}+/gu, ''));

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
