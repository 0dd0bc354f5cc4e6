import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { addReply, putReply } from './comment-edits.ts';

/** Half-written replies by the comment's id; they outlast the pane. */
export const drafts = new Map<string, string>();

/** The comments of a drawing that have a half-written reply. */
const unanswered = ({ pages }: Doc) =>
  pages.flatMap((page, at) =>
    page.comments.flatMap((comment, place) => {
      const text = drafts.get(comment.id);
      return text?.trim() ? [{ page, at, comment, place, text }] : [];
    }),
  );

slots.enterReplies = () => {
  for (const { page, comment, text } of unanswered(store.doc)) {
    drafts.delete(comment.id);
    addReply(page, comment, text);
  }
};

slots.withReplies = doc => {
  const written = unanswered(doc);
  return update(doc, draft => {
    for (const { at, place, text } of written) putReply(draft.pages[at]!.comments[place]!, text);
  });
};
