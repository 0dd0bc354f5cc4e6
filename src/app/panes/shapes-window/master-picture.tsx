import type { VNode } from 'preact';
import { store } from '../../core/store/store.ts';
import type { Master, ResolvedTheme } from '../../core/types/index.ts';
import { masterPreview } from '../../render/master-preview.tsx';

const SIZE = 36;
const MARGIN = 3;

const kept = new WeakMap<Master, { theme: ResolvedTheme; picture: VNode }>();

/** The picture of a master in the list, drawn once for each theme. */
export function masterPicture(master: Master, theme: ResolvedTheme): VNode {
  const known = kept.get(master);
  if (known?.theme === theme) return known.picture;
  const picture = masterPreview(store.doc, theme, master, SIZE, MARGIN);
  kept.set(master, { theme, picture });
  return picture;
}
