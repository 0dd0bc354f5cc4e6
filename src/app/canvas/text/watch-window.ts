import { store } from '../../core/store/store.ts';
import { ppi } from '../../core/view/viewport.ts';
import { commitTextEdit } from './commit.ts';
import { currentEdit } from './editor-state.ts';
import { caretPara } from './format-paragraphs.ts';
import { caretStyle, nextStyle } from './selection.ts';

/** A press on one of these may be meant for the selected text. */
const TOOLS = '.ribbon, .mini-toolbar, .menu, .dialog, .dialog-backdrop, .title-bar';

/** Follows what happens around the editable element while it is there; gives what ends that. */
export function watchWindow(element: HTMLElement): () => void {
  const onPress = ({ target }: PointerEvent) => {
    if (!(target instanceof Element) || element.contains(target) || target.closest(TOOLS)) return;
    commitTextEdit();
  };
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
  // The press that opened the editor is still under way.
  const timer = setTimeout(() => addEventListener('pointerdown', onPress, true));
  return () => {
    clearTimeout(timer);
    removeEventListener('pointerdown', onPress, true);
    element.removeEventListener('input', onLook);
    removeEventListener('scroll', onScroll, true);
    document.removeEventListener('selectionchange', onSelection);
  };
}
