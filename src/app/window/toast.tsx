import { useLayoutEffect, useRef } from 'preact/hooks';
import { useStoreValue } from '../core/store/use-store.ts';
import { Icon } from '../ui/icon.tsx';
import './toast.css';

const GAP = 12;

/** How far the message has to go aside, so that it hides nothing of an open menu. */
function wayFromMenus(message: DOMRect): number {
  const menus = [...document.querySelectorAll('.menu')].map(menu => menu.getBoundingClientRect());
  if (!menus.some(({ top, bottom }) => top < message.bottom && bottom > message.top)) return 0;
  const left = Math.min(...menus.map(menu => menu.left)) - GAP;
  const right = Math.max(...menus.map(menu => menu.right)) + GAP;
  if (message.right <= left || message.left >= right) return 0;
  if (right + message.width <= innerWidth) return right - message.left;
  return left >= message.width ? left - message.right : 0;
}

/** The message that shows for a moment above the status bar. */
export function Toast() {
  const toast = useStoreValue(store => store.toast);
  const menu = useStoreValue(store => store.menu);
  const message = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = message;
    if (!element) return;
    element.style.left = '0';
    element.style.left = `${wayFromMenus(element.getBoundingClientRect())}px`;
  }, [toast, menu]);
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
