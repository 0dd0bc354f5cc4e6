/*
 * Lays out the top strip of the window: the product mark, the quick access toolbar, the window's
 * title, the search box and the user's badge. The title and the badge read the store through a
 * hook and so follow its changes.
 */
import { useStoreValue } from '../../core/store/use-store.ts';
import { Icon } from '../../ui/icon.tsx';
import { ProductMark } from '../../ui/product-mark.tsx';
import { QuickAccess } from './quick-access.tsx';
import { TellMe } from './tell-me.tsx';
import './title-bar.css';
import { titleText } from './title-text.ts';

/** The top strip of a window; the window's own controls lie over its end. */
export function TitleBar() {
  const title = useStoreValue(titleText);
  return (
    <header class="title-bar">
      <ProductMark size={18} />
      <QuickAccess />
      <div class="window-title" title={title}>
        {title}
      </div>
      <TellMe />
      <UserBadge />
    </header>
  );
}

function UserBadge() {
  const initials = useStoreValue(store => store.settings.initials);
  // Without a user name the product's name serves as the label, as an image needs one.
  const name = useStoreValue(store => store.settings.userName) || 'Orvandel';
  return (
    <span class="user-badge" title={name} role="img" aria-label={name}>
      {initials || <Icon name="user" size={14} />}
    </span>
  );
}
