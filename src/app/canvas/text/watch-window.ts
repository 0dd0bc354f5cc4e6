import { store } from '../../core/store/store.ts';
import { ppi } from '../../core/view/viewport.ts';
import { commitTextEdit } from './commit.ts';
import { currentEdit } from './editor-state.ts';
import { caretPara } from './format-paragraphs.ts';
import { caretStyle, nextStyle } from './selection.ts';

/** Follows what happens around the editable element while it is there; gives what ends that. */
export function watchWindow(element: HTMLElement, id: string): () => void {
  /** A pane may select something else. */
  let wasSelected = false;
  const onSelect = () => {
    const isSelected = store.sel.includes(id);
    if (wasSelected && !isSelected && store.editing?.id === id) commitTextEdit();
    wasSelected = isSelected;
  };
  onSelect();
  const unsubscribe = store.subscribe(onSelect);
  /** A field of the window may have the focus when the selection is to be formatted. */
  const onSelection = () => {
    const edit = currentEdit();
    const selection = getSelection();
    if (!edit || !selection?.rangeCount || !element.contains(selection.anchorNode)) return;
    edit.range = selection.getRangeAt(0);
    if (edit.next && !nextStyle()) {
      edit.next = undefined;
      look = '';
    }
    if (!edit.isComposing) edit.history.noteSelection();
    onLook();
  };
  /** The ribbon shows the format at the caret. */
  let look = '';
  const onLook = () => {
    const now = JSON.stringify([caretStyle(), caretPara()]);
    if (now !== look) store.emit();
    look = now;
  };
  /** To keep the caret in sight the web engine scrolls the canvas as an element; the view moves in its place. */
  const onScroll = ({ target }: Event) => {
    if (!(target instanceof Element) || target === element || !target.contains(element)) return;
    const { scrollLeft, scrollTop } = target;
    if (!scrollLeft && !scrollTop) return;
    target.scrollTo(0, 0);
    const { x, y } = store.scroll;
    store.set('scroll', { x: x + scrollLeft / ppi(), y: y + scrollTop / ppi() });
  };
  document.addEventListener('selectionchange', onSelection);
  element.addEventListener('input', onLook);
  addEventListener('scroll', onScroll, true);
  return () => {
    unsubscribe();
    element.removeEventListener('input', onLook);
    removeEventListener('scroll', onScroll, true);
    document.removeEventListener('selectionchange', onSelection);
  };
}
