import { useStoreValue } from '../core/store/use-store.ts';
import { Icon } from '../ui/icon.tsx';
import './toast.css';

/** The message that shows for a moment above the status bar. */
export function Toast() {
  const toast = useStoreValue(store => store.toast);
  return (
    <div class="toast-place" role="status" aria-live="polite">
      {toast && (
        <div key={toast.id} class={`toast ${toast.kind}`} data-testid="toast">
          <Icon name={toast.kind === 'error' ? 'warning' : 'info'} size={16} />
          {toast.text}
        </div>
      )}
    </div>
  );
}
