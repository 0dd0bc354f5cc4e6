import type { Doc } from '../../core/types/index.ts';
import type { Change } from './change.ts';

/** The large parts of a document: pictures and tables of linked data. */
const LARGE = ['assets', 'recordsets'] as const;

/** Those that every window on the drawing has had, by place: Undo may bring them back, and they aren't sent again. */
export type Had = Record<string, unknown>;

const placeOf = (list: string, id: string) => `${list}/${id}`;

/** All windows have this document now. */
export function note(had: Had, doc: Doc): void {
  for (const [id, asset] of Object.entries(doc.assets)) had[placeOf('assets', id)] = asset;
  for (const recordset of doc.recordsets) had[placeOf('recordsets', recordset.id)] = recordset;
}

/** What a window needs beside the document to know what the others have had. */
export function beside(had: Had, doc: Doc): Had {
  const within: Had = {};
  note(within, doc);
  return Object.fromEntries(Object.entries(had).filter(([place, part]) => within[place] !== part));
}

/** The change with null in place of every part that all windows have had. */
export const withoutKnown = (had: Had, change: Change): Change =>
  withLargeParts(change, (place, part) => (Object.hasOwn(had, place) && had[place] === part ? null : part));

/** The change as it was before that. */
export const withKnown = (had: Had, change: Change): Change =>
  withLargeParts(change, (place, part) => (part === null ? had[place] : part));

/** The change with other pictures and tables in place of the new ones in it. */
export function withLargeParts(change: Change, by: (place: string, part: unknown) => unknown): Change {
  if (!('in' in change)) return change;
  const inside = change.in.map(([list, inner]): [string, Change] => {
    if (!(LARGE as readonly string[]).includes(list)) return [list, inner];
    const each = ([id, part]: [string, Change]): [string, Change] =>
      'to' in part ? [id, { to: by(placeOf(list, id), part.to) }] : [id, part];
    if ('in' in inner) return [list, { ...inner, in: inner.in.map(each) }];
    return [list, 'items' in inner ? { ...inner, items: inner.items.map(each) } : inner];
  });
  return { ...change, in: inside };
}
