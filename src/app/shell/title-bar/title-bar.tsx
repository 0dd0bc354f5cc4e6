import { useStoreValue } from '../../core/store/use-store.ts';
import './title-bar.css';

export function TitleBar() {
  const title = useStoreValue(store => `${store.fileName}${store.dirty ? '*' : ''} - Orvandel`);
  return (
    <header class="title-bar">
      <span class="title">{title}</span>
    </header>
  );
}
