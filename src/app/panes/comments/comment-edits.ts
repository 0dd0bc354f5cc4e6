/*
 * Changes comments in the store by way of one helper, which looks the comment up by its ids in the
 * current document, so callers may hold an older copy. Adding a reply to a given comment is kept
 * apart from that, because drafts.ts also does it on a copy of a document.
 */
import { store } from '../../core/store/store.ts';
import type { Comment, Page } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';
import { ownName } from '../../ui/own-name.ts';

/** Changes a comment in a step "Edit Comment"; steps with the same `merge` are undone as one. */
function edit(pageId: string, id: string, change: (comment: Comment) => void, merge?: string): void {
  const at = store.doc.pages.findIndex(page => page.id === pageId);
  const place = store.doc.pages[at]?.comments.findIndex(comment => comment.id === id) ?? -1;
  // With no such page or comment, place is -1 and not even an empty undo step is made.
  if (place >= 0) store.execDoc('Edit Comment', doc => change(doc.pages[at]!.comments[place]!), { merge });
}

export const setCommentText = (page: Page, { id }: Comment, text: string, merge: string): void =>
  edit(
    page.id,
    id,
    comment => {
      comment.text = text;
    },
    merge,
  );

export const resolveComment = (page: Page, { id, done }: Comment): void =>
  edit(page.id, id, comment => {
    comment.done = !done;
  });

export function putReply(comment: Comment, text: string): void {
  const author = ownName() || 'Author';
  comment.replies.push({ id: newId('rp'), author, date: new Date().toISOString(), text });
}

export const addReply = (page: Page, { id }: Comment, text: string): void =>
  edit(page.id, id, comment => putReply(comment, text));
