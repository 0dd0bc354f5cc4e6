import type { WindowLook } from './bridge.ts';
import type { ServedFile } from './shell/files.ts';

/** What a window shows where none has told yet how the user wants them. */
const FIRST: WindowLook = { theme: 'colorful', window: '#eceef3', titleBar: '#2a4f9f' };

const isColor = (value: unknown): value is string => /^#[\da-f]{6}$/i.test(String(value));

/** The look that was kept, as far as it is one: it goes into the page's markup. */
export function lookOf(kept: unknown): WindowLook {
  const { theme, window, titleBar } = Object(kept) as Partial<WindowLook>;
  if (!/^[a-z]{1,20}$/.test(String(theme)) || !isColor(window) || !isColor(titleBar)) return FIRST;
  return { theme: String(theme), window, titleBar };
}

/** The editor's page in the colours that windows had last, so that none shows others first. */
export function dressed(page: ServedFile, { theme, titleBar }: WindowLook): ServedFile {
  const text = Buffer.from(page.body, 'base64')
    .toString()
    .replace('<html ', `<html data-theme="${theme}" `)
    .replace(/(<meta name="theme-color" content=")[^"]*/, `$1${titleBar}`);
  return { ...page, body: Buffer.from(text).toString('base64') };
}

/** The amounts of red, green and blue in "#rrggbb". */
export const rgbOf = (color: string): [red: number, green: number, blue: number] => {
  const all = Number.parseInt(color.slice(1), 16);
  return [all >> 16, (all >> 8) & 255, all & 255];
};
