/*
 * Builds the fill and line menus: colours first, then gradients or line weights, dashes and
 * arrows, and last a way into the formatting options. The current colour comes from the primary
 * shape's effective style. Choices about lines are shown as drawn samples, made from the same
 * values that the command receives.
 */
import { store } from '../../../core/store/store.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import type { FillGradient, MenuItem } from '../../../core/types/index.ts';
import { LINE_END_IDS, LINE_END_NAMES } from '../../../render/line-ends.tsx';
import { colorMenu } from '../../../ui/color-grid.tsx';
import { run } from '../../../ui/commands.ts';
import { LineSample } from '../../../ui/line-sample.tsx';
import { pictured, SEP } from '../controls.ts';

/** The shape's colour, growing stronger. */
export const gradientOf = (kind: FillGradient['kind'], angle: number): FillGradient => ({
  kind,
  angle,
  stops: [
    { pos: 0, color: '@var+60' },
    { pos: 1, color: '@var' },
  ],
});

/** Angles in degrees. */
export const LINEAR_GRADIENTS: readonly (readonly [caption: string, angle: number])[] = [
  ['Linear Down', 90],
  ['Linear Up', 270],
  ['Linear Right', 0],
  ['Linear Left', 180],
  ['Linear Diagonal', 45],
];

/**
 * The argument is a complete fill, so the gradient's kind, angle and stops travel together.
 */
const gradient = (label: string, kind: FillGradient['kind'], angle: number): MenuItem => ({
  label,
  icon: '',
  cmd: 'fill',
  arg: { type: 'gradient', gradient: gradientOf(kind, angle) },
});

/**
 * Radial and rectangular gradients pass an angle of 0 because FillGradient needs one.
 */
const gradientMenu = (): MenuItem[] => [
  ...LINEAR_GRADIENTS.map(([caption, angle]) => gradient(caption, 'linear', angle)),
  gradient('Radial', 'radial', 0),
  gradient('Rectangular', 'rect', 0),
  SEP,
  { label: 'More Gradients...', cmd: 'formatShape', arg: 'fill' },
];

/** What "Colors" shows beside the new colour. */
function present(part: 'fill' | 'line'): string | undefined {
  const { doc, primary, theme } = store;
  // Without a primary shape the result is undefined, and so it is for a style without a colour.
  // Otherwise resolveColor turns a theme reference into the colour it stands for.
  const color = primary && effectiveStyle(doc, primary, theme)[part].color;
  return color ? resolveColor(color, theme) : undefined;
}

export const fillMenu = (): MenuItem[] => [
  ...colorMenu(color => run('fillColor', color), { none: true, noneLabel: 'No Fill', current: present('fill') }),
  SEP,
  { label: 'Gradient', icon: 'palette', sub: gradientMenu },
  { label: 'Fill Options...', icon: 'settings', cmd: 'formatShape', arg: 'fill' },
];

/** Points. */
const LINE_WEIGHTS: readonly (readonly [caption: string, weight: number])[] = [
  ['¼ pt', 0.25],
  ['½ pt', 0.5],
  ['¾ pt', 0.75],
  ['1 pt', 1],
  ['1½ pt', 1.5],
  ['2¼ pt', 2.25],
  ['3 pt', 3],
  ['4½ pt', 4.5],
  ['6 pt', 6],
];

/**
 * The pattern numbers have gaps (7 is followed by 9, 12 by 16), so a position in this list can't
 * stand in for the number.
 */
export const DASHES: readonly (readonly [caption: string, pattern: number])[] = [
  ['Solid', 1],
  ['Dash', 2],
  ['Dot', 3],
  ['Dash dot', 4],
  ['Dash dot dot', 5],
  ['Dash dash dot', 6],
  ['Long dash', 7],
  ['Long dash dot', 9],
  ['Round dot', 10],
  ['Square dot', 11],
  ['Short dash', 12],
  ['Long dash short dash', 16],
];

/**
 * Both ends are optional, so a choice can name just one of them. The sample draws an end that
 * isn't named as 0.
 */
interface Ends {
  begin?: number;
  end?: number;
}

const endsSample = ({ begin = 0, end = 0 }: Ends) => LineSample({ beginArrow: begin, endArrow: end });

/**
 * The first four entries set both ends at once, while the two submenus name one. lineEnds is
 * declared further down, which works because it is called only when a submenu is asked for.
 */
const arrowsMenu = (): MenuItem[] => [
  ...pictured<Ends>(endsSample, 'arrows', [
    ['No arrows', { begin: 0, end: 0 }],
    ['End arrow', { begin: 0, end: 13 }],
    ['Begin arrow', { begin: 13, end: 0 }],
    ['Both ends', { begin: 13, end: 13 }],
  ]),
  SEP,
  { label: 'End type', sub: () => lineEnds('end') },
  { label: 'Begin type', sub: () => lineEnds('begin') },
  { label: 'More Arrows...', cmd: 'formatShape', arg: 'line' },
];

/**
 * The computed key puts the id on the chosen side: lineEnds('end') with id 13 gives { end: 13 }.
 * Each id needs a name in LINE_END_NAMES, as the lookup asserts one.
 */
const lineEnds = (end: 'begin' | 'end'): MenuItem[] =>
  pictured<Ends>(
    endsSample,
    'arrows',
    LINE_END_IDS.map(id => [LINE_END_NAMES[id]!, { [end]: id }]),
  );

/**
 * Weights and dashes are built together with the menu; the arrows wait until their function is
 * called.
 */
export const lineMenu = (): MenuItem[] => [
  ...colorMenu(color => run('lineColor', color), { none: true, noneLabel: 'No Line', current: present('line') }),
  SEP,
  { label: 'Weight', icon: 'lineStyle', sub: pictured(weight => LineSample({ weight }), 'lineWeight', LINE_WEIGHTS) },
  { label: 'Dashes', icon: 'minus', sub: pictured(pattern => LineSample({ pattern }), 'linePattern', DASHES) },
  { label: 'Arrows', icon: 'chevronRight', sub: arrowsMenu },
  SEP,
  { label: 'Line Options...', icon: 'settings', cmd: 'formatShape', arg: 'line' },
];
