import type { ParaStyle } from '../types/index.ts';

/** What makes a paragraph an item of a list: a bullet, or "#" for a number. */
export const listPara = (bullet: string): ParaStyle => ({ bullet, indentLeft: 14, indentFirst: -10, align: 'left' });

/** What takes a paragraph out of its list. */
export const NO_LIST: ParaStyle = { bullet: null, indentLeft: 0, indentFirst: 0 };
