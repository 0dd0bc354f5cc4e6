/*
 * Shows the comments of the current page or of all pages as cards and registers that view as a
 * pane. The list is read from the committed document, so it stands still during a drag. The filter
 * and the page choice last as long as the component, while half-written replies lie in a map
 * outside it and are handed to each card together with its page.
 */
import { useLayoutEffect, useReducer, useState } from 'preact/hooks';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Comment } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { Checkbox, Select } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import { CommentCard } from './comment-card.tsx';
import './comments-pane.css';
import { drafts } from './drafts.ts';

const FILTERS = [
  ['all', 'All comments'],
  ['open', 'Open'],
  ['resolved', 'Resolved'],
] as const;
type Filter = (typeof FILTERS)[number][0];

function CommentsPane() {
  const current = useStoreValue(store => store.committedPage);
  const pages = useStoreValue(store => store.committedDoc).pages;
  const active = useStoreValue(store => store.activeComment);
  useStoreValue(store => store.editComment);
  const [onAll, setOnAll] = useState(false);
  const [filter, setFilter] = useState<Filter>('all');
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  // A comment without done counts as open: undefined becomes false, which equals filter ===
  // 'resolved' while Open is chosen.
  const passes = ({ done }: Comment) => filter === 'all' || Boolean(done) === (filter === 'resolved');
  // Runs when the active comment changes and not when the filter does, so a filter that the user
  // picks afterwards stays, even if it hides that comment.
  useLayoutEffect(() => {
    // What is typed next is meant for a comment that a command has led to, as for a new one.
    const isHidden = pages.some(({ comments }) => comments.some(comment => comment.id === active && !passes(comment)));
    if (isHidden) setFilter('all');
  }, [active]);

  const shown = (onAll ? pages : [current]).flatMap(page =>
    page.comments.filter(passes).map(comment => ({ page, comment })),
  );
  return (
    <TaskPane
      id="comments"
      title="Comments"
      tools={<IconButton icon="newComment" tip="New Comment" onClick={() => run('newComment')} />}
    >
      <div class="comments-shown">
        <Checkbox label="Show comments on all pages" checked={onAll} onChange={setOnAll} />
        <Select label="Filter" value={filter} options={FILTERS} onChange={setFilter} />
      </div>
      {shown.length === 0 && <p class="pane-hint">No comments. Select a shape and click New Comment to add one.</p>}
      {shown.map(({ page, comment }) => (
        <CommentCard
          key={comment.id}
          page={page}
          comment={comment}
          isActive={comment.id === active}
          withPage={onAll}
          reply={drafts.get(comment.id) ?? ''}
          setReply={text => {
            // The map is no state that Preact watches, so without the redraw the field would keep
            // its old text.
            drafts.set(comment.id, text);
            redraw(undefined);
          }}
        />
      ))}
    </TaskPane>
  );
}

registerPane({ id: 'comments', title: 'Comments', icon: 'message', view: CommentsPane });
