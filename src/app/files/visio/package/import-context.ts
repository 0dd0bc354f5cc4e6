import { quickStyleToStyle } from '../../../core/theme/quick-style.ts';
import { resolveTheme } from '../../../core/theme/resolve.ts';
import { THEMES } from '../../../core/theme/themes.ts';
import type { Doc, Master, QuickStyle, StyleSheet, ThemeRef } from '../../../core/types/index.ts';
import { bgrToHex, isHexColor, parseHexColor, rgbHex, shadeColor, tintColor } from '../../../lib/color.ts';
import type { PackageReader, Relationships } from './package-reader.ts';
import type { PageLook } from './page-look.ts';
import {
  childElement,
  childElements,
  type MasterShapes,
  type RawShape,
  type VisioCell,
  type VisioStyleSheet,
} from './raw-shape.ts';
import { VisioStyleResolver } from './style-resolver.ts';

/** The colours of the file's theme, "#" and six hexadecimal digits each. */
export interface VisioThemeColors {
  name: string;
  dk1: string;
  lt1: string;
  dk2: string;
  lt2: string;
  /** Six. */
  accents: string[];
  hlink: string;
}

export interface VisioMasterEntry extends MasterShapes<RawShape> {
  name: string;
  rels: Relationships;
}

const DEFAULT_COLORS =
  '#000000 #ffffff #ff0000 #00ff00 #0000ff #ffff00 #ff00ff #00ffff #800000 #008000 #000080 #808000 #800080 #008080 ' +
  '#c0c0c0 #e6e6e6 #cdcdcd #b3b3b3 #9a9a9a #808080 #666666 #4d4d4d #333333 #1a1a1a';

const MOST_COLORS = 1000;

/** What all steps of one import share. */
export class VisioImportContext {
  /** By colour number. */
  readonly colors = DEFAULT_COLORS.split(' ');
  /** Font names by id and by name. */
  readonly fonts = new Map<string, string>();
  readonly styles = new Map<string, VisioStyleSheet>();
  readonly res = new VisioStyleResolver(this.styles);
  readonly masters = new Map<string, VisioMasterEntry>();
  /** Texts for the user, each once. */
  readonly warnings = new Set<string>();
  /** Ids of pictures by what they were made from. */
  readonly assetCache = new Map<string, string>();
  /** Pictures that only stood in the file for others. */
  readonly redrawn = new Set<string>();
  /** Masters get the ids that they had when the program wrote them. */
  keepsMasterIds = false;
  /** Cells whose formulas gave what the file says where they were tried. */
  readonly provenFormulas = new Set<VisioCell>();
  /** The masters that the program itself wrote, by id. */
  readonly ownMasters = new Map<string, Master>();
  /** The style sheets as the program itself wrote them. */
  ownStyles: readonly StyleSheet[] = [];
  /** The program itself wrote the file when it had its own numbers for line ends and spaces between lines. */
  isFirstForm = false;
  /** Where directions of connection points lead in the shapes that the program itself wrote, if it wrote the file. */
  pointsLead: 'in' | 'out' | undefined;
  /** Whether something was left out that a save over the file would destroy. */
  incomplete = false;
  private theme: VisioThemeColors | undefined;
  /** The theme that the document gets. */
  docTheme: ThemeRef = { id: 'none', variant: 0 };
  /** Whether a shape of a page took its look from the theme. */
  usesTheme = false;
  private readonly references = new Map<string, string>();

  constructor(
    /** The document being built. */
    public doc: Doc,
    readonly pkg?: PackageReader,
  ) {}

  get themeColors(): VisioThemeColors | undefined {
    return this.theme;
  }

  setThemeColors(colors: VisioThemeColors): void {
    this.theme = colors;
    const { name, dk2, lt2, accents, hlink } = colors;
    const custom = `custom:${JSON.stringify({ name, dk2, lt2, accents, hlink })}`;
    this.docTheme = { id: 'none', variant: 0, colors: custom };
  }

  /** Tells the user of something that was left out and would be lost in a save. */
  skipped(warning: string): void {
    this.warnings.add(warning);
    this.incomplete = true;
  }

  /** The document's own colour table. */
  readColors(root: Element): void {
    for (const entry of childElements(childElement(root, 'Colors'), 'ColorEntry')) {
      const index = Number(entry.getAttribute('IX') || Number.NaN);
      const color = entry.getAttribute('RGB');
      if (color && index >= 0 && index < MOST_COLORS) this.colors[index] = color.toLowerCase();
    }
  }

  /** What the file's theme gives to a shape or a line with a quick style; on a page without one all is plain. */
  themeLook(quick: QuickStyle, isLine: boolean, { hasTheme }: PageLook): ReturnType<typeof quickStyleToStyle> {
    this.usesTheme ||= hasTheme;
    return quickStyleToStyle(quick, resolveTheme(hasTheme ? this.lookTheme : { id: 'none' }), isLine);
  }

  /** The theme by which shapes are drawn that leave their look to it; under "No Theme" all would be white. */
  get lookTheme(): ThemeRef {
    return this.docTheme.colors ? { ...this.docTheme, id: THEMES[0]!.id, applyToNew: true } : this.docTheme;
  }

  /** A colour value as "#" and six hexadecimal digits. */
  color(value: string | undefined, standard = '#000000'): string {
    if (!value) return standard;
    if (value[0] === '#') return isHexColor(value) ? value.toLowerCase() : standard;
    const rgb = /^RGB\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*\)/i.exec(value);
    if (rgb) return rgbHex(Number(rgb[1]), Number(rgb[2]), Number(rgb[3]));
    const number = Number(value);
    if (number >= 0 && number < this.colors.length) return this.colors[Math.floor(number)] ?? standard;
    return number > 255 ? bgrToHex(Math.floor(number)) : standard;
  }

  /** A colour as the reference into the theme from which the file took it, if it did. */
  themed(cell: VisioCell | undefined, color: string): string {
    if (!this.theme || !/THEMEVAL|THEMEGUARD/i.test(cell?.f ?? '') || !isHexColor(color)) return color;
    let reference = this.references.get(color);
    if (reference === undefined) {
      reference = nearestReference(this.theme, color);
      this.references.set(color, reference);
    }
    return reference;
  }
}

const VARIANTS = [0, ...Array.from({ length: 15 }, (_, i) => [5 * i + 5, -5 * i - 5]).flat(), 80, 85, 90];

const difference = (a: string, b: string) => {
  const other = parseHexColor(b);
  return Math.max(...parseHexColor(a).map((channel, i) => Math.abs(channel - other[i]!)));
};

/** The theme colour, tinted or shaded, that comes closest; the colour itself when none is close. */
function nearestReference({ accents, dk1, lt1, dk2, lt2 }: VisioThemeColors, color: string): string {
  const candidates: [string, string][] = accents.map((accent, i) => [`accent${i + 1}`, accent]);
  candidates.push(['dk2', dk2], ['lt2', lt2]);
  if (difference(dk1, '#000000') <= 3) candidates.push(['dk1', '#000000']);
  if (difference(lt1, '#ffffff') <= 3) candidates.push(['lt1', '#ffffff']);
  let best = 4;
  let found = color;
  for (const [name, base] of candidates) {
    for (const variant of VARIANTS) {
      const shown = variant < 0 ? shadeColor(base, -variant) : tintColor(base, variant);
      const distance = difference(shown, color);
      if (distance >= best) continue;
      best = distance;
      found = `@${name}${variant > 0 ? '+' : ''}${variant || ''}`;
    }
  }
  return found;
}
