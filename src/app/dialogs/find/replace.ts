import { dataFieldRefusal } from '../../core/cells/stored.ts';
import { changedData } from '../../core/cells/typed-data.ts';
import { isEqual } from '../../core/equal.ts';
import { textValue } from '../../core/formula/value.ts';
import { paraText, replaceText } from '../../core/model/rich-text.ts';
import { pageNameProblem } from '../../core/pages/page-list.ts';
import { cellTexts, workedOutRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
import { writingOn, writtenItems } from '../../core/style/writing.ts';
import type { DataField, Doc, Page, Shape } from '../../core/types/index.ts';
import type { SolutionData } from '../../core/types/solution.ts';
import { KEY_ENTRIES } from '../../generators/keys.ts';
import { USUAL_ENTRIES } from '../../generators/software/wireframe/lists.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { readData } from './read-data.ts';
import type { Match, Place } from './search.ts';

const pageOf = ({ pages }: Doc, { page }: Match): Page | undefined => pages.find(({ id }) => id === page);

const shapeOf = (doc: Doc, match: Match): Shape | undefined => pageOf(doc, match)?.shapes[match.shape ?? ''];

/** What stands in a place of a match. */
function textAt(doc: Doc, match: Match, { where, key }: Place): string | undefined {
  const shape = shapeOf(doc, match);
  switch (where) {
    case 'page':
      return pageOf(doc, match)?.name;
    case 'text':
      return shape && writingOn(doc, shape);
    case 'name':
      return shape?.name;
    case 'user':
      return shape?.user?.[key!];
    case 'data':
      return shape?.data?.find(field => field.key === key)?.value;
  }
}

/** Figures that keep what is written on them in a record, and which of its fields hold anything but words. */
const FIGURES: { [figure in keyof SolutionData]?: readonly string[] } = {
  uml: [],
  table: ['key'],
  chart: ['type', 'color', 'sliceColors', 'legend', 'numFmt'],
  fishbone: [],
  sipoc: [],
  hoq: ['relations'],
  gantt: ['start', 'end'],
  cal: ['date', 'start', 'end'],
  items: [],
  keyRows: ['color'],
};

/** The entries that a menu, a list or another control comes with: they become its own when one of them is replaced. */
function usualItems(doc: Doc, shape: Shape): string[] | undefined {
  const geom = geomOf(doc, shape);
  const kind = geom.t === 'gen' && geom.g === 'wfCtl' ? String(geom.p?.kind) : '';
  if (!Object.hasOwn(USUAL_ENTRIES, kind) || shape.sol?.items?.length) return undefined;
  return USUAL_ENTRIES[kind as keyof typeof USUAL_ENTRIES](shape.h);
}

/** The texts of a record, however deep they lie, but for some fields. */
function rewritten(value: unknown, kept: readonly string[], replaced: (text: string) => string): unknown {
  if (typeof value === 'string') return replaced(value);
  if (Array.isArray(value)) return value.map(part => rewritten(part, kept, replaced));
  if (!isRecord(value)) return value;
  const parts = Object.entries(value).map(([name, part]) => [
    name,
    kept.includes(name) ? part : rewritten(part, kept, replaced),
  ]);
  return Object.fromEntries(parts);
}

/** Replaces in what a class, a table, a chart or another figure says; `now` is the plain shape. */
function replaceInFigure(doc: Doc, shape: Shape, now: Shape, replaced: (text: string) => string): void {
  if (now.prot?.text) return;
  const items = usualItems(doc, now);
  const sol: SolutionData = { ...now.sol, ...(items && { items }) };
  for (const [figure, kept] of Object.entries(FIGURES)) {
    const old = sol[figure as keyof SolutionData];
    const next = rewritten(old, kept, replaced);
    if (isEqual(next, old)) continue;
    shape.sol ??= {};
    Object.assign(shape.sol, { [figure]: next });
  }
  const entries = now.data?.findIndex(({ key }) => key === KEY_ENTRIES) ?? -1;
  if (entries >= 0) shape.data![entries]!.value = replaced(now.data![entries]!.value);
  // What stands in a form is typed there cell by cell.
  const cells = cellTexts(now);
  for (const [at, { text }] of cells ? writtenItems(doc, now).entries() : []) {
    if (replaced(text) !== text) cells!.write(shape, at, replaced(text));
  }
}

/** Whether a field takes another value: a list only its choices, a date only dates. */
function takes(field: DataField, next: string): boolean {
  const { type, format = '', value } = field;
  const isSound = (text: string) =>
    type === 'list' ? format.split(';').includes(text) : !dataFieldRefusal(field, textValue(text));
  return !['list', 'bool', 'date'].includes(type) || !isSound(value) || isSound(next);
}

/**
 * What takes the place of something that was found: unless capitals are to match, it begins with one where that did, and is all
 * capitals where that is. A word with capitals of its own is taken as it was typed.
 */
function inCaseOf(found: string, searched: RegExp, replacement: string): string {
  if (!searched.ignoreCase || !/^\p{Lu}/u.test(found) || /\p{Lu}/u.test(replacement)) return replacement;
  const isTyped = /\p{Lu}/u.test(searched.source.replace(/\\p\{\w+\}/g, ''));
  if (!isTyped && /^\p{Lu}\P{Ll}*\p{Lu}/u.test(found) && !/\p{Ll}/u.test(found)) return replacement.toUpperCase();
  return replacement.replace(/^\p{Ll}/u, letter => letter.toUpperCase());
}

/** Replaces all that is found in one place, in a shape of a draft; `now` is the plain one in the drawing before. */
function replaceIn(
  before: Doc,
  shape: Shape,
  now: Shape,
  { where, key }: Place,
  searched: RegExp,
  replacement: string,
): void {
  const replaced = (text: string) => text.replace(searched, found => inCaseOf(found, searched, replacement));
  if (where === 'text') {
    replaceInFigure(before, shape, now, replaced);
    for (const [para, content] of now.text?.paras.entries() ?? []) {
      // From the end, so that the places before stay where they are.
      for (const { 0: found, index } of [...paraText(content).matchAll(searched)].reverse()) {
        replaceText(shape.text!, para, index, found.length, inCaseOf(found, searched, replacement));
      }
    }
  } else if (where === 'name') {
    // A shape can't do without a name.
    shape.name = replaced(now.name).trim() || now.name;
  } else if (where === 'user') {
    shape.user![key!] = replaced(now.user![key!]!);
  } else {
    const at = now.data!.findIndex(field => field.key === key);
    const field = now.data![at]!;
    if (workedOutRules.some(isWorkedOut => isWorkedOut(now, field))) return;
    const next = changedData(field, replaced(readData(field)));
    if (takes(field, next)) shape.data![at]!.value = next;
  }
}

/** What a replacement did. */
export interface Replaced {
  /** In how many places. */
  count: number;
  /** What pages and shapes are called that still say something that was to be replaced. */
  kept: string[];
}

/**
 * One undoable step that replaces what is found in all of these places. What is protected, the text of fields and what a
 * diagram type works out stay.
 */
export function replaceMatches(matches: readonly Match[], searched: RegExp, replacement: string): Replaced {
  const before = store.doc;
  store.execDoc('Replace', doc => {
    for (const match of matches) {
      const now = shapeOf(before, match);
      for (const place of match.places) {
        if (now) replaceIn(before, shapeOf(doc, match)!, now, place, searched, replacement);
        else if (place.where === 'page') renamePage(doc, match.page, searched, replacement);
      }
    }
  });
  const kept = new Set<string>();
  let count = 0;
  for (const match of matches) {
    const [page, shape] = [pageOf(before, match)!, shapeOf(before, match)];
    const stayed = match.places.filter(place => textAt(before, match, place) === textAt(store.doc, match, place));
    count += match.places.length - stayed.length;
    if (stayed.length > 0) kept.add(`"${shape ? spokenName(before, page, shape) : page.name}"`);
  }
  return { count, kept: [...kept] };
}

/** Gives a page of a draft its new name, unless another one has that. */
function renamePage(doc: Doc, id: string, searched: RegExp, replacement: string): void {
  const page = doc.pages.find(page => page.id === id)!;
  const name = page.name.replace(searched, found => inCaseOf(found, searched, replacement)).trim();
  if (!pageNameProblem(doc, id, name)) page.name = name;
}
