import type { MenuItem } from '../../core/types/index.ts';

export const SEP: MenuItem = { sep: true };
