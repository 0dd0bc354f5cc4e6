/*
 * Builds the masters for parking lots and roads at 1:120. Most are fixed figures made by
 * `surface`, with coordinates in inches. Rows of stalls go through `row` instead, which stores a
 * generator and its lean, so that the stalls can be laid out anew when the row is resized. Road
 * markings are joined into one path string and passed through `whiteMark` on top of the pavement.
 */
import { genGeom, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { keywords, point } from '../master-parts.ts';
import { planCircle, planRect, planRoundRect, repeated, whiteMark } from './figures.ts';
import { planMasterFactory, planStyle } from './recipes.ts';

/**
 * Divides inches by 120, the same divisor that `STALL` and `row` write out themselves; a change of
 * scale has to reach all three.
 */
const surface = planMasterFactory('park', 'parking road street site plan marking', 120);

/** The width of a stall on the page. */
const STALL = { stall: 108 / 120 };

/** Stalls of 9 by 18 feet side by side; a number of them stays the same in a row of any length. */
const row = (key: string, name: string, w: number, lean: number, stalls?: number): Master =>
  makeMaster(`park.${key}`, name, genGeom('parking', { lean: lean / 216 }), w / 120, 216 / 120, {
    kw: keywords('parking road street site plan marking', name),
    style: planStyle(),
    sol: { ...STALL, ...(stalls && { stalls }) },
  });

/**
 * White text is needed to be read on the dark grey. The roundabout doesn't use this style, since
 * its middle is a white island.
 */
const PAVEMENT_STYLE: Style = { ...planStyle('#8c8c8c', '#5f5f5f'), char: { size: 7, color: '#ffffff' } };

/** The marks between two lanes of a road 50 feet long. */
const dashes = (y: number): string => repeated(10, 550, 60, x => planRect(x, y - 2, 30, 4));

/**
 * The angled row is 512 wide: four stalls of 108 plus the lean of 80. The accessible space has a
 * stall of 132 and a hatched aisle of 60, and its text area frames the square at 36 to 96 of 192.
 * Lanes are 144 wide, so lines are centred on multiples of that, and at junctions they stop 24
 * short of the crossing. The T-junction sets its own side connections at 1/3, because its through
 * road is centred at 144 of 432, not at half the height.
 */
export const parkingAndRoads = (): Master[] => [
  surface('space', 'Parking Space', 108, 216, ['M0 0V216M108 0V216'], { sol: STALL }),
  row('spaces', 'Parking Spaces, Row of 4', 432, 0, 4),
  row('angled', 'Angled Parking', 512, 80),
  surface(
    'accessible',
    'Accessible Space',
    192,
    216,
    ['M0 0V216M132 0V216M192 0V216', repeated(24, 184, 32, y => `M132 ${y}L192 ${y + 32}`), planRect(36, 80, 60, 60)],
    { sol: STALL, text: '♿', textRect: [0.18, 0.37, 0.5, 0.65] },
  ),
  surface('wheelStop', 'Wheel Stop', 72, 6, [planRect(0, 0, 72, 6)], { style: planStyle('#d9d9d9') }),
  surface('curb', 'Curb', 240, 6, [planRect(0, 0, 240, 6)], { style: planStyle('#d9d9d9') }),
  surface('arrow', 'Pavement Arrow', 36, 96, ['M12 96V36H0L18 0L36 36H24V96Z'], {
    style: planStyle('#ffffff', '#7f7f7f', 0.25),
  }),
  surface(
    'turnArrow',
    'Turn Arrow',
    60,
    96,
    ['M12 96V40C12 28 20 22 32 22H40V8L60 30L40 52V38H32C28 38 28 40 28 44V96Z'],
    { style: planStyle('#ffffff', '#7f7f7f', 0.25) },
  ),
  surface('crosswalk', 'Crosswalk', 120, 240, [repeated(0, 200, 40, y => planRect(0, y, 120, 20))], {
    style: planStyle('#ffffff', '#9a9a9a', 0.25),
  }),
  surface('stopLine', 'Stop Line', 144, 12, [planRect(0, 0, 144, 12)], {
    style: planStyle('#ffffff', '#9a9a9a', 0.25),
  }),
  surface(
    'speedBump',
    'Speed Bump',
    240,
    24,
    [planRoundRect(0, 0, 240, 24, 12), repeated(20, 212, 24, x => `M${x} 4L${x + 12} 20`)],
    { style: planStyle('#f2d44a', '#404040') },
  ),
  surface('road2', 'Two-Lane Road', 600, 288, [planRect(0, 0, 600, 288), whiteMark(dashes(144))], {
    style: PAVEMENT_STYLE,
  }),
  surface(
    'road4',
    'Four-Lane Road',
    600,
    576,
    [
      planRect(0, 0, 600, 576),
      whiteMark(planRect(0, 283, 600, 4) + planRect(0, 289, 600, 4) + dashes(144) + dashes(432)),
    ],
    { style: PAVEMENT_STYLE },
  ),
  surface(
    'tee',
    'T-Intersection',
    576,
    432,
    [
      'M0 0H576V288H432V432H144V288H0Z',
      whiteMark(planRect(0, 142, 120, 4) + planRect(456, 142, 120, 4) + planRect(286, 312, 4, 120)),
    ],
    {
      style: PAVEMENT_STYLE,
      conns: [point(0.5, 0, 'up'), point(1, 1 / 3, 'right'), point(0.5, 1, 'down'), point(0, 1 / 3, 'left')],
    },
  ),
  surface(
    'cross',
    'Four-Way Intersection',
    576,
    576,
    [
      'M144 0H432V144H576V432H432V576H144V432H0V144H144Z',
      whiteMark(
        planRect(0, 286, 120, 4) + planRect(456, 286, 120, 4) + planRect(286, 0, 4, 120) + planRect(286, 456, 4, 120),
      ),
    ],
    { style: PAVEMENT_STYLE },
  ),
  surface(
    'roundabout',
    'Roundabout',
    576,
    576,
    [planCircle(288, 288, 288), { d: planCircle(288, 288, 120), tone: 'white' }],
    { style: planStyle('#8c8c8c', '#5f5f5f') },
  ),
  surface('culdesac', 'Cul-de-Sac', 432, 576, ['M144 576V420A216 216 0 1 1 288 420V576Z'], { style: PAVEMENT_STYLE }),
  surface('drive', 'Driveway', 144, 288, [planRect(0, 0, 144, 288)], { style: planStyle('#bfbfbf', '#5f5f5f') }),
  surface('sidewalk', 'Sidewalk', 480, 60, [planRect(0, 0, 480, 60), repeated(60, 420, 60, x => `M${x} 0V60`)], {
    style: planStyle('#e6e6e6'),
  }),
];
