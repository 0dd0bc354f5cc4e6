import { parseHexColor, rgbHex } from '../../lib/color.ts';

const NAMED = '#000000 #ff0000 #ffff00 #00ff00 #00ffff #0000ff #ff00ff #000000 #808080 #c0c0c0'.split(' ');
const GREYS = [51, 80, 105, 130, 190, 255];
const VALUES = [255, 165, 127, 76, 38];

let table: string[] | undefined;

/** The colour of an index; a negative one belongs to a layer that is off. What is no index gives black. */
export function aciColor(index: number): string {
  table ??= Array.from({ length: 256 }, (_, n) => NAMED[n] ?? colorOf(n));
  return table[Math.abs(Math.round(index))] ?? '#000000';
}

function colorOf(index: number): string {
  const grey = GREYS[index - 250];
  if (grey !== undefined) return rgbHex(grey, grey, grey);
  const hue = Math.floor((index - 10) / 10) / 4;
  const kind = (index - 10) % 10;
  const value = VALUES[kind >> 1]!;
  const chroma = kind % 2 ? value / 2 : value;
  const x = chroma * (1 - Math.abs((hue % 2) - 1));
  const shares = [
    [chroma, x, 0],
    [x, chroma, 0],
    [0, chroma, x],
    [0, x, chroma],
    [x, 0, chroma],
    [chroma, 0, x],
  ][Math.floor(hue)]!;
  const [red, green, blue] = shares.map(share => share + value - chroma);
  return rgbHex(red!, green!, blue!);
}

/** The index that stands for black on paper and white on a dark screen. */
export const BLACK = 7;

/** The index, 1 to 255, whose colour looks most like the given one. */
export function nearestAci(color: string): number {
  if (!/^#?[0-9a-f]{6}/i.test(color)) return BLACK;
  const channels = parseHexColor(color);
  if (channels.every(channel => channel < 24) || channels.every(channel => channel > 240)) return BLACK;
  const isGrey = isGreyish(channels);
  let best = BLACK;
  let least = Infinity;
  for (let index = 1; index < 256; index++) {
    const given = parseHexColor(aciColor(index));
    // White lines are drawn black on paper: a pale grey is none.
    if (given.every(channel => channel > 240)) continue;
    // The greys are few: a brown may be nearer to one, but nobody takes it for grey.
    if (index === BLACK || (isGrey && !isGreyish(given))) continue;
    const [red, green, blue] = given.map((channel, i) => (channel - channels[i]!) ** 2);
    const distance = 0.3 * red! + 0.59 * green! + 0.11 * blue!;
    if (distance < least) [best, least] = [index, distance];
  }
  return best;
}

const isGreyish = (channels: readonly number[]): boolean => Math.max(...channels) - Math.min(...channels) < 8;

/** White is drawn for dark screens; pages are white. */
export const whiteToBlack = (color: string): string => (/^#ffffff$/i.test(color) ? '#000000' : color);
