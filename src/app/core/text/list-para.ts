import type { ParaStyle } from '../types/index.ts';

/** What makes a paragraph an item of a list: a bullet, or "#" for a number. It remembers how `para` was aligned. */
export function listPara(bullet: string, para: ParaStyle = {}): ParaStyle {
  const unlisted = para.bullet ? para.unlisted : para.align;
  const isKept = unlisted !== undefined && unlisted !== 'left';
  return { bullet, indentLeft: 14, indentFirst: -10, align: 'left', ...(isKept && { unlisted }) };
}

/** What takes a paragraph out of its list. */
export function noList({ align, unlisted }: ParaStyle): ParaStyle {
  const left = { bullet: null, indentLeft: 0, indentFirst: 0 };
  return unlisted === undefined ? left : { ...left, ...(align === 'left' && { align: unlisted }), unlisted: undefined };
}
