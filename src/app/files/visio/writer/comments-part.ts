/*
 * Turns the comments of all pages into one XML part with a list of authors and a flat list of
 * entries. The pages are walked in order, and comments and replies alike go through one closure
 * that shares the author map, the entry text and the running count. The authors are put together
 * last, when the map is full, though they stand first in the part.
 */
import type { Page } from '../../../core/types/index.ts';
import { initialsOf } from '../../../lib/initials.ts';
import { xmlText } from '../../../lib/xml.ts';
import { NAMESPACES, VISIO_DECLARATION } from './namespaces.ts';
import { attributes } from './sheet.ts';

/** A time as files have it, without a zone; now for one that can't be read. */
function timeText(date: string): string {
  // The slice keeps 19 characters, so "2024-05-01T10:00:00.000Z" loses its fraction and the Z; the
  // time stays in UTC.
  const time = new Date(date);
  return (Number.isNaN(time.getTime()) ? new Date() : time).toISOString().slice(0, 19);
}

/** The part with all comments, each followed by its replies; nothing without any. `numbers` are those of the shapes. */
export function commentsPart(
  pages: readonly Page[],
  numbers: readonly ReadonlyMap<string, number>[],
): string | undefined {
  const authors = new Map<string, { ID: number; Initials: string }>();
  let entries = '';
  let count = 0;
  const add = (
    author: string,
    initials: string,
    date: string,
    text: string,
    where: Record<string, number | boolean>,
  ) => {
    // The size is read before the entry goes in, so IDs run 0, 1, 2 in order of first appearance.
    // An author's first initials stay.
    if (!authors.has(author)) authors.set(author, { ID: authors.size, Initials: initials });
    const time = timeText(date);
    const said = { AuthorID: authors.get(author)!.ID, ...where, Date: time, EditDate: time };
    entries += `<CommentEntry${attributes({ ...said, CommentID: count++, AutoCommentType: 0 })}>${xmlText(text)}</CommentEntry>`;
  };
  for (const [PageID, { comments }] of pages.entries()) {
    for (const { author, initials, date, text, shape, done = false, replies } of comments) {
      // `numbers` runs parallel to `pages`. A shape without a number there leaves ShapeID out of
      // the entry.
      const ShapeID = shape === undefined ? undefined : numbers[PageID]!.get(shape);
      const where = { PageID, ...(ShapeID !== undefined && { ShapeID }), Done: done };
      add(author, initials, date, text, where);
      for (const reply of replies) add(reply.author, initialsOf(reply.author), reply.date, reply.text, where);
    }
  }
  if (!count) return undefined;
  const list = [...authors].map(
    ([name, { ID, Initials }]) =>
      `<AuthorEntry${attributes({ Name: name || 'Author', Initials: Initials ?? '', ResolutionID: '', ID })}/>`,
  );
  return `${VISIO_DECLARATION}<Comments ${NAMESPACES}><AuthorList>${list.join('')}</AuthorList><CommentList>${entries}</CommentList></Comments>`;
}
