// A file of its own in the build, for it is large: to be imported only when icons are asked for.
import { icons } from 'lucide';
import type { IconElement } from '../../core/catalogue/icon.ts';

export interface NamedIcon {
  name: string;
  /** All that it is called. */
  names: readonly string[];
  drawing: readonly IconElement[];
}

/** Of several names the newest mostly stands last in the alphabet; those with a number were given for want of another. */
const bestName = (names: readonly string[]): string => names.findLast(name => !/\d$/.test(name)) ?? names.at(-1)!;

function namedIcons(): NamedIcon[] {
  const names = new Map<readonly IconElement[], string[]>();
  for (const name of Object.keys(icons).sort()) {
    const drawing = icons[name as keyof typeof icons] as readonly IconElement[];
    names.set(drawing, [...(names.get(drawing) ?? []), name]);
  }
  return [...names].map(([drawing, names]) => ({ name: bestName(names), names, drawing }));
}

/** Every icon of the icon set once, in the order of the names. */
export const ICONS: readonly NamedIcon[] = namedIcons().sort((a, b) => (a.name < b.name ? -1 : 1));
