import { useStoreValue } from '../../core/store/use-store.ts';
import { Icon } from '../../ui/icon.tsx';
import { QuickAccess } from './quick-access.tsx';
import { TellMe } from './tell-me.tsx';
import './title-bar.css';
import { titleText } from './title-text.ts';

/** The top strip of a window; the window's own controls lie over its end. */
export function TitleBar() {
  const title = useStoreValue(titleText);
  return (
    <header class="title-bar">
      <ProductMark />
      <QuickAccess />
      <div class="window-title" title={title}>
        {title}
      </div>
      <TellMe />
      <UserBadge />
    </header>
  );
}

function ProductMark() {
  return (
    <svg class="product-mark" width="18" height="18" viewBox="0 0 18 18" role="img" aria-label="Orvandel">
      <title>Orvandel</title>
      <rect width="18" height="18" rx="4" fill="#f6f8fd" />
      <path d="M6.5 5.5 H12 V10.5" fill="none" stroke="#5a6b94" stroke-width="1.4" />
      <rect x="3" y="3" width="5" height="5" rx="1" fill="#2b57c0" />
      <rect x="9.5" y="10" width="5" height="5" rx="1" fill="#e8833a" />
    </svg>
  );
}

function UserBadge() {
  const initials = useStoreValue(store => store.settings.initials);
  const name = useStoreValue(store => store.settings.userName) || 'Orvandel';
  return (
    <span class="user-badge" title={name} role="img" aria-label={name}>
      {initials || <Icon name="user" size={14} />}
    </span>
  );
}
