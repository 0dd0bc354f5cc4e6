import type { MenuItem } from '../../core/types/index.ts';
import { SEP } from './separator.ts';

/** The menu in a text that is being edited. */
export const textMenu = (): MenuItem[] => [
  { label: 'Cut', icon: 'cut', keys: 'Ctrl+X', cmd: 'cut' },
  { label: 'Copy', icon: 'copy', keys: 'Ctrl+C', cmd: 'copy' },
  { cmd: 'paste' },
  SEP,
  { label: 'Font...', icon: 'text', cmd: 'textDialog' },
  { label: 'Paragraph...', icon: 'alignLeft', cmd: 'paragraphDialog' },
  { label: 'Bullets', icon: 'bullets', cmd: 'bullets' },
  SEP,
  { label: 'Insert Field...', cmd: 'insertField' },
  { label: 'Symbol...', cmd: 'insertSymbol' },
  { label: 'Hyperlink...', icon: 'link', keys: 'Ctrl+K', cmd: 'hyperlink' },
  SEP,
  { label: 'Look Up in Thesaurus', cmd: 'thesaurus' },
];
