import type { MenuItem, Point } from '../../core/types/index.ts';
import { SEP } from './separator.ts';

/** The menu on the empty page; `at` is the page point that it was asked for. */
export const pageMenu = (at: Point): MenuItem[] => [
  { cmd: 'paste', arg: { at }, keys: 'Ctrl+V' },
  { label: 'Paste Special...', cmd: 'pasteSpecial', arg: { at } },
  SEP,
  { cmd: 'selectAll' },
  { label: 'Snap & Glue...', icon: 'magnet', cmd: 'snapGlue' },
  { label: 'Grid', cmd: 'view.grid' },
  { label: 'Ruler', cmd: 'view.rulers' },
  SEP,
  { label: 'Insert Page', icon: 'filePlus', cmd: 'newPage' },
  { label: 'Page Setup...', icon: 'settings', cmd: 'pageSetup' },
  { label: 'Format Shape', icon: 'settings', cmd: 'formatShape' },
];
