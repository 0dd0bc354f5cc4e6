import { useLayoutEffect, useRef } from 'preact/hooks';
import { useStoreValue } from '../core/store/use-store.ts';
import type { Point } from '../core/types/index.ts';
import { Icon } from '../ui/icon.tsx';
import { px } from '../ui/px.ts';
import './toast.css';

const GAP = 12;

/**
 * How far the message has to go aside, so that it hides nothing of an open menu or dialog. Where they leave no room it
 * goes up, away from their last entries and buttons.
 */
function wayAside(message: DOMRect): Point {
  const others = [...document.querySelectorAll('.menu, .dialog')].map(other => other.getBoundingClientRect());
  if (!others.some(({ top, bottom }) => top < message.bottom && bottom > message.top)) return { x: 0, y: 0 };
  const left = Math.min(...others.map(other => other.left)) - GAP;
  const right = Math.max(...others.map(other => other.right)) + GAP;
  if (message.right <= left || message.left >= right) return { x: 0, y: 0 };
  if (right + message.width <= innerWidth) return { x: right - message.left, y: 0 };
  if (left >= message.width) return { x: left - message.right, y: 0 };
  return { x: 0, y: GAP - message.top };
}

/** The message that shows for a moment above the status bar. */
export function Toast() {
  const toast = useStoreValue(store => store.toast);
  const menu = useStoreValue(store => store.menu);
  const dialog = useStoreValue(store => store.dialog);
  const message = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = message;
    if (!element) return;
    Object.assign(element.style, { left: '0', top: '0' });
    const { x, y } = wayAside(element.getBoundingClientRect());
    Object.assign(element.style, { left: px(x), top: px(y) });
  }, [toast, menu, dialog]);
  return (
    <div class="toast-place" role="status" aria-live="polite">
      {toast && (
        <div ref={message} key={toast.id} class={`toast ${toast.kind}`} data-testid="toast">
          <Icon name={toast.kind === 'error' ? 'warning' : 'info'} size={16} />
          {toast.text}
        </div>
      )}
    </div>
  );
}
