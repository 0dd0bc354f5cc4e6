import { useRef, useState } from 'preact/hooks';

/** Pixels that the pointer goes before a press on a tab becomes a drag. */
const SLACK = 5;

const tabAt = (target: Element | null) => target?.closest<HTMLElement>('[data-page]') ?? null;
const pageOf = (tab: Element | null | undefined) => (tab as HTMLElement | null | undefined)?.dataset.page;

/** The tab whose place the dragged one takes: before it, or after it when it comes from the left. */
interface Landing {
  id: string;
  after: boolean;
  /** The page that will follow the dragged one; null at the end. */
  before: string | null;
}

function landingOn(target: HTMLElement, dragged: HTMLElement): Landing | null {
  if (target === dragged) return null;
  const after = Boolean(dragged.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_FOLLOWING);
  const id = pageOf(target)!;
  return { id, after, before: after ? (pageOf(target.nextElementSibling) ?? null) : id };
}

/** Lets page tabs be dragged onto each other; `move` gets the dragged page and the one that it now stands before. */
export function useTabDrag(move: (id: string, before: string | null) => void) {
  const pressed = useRef<{ tab: HTMLElement; x: number } | null>(null);
  const [over, setOver] = useState<Landing | null>(null);

  const end = () => {
    pressed.current = null;
    setOver(null);
  };
  const handlers = {
    onPointerDown: (event: PointerEvent) => {
      const tab = tabAt(event.target as Element);
      pressed.current = tab && event.button === 0 ? { tab, x: event.clientX } : null;
    },
    onPointerMove: (event: PointerEvent) => {
      const drag = pressed.current;
      if (!drag || (!over && Math.abs(event.clientX - drag.x) < SLACK)) return;
      (event.currentTarget as Element).setPointerCapture(event.pointerId);
      const target = tabAt(document.elementFromPoint(event.clientX, event.clientY));
      setOver(target && landingOn(target, drag.tab));
    },
    onPointerUp: () => {
      const tab = pressed.current?.tab;
      if (tab && over) move(pageOf(tab)!, over.before);
      end();
    },
    onPointerCancel: end,
  };
  return { over, handlers };
}
