import { useLayoutEffect, useRef } from 'preact/hooks';
import { useStoreValue } from '../core/store/use-store.ts';
import { Icon } from '../ui/icon.tsx';
import './toast.css';

const GAP = 12;

/** How far the message has to go aside, so that it hides nothing of an open menu or dialog. */
function wayAside(message: DOMRect): number {
  const others = [...document.querySelectorAll('.menu, .dialog')].map(other => other.getBoundingClientRect());
  if (!others.some(({ top, bottom }) => top < message.bottom && bottom > message.top)) return 0;
  const left = Math.min(...others.map(other => other.left)) - GAP;
  const right = Math.max(...others.map(other => other.right)) + GAP;
  if (message.right <= left || message.left >= right) return 0;
  if (right + message.width <= innerWidth) return right - message.left;
  return left >= message.width ? left - message.right : 0;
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
    element.style.left = '0';
    element.style.left = `${wayAside(element.getBoundingClientRect())}px`;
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
