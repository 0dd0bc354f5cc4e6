import { tintRef } from '../../core/theme/color.ts';
import type { ColorRef, FillGradient, GradientStop } from '../../core/types/index.ts';
import { gradientOf, LINEAR_GRADIENTS } from '../../shell/ribbon/menus/fill-and-line.ts';

type Preset = readonly [name: string, gradient: FillGradient];

const preset = (
  name: string,
  kind: FillGradient['kind'],
  angle: number,
  from: string,
  to: string,
  focus?: FillGradient['focus'],
): Preset => [
  name,
  {
    kind,
    angle,
    ...(focus && { focus }),
    stops: [
      { pos: 0, color: from },
      { pos: 1, color: to },
    ],
  },
];

const sentence = (caption: string) => caption[0] + caption.slice(1).toLowerCase();

/** The gradients that are offered by name, those of the ribbon's menu among them. */
export const GRADIENT_PRESETS: readonly Preset[] = [
  preset('Light gradient', 'linear', 90, '@var+80', '@var+40'),
  preset('Medium gradient', 'linear', 90, '@var+40', '@var'),
  preset('Dark gradient', 'linear', 90, '@var', '@var-50'),
  preset('Top spotlight', 'radial', 0, '@var+60', '@var', 'center'),
  preset('Bottom spotlight', 'radial', 0, '@var+60', '@var-25', 'bl'),
  ...LINEAR_GRADIENTS.map(([caption, angle]): Preset => [sentence(caption), gradientOf('linear', angle)]),
  preset('Radial from the center', 'radial', 0, '@var+80', '@var', 'center'),
  preset('Rectangular from the center', 'rect', 0, '@var+80', '@var', 'center'),
  preset('Path', 'path', 0, '#ffffff', '@var', 'center'),
  preset('Accent 2 to accent 1', 'linear', 90, '@accent2', '@accent1'),
];

/** For shapes that have no gradient yet: in the colour that they have. */
export const firstGradient = (color: ColorRef = '@var'): FillGradient => ({
  kind: 'linear',
  angle: 90,
  stops: [
    { pos: 0, color: tintRef(color, 60) },
    { pos: 1, color },
  ],
});

export type Stops = readonly GradientStop[];

export const sortedStops = (stops: Stops): GradientStop[] => [...stops].sort((a, b) => a.pos - b.pos);

/** The stops with one of them changed; those of another gradient that has fewer stay as they are. */
export const withStop = (stops: Stops, at: number, change: Partial<GradientStop>): GradientStop[] =>
  stops.map((stop, i) => (i === at ? { ...stop, ...change } : stop));

/** A gradient keeps two stops. */
export const withoutStop = (stops: Stops, at: number): GradientStop[] =>
  stops.length > 2 ? stops.filter((_, i) => i !== at) : [...stops];
