/*
 * Adds, deletes and steps through the comments of a drawing. The comments lie in a list on their
 * page, while a shape only carries a count of those attached to it, so adding and deleting must
 * change both in the same edit. The active comment in the store links the commands: a new one
 * becomes active, and deleting and stepping start from it as long as the selection and page still
 * fit.
 */
import { store } from '../../core/store/store.ts';
import { spokenComment } from '../../core/style/spoken-name.ts';
import type { Comment, Page } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';
import { initialsOf } from '../../lib/initials.ts';
import { def } from '../../ui/commands.ts';
import { goToShape } from '../../ui/go-to.ts';
import { ownName } from '../../ui/own-name.ts';
import { say } from '../../ui/say.ts';

def('newComment', {
  label: 'New Comment',
  icon: 'newComment',
  run: () => {
    const author = ownName() || 'Author';
    const shape = store.primary?.id;
    const comment: Comment = {
      id: newId('cm'),
      ...(shape && { shape }),
      author,
      initials: (ownName() && store.settings.initials.slice(0, 3)) || initialsOf(author),
      date: new Date().toISOString(),
      text: '',
      replies: [],
    };
    // List and count change in one step, so a single undo takes both back.
    store.exec('New Comment', (_, page) => {
      page.comments.push(comment);
      const attached = shape && page.shapes[shape];
      if (attached) attached.comments = (attached.comments ?? 0) + 1;
    });
    store.editComment = comment.id;
    store.activeComment = comment.id;
    store.setPane('comments', true);
  },
});

interface Found {
  page: Page;
  comment: Comment;
}

/**
 * Ordered by page and then by place in the page's list; stepping to the next comment relies on
 * this order.
 */
const allComments = (): Found[] => store.doc.pages.flatMap(page => page.comments.map(comment => ({ page, comment })));

/** The comment that Delete Comment means: the open one, unless the user has gone on to a shape or page since. */
function commentToDelete(id?: string): Found | undefined {
  const all = allComments();
  // A given id is looked up on all pages, whereas the choice without one stays on the current
  // page.
  if (id) return all.find(({ comment }) => comment.id === id);
  const here = all.filter(({ page }) => page === store.docPage);
  const open = here.find(({ comment }) => comment.id === store.activeComment);
  const shape = store.primary?.id;
  const attached = shape && here.find(({ comment }) => comment.shape === shape);
  // If the selected shape has comments and the open one isn't among them, its first is taken.
  // Otherwise it is the open one, or else the last on the page, which is undefined on a page
  // without comments.
  return attached && open?.comment.shape !== shape ? attached : (open ?? here.at(-1));
}

def('deleteComment', {
  label: 'Delete Comment',
  icon: 'deleteComment',
  enabled: () => store.docPage.comments.length > 0,
  run: (id?: string) => {
    const found = commentToDelete(id);
    if (!found) return;
    const { page: on, comment } = found;
    // The position is found by identity in the stored page, then used on the page that the edit is
    // handed.
    const at = on.comments.indexOf(comment);
    const edit = (_: unknown, page: Page) => {
      page.comments.splice(at, 1);
      const shape = comment.shape && page.shapes[comment.shape];
      if (!shape) return;
      // The field is removed rather than set to 0, so a shape that loses its last comment has no
      // count at all.
      const left = (shape.comments ?? 0) - 1;
      if (left > 0) shape.comments = left;
      else delete shape.comments;
    };
    // The comment may lie on another page than the current one, so the edit names its page.
    store.exec('Delete Comment', edit, { pageId: on.id });
    store.set('activeComment', null);
  },
});

/** The comment behind the open one; where the user has gone on to a shape or page since, the first there or behind it. */
function nextIn(all: readonly Found[]): number {
  const shape = store.primary?.id;
  const isHere = ({ page }: Found) => page === store.docPage;
  const open = all.findIndex(found => isHere(found) && found.comment.id === store.activeComment);
  const attached = shape ? all.findIndex(found => isHere(found) && found.comment.shape === shape) : -1;
  if (attached >= 0 && all[open]?.comment.shape !== shape) return attached;
  // Wraps around: with three comments, index 2 leads to 0.
  if (open >= 0) return (open + 1) % all.length;
  const { pages } = store.doc;
  // Without a comment on this page or a later one the search gives -1, which becomes 0, the first
  // of the drawing.
  return Math.max(
    0,
    all.findIndex(({ page }) => pages.indexOf(page) >= pages.indexOf(store.docPage)),
  );
}

def('nextComment', {
  label: 'Next',
  icon: 'chevronRight',
  run: () => {
    const all = allComments();
    if (!all.length) {
      store.showToast('There are no comments in this drawing.');
      return;
    }
    const { page, comment } = all[nextIn(all)]!;
    // Kept from before the move, to tell below whether the selection changed.
    const { sel } = store;
    store.setPage(page.id);
    store.activeComment = comment.id;
    store.setPane('comments', true);
    if (comment.shape) goToShape(page.id, comment.shape);
    else store.select([]);
    // What is read of a shape when it is selected includes its comments.
    if (!comment.shape || store.sel.join() === sel.join()) say(spokenComment(comment));
  },
});
