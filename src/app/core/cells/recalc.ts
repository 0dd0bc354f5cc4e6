import { isEqual } from '../equal.ts';
import { isGuardFormula } from '../formula/parse.ts';
import type { CellTarget } from '../model/sheet.ts';
import { stretched } from '../model/stretched.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { isDraft, plain } from '../update.ts';
import { applyChange, cellChange, getCell } from './cell.ts';
import { Evaluation, sameCellValue } from './evaluation.ts';
import { readersOf } from './readers.ts';

const hasFormulas = (record: { fx?: Record<string, string> }): boolean => {
  for (const _ in record.fx) return true;
  return false;
};

/** Whether the page, the document or any shape of the page holds a formula. */
export function pageHasFormulas(doc: Doc, page: Page): boolean {
  if (hasFormulas(plain(doc)) || hasFormulas(plain(page))) return true;
  const { shapes } = plain(page);
  for (const id in shapes) if (shapes[id]!.fx && hasFormulas(shapes[id]!)) return true;
  return false;
}

/**
 * Drops the formulas that the edit overrode, evaluates all others and writes what differs into the draft page and
 * document; the shapes it wrote join `changed`. `base` is the page as the edit left it, as a plain record. With `since`
 * nothing but these shapes has changed, and only what reads them is evaluated.
 */
export function recalcPageFormulas(
  doc: Doc,
  before: Page | undefined,
  page: Page,
  changed: Set<string>,
  base?: Page,
  since?: Iterable<string>,
): void {
  const wanted = base && since ? readersOf(base, since) : undefined;
  if (wanted ? wanted.size === 0 && !doc.fx && !base!.fx : !pageHasFormulas(doc, base ?? page)) return;

  const { startDoc, startPage, run } = runOver(doc, page);
  if (before) dropOverridden(run, before);

  const evaluateAll = (target: CellTarget, fx: Record<string, string> | undefined) => {
    for (const name in fx) run.cell(target, name);
  };
  evaluateAll({ t: 'page' }, startPage.fx);
  evaluateAll({ t: 'doc' }, startDoc.fx);
  for (const id of wanted ?? Object.keys(startPage.shapes)) {
    if (!startPage.shapes[id]!.fx) continue;
    const s = run.page.shapes[id]!;
    evaluateAll({ t: 'shape', s }, s.fx);
  }

  putShapes(page, startPage, run, changed);
  applyChange(page, difference(startPage, { ...run.page, shapes: startPage.shapes }));
  applyChange(doc, difference(startDoc, run.doc));
}

/**
 * Gives shapes that an edit has made anew what their formulas say. Without it the places and sizes that the edit gave
 * them would count as typed over the formulas.
 */
export function applyFormulas(doc: Doc, page: Page, ids: readonly string[]): void {
  if (!ids.some(id => page.shapes[id]!.fx)) return;
  const { startPage, run } = runOver(doc, page);
  for (const id of ids)
    for (const name in startPage.shapes[id]!.fx) run.cell({ t: 'shape', s: run.page.shapes[id]! }, name);
  putShapes(page, startPage, run, new Set());
}

/**
 * A run works on plain records, which are quick to read and whose geometry and style are kept. A page that is built in
 * place lends it copies, since what is kept for a record must not outlive a change of it.
 */
function runOver(doc: Doc, page: Page): { startDoc: Doc; startPage: Page; run: Evaluation } {
  const startDoc = plain(doc);
  const startPage = isDraft(page) ? plain(page) : withCopies(page);
  return { startDoc, startPage, run: new Evaluation(startDoc, startPage, { writes: true }) };
}

/** Writes the shapes of a run into the page; those that differ join `changed`. */
function putShapes(page: Page, start: Page, run: Evaluation, changed: Set<string>): void {
  for (const id of run.written) {
    if (applyChange(page.shapes[id]!, difference(start.shapes[id]!, run.page.shapes[id]!))) changed.add(id);
  }
}

function withCopies(page: Page): Page {
  const shapes = Object.fromEntries(Object.entries(page.shapes).map(([id, s]) => [id, { ...s }]));
  return { ...page, shapes };
}

/** The fields in which a record differs from an older one. */
function difference<T extends object>(old: T, next: T): Partial<T> {
  const change: Partial<T> = {};
  if (old === next) return change;
  for (const key of Object.keys({ ...old, ...next }) as (keyof T)[])
    if (old[key] !== next[key]) change[key] = next[key];
  return change;
}

/**
 * A value that the edit wrote into a cell replaces the cell's formula, unless that is guarded or gives just this value,
 * as it may for shapes that moved together. A cell whose value only followed another, such as a text width that follows
 * the shape's width, keeps its formula; so do members that went along with a new size of their group.
 */
function dropOverridden(run: Evaluation, before: Page): void {
  for (let round = 1; round <= MOST_ROUNDS; round++) {
    const { doc, page } = run;
    // A formula also holds when it gives its value from cells whose own formulas are overridden here. By these some may
    // have given theirs by chance: they are asked again without.
    const asStored = new Evaluation(doc, page, { asStored: true });
    const left = withoutOverridden(round < MOST_ROUNDS ? [new Evaluation(doc, page), asStored] : [asStored], before);
    if (left.length === 0) return;
    for (const shape of left) run.putShape(shape);
  }
}

