import type { IconElement } from '../../core/catalogue/icon.ts';

// A file of its own in the build, for it is large: to be imported only when icons are asked for.
const FILES = import.meta.glob<readonly IconElement[]>('../../../../node_modules/lucide/dist/esm/icons/*.js', {
  eager: true,
  import: 'default',
});

const nameOf = (path: string): string =>
  path
    .replace(/^.*\/|\.js$/g, '')
    .split('-')
    .map(word => word[0]!.toUpperCase() + word.slice(1))
    .join('');

/** Every icon of the icon set by its name, in the order of the names. */
export const ICONS: ReadonlyMap<string, readonly IconElement[]> = new Map(
  Object.entries(FILES)
    .map(([path, drawing]) => [nameOf(path), drawing] as const)
    .sort(([a], [b]) => (a < b ? -1 : 1)),
);
