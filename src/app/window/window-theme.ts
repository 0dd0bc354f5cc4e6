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

/** Milliseconds for which the browser shows an address beside the window's controls when their colour changes. */
const ADDRESS_TIME = 6000;

type Overlay = EventTarget & { visible: boolean; getTitlebarAreaRect(): DOMRect };

let release: ReturnType<typeof setTimeout> | undefined;

/** Lets nothing in the title bar move aside for that address. */
function holdTitleBar(): void {
  const overlay = (navigator as { windowControlsOverlay?: Overlay }).windowControlsOverlay;
  const { style } = document.documentElement;
  if (!overlay?.visible) return;
  clearTimeout(release);
  if (!style.getPropertyValue('--controls-width'))
    style.setProperty('--controls-width', `${innerWidth - overlay.getTitlebarAreaRect().right}px`);
  release = setTimeout(() => style.removeProperty('--controls-width'), ADDRESS_TIME);
}

/** Keeps the colours of the page and of the window's own controls in step with the settings and the system. */
export function followTheme(): void {
  const root = document.documentElement;
  let shown = '';
  const apply = () => {
    const theme = shownTheme();
    if (shown === theme) return;
    if (shown) holdTitleBar();
    shown = theme;
    root.dataset.theme = theme;
    root.classList.toggle('dark', ['dark', 'black', 'contrast'].includes(theme));
    const style = getComputedStyle(root);
    const window = style.getPropertyValue('--window').trim();
    const titleBar = style.getPropertyValue('--title-bar').trim();
    bridge?.setLook({ theme, window, titleBar }).catch(console.error);
    store.emit();
  };
  apply();
  store.subscribe(apply);
  for (const query of [PREFERS_DARK, FORCED_COLORS]) matchMedia(query).addEventListener('change', apply);
}
