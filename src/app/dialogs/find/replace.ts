import { dataFieldRefusal } from '../../core/cells/stored.ts';
import { changedData } from '../../core/cells/typed-data.ts';
import { isEqual } from '../../core/equal.ts';
import { textValue } from '../../core/formula/value.ts';
import { paraText, replaceText } from '../../core/model/rich-text.ts';
import { workedOutRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { writingOn } from '../../core/style/writing.ts';
import type { DataField, Doc, Shape } from '../../core/types/index.ts';
import type { SolutionData } from '../../core/types/solution.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { readData } from './read-data.ts';
import type { Match } from './search.ts';

const shapeOf = ({ pages }: Doc, { page, shape }: Match): Shape | undefined =>
  pages.find(({ id }) => id === page)?.shapes[shape];

/** What stands in the place of a match. */
function textAt(doc: Doc, match: Match): string | undefined {
  const shape = shapeOf(doc, match);
  switch (match.where) {
    case 'text':
      return shape && writingOn(doc, shape);
    case 'name':
      return shape?.name;
    case 'user':
      return shape?.user?.[match.key!];
    case 'data':
      return shape?.data?.find(({ key }) => key === match.key)?.value;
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
};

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

/** Replaces in what a class, a table, a chart or another figure says. */
function replaceInFigure(shape: Shape, { sol, prot }: Shape, replaced: (text: string) => string): void {
  if (!sol || prot?.text) return;
  for (const [figure, kept] of Object.entries(FIGURES)) {
    const now = sol[figure as keyof SolutionData];
    const next = rewritten(now, kept, replaced);
    if (!isEqual(next, now)) Object.assign(shape.sol!, { [figure]: next });
  }
}

/** Whether a field takes another value: a list only its choices, a date only dates. */
function takes(field: DataField, next: string): boolean {
  const { type, format = '', value } = field;
  const isSound = (text: string) =>
    type === 'list' ? format.split(';').includes(text) : !dataFieldRefusal(field, textValue(text));
  return !['list', 'bool', 'date'].includes(type) || !isSound(value) || isSound(next);
}

/** Replaces all that is found in one place, in a shape of a draft; `now` is the plain one. */
function replaceIn(shape: Shape, now: Shape, { where, key }: Match, searched: RegExp, replacement: string): void {
  const replaced = (text: string) => text.replace(searched, () => replacement);
  if (where === 'text') {
    replaceInFigure(shape, now, replaced);
    for (const [para, content] of now.text?.paras.entries() ?? []) {
      // From the end, so that the places before stay where they are.
      for (const { 0: found, index } of [...paraText(content).matchAll(searched)].reverse()) {
        replaceText(shape.text!, para, index, found.length, replacement);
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

/**
 * One undoable step that replaces what is found in all of these places. Gives how many of them changed: what is protected,
 * the text of fields and what a diagram type works out stay.
 */
export function replaceMatches(matches: readonly Match[], searched: RegExp, replacement: string): number {
  const before = store.doc;
  store.execDoc('Replace', doc => {
    for (const match of matches) {
      const now = shapeOf(before, match);
      if (now) replaceIn(shapeOf(doc, match)!, now, match, searched, replacement);
    }
  });
  return matches.filter(match => textAt(before, match) !== textAt(store.doc, match)).length;
}
