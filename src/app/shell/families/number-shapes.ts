import { applyChange } from '../../core/cells/cell.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { emptyText, hasText, plainTextOf } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { numberLength, textBesideNumber } from '../../core/model/shape-number.ts';
import { descendants } from '../../core/model/tree.ts';
import { freePageName, linkedPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, RichText, Shape, TextPara } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
import { def, util } from '../../ui/commands.ts';

export interface Numbering {
  /** All shapes of the page and not only the selected ones. */
  all?: boolean;
  /** In rows, in columns, or as they are stacked. */
  order?: 'lr' | 'tb' | 'z';
  /** Takes the numbers away. */
  remove?: boolean;
  prefix?: string;
  start?: number;
  step?: number;
  position?: 'before' | 'after' | 'replace';
}

/** The part of a shape's height that lies beside the first of a row at least, when it stands in that row. */
const BESIDE = 0.1;

interface Span {
  from: number;
  length: number;
}

/** Whether two shapes stand in one row, by their heights; or in one column, by their widths. */
function isInLine(a: Span, b: Span): boolean {
  const shared = Math.min(a.from + a.length, b.from + b.length) - Math.max(a.from, b.from);
  return shared > BESIDE * Math.min(a.length, b.length);
}

/** The shapes of a page in rows from the top, in columns from the left, or as they are given. */
export function inOrder(page: Page, shapes: readonly Shape[], order: Numbering['order']): Shape[] {
  if (order !== 'lr' && order !== 'tb') return [...shapes];
  const places = shapes.map(shape => {
    const { x, y, w, h } = shapeBounds(page, shape);
    const span: Span = order === 'lr' ? { from: y, length: h } : { from: x, length: w };
    return { shape, span, middle: span.from + span.length / 2, along: order === 'lr' ? x : y };
  });
  const rows: (typeof places)[] = [];
  for (const place of places.sort((a, b) => a.middle - b.middle)) {
    const row = rows.at(-1);
    if (row?.[0] && isInLine(row[0].span, place.span)) row.push(place);
    else rows.push([place]);
  }
  return rows.flatMap(row => row.sort((a, b) => a.along - b.along)).map(({ shape }) => shape);
}

/** The shape that shows the number of another one: a group without a text of its own leaves it to a member that has one. */
function labelOf(page: Page, shape: Shape): Shape {
  if (shape.kind !== 'group' || hasText(shape)) return shape;
  const members = descendants(page, shape.id).flatMap(id => page.shapes[id] ?? []);
  return members.find(member => hasText(member) && takesPart(page, member) && !member.prot?.text) ?? shape;
}

/** Cuts characters off the beginning or the end of a paragraph; the rest keeps its formats. */
function cut({ runs }: TextPara, count: number, atEnd: boolean): void {
  let left = count;
  while (left > 0 && runs.length) {
    const run = runs.at(atEnd ? -1 : 0)!;
    if (run.t.length > left) {
      run.t = atEnd ? run.t.slice(0, -left) : run.t.slice(left);
      return;
    }
    left -= run.t.length;
    if (atEnd) runs.pop();
    else runs.shift();
  }
}

function withoutNumber(shape: Shape): RichText {
  const { start, end } = numberLength(shape);
  const text = deepCopy(shape.text?.paras.length ? shape.text : emptyText());
  cut(text.paras[0]!, start, false);
  cut(text.paras.at(-1)!, end, true);
  return text;
}

/** The text with a number in it; text beside it keeps its format and gives it to the number. */
function withNumber(text: RichText, number: string, position: Numbering['position']): RichText {
  const isEmpty = !plainTextOf({ text }).trim();
  if (position === 'replace' || isEmpty) {
    const s = text.paras[0]!.runs[0]?.s;
    return { paras: [{ ...text.paras[0]!, runs: [{ t: number, ...(s && { s }) }] }] };
  }
  const atEnd = position === 'after';
  const { runs } = text.paras.at(atEnd ? -1 : 0)!;
  const neighbour = runs.at(atEnd ? -1 : 0);
  const t = atEnd ? ` ${number}` : `${number} `;
  if (neighbour && !neighbour.f) neighbour.t = atEnd ? neighbour.t.trimEnd() + t : t + neighbour.t.trimStart();
  else if (atEnd) runs.push({ t });
  else runs.unshift({ t });
  return text;
}

