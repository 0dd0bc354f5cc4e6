import { shapeBounds } from '../model/frame.ts';
import { hasText } from '../model/rich-text.ts';
import type { Page } from '../types/index.ts';
import { connectedOn } from './connected.ts';
import { isNode } from './is-node.ts';
import { liesOnOther } from './lying-on.ts';

/** So many times as wide as high a shape is that looks like a banner, at least. */
const BANNER = 6;

/**
 * The titles and remarks of a page, which stay while there are shapes to arrange: text boxes that nothing connects, and a
 * wide banner above all else.
 */
export function titlesOf(page: Page): string[] {
  const isText = (id: string) => page.shapes[id]?.beh?.isTextBox && page.shapes[id].memberOf === undefined;
  const banner = bannerOf(page);
  const texts = page.root.filter(id => id === banner || isText(id));
  if (texts.length === 0) return texts;
  const connected = connectedOn(page);
  return texts.filter(id => !connected.has(id) && !liesOnOther(page, id));
}

/** The topmost shape of a page if it has a text and is flat, wider than all others and above them. */
function bannerOf(page: Page): string | undefined {
  const boxes = page.root.flatMap(id => {
    const shape = page.shapes[id];
    return shape && isNode(shape) ? { shape, box: shapeBounds(page, shape) } : [];
  });
  const [first, ...others] = boxes.sort((a, b) => a.box.y - b.box.y);
  if (!first || others.length === 0 || first.shape.cont || !hasText(first.shape)) return undefined;
  const { y, w, h } = first.box;
  return w > BANNER * h && others.every(({ box }) => box.y >= y + h && box.w < w) ? first.shape.id : undefined;
}
