import { paraText, plainTextOf, replaceText } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import type { Match } from './search.ts';

const shapeOf = ({ pages }: Doc, { page, shape }: Match): Shape | undefined =>
  pages.find(({ id }) => id === page)?.shapes[shape];

/** What stands in the place of a match. */
function textAt(doc: Doc, match: Match): string | undefined {
  const shape = shapeOf(doc, match);
  switch (match.where) {
    case 'text':
      return plainTextOf(shape);
    case 'name':
      return shape?.name;
    case 'user':
      return shape?.user?.[match.key!];
    case 'data':
      return shape?.data?.find(({ key }) => key === match.key)?.value;
  }
}

/** Replaces all that is found in one place, in a shape of a draft; `now` is the plain one. */
function replaceIn(shape: Shape, now: Shape, { where, key }: Match, searched: RegExp, replacement: string): void {
  const replaced = (text: string) => text.replace(searched, () => replacement);
  if (where === 'text') {
    // What the outline comes with, such as the rows of a table, is found and stays.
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
    shape.data![at]!.value = replaced(now.data![at]!.value!);
  }
}

/**
 * One undoable step that replaces what is found in all of these places. Gives how many of them changed: what is protected,
 * and the text of fields, stays.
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