/** Gives a shape of a draft page, or the member that shows it, another number; without one it gets none. */
function writeNumber(page: Page, now: Shape, number: string | undefined, position: Numbering['position']): void {
  const { numbered, ...sol } = now.sol ?? {};
  const shape = page.shapes[now.id]!;
  if (number === undefined) {
    const { start, end } = numberLength(now);
    if (start || end) applyChange(shape, { text: withoutNumber(now) });
    if (numbered) applyChange(shape, { sol: Object.keys(sol).length ? sol : undefined });
    return;
  }
  const base = numbered ? withoutNumber(now) : deepCopy(now.text?.paras.length ? now.text : emptyText());
  applyChange(shape, { text: withNumber(base, number, position), sol: { ...sol, numbered: number } });
}

/** The page with the details of a step: the one that a double-click leads to. */
function detailPage(pages: readonly Page[], { links }: Shape): Page | undefined {
  const link = links?.find(({ isDefault, address, sub }) => isDefault && !address && sub);
  return link && linkedPage(pages, link.sub!);
}

/** What a page with the details of a step is called; others may have the name already, so that a number follows. */
const pageNameOf = (step: Shape): string =>
  [...plainTextOf(step).replace(/\s+/g, ' ').trim()].slice(0, 60).join('').trim();

/**
 * The details of a step whose number is another one now follow it: their page goes by its name, and steps there that have
 * numbers get those behind its own, as "14.1".
 */
function numberDetails(
  doc: Doc,
  step: Shape,
  before: Shape,
  after: Shape,
  number: string | undefined,
  seen: Set<string>,
): void {
  if (!step.links?.length) return;
  const now = plain(doc);
  const page = detailPage(now.pages, step);
  if (!page || seen.has(page.id)) return;
  seen.add(page.id);
  const draft = doc.pages[now.pages.indexOf(page)]!;
  const [old, name] = [before, after].map(pageNameOf) as [string, string];
  if (before.sol?.numbered && old !== name && name && page.name.startsWith(old)) {
    const rest = page.name.slice(old.length);
    draft.name = freePageName(now, 1, n => (n === 1 ? name + rest : `${name}${rest} ${n}`));
  }
  const shapes = page.root.flatMap(id => page.shapes[id] ?? []);
  const steps = inOrder(page, shapes, 'lr').filter(shape => labelOf(page, shape).sol?.numbered);
  for (const [i, inner] of steps.entries()) {
    const label = labelOf(page, inner);
    const position = numberLength(label).end > 0 ? 'after' : textBesideNumber(label) ? 'before' : 'replace';
    const next = number && `${number}.${i + 1}`;
    writeNumber(draft, label, next, position);
    numberDetails(doc, inner, label, plain(draft.shapes[label.id]!), next, seen);
  }
}

/** Charts, lanes, phases and other containers have names. */
const isHeading = ({ cont, sol }: Shape) => cont !== undefined || sol?.cff !== undefined;

export function numberShapes(options: Numbering): void {
  const { all, order, remove, prefix = '', start = 1, step: interval = 1, position } = options;
  const page = store.docPage;
  const ids = all || !util.hasSel() ? page.root : store.sel;
  const shapes = ids
    .flatMap(id => page.shapes[id] ?? [])
    .filter(
      shape =>
        shape.kind !== 'line' &&
        shape.kind !== 'guide' &&
        !isScenery(shape) &&
        (!isInk(shape) || remove) &&
        (!isHeading(shape) || (remove && shape.sol?.numbered)),
    )
    .filter(shape => takesPart(page, shape) && !shape.prot?.text && !isOnLockedLayer(page, shape));
  const steps = inOrder(page, shapes, order);
  store.exec('Number Shapes', (doc, draft) => {
    const seen = new Set([page.id]);
    for (const [n, step] of steps.entries()) {
      const label = labelOf(page, step);
      const number = remove ? undefined : `${prefix}${rounded(start + n * interval, 6)}`;
      writeNumber(draft, label, number, position);
      numberDetails(doc, step, label, plain(draft.shapes[label.id]!), number, seen);
    }
  });
}

def('numberShapes', {
  label: 'Number Shapes...',
  icon: 'hash',
  run: (options?: Numbering) => (options ? numberShapes(options) : store.openDialog('numberShapes')),
});
