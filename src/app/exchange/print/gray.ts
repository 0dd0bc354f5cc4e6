import { parseHexColor, rgbHex } from '../../lib/color.ts';
import { readCssColor } from '../../lib/css-color.ts';

/** A tag; what stands between tags holds no colour, whatever it says. */
const TAG = /<[a-z][^>]*>/gi;
const COLOR = /(\s(?:fill|stroke|stop-color|flood-color|lighting-color)=")([^"]+)/g;

/** The text of an SVG drawing with its colours in grey; its pictures stay as they are. */
export function inGray(svg: string): string {
  const known = new Map<string, string>();
  const gray = (color: string): string => {
    let found = known.get(color);
    if (found === undefined) {
      found = toGray(color);
      known.set(color, found);
    }
    return found;
  };
  return svg.replace(TAG, tag => tag.replace(COLOR, (_, start: string, color: string) => start + gray(color)));
}

function toGray(color: string): string {
  const read = readCssColor(color);
  // Nothing to see, such as "none" and "transparent".
  if (!read || read.alpha === 0) return color;
  const [red, green, blue] = parseHexColor(read.hex);
  const level = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  const alpha =
    read.alpha < 1
      ? Math.round(read.alpha * 255)
          .toString(16)
          .padStart(2, '0')
      : '';
  return rgbHex(level, level, level) + alpha;
}
