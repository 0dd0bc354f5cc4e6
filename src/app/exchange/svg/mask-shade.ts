import { parseHexColor } from '../../lib/color.ts';
import { readCssColor } from '../../lib/css-color.ts';
import { outlineOf } from './element-outline.ts';
import { namedBy } from './named-by.ts';

/** How bright the eye finds red, green and blue. */
const BRIGHTNESS = [0.2126, 0.7152, 0.0722] as const;

/**
 * How much of what lies behind its outlines a mask shows, 0..1; nothing when that differs from place to place, or when
 * it holds more than outlines.
 */
export function maskShade(mask: SVGMaskElement): number | undefined {
  const isAlpha = getComputedStyle(mask).getPropertyValue('mask-type') === 'alpha';
  const shades = shadesIn(mask, 1, isAlpha);
  const [first = 0] = shades;
  return shades.every(shade => Math.abs(shade - first) < 0.01) ? first : undefined;
}

function shadesIn(parent: Element, above: number, isAlpha: boolean): number[] {
  return Array.from(parent.children).flatMap(child => {
    const { fill, stroke, opacity, fillOpacity, filter } = getComputedStyle(child);
    const own = above * Number(opacity);
    if (child.localName === 'g') return shadesIn(child, own, isAlpha || showsAlpha(namedBy(child, filter)));
    const color = readCssColor(fill);
    const isPlain = color && stroke === 'none' && filter === 'none' && outlineOf(child).length > 1;
    if (!isPlain) return [Number.NaN];
    const [r, g, b] = parseHexColor(color.hex);
    const bright = isAlpha ? 1 : (BRIGHTNESS[0] * r + BRIGHTNESS[1] * g + BRIGHTNESS[2] * b) / 255;
    return [own * Number(fillOpacity) * color.alpha * bright];
  });
}

/** Whether a filter makes a mask of how opaque things are, as programs write that turn PDF files into drawings. */
const showsAlpha = (filter: Element | null): boolean =>
  /^\s*0\s+0\s+0\s+0\s+1\s/.test(filter?.querySelector('feColorMatrix')?.getAttribute('values') ?? '');
