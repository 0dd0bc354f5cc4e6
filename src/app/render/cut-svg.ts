import type { Crop } from '../core/pages/crop-picture.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../lib/data-url.ts';
import { decodeText } from '../lib/decode-text.ts';
import { bytesOfText } from '../lib/zip.ts';

/** What is drawn by itself. What others refer to isn't where it stands. */
const DRAWN = 'path, rect, circle, ellipse, line, polyline, polygon, text, image, use';
const REFERRED = 'defs, clipPath, mask, pattern, symbol, marker, filter';

/** Pixels of a picture that says no size, while it is measured. */
const SIZE = 1000;

/**
 * The data address of an SVG picture without what lies wholly in the parts that are cut away; it keeps its size. Nothing
 * when there is none, or the picture can't be read.
 */
export async function cutSvg(address: string, crop: Crop): Promise<string | undefined> {
  const content = dataUrlToBytes(address);
  if (!content) return undefined;
  // Pictures aren't trusted: in such a frame nothing runs.
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-same-origin');
  frame.style.cssText = `position: fixed; left: -100000px; width: ${SIZE}px; height: ${SIZE}px; border: 0`;
  const picture = URL.createObjectURL(new Blob([bytesOfText(decodeText(content.bytes))], { type: 'image/svg+xml' }));
  try {
    const loaded = new Promise(done => frame.addEventListener('load', done, { once: true }));
    frame.src = picture;
    document.body.append(frame);
    await loaded;
    const root = frame.contentDocument?.documentElement;
    if (root?.localName !== 'svg' || !removeHidden(root, crop)) return undefined;
    return bytesToDataUrl(bytesOfText(new XMLSerializer().serializeToString(root)), 'image/svg+xml');
  } finally {
    frame.remove();
    URL.revokeObjectURL(picture);
  }
}

/** Whether anything was removed. */
function removeHidden(root: Element, { l, t, r, b }: Crop): boolean {
  const whole = root.getBoundingClientRect();
  const [left, right] = [whole.left + l * whole.width, whole.right - r * whole.width];
  const [top, bottom] = [whole.top + t * whole.height, whole.bottom - b * whole.height];
  const shownElsewhere = copiedElements(root);
  const hidden = [...root.querySelectorAll(DRAWN)].filter(element => {
    if (element.closest(REFERRED)) return false;
    for (let up: Element | null = element; up; up = up.parentElement) if (shownElsewhere.has(up)) return false;
    const box = element.getBoundingClientRect();
    const isOutside = (reach: number) =>
      box.right + reach < left || box.left - reach > right || box.bottom + reach < top || box.top - reach > bottom;
    return isOutside(0) && isOutside(lineReach(element as SVGGraphicsElement));
  });
  for (const element of hidden) element.remove();
  return hidden.length > 0;
}

/** What `use` elements show in another place. */
function copiedElements(root: Element): Set<Element> {
  const names = [...root.querySelectorAll('use')].map(
    use => use.getAttribute('href') ?? use.getAttribute('xlink:href'),
  );
  return new Set([...new Set(names)].flatMap(name => root.ownerDocument.getElementById(name?.slice(1) ?? '') ?? []));
}

/** How far the line around an element may reach, corners included, in pixels. */
function lineReach(element: SVGGraphicsElement): number {
  const style = getComputedStyle(element);
  if (style.stroke === 'none') return 0;
  const { a = 1, b = 0, c = 0, d = 1 } = element.getScreenCTM() ?? {};
  const isScaled = style.vectorEffect !== 'non-scaling-stroke';
  return (
    2 * (Number.parseFloat(style.strokeWidth) || 0) * (isScaled ? Math.max(Math.hypot(a, b), Math.hypot(c, d)) : 1)
  );
}
