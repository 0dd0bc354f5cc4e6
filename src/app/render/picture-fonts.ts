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

function covers({ url, unicodeRange }: ShippedFace): (character: string) => boolean {
  const ranges = unicodeRange.split(',').map(range => {
    const [from, to] = range.replace(/U\+/i, '').split('-');
    return [Number.parseInt(from!, 16), Number.parseInt(to ?? from!, 16)] as const;
  });
  const first = url.includes('carlito') ? 0 : FIRST_SYMBOL;
  return character => {
    const code = character.codePointAt(0)!;
    return code >= first && ranges.some(([from, to]) => code >= from && code <= to);
  };
}

/** The shipped fonts that an SVG text shows something in; undefined when there are none. */
export async function fontsFor(svg: string): Promise<PictureFonts | undefined> {
  if (!svg.includes('Carlito')) return undefined;
  const characters = [...new Set(svg.replace(/<[^>]*>/g, ''))].filter(character =>
    /[\p{L}\p{N}\p{S}]/u.test(character),
  );
  const weights = svg.includes('font-weight="bold"') ? ['400', '700'] : ['400'];
  const styles = svg.includes('font-style="italic"') ? ['normal', 'italic'] : ['normal'];
  const rules: string[] = [];
  const probes: string[] = [];
  for (const face of SHIPPED_FACES) {
    const { weight, style, unicodeRange, url } = face;
    const character = weights.includes(weight) && styles.includes(style) && characters.find(covers(face));
    // A font that can't be read is left out.
    const file = character && (await fileOf(url).catch(() => undefined));
    if (!file) continue;
    const about = `font-weight:${weight};font-style:${style}`;
    rules.push(`@font-face{font-family:Carlito;${about};unicode-range:${unicodeRange};src:url(${file})}`);
    probes.push(
      `<text x="${probes.length * PROBE}" y="12" style="font:12px Carlito;${about}">${xmlText(character)}</text>`,
    );
  }
  const style = `<style>${rules.join('')}</style>`;
  const size = `width="${probes.length * PROBE}" height="${PROBE}"`;
  const probe = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${style}${probes.join('')}</svg>`;
  return { style, probe, count: probes.length };
}
