import type { DataGraphicItem, DataGraphicPos, DataGraphicRule } from '../../core/types/index.ts';
import { shadeColor, tintColor } from '../../lib/color.ts';

type Choices = readonly (readonly [id: string, label: string])[];

/** What icons are called within their set: colours, directions, numbers. The place in the list is the icon's index. */
export const ICON_SETS: Readonly<Record<string, readonly (string | number)[]>> = {
  flags: [
    '#2e9e44',
    '#f2b632',
    '#d63b2f',
    '#3b7bd6',
    '#8c6bb1',
    '#e07b39',
    '#4bacc6',
    '#8a8a8a',
    '#c06c84',
    '#355c7d',
    '#f8b195',
    '#7a5c3e',
  ],
  lights: ['#2e9e44', '#f2b632', '#d63b2f'],
  arrows: ['up', 'side', 'down'],
  trend: ['up', 'upRight', 'side', 'downRight', 'down'],
  checks: ['check', 'warn', 'x'],
  signs: ['circle', 'triangle', 'diamond'],
  stars: [5, 4, 3, 2, 1],
  ratings: [4, 3, 2, 1, 0],
  quarters: [4, 3, 2, 1, 0],
  priority: [1, 2, 3],
  faces: ['happy', 'neutral', 'sad'],
};

/** Sets whose icons go in even steps from the most to the least. Of the others three go from high to low. */
export const GRADED_SETS: ReadonlySet<string> = new Set(['trend', 'stars', 'ratings', 'quarters']);

export const ICON_SET_NAMES: Choices = [
  ['flags', 'Flags'],
  ['lights', 'Traffic Lights'],
  ['arrows', 'Arrows'],
  ['trend', 'Trend Arrows'],
  ['checks', 'Status (check, warning, x)'],
  ['signs', 'Traffic Signs'],
  ['stars', 'Star Rating'],
  ['ratings', 'Signal Bars'],
  ['quarters', 'Quarters'],
  ['priority', 'Priority'],
  ['faces', 'Faces'],
];

export const DG_TEXT_STYLES: Choices = [
  ['plain', 'Text'],
  ['callout', 'Callout'],
  ['banner', 'Banner'],
  ['heading1', 'Heading 1'],
  ['heading2', 'Heading 2'],
  ['heading3', 'Heading 3'],
  ['box', 'Box'],
  ['round', 'Rounded Box'],
  ['pill', 'Pill'],
  ['tag', 'Tag'],
  ['underline', 'Underline'],
  ['overline', 'Overline'],
  ['bubble', 'Bubble'],
  ['dark', 'Dark Box'],
  ['light', 'Light Box'],
  ['accentBar', 'Accent Bar'],
  ['shadow', 'Shadowed Box'],
  ['bracket', 'Bracket'],
  ['circle', 'Circle'],
  ['valueOnly', 'Value Only'],
];

export const DG_BAR_STYLES: Choices = [
  ['bar', 'Data Bar'],
  ['bar2', 'Thick Bar'],
  ['vbar', 'Vertical Bar'],
  ['progress', 'Progress Bar'],
  ['divided', 'Divided Bar'],
  ['stars', 'Star Rating'],
  ['speedo', 'Speedometer'],
  ['thermo', 'Thermometer'],
  ['multibar', 'Multi-Bar Graph'],
];

export const DG_DEFAULT_POS: Readonly<Record<DataGraphicItem['kind'], Required<DataGraphicPos>>> = {
  text: { h: 'farRight', v: 'top' },
  bar: { h: 'center', v: 'below' },
  icon: { h: 'right', v: 'top' },
  color: { h: 'center', v: 'middle' },
};

/** The same for rooms, which show everything within. */
export const IN_ROOMS: typeof DG_DEFAULT_POS = {
  ...DG_DEFAULT_POS,
  text: { h: 'left', v: 'top' },
  bar: { h: 'center', v: 'bottom' },
};

/** What the user calls the kinds of items. */
export const ITEM_KINDS: Readonly<Record<DataGraphicItem['kind'], string>> = {
  text: 'Text',
  bar: 'Data Bar',
  icon: 'Icon Set',
  color: 'Color by Value',
};

export const RULE_OPERATORS: readonly (readonly [op: DataGraphicRule['op'], label: string])[] = [
  ['=', 'equals'],
  ['!=', 'not equal'],
  ['>', 'greater than'],
  ['>=', 'at least'],
  ['<', 'less than'],
  ['<=', 'at most'],
  ['between', 'between'],
  ['contains', 'contains'],
];

export const VALUE_COLORS = [
  '#4475ca',
  '#e07b39',
  '#6aa84f',
  '#f2b632',
  '#8c6bb1',
  '#d1495b',
  '#4bacc6',
  '#a5a5a5',
  '#2e8b57',
  '#c06c84',
  '#355c7d',
  '#f8b195',
] as const;

/** Lighter and darker in turn, when all colours have a value. */
const SHADES: readonly ((color: string) => string)[] = [
  color => color,
  color => shadeColor(color, 35),
  color => tintColor(color, 45),
  color => shadeColor(color, 60),
  color => tintColor(color, 70),
];

/** So many values get a colour that no other one has. */
export const MOST_COLORS = VALUE_COLORS.length * SHADES.length;

/** The colour of the value that came at a place. */
export const colorAt = (place: number): string =>
  SHADES[Math.floor(place / VALUE_COLORS.length) % SHADES.length]!(VALUE_COLORS[place % VALUE_COLORS.length]!);

export const GREEN = '#2e9e44';
export const AMBER = '#f2b632';
export const RED = '#d63b2f';

/** Inches. */
export const IN_PER_PT = 1 / 72;
