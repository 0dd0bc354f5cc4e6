import { quotedFont, STAND_INS } from './font-family.ts';
import { measuringSurface } from './measure.ts';

const installed = new Map<string, boolean>();

/** Letters whose widths tell one font from another. */
const SAMPLE = 'Wimflow 0123 @&gMQ';

/** Whether the machine has a font, or one of the same widths that it shows in its place. */
export function isInstalled(font: string): boolean {
  let found = installed.get(font);
  const surface = measuringSurface();
  if (found !== undefined || !surface) return found ?? true;
  const width = (family: string) => {
    surface.font = `72px ${family}`;
    return surface.measureText(SAMPLE).width;
  };
  // A font that isn't there looks like whatever is named behind it.
  found = ['monospace', 'serif'].some(other => width(`${quotedFont(font)}, ${other}`) !== width(other));
  installed.set(font, found);
  return found;
}

/** Whether texts in a font run as they do where they were written. */
export const hasFont = (font: string): boolean => Object.hasOwn(STAND_INS, font) || isInstalled(font);
