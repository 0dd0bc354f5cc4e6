import { useEffect, useRef } from 'preact/hooks';
import { centerOf, clamp } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
import { lastViewport, toScreen } from '../../core/view/viewport.ts';
import { px } from '../../ui/px.ts';
import { canvasLayers } from '../gesture/entry-points.ts';
import { startTypingInto } from './start-typing.ts';

/** What an element gets from the system's input methods without being a field; newer than the library's types. */
interface EditContext extends EventTarget {
  readonly text: string;
  updateText(start: number, end: number, text: string): void;
  updateSelection(start: number, end: number): void;
  updateControlBounds(bounds: DOMRect): void;
  updateSelectionBounds(bounds: DOMRect): void;
}

const makeContext = (): EditContext | undefined => {
  const { EditContext } = globalThis as { EditContext?: new () => EditContext };
  return EditContext && new EditContext();
};

/**
 * Has the focus of the canvas while one shape is selected, since input methods write only where text can be: what they
 * write there begins the shape's text.
 */
function InputMethod() {
  const { sel, editing, doc, docPage } = useStore();
  const element = useRef<HTMLDivElement>(null);
  const shape = sel.length === 1 && !editing ? docPage.shapes[sel[0]!] : undefined;
  const only = shape?.id;

  useEffect(() => {
    const box = element.current!;
    const canvas = box.closest<HTMLElement>('.canvas')!;
    const context = only === undefined ? undefined : makeContext();
    if (!context) return;
    let isComposing = false;
    const clear = () => {
      context.updateText(0, context.text.length, '');
      context.updateSelection(0, 0);
      box.textContent = '';
    };
    const take = () => {
      isComposing = false;
      const { text } = context;
      clear();
      if (text.trim()) startTypingInto(only!, text);
    };
    context.addEventListener('compositionstart', () => {
      isComposing = true;
    });
    context.addEventListener('textupdate', () => {
      if (isComposing) box.textContent = context.text;
      // Emoji, dictated and handwritten words arrive whole.
      else take();
    });
    context.addEventListener('compositionend', take);
    (box as { editContext?: EditContext | null }).editContext = context;

    const enter = () => {
      const bounds = box.getBoundingClientRect();
      context.updateControlBounds(bounds);
      context.updateSelectionBounds(bounds);
      box.focus({ preventScroll: true });
    };
    canvas.addEventListener('focus', enter);
    if (document.activeElement === canvas) enter();
    return () => {
      canvas.removeEventListener('focus', enter);
      const hasFocus = document.activeElement === box;
      // A caret left in what can't be edited any more is looked for among all texts of the page, for every frame.
      const selection = getSelection();
      if (box.contains(selection?.anchorNode ?? null)) selection?.removeAllRanges();
      (box as { editContext?: EditContext | null }).editContext = null;
      if (hasFocus) canvas.focus({ preventScroll: true });
    };
  }, [only]);

  const bounds = only === undefined ? null : store.selectionBounds();
  const { x, y } = bounds ? toScreen(centerOf(bounds)) : { x: 0, y: 0 };
  // What has the focus must be in sight, or the web engine would scroll to it.
  const place = { left: px(clamp(x, 0, lastViewport.w)), top: px(clamp(y, 0, lastViewport.h)) };
  return (
    <div
      class="input-method"
      ref={element}
      tabIndex={-1}
      {...(shape && { role: 'textbox', 'aria-label': spokenName(doc, docPage, shape) })}
      style={place}
    />
  );
}

canvasLayers.push(InputMethod);
