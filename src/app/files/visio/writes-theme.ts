import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';

/** Whether the theme of a drawing goes into its Visio files, where others can change it: if there is one, and the user lets it. */
export const writesTheme = ({ theme }: Doc): boolean => store.settings.vsdxTheme !== false && theme.id !== 'none';
