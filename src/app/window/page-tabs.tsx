import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import './page-tabs.css';

export function PageTabs() {
  const pages = useStoreValue(store => store.doc.pages);
  const current = useStoreValue(store => store.pageId);
  return (
    <div class="page-tabs" role="tablist">
      {pages.map(page => (
        <button
          key={page.id}
          type="button"
          role="tab"
          class="page-tab"
          aria-selected={page.id === current}
          onClick={() => store.setPage(page.id)}
        >
          {page.name}
        </button>
      ))}
    </div>
  );
}
