/*
 * Builds the table of built-in themes once, when the module loads, and looks them up by id. Each
 * entry is written in a short form whose strings the builder splits into accents and named
 * variants. Order matters, because the first entry also answers for unknown ids and fills the gaps
 * of custom colour sets. The records are shared: a resolved theme holds the same colors and
 * connector objects, so changing one in place would reach whatever uses that theme.
 */
import type { EffectFamily, Theme, ThemeConnector } from '../types/index.ts';

/**
 * The short form of an entry. Its strings are split by position and separator without being
 * checked, so a slip shows up only as a wrong colour or name; theme.test.ts guards the count and
 * form of the colours.
 */
interface ThemeParts {
  /**
   * Its weight is for lines and is separate from lineWeight, which is for the outlines of shapes.
   * A theme reference can take the connector from another theme, and embellishment leaves its
   * weight alone.
   */
  connector: ThemeConnector;
  /**
   * Goes with the effects, not with the colours: harbor with the effects of retro draws outlines
   * at 1.5 instead of 0.75. Embellishment then scales it by 0.8, 1 or 1.5.
   */
  lineWeight?: number;
  /**
   * Left out it becomes 0, which lets embellishment 2 put 0.04 in its place. A theme with a
   * rounding of its own, such as 0.06, keeps it there, and embellishment 0 makes both square.
   */
  rounding?: number;
  /**
   * Becomes dk2, which quick styles use for colour indices from 7 up. Black text comes from dk1,
   * the same in each theme.
   */
  dark: string;
  /**
   * Becomes lt2. That of the first theme also serves custom colour sets that name none.
   */
  light: string;
  /** Six colours. */
  accents: string;
  /** Names, each with its colour. */
  variants: string;
}

/**
 * Must stand above THEMES: the builder reads it while that table is being filled, and a const read
 * before its line throws.
 */
const HYPERLINK = '#0563c1';

function theme(
  id: string,
  name: string,
  group: string,
  font: string,
  effects: EffectFamily,
  { connector, lineWeight = 0.75, rounding = 0, dark, light, accents, variants }: ThemeParts,
): Theme {
  // Variants are cut from the end: in "Steel blue #3a86c8" the last 7 characters are the colour,
  // and dropping 8 takes the space as well, leaving "Steel blue". Names may therefore contain
  // spaces but not a comma followed by a space, and colours need all six digits: "Blue #abc" would
  // give the name "B" and the colour "ue #abc".
  return {
    id,
    name,
    font,
    colors: { dk1: '#000000', lt1: '#ffffff', dk2: dark, lt2: light, accents: accents.split(' '), hlink: HYPERLINK },
    variants: variants.split(', ').map(variant => ({ name: variant.slice(0, -8), color: variant.slice(-7) })),
    effects,
    connector,
    lineWeight,
    rounding,
    group,
  };
}

