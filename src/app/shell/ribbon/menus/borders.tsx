/*
 * Builds the menu of page borders, in which each choice is a miniature of a sheet with its frame,
 * band or title. The thumbnail function looks an id up in DRAWINGS and calls that painter with the
 * current thumbnail colours, and thumbnailMenu joins the pictures to the captions and the command.
 * Painters share two helpers, one for inset frames and one for the sample title. Coordinates are
 * 56 wide and 40 high.
 */
import type { ComponentChildren } from 'preact';
import type { MenuItem } from '../../../core/types/index.ts';
import { strokes, Thumbnail, thumbnailColors } from './thumbnail.tsx';
import { type Named, thumbnailMenu } from './thumbnail-menu.tsx';

/**
 * The ids are the keys of DRAWINGS as well. One without a painter would still be listed, but with
 * an empty thumbnail.
 */
export const BORDERS: readonly Named[] = [
  ['simple', 'Simple'],
  ['banner', 'Banner'],
  ['tabs', 'Tabs'],
  ['retro', 'Retro'],
  ['sidebar', 'Sidebar'],
  ['corners', 'Corners'],
  ['header', 'Header Band'],
  ['footer', 'Footer Band'],
  ['frame', 'Frame'],
  ['drawing', 'Drawing Title Block'],
  ['ribbon', 'Ribbon'],
  ['underline', 'Underline'],
  ['double', 'Double Frame'],
  ['block', 'Block'],
  ['notebook', 'Notebook'],
  ['modern', 'Modern'],
];

/** An outline that keeps a distance to the edges of the sheet. */
const outline = (inset: number, stroke: string, width = 1) => (
  <rect
    x={inset}
    y={inset}
    width={56 - 2 * inset}
    height={40 - 2 * inset}
    fill="none"
    stroke={stroke}
    stroke-width={width}
  />
);

/**
 * The text is centred on x = 28, half the width, and y is the baseline of the letters, not their
 * top.
 */
const title = (y: number, fill: string) => (
  <text x="28" y={y} font-size="6.5" text-anchor="middle" fill={fill}>
    Title
  </text>
);

type Colors = ReturnType<typeof thumbnailColors>;

const DRAWINGS: Record<string, (colors: Colors) => ComponentChildren> = {
  // An inset of 4.5 gives a frame 47 wide, so the bar has the same x and width. The half unit
  // makes a stroke of width 1 cover exactly 4 to 5.
  simple: ({ variant }) => (
    <>
      {outline(4.5, variant)}
      <rect x="4.5" y="4.5" width="47" height="5" fill={variant} />
    </>
  ),
  // The white title has to follow the band, or the band would be painted over it.
  banner: ({ variant }) => (
    <>
      <rect width="56" height="10" fill={variant} />
      {title(7.4, '#fff')}
    </>
  ),
  tabs: ({ variant }) => (
    <>
      <path d="M5 11V6a2 2 0 0 1 2-2H20a2 2 0 0 1 2 2V11z" fill={variant} />
      <path d="M5 11.5H51" stroke={variant} />
    </>
  ),
  // Strokes lie half on each side of their line: the thick frame covers 2.75 to 5.25 and the thin
  // one starts at 7.125, so a gap remains between them.
  retro: ({ variant }) => (
    <>
      {outline(4, variant, 2.5)}
      {outline(7.5, variant, 0.75)}
    </>
  ),
  sidebar: ({ variant }) => <rect width="10" height="40" fill={variant} />,
  corners: ({ variant }) => (
    <path d="M5 12V5H12M44 5H51V12M51 28V35H44M12 35H5V28" fill="none" stroke={variant} stroke-width="2" />
  ),
  header: ({ variant, accent2 }) => (
    <>
      <rect width="56" height="8" fill={variant} />
      <path d="M0 9.5H56" stroke={accent2} stroke-width="1.5" />
    </>
  ),
  footer: ({ variant }) => (
    <>
      <rect y="33" width="56" height="7" fill={variant} />
      {title(10, variant)}
    </>
  ),
  frame: ({ variant }) => outline(4.5, variant, 3),
  // Only the left and top sides of the title block are drawn, plus its dividers. Its right and
  // bottom sides are the outline itself, which runs at 52.5 and 36.5, so a new inset would also
  // need a new path.
  drawing: ({ dark1 }) => (
    <>
      {outline(3.5, dark1)}
      <path d="M32.5 36.5V26.5H52.5M32.5 31.5H52.5M42.5 31.5V36.5" fill="none" stroke={dark1} stroke-width="0.8" />
    </>
  ),
  // The dark triangle hangs below the left end of the band and looks like its folded end.
  ribbon: ({ variant, dark2 }) => (
    <>
      <path d="M0 13H6V17z" fill={dark2} />
      <path d="M0 5H56V13H0z" fill={variant} />
    </>
  ),
  underline: ({ variant }) => (
    <>
      {title(9, variant)}
      <path d="M5 12.5H51" stroke={variant} stroke-width="2" />
      <path d="M5 35.5H51" stroke={variant} stroke-width="0.75" />
    </>
  ),
  double: ({ variant }) => (
    <>
      {outline(3.5, variant)}
      {outline(6.5, variant)}
    </>
  ),
  block: ({ variant, light }) => (
    <>
      <rect x="5" y="5" width="7" height="7" fill={variant} />
      <rect x="14" y="5" width="37" height="7" fill={light} />
    </>
  ),
  // Six rings at x = 8, 16 and so on to 48, each running from y = 4 to 9 so that it crosses the
  // top of the frame at 6.5.
  notebook: ({ variant, dark2 }) => (
    <>
      <rect x="4.5" y="6.5" width="47" height="29" fill="none" stroke={variant} />
      <path d={strokes(6, i => `M${8 + 8 * i} 4v5`)} stroke={dark2} stroke-width="1.8" stroke-linecap="round" />
    </>
  ),
  modern: ({ variant }) => (
    <>
      <rect x="34" y="4" width="17" height="4" fill={variant} />
      <path d="M5 11.5H51" stroke={variant} stroke-width="0.75" />
    </>
  ),
};

/** A page border with its title as a small picture. */
const borderThumbnail = (id: string) => (
  <Thumbnail>{Object.hasOwn(DRAWINGS, id) && DRAWINGS[id]!(thumbnailColors())}</Thumbnail>
);

export const bordersMenu = (): MenuItem[] =>
  thumbnailMenu('applyBorder', BORDERS, borderThumbnail, [{ label: 'Remove Borders & Titles', cmd: 'removeBorder' }]);
