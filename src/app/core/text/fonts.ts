import carlitoRanges from '@fontsource/carlito/unicode.json';
import { forgetWidths } from './measure.ts';

/** A shipped font file; all of them belong to the family "Carlito". */
export interface ShippedFace {
  url: string;
  weight: string;
  style: string;
  /** The characters that it is used for. */
  unicodeRange: string;
}

const CARLITO = import.meta.glob<string>('../../../../node_modules/@fontsource/carlito/files/*.woff2', {
  query: '?url',
  import: 'default',
  eager: true,
});

/** Faces for characters that Carlito lacks. */
const SYMBOLS = import.meta.glob<string>(
  [
    '../../../../node_modules/@fontsource/noto-sans-math/files/*-400-normal.woff2',
    '../../../../node_modules/@fontsource/noto-sans-symbols/files/*-symbols-400-normal.woff2',
    '../../../../node_modules/@fontsource/noto-sans-symbols-2/files/*-symbols-400-normal.woff2',
  ],
  { query: '?url', import: 'default', eager: true },
);

const letters = Object.entries(CARLITO).map(([path, url]): ShippedFace => {
  const [, subset, weight = '', style = ''] = /carlito-(.+)-(\d+)-(\w+)\.woff2$/.exec(path)!;
  return { url, weight, style, unicodeRange: carlitoRanges[subset as keyof typeof carlitoRanges] };
});

const symbols = (weight: string, style: string): ShippedFace[] =>
  Object.values(SYMBOLS).map(url => ({ url, weight, style, unicodeRange: 'U+2000-2BFF, U+1D400-1D7FF' }));

const upright = symbols('400', 'normal');
const slantedOrBold = [...symbols('700', 'normal'), ...symbols('400', 'italic'), ...symbols('700', 'italic')];

/** The fonts that are the same on every machine. Of two that have a character, the later one draws it. */
export const SHIPPED_FACES: readonly ShippedFace[] = [...slantedOrBold, ...upright, ...letters];

let ready: Promise<void> | undefined;
let whole: Promise<void> | undefined;

const loadAll = (faces: readonly FontFace[]) => Promise.allSettled(faces.map(face => face.load()));

/**
 * Makes the shipped fonts ready. To be awaited before the first text is measured: heights of texts are stored in
 * documents, so they may not differ between machines. Symbols in bold or italic type follow a moment later.
 */
export function loadFonts(): Promise<void> {
  ready ??= load();
  return ready;
}

/** Makes also the symbols in bold or italic type ready; to be awaited before a stored drawing is shown. */
export async function loadAllFonts(): Promise<void> {
  await loadFonts();
  await whole;
}

async function load(): Promise<void> {
  if (typeof document === 'undefined') return;
  const faces = SHIPPED_FACES.map(({ url, ...about }) => new FontFace('Carlito', `url("${url}")`, about));
  for (const face of faces) document.fonts.add(face);
  document.fonts.addEventListener('loadingdone', forgetWidths);
  // A font that can't be read is no reason to keep a window closed.
  await loadAll(faces.slice(slantedOrBold.length));
  forgetWidths();
  whole = loadAll(faces.slice(0, slantedOrBold.length)).then(forgetWidths);
}
