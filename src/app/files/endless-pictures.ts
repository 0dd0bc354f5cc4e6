import { docLoadHooks } from '../core/registries/hooks.ts';
import { store } from '../core/store/store.ts';
import { isEndless } from '../lib/svg-picture.ts';

// A picture that nobody can draw would hang every window that opens the drawing.
docLoadHooks.add(doc => {
  const endless = Object.entries(doc.assets).filter(([, { data }]) => isEndless(data));
  if (endless.length === 0) return undefined;
  store.showToast("A picture of this drawing can't be shown: it has too many parts.", 'error');
  return {
    ...doc,
    assets: { ...doc.assets, ...Object.fromEntries(endless.map(([id, one]) => [id, { ...one, data: '' }])) },
  };
}, 'first');
