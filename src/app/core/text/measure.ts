import { notBuilt } from '../../lib/not-built.ts';
import type { CharStyle } from '../types/index.ts';

/** Width in points. */
export function textWidth(_text: string | undefined, _style: CharStyle, _size?: number): number {
  return notBuilt('textWidth');
}

/** A CSS font family list for a font name. */
export function cssFontFamily(_font?: string): string {
  return notBuilt('cssFontFamily');
}
