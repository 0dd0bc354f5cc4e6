/*
 * Builds the menu of automatic page layouts, with a small diagram for each. A diagram is plain
 * data: centres of boxes, optional connecting lines and an optional flip, which one function turns
 * into SVG. Opposite directions share an arrangement and differ only in the flip.
 */
import type { MenuItem } from '../../../core/types/index.ts';
import { Thumbnail, thumbnailColors } from './thumbnail.tsx';
import { type Named, thumbnailMenu } from './thumbnail-menu.tsx';

export const LAYOUTS: readonly Named[] = [
  ['flow-tb', 'Flowchart: Top to Bottom'],
  ['flow-lr', 'Flowchart: Left to Right'],
  ['flow-bt', 'Flowchart: Bottom to Top'],
  ['flow-rl', 'Flowchart: Right to Left'],
  ['tree-tb', 'Hierarchy: Top to Bottom'],
  ['tree-lr', 'Hierarchy: Left to Right'],
  ['tree-bt', 'Hierarchy: Bottom to Top'],
  ['compact', 'Compact Tree'],
  ['radial', 'Radial'],
  ['circular', 'Circular'],
  ['grid', 'Grid'],
];

type Centre = readonly [x: number, y: number];

interface Arrangement {
  /** Centres of the boxes; the first stands out. */
  boxes: readonly Centre[];
  /**
   * SVG path data. Without it the boxes are unconnected and none of them stands out.
   */
  lines?: string;
  /** Drawn from the other end. */
  flip?: 'x' | 'y';
}

/**
 * Six points on an ellipse, 60 degrees apart. Subtracting a quarter turn puts the first at the
 * top, at (28, 7); the second is at about (43.6, 13.5).
 */
const ring: readonly Centre[] = Array.from({ length: 6 }, (_, i) => {
  const angle = (i * Math.PI) / 3 - Math.PI / 2;
  return [28 + 18 * Math.cos(angle), 20 + 13 * Math.sin(angle)];
});

const DOWN: Arrangement = { boxes: [[28, 7], [28, 20], [28, 33]], lines: 'M28 7V33' }; // biome-ignore format: a picture
const ACROSS: Arrangement = { boxes: [[10, 20], [28, 20], [46, 20]], lines: 'M10 20H46' }; // biome-ignore format: a picture
const BELOW: Arrangement = {
  boxes: [
    [28, 9],
    [12, 31],
    [28, 31],
    [44, 31],
  ],
  lines: 'M28 9V31M12 31V20H44V31',
};

/**
 * The keys are the ids in LAYOUTS. Spreading an arrangement before adding a flip leaves the shared
 * one unchanged.
 */
const ARRANGEMENTS: Record<string, Arrangement> = {
  'flow-tb': DOWN,
  'flow-lr': ACROSS,
  'flow-bt': { ...DOWN, flip: 'y' },
  'flow-rl': { ...ACROSS, flip: 'x' },
  'tree-tb': BELOW,
  'tree-bt': { ...BELOW, flip: 'y' },
  'tree-lr': {
    boxes: [
      [12, 20],
      [42, 8],
      [42, 20],
      [42, 32],
    ],
    lines: 'M12 20H42M42 8H27V32H42',
  },
  compact: {
    boxes: [
      [16, 7],
      [30, 16],
      [30, 25],
      [30, 34],
    ],
    lines: 'M16 7V34H30M16 16H30M16 25H30',
  },
  radial: {
    boxes: [
      [28, 20],
      [28, 6],
      [46, 20],
      [28, 34],
      [10, 20],
    ],
    lines: 'M28 6V34M10 20H46',
  },
  circular: { boxes: ring, lines: `M${ring.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z` },
  grid: { boxes: [8, 20, 32].flatMap((y): Centre[] => [[12, y], [28, y], [44, y]]) }, // biome-ignore format: a picture
};

/**
 * Mirroring alone would move the picture to negative coordinates, so each matrix also shifts it
 * back by the full width or height: y becomes 40 - y, which takes the first box of DOWN from 7 to
 * 33.
 */
const FLIPS = { x: 'matrix(-1 0 0 1 56 0)', y: 'matrix(1 0 0 -1 0 40)' };

/** A way to lay out a page as a small picture. */
function layoutThumbnail(id: string) {
  // An unknown id is drawn as the grid.
  const { boxes, lines, flip } = ARRANGEMENTS[id] ?? ARRANGEMENTS.grid!;
  const { variant, dark } = thumbnailColors();
  // Lines come before the boxes so that the boxes cover their ends. Subtracting 5 and 3, half of a
  // box's 10 by 6, turns a centre into a corner.
  return (
    <Thumbnail>
      <g transform={flip && FLIPS[flip]}>
        {lines && <path d={lines} fill="none" stroke="#8a92a4" />}
        {boxes.map(([x, y], i) => (
          <rect key={i} x={x - 5} y={y - 3} width="10" height="6" rx="1" fill={i === 0 && lines ? dark : variant} />
        ))}
      </g>
    </Thumbnail>
  );
}

export const relayoutMenu = (): MenuItem[] =>
  thumbnailMenu('relayout', LAYOUTS, layoutThumbnail, [{ label: 'More Layout Options...', cmd: 'layoutDialog' }]);
