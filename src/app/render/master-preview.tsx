import type { VNode } from 'preact';
import type { Doc, Master, ResolvedTheme } from '../core/types/index.ts';
import { notBuilt } from '../lib/not-built.ts';

/** A picture of a master, `size` pixels wide and high with a margin of `pad`. */
export function masterPreview(_doc: Doc, _theme: ResolvedTheme, _master: Master, _size = 32, _pad = 3): VNode {
  return notBuilt('masterPreview');
}
