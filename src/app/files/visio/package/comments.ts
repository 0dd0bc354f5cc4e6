/*
 * Turns the comment entries of a drawing into comments on pages that are already read. Authors are
 * gathered first, then one pass in document order either adds an entry to an earlier thread or
 * starts a new one. A reply therefore finds its thread only when the comment it answers stands
 * before it.
 */
import type { Comment } from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';
import { initialsOf } from '../../../lib/initials.ts';
import type { PageImportState } from './page-state.ts';

const elements = (root: Element, name: string) => root.getElementsByTagNameNS('*', name);

/**
 * Dates without a zone are taken as UTC: "2024-05-01T10:00:00" gets a "Z", while one that ends in
 * "+02:00" stays.
 */
const HAS_ZONE = /Z|[+-]\d\d:?\d\d$/;

/**
 * Puts the comments of a part onto their pages. `replies` are pairs of numbers: a comment that is a reply, and the one
 * that it answers.
 */
export function readComments(
  root: Element,
  pages: ReadonlyMap<string, PageImportState>,
  replies: readonly (readonly [reply: number, comment: number])[] = [],
): void {
  const authors = new Map<string, { name: string; initials: string }>();
  for (const author of elements(root, 'AuthorEntry')) {
    const name = author.getAttribute('Name') || 'Author';
    authors.set(author.getAttribute('ID') ?? '', { name, initials: author.getAttribute('Initials') ?? '' });
  }
  const answered = new Map(replies.map(([reply, comment]) => [String(reply), String(comment)]));
  const threads = new Map<string, { comment: Comment; pageId: string; shapeId: string }>();

  for (const entry of elements(root, 'CommentEntry')) {
    const value = (name: string) => entry.getAttribute(name) ?? '';
    const [pageId, shapeId] = [value('PageID'), value('ShapeID')];
    const state = pages.get(pageId);
    if (!state) continue;
    const { name: author, initials } = authors.get(value('AuthorID')) ?? { name: 'Author', initials: '' };
    const said = value('Date') || value('EditDate');
    const date = !said ? new Date().toISOString() : HAS_ZONE.test(said) ? said : `${said}Z`;
    const text = entry.textContent ?? '';

    // Replies are not kept in `threads`, so an answer to a reply, or to a comment on another shape
    // or page, becomes a comment of its own.
    const thread = threads.get(answered.get(value('CommentID')) ?? '');
    if (thread && thread.pageId === pageId && thread.shapeId === shapeId) {
      thread.comment.replies.push({ id: newId('cm'), author, date, text });
      continue;
    }
    const comment: Comment = {
      id: newId('cm'),
      author,
      initials: initials || initialsOf(author),
      date,
      text,
      replies: [],
    };
    const shape = state.page.shapes[state.idMap.get(shapeId) ?? ''];
    if (shape) {
      comment.shape = shape.id;
      // Counts threads, since replies have left the loop before this.
      shape.comments = (shape.comments ?? 0) + 1;
    }
    if (value('Done') === '1') comment.done = true;
    state.page.comments.push(comment);
    threads.set(value('CommentID'), { comment, pageId, shapeId });
  }
}
