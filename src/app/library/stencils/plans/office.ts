/*
 * Builds the general floor plan masters: office furniture plus a few fixtures for bathroom and
 * kitchen. Drawn figures go through `piece`, plain tables through `top`, which takes a preset
 * shape instead of paths. Both add the shared words and floor plan style, then let the options
 * override them.
 */
import { type MasterOptions, makeMaster, type PathSource, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { darkerTone, onCircle, outlineOnly, planCircle, planEllipse, planRect, planRoundRect } from './figures.ts';
import { FLOOR_PLAN_STYLE, planMaster, type Size } from './recipes.ts';
import { bedFigure, burnerRings, TOILET } from './shared-figures.ts';

/**
 * Leaves out nothing when `further` is missing: the group's words and the name are passed on
 * regardless.
 */
const words = (name: string, further?: string) => keywords('floor plan office furniture', name, further);

/**
 * `grid` is the space in which the paths are written, `size` the box on the page in inches, and
 * their ratio differs by piece: 60 to 1.25 for the desk, 20 to 0.5 for the chair. The options are
 * spread last and replace a whole `style`, which is why cubicle and plant spread
 * `FLOOR_PLAN_STYLE` into theirs.
 */
const piece = (
  key: string,
  name: string,
  grid: Size,
  size: Size,
  further: string,
  paths: PathSource[],
  options?: MasterOptions,
): Master =>
  planMaster(`fp.${key}`, name, grid, size, paths, {
    kw: words(name, further),
    style: FLOOR_PLAN_STYLE,
    ...options,
  });

/**
 * Takes no grid, as a preset shape scales with its box.
 */
const top = (
  key: string,
  name: string,
  preset: string,
  [w, h]: Size,
  further: string,
  options?: MasterOptions,
): Master =>
  makeMaster(`fp.${key}`, name, presetGeom(preset), w, h, {
    kw: words(name, further),
    style: FLOOR_PLAN_STYLE,
    ...options,
  });

/**
 * Used at x 0 and 17 in a grid 20 wide, which makes the two rests mirror images. The seat, listed
 * later, overlaps each by half a unit.
 */
const armrest = (x: number) => planRoundRect(x, 5, 3, 10, 1.5);

/**
 * Draws one leaf from the stem at (10, 10) to a tip that `onCircle` supplies.
 */
const leaf = (x: number, y: number) => {
  // The stem is fixed at 10, so it has to match the centre passed to `onCircle` for the plant.
  const [dx, dy] = [x - 10, y - 10];
  // Bulges to both sides of the line from the stem to the tip.
  const side = (s: number) => `${10 + 0.55 * dx - 0.3 * s * dy} ${10 + 0.55 * dy + 0.3 * s * dx}`;
  // Goes out along one side and back along the other. For a tip at (20, 10) the control points are
  // (15.5, 13) and (15.5, 7), so the leaf is widest at about 1.5 to either side.
  return `M10 10Q${side(1)} ${x} ${y}Q${side(-1)} 10 10Z`;
};

/**
 * In the cubicle the floor and the dark desk have no stroke; the last path alone draws the walls,
 * on three sides, and leaves the front open. Its text area ends at 0.33 because the desk is 20 of
 * 60 deep.
 */
export const officeFurniture = (): Master[] => [
  piece('desk', 'Desk', [60, 30], [1.25, 0.625], 'desk workstation', [
    planRect(0, 0, 60, 30),
    'M0 2.5H60M15 2.5V30M45 2.5V30',
  ]),
  piece('lDesk', 'L-Shaped Desk', [60, 60], [1.5, 1.5], 'desk workstation corner', [
    'M0 0H60V26H32L26 32V60H0Z',
    'M0 32H26M32 0V26',
  ]),
  piece('chair', 'Desk Chair', [20, 22], [0.5, 0.55], 'chair seat task swivel', [
    armrest(0),
    armrest(17),
    planRoundRect(2.5, 0, 15, 17, 4),
    planRoundRect(1.5, 17.5, 17, 4.5, 2),
  ]),
  top('table', 'Rectangular Table', 'rect', [1.5, 0.75], 'table meeting'),
  top('roundTable', 'Round Table', 'ellipse', [1, 1], 'table meeting circle'),
  top('conference', 'Conference Table', 'roundRect', [2.5, 1], 'table meeting boardroom', { adj: { adj: 50000 } }),
  piece('sofa', 'Sofa', [70, 30], [1.75, 0.75], 'sofa couch lounge', [
    planRoundRect(0, 0, 70, 30, 3),
    planRect(8, 8, 18, 22),
    planRect(26, 8, 18, 22),
    planRect(44, 8, 18, 22),
  ]),
  piece('bookcase', 'Bookcase', [36, 12], [0.9, 0.3], 'bookcase shelf books', [
    planRect(0, 0, 36, 12),
    'M1 1H35M12 1V12M24 1V12',
  ]),
  piece('filing', 'Filing Cabinet', [15, 18], [0.4, 0.45], 'filing cabinet drawer storage', [
    planRect(0, 0, 15, 18),
    'M0 15.5H15M5 17H10',
  ]),
  piece(
    'cubicle',
    'Cubicle',
    [60, 60],
    [1.5, 1.5],
    'cubicle workstation partition',
    [
      { d: planRect(0, 0, 60, 60), stroke: false },
      { d: 'M0 0H60V20H20V60H0Z', tone: 'dark', stroke: false },
      'M0 60V0H60V60',
    ],
    {
      style: {
        ...FLOOR_PLAN_STYLE,
        fill: { type: 'solid', color: '#f5f5f5' },
        line: { color: '#404040', weight: 2.25 },
      },
      // On the desk along the back: in front of it stands a chair.
      textRect: [0.03, 0.03, 0.97, 0.33],
    },
  ),
  piece(
    'plant',
    'Plant',
    [20, 20],
    [0.5, 0.5],
    'plant tree pot green',
    [onCircle(10, 10, 10, 8, leaf), darkerTone(planCircle(10, 10, 1.2))],
    {
      style: {
        ...FLOOR_PLAN_STYLE,
        fill: { type: 'solid', color: '#cfe8c4' },
        line: { color: '#4e7d3a', weight: 0.5 },
      },
    },
  ),
  piece('printer', 'Printer', [20, 16], [0.5, 0.4], 'printer copier', [
    planRoundRect(0, 0, 20, 16, 1.5),
    planRect(4, 0, 12, 4),
    planRect(3, 7, 14, 6),
  ]),
  piece('bed', 'Bed', [40, 80], [1.25, 2], 'bed bedroom', bedFigure(40, 80)),
  piece('toilet', 'Toilet', [20, 28], [0.45, 0.65], 'toilet bathroom wc restroom', TOILET),
  piece('sink', 'Sink', [24, 20], [0.55, 0.45], 'sink basin bathroom', [
    planRect(0, 0, 24, 20),
    planEllipse(12, 11, 9, 6.5),
    outlineOnly(planCircle(12, 11, 1)),
    'M12 2V7',
  ]),
  piece('stove', 'Range', [30, 26], [0.75, 0.65], 'stove oven cooker kitchen', [
    planRect(0, 0, 30, 26),
    'M0 4H30',
    ...burnerRings(2, 6, 26, 19),
  ]),
  piece('fridge', 'Refrigerator', [30, 28], [0.75, 0.7], 'fridge freezer kitchen', [
    planRect(0, 0, 30, 28),
    'M0 24H30M20 26H27',
  ]),
];
