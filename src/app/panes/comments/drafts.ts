import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { addReply } from './comment-edits.ts';

/** Half-written replies by the comment's id; they outlast the pane. */
export const drafts = new Map<string, string>();

slots.enterReplies = () => {
  for (const page of store.doc.pages) {
    for (const comment of page.comments) {
      const text = drafts.get(comment.id);
      drafts.delete(comment.id);
      if (text?.trim()) addReply(page, comment, text);
    }
  }
};
