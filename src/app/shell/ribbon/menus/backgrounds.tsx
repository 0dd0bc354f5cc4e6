/*
 * Builds the menu of page backgrounds, in which each choice is shown as a small SVG picture. The
 * menu passes the list of ids and captions to thumbnailMenu together with a function that finds
 * the painter for an id and gives it the thumbnail colours. All painters work in the same space,
 * 56 units wide and 40 high, and later elements cover earlier ones.
 */
import type { ComponentChildren } from 'preact';
import type { MenuItem } from '../../../core/types/index.ts';
import { colorMenu } from '../../../ui/color-grid.tsx';
import { run } from '../../../ui/commands.ts';
import { strokes, Thumbnail, thumbnailColors } from './thumbnail.tsx';
import { type Named, thumbnailMenu } from './thumbnail-menu.tsx';

/**
 * Each id is also a key in DRAWINGS. An id added here without a painter there gets the picture of
 * "solid".
 */
export const BACKGROUNDS: readonly Named[] = [
  ['solid', 'Solid'],
  ['gradient', 'Gradient'],
  ['vertical', 'Vertical'],
  ['flow', 'Flow'],
  ['technic', 'Technic'],
  ['world', 'World'],
  ['center', 'Center Gradient'],
  ['bevel', 'Bevel'],
  ['stripes', 'Stripes'],
  ['grid', 'Grid Paper'],
  ['dots', 'Dot Grid'],
  ['blueprint', 'Blueprint'],
  ['wave', 'Wave'],
  ['diagonal', 'Diagonal'],
  ['frameBg', 'Frame'],
  ['cornerBg', 'Corners'],
];

/**
 * Path data for a grid over the whole picture. The i + 1 keeps an index of 0 off the edge: a step
 * of 8 asks for 7 vertical lines, the first at x = 8, and 5 horizontal ones.
 */
const grid = (step: number) =>
  strokes(Math.floor(56 / step), i => `M${step * (i + 1)} 0V40`) +
  strokes(Math.floor(40 / step), i => `M0 ${step * (i + 1)}H56`);

const full = (fill: string, more: { opacity?: number } = {}) => <rect width="56" height="40" fill={fill} {...more} />;

type Colors = ReturnType<typeof thumbnailColors>;

const DRAWINGS: Record<string, (colors: Colors) => ComponentChildren> = {
  solid: ({ light }) => full(light),
  // With x2 at 0 and y2 at 1 the gradient runs downwards instead of SVG's default of left to
  // right. The url() reference finds it by id, so both spellings must stay equal.
  gradient: ({ light }) => (
    <>
      <linearGradient id="bg-thumb-down" x2="0" y2="1">
        <stop stop-color="#fff" />
        <stop offset="1" stop-color={light} />
      </linearGradient>
      {full('url(#bg-thumb-down)')}
    </>
  ),
  vertical: ({ variant }) => <rect width="9" height="40" fill={variant} />,
  // The second wave is partly transparent, so the light one behind it still shows through.
  flow: ({ variant, light }) => (
    <>
      <path d="M0 28C14 20 26 34 56 24V40H0z" fill={light} />
      <path d="M0 34C18 27 32 40 56 31V40H0z" fill={variant} opacity="0.6" />
    </>
  ),
  technic: ({ variant, dark }) => (
    <>
      <rect width="56" height="7" fill={dark} />
      <rect y="35" width="56" height="5" fill={variant} />
    </>
  ),
  world: ({ variant, light }) => (
    <>
      {full(light)}
      <path d="M26 40a18 18 0 0 1 30-16V40z" fill={variant} opacity="0.35" />
    </>
  ),
  center: ({ light }) => (
    <>
      <radialGradient id="bg-thumb-center">
        <stop stop-color="#fff" />
        <stop offset="1" stop-color={light} />
      </radialGradient>
      {full('url(#bg-thumb-center)')}
    </>
  ),
  // The white sheet is inset by 5 on every side (5 + 46 + 5 = 56, 5 + 30 + 5 = 40), which leaves
  // the fill as an even rim.
  bevel: ({ variant }) => (
    <>
      {full(variant)}
      <rect x="5" y="5" width="46" height="30" fill="#fff" />
    </>
  ),
  stripes: ({ light }) => <path d={strokes(4, i => `M0 ${5 + 10 * i}H56`)} stroke={light} stroke-width="5" />,
  grid: ({ light }) => <path d={grid(8)} stroke={light} />,
  // Four rows of seven dots: index 8 lands in column 1 of row 1, at x = 14, y = 16. Each dot is a
  // line of no length, which SVG paints only because of the round caps.
  dots: ({ dark }) => (
    <path
      d={strokes(28, i => `M${7 + 7 * (i % 7)} ${8 + 8 * Math.floor(i / 7)}h0`)}
      stroke={dark}
      stroke-width="1.6"
      stroke-linecap="round"
    />
  ),
  blueprint: () => (
    <>
      {full('#1d3f72')}
      <path d={grid(8)} stroke="#4a71ad" />
    </>
  ),
  wave: ({ light }) => <path d="M0 0H56V7C40 14 20 1 0 9zM0 40H56V31C38 26 20 39 0 32z" fill={light} />,
  // The strokes start and end outside the 56 by 40 area, so their blunt ends lie beyond the
  // picture.
  diagonal: ({ light }) => (
    <path d="M-4 22 20-4M6 44 50-4M36 44 60 18" stroke={light} stroke-width="8" opacity="0.55" />
  ),
  frameBg: ({ light }) => (
    <>
      {full(light)}
      <rect x="6" y="6" width="44" height="28" fill="#fff" />
    </>
  ),
  cornerBg: ({ light }) => <path d="M0 0H22L0 18zM56 40H34L56 22z" fill={light} />,
};

/** A page background as a small picture; an unknown one looks solid. */
function backgroundThumbnail(id: string) {
  // The own-property check keeps an id such as "constructor" from finding something inherited from
  // Object.prototype.
  const draw = (Object.hasOwn(DRAWINGS, id) && DRAWINGS[id]) || DRAWINGS.solid!;
  return <Thumbnail>{draw(thumbnailColors())}</Thumbnail>;
}

export const backgroundsMenu = (): MenuItem[] =>
  thumbnailMenu('applyBackground', BACKGROUNDS, backgroundThumbnail, [
    {
      label: 'Background Color',
      icon: 'paintBucket',
      sub: () => colorMenu(color => run('backgroundColor', color)),
    },
    { label: 'Remove Background', cmd: 'removeBackground' },
  ]);
