/*
 * Reads the first clrScheme element of a theme into lower-case #rrggbb colours by slot. The six
 * accents decide whether there is a result at all, while the other slots fall back to fixed
 * colours.
 */
import type { VisioThemeColors } from './import-context.ts';

const SLOTS = 'dk1 lt1 dk2 lt2 accent1 accent2 accent3 accent4 accent5 accent6 hlink'.split(' ');

/** The colours of a theme part; nothing when an accent is missing. */
export function readThemeColors(root: Element | undefined): VisioThemeColors | undefined {
  const [scheme] = root?.getElementsByTagNameNS('*', 'clrScheme') ?? [];
  if (!scheme) return undefined;
  const found = new Map<string, string>();
  for (const slot of scheme.children) {
    const color = slot.firstElementChild;
    // For sysClr, val holds a system colour name that the hex test below would drop, so the colour
    // comes from lastClr.
    const value = color?.getAttribute(color.localName === 'sysClr' ? 'lastClr' : 'val') ?? '';
    if (SLOTS.includes(slot.localName) && /^[0-9a-f]{6}$/i.test(value)) {
      found.set(slot.localName, `#${value.toLowerCase()}`);
    }
  }
  // A missing accent adds nothing, so five found accents give a list of five.
  const accents = [1, 2, 3, 4, 5, 6].flatMap(i => found.get(`accent${i}`) ?? []);
  if (accents.length < 6) return undefined;
  return {
    name: scheme.getAttribute('name') || 'Drawing theme',
    dk1: found.get('dk1') ?? '#000000',
    lt1: found.get('lt1') ?? '#ffffff',
    dk2: found.get('dk2') ?? '#44546a',
    lt2: found.get('lt2') ?? '#e7e6e6',
    accents,
    hlink: found.get('hlink') ?? '#0563c1',
  };
}
