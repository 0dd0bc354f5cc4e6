import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { FORCED_COLORS, themeSetting } from '../ui/theme-setting.ts';

const PREFERS_DARK = '(prefers-color-scheme: dark)';

/** The theme that the window shows: the one of the settings, or what the system asks for. */
function shownTheme(): string {
  const theme = themeSetting(store.settings);
  if (theme !== 'system') return theme;
  if (matchMedia(FORCED_COLORS).matches) return 'contrast';
  return matchMedia(PREFERS_DARK).matches ? 'dark' : 'colorful';
}

/** Keeps the colours of the page and of the window's own controls in step with the settings and the system. */
export function followTheme(): void {
  const root = document.documentElement;
  const apply = () => {
    const theme = shownTheme();
    if (root.dataset.theme === theme) return;
    root.dataset.theme = theme;
    root.classList.toggle('dark', ['dark', 'black', 'contrast'].includes(theme));
    const style = getComputedStyle(root);
    const bg = style.getPropertyValue('--title-bar').trim();
    const fg = style.getPropertyValue('--on-title-bar').trim();
    bridge?.titleBarColor({ bg, fg }).catch(console.error);
    store.emit();
  };
  apply();
  store.subscribe(apply);
  for (const query of [PREFERS_DARK, FORCED_COLORS]) matchMedia(query).addEventListener('change', apply);
}