/** The built-in themes; the first is the default of new documents. */
export const THEMES: readonly Theme[] = [
  theme('orvandel', 'Orvandel', 'Professional', 'Calibri', 'flat', {
    connector: { route: 'rightAngle', arrow: 13, weight: 0.75 },
    dark: '#2e3a4f',
    light: '#e7e6e6',
    accents: '#4475ca #e07b39 #a5a5a5 #f2b632 #4bacc6 #6aa84f',
    variants: 'Blue #4475ca, Orange #e07b39, Gray #7f8c99, Gold #d9a21b',
  }),
  theme('harbor', 'Harbor', 'Modern', 'Segoe UI', 'shadow', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    dark: '#16324f',
    light: '#e4ecf2',
    accents: '#1f5f8b #28a7a0 #f0a04b #8c6bb1 #d1495b #6c8a9b',
    variants: 'Navy #1f5f8b, Teal #28a7a0, Amber #e8913a, Plum #8c6bb1',
  }),
  theme('meadow', 'Meadow', 'Trendy', 'Corbel', 'soft', {
    connector: { route: 'curved', arrow: 13, weight: 1 },
    lineWeight: 1,
    rounding: 0.06,
    dark: '#2f4220',
    light: '#eef3e4',
    accents: '#5b8c3a #a3c45c #e6b84a #3f7f88 #c76b3a #8a7a5c',
    variants: 'Fern #5b8c3a, Lime #8fb04a, Wheat #d6a73c, Pond #3f7f88',
  }),
  theme('ember', 'Ember', 'Trendy', 'Trebuchet MS', 'bold', {
    connector: { route: 'rightAngle', arrow: 4, weight: 1.25 },
    lineWeight: 1.25,
    dark: '#3b1a14',
    light: '#f6e8e3',
    accents: '#c0392b #e67e22 #f1c40f #7f3c8d #34495e #16a085',
    variants: 'Brick #c0392b, Flame #e67e22, Sun #e0b20e, Ink #34495e',
  }),
  theme('slate', 'Slate', 'Professional', 'Segoe UI', 'flat', {
    connector: { route: 'rightAngle', arrow: 13, weight: 0.75 },
    dark: '#262c33',
    light: '#e9ecef',
    accents: '#55606e #3a86c8 #9aa5b1 #e0a43c #5aa469 #c8553d',
    variants: 'Slate #55606e, Steel blue #3a86c8, Fog #8794a2, Ochre #c98f2c',
  }),
  theme('lagoon', 'Lagoon', 'Modern', 'Calibri', 'gloss', {
    connector: { route: 'curved', arrow: 13, weight: 1 },
    dark: '#0b3a3d',
    light: '#e1f3f3',
    accents: '#0e8a8f #36b5c4 #f28c6a #ffcf5c #5e6ad2 #7cc576',
    variants: 'Lagoon #0e8a8f, Sky #2aa3b3, Coral #ea7a56, Indigo #5e6ad2',
  }),
  theme('orchard', 'Orchard', 'Trendy', 'Candara', 'shadow', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    lineWeight: 1,
    rounding: 0.05,
    dark: '#3a2228',
    light: '#f4ebe6',
    accents: '#b03a48 #4f7d39 #e2a33b #6b4e9b #d87b5a #3d7a9e',
    variants: 'Apple #b03a48, Leaf #4f7d39, Honey #d99a2b, Plum #6b4e9b',
  }),
  theme('dusk', 'Dusk', 'Modern', 'Segoe UI', 'gloss', {
    connector: { route: 'curved', arrow: 13, weight: 1 },
    dark: '#25183f',
    light: '#ece7f5',
    accents: '#6c4ab6 #b54a9b #3d8bd4 #f08a5d #45b3a1 #e8c547',
    variants: 'Violet #6c4ab6, Orchid #b54a9b, Azure #3d8bd4, Peach #e57d4f',
  }),
  theme('sandstone', 'Sandstone', 'Trendy', 'Georgia', 'soft', {
    connector: { route: 'rightAngle', arrow: 4, weight: 1 },
    lineWeight: 1,
    dark: '#3d2b1f',
    light: '#f3ece0',
    accents: '#a0522d #c4a35a #6b8e23 #4682b4 #8b5a83 #708090',
    variants: 'Clay #a0522d, Sand #b8954a, Olive #6b8e23, Denim #4682b4',
  }),
  theme('blueprint', 'Blueprint', 'Professional', 'Consolas', 'flat', {
    connector: { route: 'rightAngle', arrow: 1, weight: 1 },
    lineWeight: 1,
    dark: '#1a365d',
    light: '#ebf4ff',
    accents: '#2b6cb0 #63b3ed #90cdf4 #f6ad55 #68d391 #fc8181',
    variants: 'Blueprint #2b6cb0, Cyan #3182ce, Paper #4a5568, Marker #dd6b20',
  }),
  theme('pastel', 'Pastel', 'Trendy', 'Calibri', 'soft', {
    connector: { route: 'curved', arrow: 13, weight: 1 },
    lineWeight: 1,
    rounding: 0.08,
    dark: '#4a4e69',
    light: '#f7f4ef',
    accents: '#7fa7d9 #f4a6a6 #a8d5ba #f9d77e #c3aed6 #9ad1d4',
    variants: 'Powder #7fa7d9, Rose #ee9a9a, Mint #94c9a9, Lilac #b49cc9',
  }),
  theme('mono', 'Monochrome', 'Professional', 'Arial', 'flat', {
    connector: { route: 'rightAngle', arrow: 13, weight: 0.75 },
    dark: '#000000',
    light: '#eeeeee',
    accents: '#404040 #7f7f7f #a6a6a6 #262626 #595959 #bfbfbf',
    variants: 'Charcoal #404040, Graphite #595959, Silver #8c8c8c, Black #1a1a1a',
  }),
  theme('retro', 'Retro', 'Trendy', 'Verdana', 'bold', {
    connector: { route: 'rightAngle', arrow: 4, weight: 1.5 },
    lineWeight: 1.5,
    dark: '#33261d',
    light: '#f4ead5',
    accents: '#d9822b #3e8e7e #c44536 #e9c46a #264653 #8d6a9f',
    variants: 'Tangerine #d9822b, Jade #3e8e7e, Cherry #c44536, Mustard #d4ad4e',
  }),
  theme('nordic', 'Nordic', 'Professional', 'Segoe UI', 'flat', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    lineWeight: 1,
    rounding: 0.04,
    dark: '#2e3440',
    light: '#eceff4',
    accents: '#5e81ac #88c0d0 #a3be8c #ebcb8b #bf616a #b48ead',
    variants: 'Frost #5e81ac, Glacier #6fa8bc, Moss #8faa78, Aurora #b48ead',
  }),
  theme('citrus', 'Citrus', 'Trendy', 'Tahoma', 'gloss', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    dark: '#2c3e50',
    light: '#fdf6e3',
    accents: '#f39c12 #27ae60 #e74c3c #2980b9 #8e44ad #16a085',
    variants: 'Orange #f39c12, Lime #27ae60, Grapefruit #e74c3c, Blueberry #2980b9',
  }),
  theme('graphite', 'Graphite', 'Professional', 'Segoe UI', 'shadow', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    dark: '#1f2328',
    light: '#d0d4d9',
    accents: '#4e79a7 #f28e2b #e15759 #76b7b2 #59a14f #edc948',
    variants: 'Cobalt #4e79a7, Pumpkin #f28e2b, Scarlet #e15759, Seafoam #5fa39d',
  }),
  theme('linear', 'Linear', 'Modern', 'Segoe UI', 'flat', {
    connector: { route: 'straight', arrow: 13, weight: 1 },
    lineWeight: 1,
    dark: '#1b2a3a',
    light: '#eef1f4',
    accents: '#2f6fbf #3cb4a6 #f2a541 #e4572e #76448a #5c6b73',
    variants: 'Ocean #2f6fbf, Teal #3cb4a6, Saffron #e2953a, Vermilion #e4572e',
  }),
  theme('ion', 'Ion', 'Modern', 'Century Gothic', 'gloss', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    lineWeight: 1,
    rounding: 0.05,
    dark: '#16263a',
    light: '#eaf2f8',
    accents: '#1e8bc3 #90c695 #f9bf3b #e26a6a #674172 #26a65b',
    variants: 'Cerulean #1e8bc3, Sage #7fb985, Marigold #f0b12e, Salmon #e26a6a',
  }),
  theme('facet', 'Facet', 'Modern', 'Trebuchet MS', 'bold', {
    connector: { route: 'rightAngle', arrow: 4, weight: 1.25 },
    lineWeight: 1.25,
    dark: '#20301b',
    light: '#eef4ea',
    accents: '#4b8b3b #90c3d4 #f2c14e #d1603d #8a5a44 #5a6f8c',
    variants: 'Forest #4b8b3b, Ice #6fa9bd, Butter #e5b43f, Rust #d1603d',
  }),
  theme('integral', 'Integral', 'Professional', 'Tw Cen MT', 'shadow', {
    connector: { route: 'rightAngle', arrow: 13, weight: 1 },
    dark: '#0f243e',
    light: '#dbe5f1',
    accents: '#1f497d #c0504d #9bbb59 #8064a2 #4bacc6 #f79646',
    variants: 'Navy #1f497d, Brick #c0504d, Grass #7f9f45, Violet #8064a2',
  }),
  theme('prism', 'Prism', 'Modern', 'Segoe UI', 'gloss', {
    connector: { route: 'curved', arrow: 13, weight: 1 },
    lineWeight: 1,
    rounding: 0.06,
    dark: '#1d1d29',
    light: '#f1faee',
    accents: '#e63946 #f4a261 #2a9d8f #264653 #e9c46a #8338ec',
    variants: 'Ruby #e63946, Tan #e48f4f, Lagoon #2a9d8f, Deep #264653',
  }),
  theme('basis', 'Basis', 'Professional', 'Arial', 'flat', {
    connector: { route: 'rightAngle', arrow: 13, weight: 0.75 },
    dark: '#44546a',
    light: '#e7e6e6',
    accents: '#5b9bd5 #ed7d31 #a5a5a5 #ffc000 #4472c4 #70ad47',
    variants: 'Blue #5b9bd5, Orange #ed7d31, Gray #8f8f8f, Gold #e6ad00',
  }),
  theme('whisp', 'Whisp', 'Hand Drawn', 'Segoe Print', 'sketch', {
    connector: { route: 'curved', arrow: 13, weight: 1.25 },
    lineWeight: 1.25,
    dark: '#2b3a4a',
    light: '#fbf8f1',
    accents: '#3d85c6 #e06666 #93c47d #f6b26b #8e7cc3 #76a5af',
    variants: 'Ink #3d85c6, Crayon #e06666, Leaf #7fb069, Peach #ee9e55',
  }),
  theme('pencil', 'Pencil', 'Hand Drawn', 'Segoe Print', 'sketch', {
    connector: { route: 'straight', arrow: 13, weight: 1 },
    lineWeight: 1,
    dark: '#262626',
    light: '#f5f5f0',
    accents: '#555555 #4f81bd #c0504d #9bbb59 #8064a2 #f79646',
    variants: 'Graphite #555555, Blue pencil #4f81bd, Red pencil #c0504d, Green pencil #7d9a46',
  }),
  theme('marker', 'Marker', 'Hand Drawn', 'Comic Sans MS', 'sketch', {
    connector: { route: 'rightAngle', arrow: 4, weight: 2 },
    lineWeight: 2,
    rounding: 0.06,
    dark: '#202124',
    light: '#fefcf3',
    accents: '#1a73e8 #e8710a #188038 #d93025 #9334e6 #12b5cb',
    variants: 'Blue marker #1a73e8, Orange marker #e8710a, Green marker #188038, Red marker #d93025',
  }),
  theme('crayon', 'Crayon', 'Hand Drawn', 'Comic Sans MS', 'sketch', {
    connector: { route: 'curved', arrow: 13, weight: 1.5 },
    lineWeight: 1.5,
    rounding: 0.05,
    dark: '#29335c',
    light: '#fff8e7',
    accents: '#e4572e #29335c #f3a712 #669bbc #a8c686 #8b5e83',
    variants: 'Red crayon #e4572e, Navy crayon #29335c, Yellow crayon #e09b0f, Sky crayon #669bbc',
  }),
];

/** Black on white; quick styles don't apply under it. */
export const NO_THEME: Theme = {
  id: 'none',
  name: 'No Theme',
  font: 'Calibri',
  colors: {
    dk1: '#000000',
    lt1: '#ffffff',
    dk2: '#000000',
    lt2: '#ffffff',
    accents: Array<string>(6).fill('#000000'),
    hlink: HYPERLINK,
  },
  variants: [{ name: 'Classic', color: '#000000' }],
  effects: 'flat',
  connector: { route: 'rightAngle', arrow: 0, weight: 0.75 },
  lineWeight: 0.75,
};

/** The built-in theme of that id, "No Theme" for "none", else the first. */
export function themeById(id: string | undefined): Theme {
  // "none" needs its own test, because NO_THEME isn't in THEMES and would otherwise turn into the
  // first theme. Ids are compared exactly, so "Harbor" isn't found and gives the first theme too.
  // Callers rely on getting a record for an undefined or outdated id, which holds as long as the
  // table isn't empty.
  return id === NO_THEME.id ? NO_THEME : (THEMES.find(theme => theme.id === id) ?? THEMES[0]!);
}
