/** The channels 0..255 of "#rgb" or "#rrggbb"; black for anything unreadable. */
export function parseHexColor(color: string): [red: number, green: number, blue: number] {
  const digits = color.replace('#', '');
  const value = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits.slice(0, 6), 16) || 0;
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255];
}

/** Whether a text is a colour written as "#rrggbb". */
export const isHexColor = (text: string): boolean => /^#[0-9a-f]{6}$/i.test(text);

const COLOR = /^(?:#[0-9a-f]{3,8}|[a-z]+|(?:rgb|hsl)a?\([\d\s.,%/a-z+-]*\))$/i;

/** Whether a text can only be a colour, in any way that pictures write one, and no address of something to load. */
export const isColor = (text: string): boolean => COLOR.test(text);

/** "#rrggbb" from channels, which are rounded and kept within 0..255. */
export function rgbHex(red: number, green: number, blue: number): string {
  const digits = [red, green, blue].map(channel => {
    const value = Math.round(Math.min(255, Math.max(0, channel || 0)));
    return value.toString(16).padStart(2, '0');
  });
  return `#${digits.join('')}`;
}

/** "#rrggbb" from a number with red in its lowest byte. */
export const bgrToHex = (value: number): string => rgbHex(value & 255, (value >> 8) & 255, (value >> 16) & 255);

/** The colour between two, 0 the first .. 1 the second. */
export function mixColors(from: string, to: string, share: number): string {
  const ends = parseHexColor(to);
  const [red = 0, green = 0, blue = 0] = parseHexColor(from).map(
    (channel, i) => channel + (ends[i]! - channel) * share,
  );
  return rgbHex(red, green, blue);
}

/** The colour that many percent closer to white. */
export const tintColor = (color: string, percent: number): string => mixColors(color, '#ffffff', percent / 100);

/** The colour that many percent closer to black. */
export const shadeColor = (color: string, percent: number): string => mixColors(color, '#000000', percent / 100);

/** Of the colours that were asked about last: a drawing has few, and asks for each of its texts. */
const known = new Map<string, number>();
const MOST_KNOWN = 1000;

/** How light a colour looks, 0 black .. 1 white. */
export function luminance(color: string): number {
  let light = known.get(color);
  if (light === undefined) {
    light = lightOf(color);
    if (known.size >= MOST_KNOWN) known.clear();
    known.set(color, light);
  }
  return light;
}

function lightOf(color: string): number {
  const [red = 0, green = 0, blue = 0] = parseHexColor(color).map(channel => {
    const c = channel / 255;
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** How much lighter the lighter of two colours is, from 1 to 21. */
export function contrast(a: string, b: string): number {
  const first = luminance(a);
  const second = luminance(b);
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}
