/*
 * Shows one comment as a card with its place, its text, its replies and the buttons that resolve
 * or delete it. The text is edited straight in the document, while a reply stays a draft with the
 * parent until Enter adds it. A click on the card makes the comment active and goes to its shape
 * or page, so buttons that mustn't do that stop the click. The store says which comment is new,
 * and its card takes the focus once.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Comment, Page, Shape } from '../../core/types/index.ts';
import { momentText } from '../../lib/region.ts';
import { run } from '../../ui/commands.ts';
import { fieldKeyGuard } from '../../ui/field-keys.ts';
import { selectShape, shapeLabel } from '../../ui/go-to.ts';
import { useTyping } from '../typing.ts';
import { addReply, resolveComment, setCommentText } from './comment-edits.ts';

/** A stored time as the user writes it; a text that is none stays as it is. */
function shownTime(date: string): string {
  const time = new Date(date);
  // An unreadable date gives NaN as its time.
  return Number.isNaN(time.getTime()) ? date : momentText(time, { dateStyle: 'medium', timeStyle: 'short' });
}

/** The name of a shape with what is written on it, by which people know it. */
function placeOf(shape: Shape): string {
  const text = plainTextOf(shape);
  const label = shapeLabel(shape);
  // Text is added only where the label is the bare name. A text of 31 characters is cut to 29 and
  // an ellipsis, so 30 are shown at most.
  return text && label === shape.name ? `${label}, “${text.length > 30 ? `${text.slice(0, 29)}…` : text}”` : label;
}

export interface CommentCardProps {
  page: Page;
  comment: Comment;
  isActive: boolean;
  withPage: boolean;
  /** The reply that is being written. */
  reply: string;
  setReply: (text: string) => void;
}

export function CommentCard({ page, comment, isActive, withPage, reply, setReply }: CommentCardProps) {
  const { id, author, initials, date, text, done, replies } = comment;
  // The shape may be gone from the page; the comment then counts as one on the page.
  const shape = comment.shape === undefined ? undefined : page.shapes[comment.shape];
  const place = shape ? `On: ${placeOf(shape)}` : 'On the page';
  const card = useRef<HTMLElement>(null);
  const box = useRef<HTMLTextAreaElement>(null);
  const typing = useTyping();
  const isNew = store.editComment === id;
  useLayoutEffect(() => {
    if (!isNew) return;
    // Cleared before the focus moves, so that a card mounted again later doesn't take the focus
    // from where the user is.
    store.editComment = null;
    box.current!.focus();
    box.current!.scrollIntoView({ block: 'nearest' });
  }, [isNew]);
  useLayoutEffect(() => {
    if (isActive) card.current!.scrollIntoView({ block: 'nearest' });
  }, [isActive]);

  const press = () => {
    store.set('activeComment', id);
    // The page is shown when there is no shape or it can't be selected.
    if (!shape || !selectShape(page.id, shape.id)) store.setPage(page.id);
  };
  const remove = (event: MouseEvent) => {
    // Otherwise the click would reach the card, and press would make the deleted comment the
    // active one.
    event.stopPropagation();
    // The command is given only the comment's id, so its page is shown before it runs.
    store.setPage(page.id);
    run('deleteComment', id);
  };
  const onReplyKey = (event: KeyboardEvent) => {
    fieldKeyGuard(event);
    // An Enter that ends the composing of a character, as with Japanese input, mustn't send the
    // reply; nor is a blank one sent.
    if (event.key !== 'Enter' || event.isComposing || !reply.trim()) return;
    addReply(page, comment, reply);
    setReply('');
  };
  return (
    <section
      ref={card}
      // Tells the boxes and buttons of several comments apart for those who hear them.
      aria-label={`${author}, ${withPage ? `${page.name}, ` : ''}${place}${done ? ', resolved' : ''}`}
      class={`comment${isActive ? ' on' : ''}${done ? ' done' : ''}`}
      data-testid={`comment-${id}`}
      onClick={press}
    >
      <header>
        <span class="initials">{initials}</span>
        <div>
          <b>{author}</b>
          <small>
            {shownTime(date)}
            {withPage && ` · ${page.name}`}
          </small>
        </div>
      </header>
      <small class="comment-place">
        {place}
        {done && <span class="comment-state">Resolved</span>}
      </small>
      <textarea
        ref={box}
        class="field"
        placeholder="Write a comment"
        aria-label="Comment"
        rows={2}
        value={text}
        onInput={event => setCommentText(page, comment, event.currentTarget.value, typing.merge)}
        onBlur={() => typing.leave()}
        onKeyDown={fieldKeyGuard}
      />
      {replies.map((answer, i) => (
        <div key={answer.id ?? i} class="comment-reply">
          <b>{answer.author}</b> <small>{shownTime(answer.date)}</small>
          <p>{answer.text}</p>
        </div>
      ))}
      <input
        type="text"
        class="field"
        placeholder="Reply"
        aria-label="Reply"
        value={reply}
        onInput={event => setReply(event.currentTarget.value)}
        onKeyDown={onReplyKey}
      />
      <footer>
        <button
          type="button"
          class="text-button"
          onClick={event => {
            // Keeps the click from the card, so that resolving changes neither the selection nor
            // the page.
            event.stopPropagation();
            resolveComment(page, comment);
          }}
        >
          {done ? 'Reopen' : 'Resolve'}
        </button>
        <button type="button" class="text-button" onClick={remove}>
          Delete
        </button>
      </footer>
    </section>
  );
}
