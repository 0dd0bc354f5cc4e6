import { useStoreValue } from '../core/store/use-store.ts';
import './status-bar.css';

export function StatusBar() {
  const zoom = useStoreValue(store => Math.round(store.zoom * 100));
  return (
    <footer class="statusbar">
      <span>{zoom}%</span>
    </footer>
  );
}
