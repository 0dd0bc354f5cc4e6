import arimoRanges from '@fontsource/arimo/unicode.json';
import carlitoRanges from '@fontsource/carlito/unicode.json';
import cousineRanges from '@fontsource/cousine/unicode.json';
import tinosRanges from '@fontsource/tinos/unicode.json';
import { SHOWN_INSTEAD } from './font-family.ts';
import { isInstalled } from './installed.ts';
import { forgetWidths } from './measure.ts';

/** A shipped font file. */
export interface ShippedFace {
  family: string;
  url: string;
  weight: string;
  style: string;
  /** The characters that it is used for. */
  unicodeRange: string;
}

const RANGES: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  carlito: carlitoRanges,
  arimo: arimoRanges,
  tinos: tinosRanges,
  cousine: cousineRanges,
};

const LETTERS = import.meta.glob<string>(
  '../../../../node_modules/@fontsource/{carlito,arimo,tinos,cousine}/files/*-{400,700}-*.woff2',
  { query: '?url', import: 'default', eager: true },
);

/** Faces for characters that Carlito lacks. */
const SYMBOLS = import.meta.glob<string>(
  [
    '../../../../node_modules/@fontsource/noto-sans-math/files/*-400-normal.woff2',
    '../../../../node_modules/@fontsource/noto-sans-symbols/files/*-symbols-400-normal.woff2',
    '../../../../node_modules/@fontsource/noto-sans-symbols-2/files/*-symbols-400-normal.woff2',
  ],
  { query: '?url', import: 'default', eager: true },
);

const letters = Object.entries(LETTERS).map(([path, url]): ShippedFace => {
  const [, name = '', subset = '', weight = '', style = ''] = /([a-z]+)-(.+)-(\d+)-(\w+)\.woff2$/.exec(path)!;
  const family = name[0]!.toUpperCase() + name.slice(1);
  return { family, url, weight, style, unicodeRange: RANGES[name]![subset]! };
});

const symbols = (weight: string, style: string): ShippedFace[] =>
  Object.values(SYMBOLS).map(url => ({
    family: 'Carlito',
    url,
    weight,
    style,
    unicodeRange: 'U+2000-2BFF, U+1D400-1D7FF',
  }));

const upright = symbols('400', 'normal');
const slantedOrBold = [...symbols('700', 'normal'), ...symbols('400', 'italic'), ...symbols('700', 'italic')];

/** The fonts that are the same on every machine. Of two that have a character, the later one draws it. */
export const SHIPPED_FACES: readonly ShippedFace[] = [...slantedOrBold, ...upright, ...letters];

/** Milliseconds that a busy window may leave the rare fonts unread. */
const PATIENCE = 2000;

let ready: Promise<void> | undefined;
/** As `SHIPPED_FACES`. */
const faces: FontFace[] = [];

const isFirst = (_: FontFace, i: number) => SHIPPED_FACES[i]!.family === 'Carlito' && i >= slantedOrBold.length;

const loadAll = (faces: readonly FontFace[]) => Promise.allSettled(faces.map(face => face.load()));

/**
 * Makes the shipped fonts ready. To be awaited before the first text is measured: heights of texts are stored in
 * documents, so they may not differ between machines. All but symbols in bold or italic type, which few texts have.
 */
export function loadFonts(): Promise<void> {
  ready ??= load();
  return ready;
}

/**
 * Makes also the symbols in bold or italic type ready, and the stand-ins for those of the fonts that the machine lacks;
 * to be awaited before a stored drawing is shown.
 */
export async function loadFontsFor(namedFonts: () => readonly string[]): Promise<void> {
  await loadFonts();
  const lacking = Object.keys(SHOWN_INSTEAD).filter(font => !isInstalled(font));
  const familiesFor = (fonts: readonly string[]) => ['Carlito', ...fonts.map(font => SHOWN_INSTEAD[font]!)];
  const isUnread = ({ family, status }: FontFace) => status !== 'loaded' && familiesFor(lacking).includes(family);
  const unread = faces.filter(isUnread);
  if (unread.length === 0) return;
  const named = namedFonts();
  const families = familiesFor(lacking.filter(font => named.includes(font)));
  await loadAll(unread.filter(({ family }) => families.includes(family)));
  forgetWidths();
}

/** Makes everything ready; to be awaited before texts from elsewhere join a drawing. */
export const loadAllFonts = (): Promise<void> => loadFontsFor(() => Object.keys(SHOWN_INSTEAD));

/** Reads what few texts need, in a window that shows its drawing by now. */
export function loadRareFonts(): void {
  requestIdleCallback(() => void loadAllFonts(), { timeout: PATIENCE });
}

async function load(): Promise<void> {
  if (typeof document === 'undefined') return;
  for (const { family, url, ...about } of SHIPPED_FACES) faces.push(new FontFace(family, `url("${url}")`, about));
  for (const face of faces) document.fonts.add(face);
  document.fonts.addEventListener('loadingdone', forgetWidths);
  // A font that can't be read is no reason to keep a window closed.
  await loadAll(faces.filter(isFirst));
  forgetWidths();
}