const MOST_ROUNDS = 5;

/** The shapes that lose formulas, without these. */
function withoutOverridden(runs: readonly Evaluation[], before: Page): Shape[] {
  const { page } = runs[0]!;
  const left: Shape[] = [];
  const axes = copiedAxes(runs, before);
  for (const id in page.shapes) {
    const s = page.shapes[id]!;
    const old = before.shapes[id];
    if (!s.fx || old === s) continue;
    const isLeft = (name: string, text: string) =>
      old
        ? old.fx?.[name] === text && isOverridden(runs, before, old, s, name, text)
        : isCopiedPlace(runs, before, s, name, text, axes);
    const isGuarded = (name: string, text: string) => isGuardFormula(text) && !isElsewhere(old, s, name);
    const kept = Object.entries(s.fx).filter(([name, text]) => isGuarded(name, text) || !isLeft(name, text));
    if (kept.length === Object.keys(s.fx).length) continue;
    const { fx: _, ...rest } = s;
    left.push(kept.length ? { ...rest, fx: Object.fromEntries(kept) } : rest);
  }
  return left;
}

/** Whether a cell says where a shape stands in its group, and the shape has come into another: there it stands elsewhere. */
const isElsewhere = (old: Shape | undefined, s: Shape, name: string): boolean =>
  old !== undefined && s.parent !== old.parent && /^Pin[XY]$/i.test(name);

const PLACE = /^(Pin|Begin|End)[XY]$/i;

const axisOf = (name: string) => name.slice(-1).toLowerCase();

/** Whether formulas say the whole place of a shape, or an end of a line. */
const isWhollyTied = ({ kind, fx = {} }: Shape): boolean =>
  Object.keys(fx).filter(name => PLACE.test(name)).length > (kind === 'line' ? 0 : 1);

/** The axes on which some copies go without a formula: all that came with them do, or they would part. */
function copiedAxes(runs: readonly Evaluation[], before: Page): Set<string> {
  const { shapes } = runs[0]!.page;
  const axes = new Set<string>();
  for (const id in shapes) {
    if (before.shapes[id] || !isWhollyTied(shapes[id]!)) continue;
    for (const [name, text] of Object.entries(shapes[id]!.fx!)) {
      if (!isGuardFormula(text) && isCopiedPlace(runs, before, shapes[id]!, name, text)) axes.add(axisOf(name));
    }
  }
  return axes;
}

/**
 * Whether a new shape has the formula for its place from another one, which would take it there: a copy has a place of its
 * own, or it would hide its original. Notes along a margin stay there: the axis on which they are free tells them apart.
 */
function isCopiedPlace(
  runs: readonly Evaluation[],
  before: Page,
  s: Shape,
  name: string,
  formula: string,
  axes?: ReadonlySet<string>,
): boolean {
  if (!PLACE.test(name)) return false;
  // Members have their places from the new group.
  if (s.parent !== undefined && !before.shapes[s.parent]) return false;
  const { doc, page } = runs[0]!;
  const is = getCell(doc, page, { t: 'shape', s }, name);
  if (!is || runs.some(run => sameCellValue(run.formula({ t: 'shape', s }, formula), is))) return false;
  const isTied = isWhollyTied(s) || axes?.has(axisOf(name));
  const free = /x$/i.test(name) ? 'y' : 'x';
  return Object.values(before.shapes).some(
    old => old.fx?.[name] === formula && (isTied || Math.abs(old[free] - s[free]) < 1e-6),
  );
}

function isOverridden(
  runs: readonly Evaluation[],
  before: Page,
  old: Shape,
  s: Shape,
  name: string,
  formula: string,
): boolean {
  const { doc, page } = runs[0]!;
  const was = getCell(doc, before, { t: 'shape', s: old }, name);
  const is = getCell(doc, page, { t: 'shape', s }, name);
  if (!was || !is) return false;
  const isGiven = () => runs.some(run => sameCellValue(run.formula({ t: 'shape', s }, formula), is));
  // The new place may have the old value by chance.
  if (isElsewhere(old, s, name)) return !isGiven();
  if (sameCellValue(was, is)) return false;
  const member = stretchedMember(before, old, page, s);
  const along = member && getCell(doc, page, { t: 'shape', s: member }, name);
  if (along && sameCellValue(along, is)) return false;
  const stored = cellChange(doc, page, { t: 'shape', s }, name, is) ?? {};
  const isWritten = (Object.keys(stored) as (keyof Shape)[]).some(key => !isEqual(old[key], s[key]));
  return isWritten && !isGiven();
}

/** A shape as it would be had it only been stretched with its group; nothing when that has its old size. */
function stretchedMember(before: Page, old: Shape, page: Page, s: Shape): Shape | undefined {
  if (s.parent === undefined || s.parent !== old.parent) return undefined;
  const [was, is] = [before.shapes[s.parent], page.shapes[s.parent]];
  if (!was || !is || (was.w === is.w && was.h === is.h)) return undefined;
  return { ...old, ...stretched(old, is.w / (was.w || 1), is.h / (was.h || 1)) };
}
