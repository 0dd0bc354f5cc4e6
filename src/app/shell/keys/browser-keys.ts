import { eventKey } from './key-names.ts';

const BROWSER_KEYS = new Set(
  (
    'F1 F3 F5 F6 F7 F10 F11 F12 Shift+F5 Ctrl+F5 Ctrl+F4 Ctrl+B Ctrl+D Ctrl+E Ctrl+F Ctrl+G Ctrl+H Ctrl+J Ctrl+K ' +
    'Ctrl+L Ctrl+N Ctrl+O Ctrl+P Ctrl+R Ctrl+S Ctrl+T Ctrl+U Ctrl+W Ctrl+Shift+A Ctrl+Shift+B Ctrl+Shift+C ' +
    'Ctrl+Shift+D Ctrl+Shift+G Ctrl+Shift+I Ctrl+Shift+J Ctrl+Shift+M Ctrl+Shift+N Ctrl+Shift+O Ctrl+Shift+R ' +
    'Ctrl+Shift+T Ctrl+Shift+W Ctrl+Shift+Delete Ctrl+0 Ctrl+1 Ctrl+2 Ctrl+3 Ctrl+4 ' +
    'Ctrl+5 Ctrl+6 Ctrl+7 Ctrl+8 Ctrl+9 Alt+ArrowLeft Alt+ArrowRight Alt+Home Alt+E Alt+F ' +
    'Alt+Shift+T Alt+Shift+B Alt+Shift+A Alt+Shift+I Ctrl+Shift+Q Shift+Escape'
  ).split(' '),
);

/**
 * The codes of plus and minus, beside the digits and in the keypad. The browser goes by them: what is written on these
 * keys, and where they lie, differs from one keyboard to the next.
 */
const ZOOM_KEYS = [107, 109, 187, 189];

const isZoomKey = ({ keyCode, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  (ctrlKey || metaKey) && !altKey && ZOOM_KEYS.includes(keyCode);

/** Whether a browser would do something of its own with the key: reload, search, zoom or leave the page. */
export const isBrowserKey = (event: KeyboardEvent): boolean => BROWSER_KEYS.has(eventKey(event)) || isZoomKey(event);
