import type { MenuItem } from '../../core/types/index.ts';

export const SEP: MenuItem = { sep: true };

/** The entries with one separator where several would meet, and none at the ends. */
export const separated = (items: readonly MenuItem[]): MenuItem[] =>
  items.filter((item, i) => !item.sep || (i > 0 && i < items.length - 1 && !items[i - 1]!.sep));
