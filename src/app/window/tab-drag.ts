import { useRef, useState } from 'preact/hooks';

/** Pixels that the pointer goes before a press on a tab becomes a drag. */
const SLACK = 5;

const pageAt = (target: Element | null) => target?.closest<HTMLElement>('[data-page]')?.dataset.page;

/** Lets page tabs be dragged onto each other; `move` gets the dragged page and the one that it was dropped on. */
export function useTabDrag(move: (id: string, before: string) => void) {
  const pressed = useRef<{ id: string; x: number } | null>(null);
  const [over, setOver] = useState<string | null>(null);

  const end = () => {
    pressed.current = null;
    setOver(null);
  };
  const handlers = {
    onPointerDown: (event: PointerEvent) => {
      const id = pageAt(event.target as Element);
      pressed.current = id && event.button === 0 ? { id, x: event.clientX } : null;
    },
    onPointerMove: (event: PointerEvent) => {
      const drag = pressed.current;
      if (!drag || (!over && Math.abs(event.clientX - drag.x) < SLACK)) return;
      (event.currentTarget as Element).setPointerCapture(event.pointerId);
      const target = pageAt(document.elementFromPoint(event.clientX, event.clientY));
      setOver(target && target !== drag.id ? target : null);
    },
    onPointerUp: () => {
      const id = pressed.current?.id;
      if (id && over) move(id, over);
      end();
    },
    onPointerCancel: end,
  };
  return { over, handlers };
}
