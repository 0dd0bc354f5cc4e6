import { useEffect, useRef } from 'preact/hooks';
import { centerOf, clamp } from '../../core/geometry/rect.ts';
import { canvasLayers } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
import { lastViewport, toScreen } from '../../core/view/viewport.ts';
import { px } from '../../ui/px.ts';
import { startTypingInto } from './start-typing.ts';

/** What an element gets from the system's input methods without being a field; newer than the library's types. */
interface EditContext extends EventTarget {
  readonly text: string;
  updateText(start: number, end: number, text: string): void;
  updateSelection(start: number, end: number): void;
  updateControlBounds(bounds: DOMRect): void;
  updateSelectionBounds(bounds: DOMRect): void;
}

/** The element that input methods write in, and the shape that takes what they write. */
let target: { box: HTMLElement; id: string; isComposing: boolean } | undefined;

/** The web engine keeps every context for good, with all that listens to it: one is enough. */
let context: EditContext | undefined;

function sharedContext(): EditContext | undefined {
  const { EditContext } = globalThis as { EditContext?: new () => EditContext };
  if (context || !EditContext) return context;
  const made = new EditContext();
  const take = () => {
    const { text } = made;
    made.updateText(0, text.length, '');
    made.updateSelection(0, 0);
    if (!target) return;
    target.isComposing = false;
    target.box.textContent = '';
    if (text.trim()) startTypingInto(target.id, text);
  };
  made.addEventListener('compositionstart', () => {
    if (target) target.isComposing = true;
  });
  made.addEventListener('textupdate', () => {
    // Emoji, dictated and handwritten words arrive whole.
    if (target?.isComposing) target.box.textContent = made.text;
    else take();
  });
  made.addEventListener('compositionend', take);
  context = made;
  return made;
}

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
    const context = only === undefined ? undefined : sharedContext();
    if (!context) return;
    target = { box, id: only!, isComposing: false };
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
      target = undefined;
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
