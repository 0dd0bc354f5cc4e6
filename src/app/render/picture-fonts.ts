import { SHIPPED_FACES, type ShippedFace } from '../core/text/fonts.ts';
import { bytesToDataUrl } from '../lib/data-url.ts';
import { xmlText } from '../lib/xml.ts';

/** Fonts that an SVG text needs inside to look in a picture as it does in the window. */
export interface PictureFonts {
  /** A style element for the SVG text. */
  style: string;
  /** A small SVG text that shows a character of each font in a cell of its own, `PROBE` pixels wide. */
  probe: string;
  count: number;
}

export const PROBE = 16;

/** Data addresses of font files by their address. */
const files = new Map<string, Promise<string>>();

function fileOf(url: string): Promise<string> {
  let file = files.get(url);
  if (!file) {
    file = fetch(url)
      .then(answer => answer.arrayBuffer())
      .then(bytes => bytesToDataUrl(new Uint8Array(bytes), 'font/woff2'));
    files.set(url, file);
    file.catch(() => files.delete(url));
  }
  return file;
}

/** The first character beyond letters, dashes and quotation marks, for which the letter fonts have what it needs. */
const FIRST_SYMBOL = 0x2070;

const isLetters = ({ url }: ShippedFace) => !url.includes('noto');

const FAMILIES = [...new Set(SHIPPED_FACES.map(({ family }) => family))];

function covers(face: ShippedFace): (character: string) => boolean {
  const ranges = face.unicodeRange.split(',').map(range => {
    const [from, to] = range.replace(/U\+/i, '').split('-');
    return [Number.parseInt(from!, 16), Number.parseInt(to ?? from!, 16)] as const;
  });
  const first = isLetters(face) ? 0 : FIRST_SYMBOL;
  return character => {
    const code = character.codePointAt(0)!;
    return code >= first && ranges.some(([from, to]) => code >= from && code <= to);
  };
}

/** What an SVG text, or HTML around it, writes in the shipped families, by family, weight and style; without blanks. */
function writtenIn(svg: string): Map<string, Set<string>> {
  const written = new Map<string, Set<string>>();
  let line = '';
  for (const [, tag, attributes = '', content = ''] of svg.matchAll(/<(\w+)\b([^>]*)>([^<]*)/g)) {
    // A part of a line has what the line sets.
    if (tag === 'text') line = attributes;
    const all = tag === 'tspan' ? line + attributes : attributes;
    const inSvg = tag === 'text' || tag === 'tspan';
    const family = FAMILIES.find(name => all.includes(name)) ?? (inSvg ? undefined : 'Carlito');
    if (!content || !family) continue;
    const weight = all.includes('font-weight="bold"') ? '700' : '400';
    const look = lookOf(family, weight, all.includes('font-style="italic"') ? 'italic' : 'normal');
    const characters = written.get(look) ?? new Set();
    for (const character of content) if (/[\p{L}\p{N}\p{S}\p{P}]/u.test(character)) characters.add(character);
    if (characters.size) written.set(look, characters);
  }
  return written;
}

const lookOf = (family: string, weight: string, style: string) =>
  `font-family:${family};font-weight:${weight};font-style:${style}`;

/**
 * The shipped fonts that an SVG text, or HTML around it, shows something in; undefined when there are none. The symbols
 * are large, and most machines have some of their own, so files that are to be sent may do without.
 */
export async function fontsFor(svg: string, { symbols = true } = {}): Promise<PictureFonts | undefined> {
  if (!FAMILIES.some(family => svg.includes(family))) return undefined;
  const written = writtenIn(svg);
  const rules: string[] = [];
  const probes: string[] = [];
  for (const face of SHIPPED_FACES) {
    const { family, weight, style, unicodeRange, url } = face;
    if (!symbols && !isLetters(face)) continue;
    const about = lookOf(family, weight, style);
    const character = [...(written.get(about) ?? [])].find(covers(face));
    // A font that can't be read is left out.
    const file = character && (await fileOf(url).catch(() => undefined));
    if (!file) continue;
    rules.push(`@font-face{${about};unicode-range:${unicodeRange};src:url(${file})}`);
    probes.push(
      `<text x="${probes.length * PROBE}" y="12" style="font-size:12px;${about}">${xmlText(character)}</text>`,
    );
  }
  if (rules.length === 0) return undefined;
  const style = `<style>${rules.join('')}</style>`;
  const size = `width="${probes.length * PROBE}" height="${PROBE}"`;
  const probe = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${style}${probes.join('')}</svg>`;
  return { style, probe, count: probes.length };
}

/** The SVG text with its fonts inside. */
export const withFonts = (svg: string, fonts?: PictureFonts): string =>
  fonts ? svg.replace(/<svg\b[^>]*>/, start => start + fonts.style) : svg;
