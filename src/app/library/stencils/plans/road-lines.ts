/*
 * Builds roads, rails and waters as line masters, with the roundabout as the one boxed shape. What
 * sets them apart travels as data in `sol.road`, next to a plain line style, and the roundabout
 * has no geometry of its own at all. The winding shapes add inner points and a connector setting
 * that keeps those points.
 */
import { type MasterOptions, makeLineMaster, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master, SolutionData, Style } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';

/**
 * Both `road` and its `kind` may be absent in the core type, so null is stripped at each step.
 * Taking the type from there makes a kind the core doesn't know a compile error.
 */
type RoadKind = NonNullable<NonNullable<SolutionData['road']>['kind']>;

/**
 * Sets no fill, as these styles colour just the line and the letters.
 */
const roadStyle = (line: string, char: Style['char']): Style => ({ line: { color: line, weight: 0.75 }, char });

const ROAD_STYLE = roadStyle('#5c5f66', { size: 8, color: '@dk1' });
/**
 * A function because the letter size differs: 8 for the river and 7 for the narrower stream.
 */
const waterStyle = (size: number) => roadStyle('#4f8fc4', { size, italic: true, color: '#2f6fa8' });

/** Goes through its inner points in a smooth curve. */
const WINDING: MasterOptions['conn'] = { route: 'curved', dynamic: false, poly: true };

/**
 * `w` is taken out of the options because the line maker wants it as an argument; it is 2 unless
 * given, as with the bridge at 1.2. The rest is spread last, so a `conn` or `style` replaces the
 * default whole and must be complete.
 */
const roadMaster = (
  key: string,
  name: string,
  kind: RoadKind,
  t: number,
  words: string,
  { w = 2, ...options }: MasterOptions = {},
): Master =>
  makeLineMaster(`road.${key}`, name, w, {
    kw: keywords('road map street route directional', name, words),
    conn: { route: 'straight', dynamic: false },
    sol: { road: { kind, t } },
    style: ROAD_STYLE,
    ...options,
  });

/**
 * The inner points of the winding shapes have `y` of opposite signs, which gives an S. The stream
 * has the signs in the other order, so it bends the opposite way to the winding road. The
 * roundabout takes its connections at the middle of its four sides.
 */
export const roadShapes = (): Master[] => [
  roadMaster('road', 'Road', 'road', 0.3, 'two lane'),
  roadMaster('street', 'Street', 'street', 0.18, 'local lane avenue'),
  roadMaster('highway', 'Highway', 'highway', 0.45, 'freeway motorway interstate expressway'),
  roadMaster('curved', 'Curved Road', 'road', 0.3, 'curve bend arc', { arc: 0.45 }),
  roadMaster('bendy', 'Winding Road', 'road', 0.3, 'curve bend winding', {
    h: 0.7,
    conn: WINDING,
    route: [
      { x: 0.33, y: -0.5 },
      { x: 0.66, y: 0.5 },
    ],
  }),
  roadMaster('bridge', 'Bridge', 'bridge', 0.3, 'overpass crossing', { w: 1.2 }),
  roadMaster('rail', 'Railway', 'rail', 0.16, 'railroad train track rail line'),
  roadMaster('river', 'River', 'river', 0.4, 'water stream canal', { style: waterStyle(8) }),
  roadMaster('stream', 'Stream', 'river', 0.12, 'water creek brook', {
    h: 0.6,
    style: waterStyle(7),
    conn: WINDING,
    route: [
      { x: 0.3, y: 0.5 },
      { x: 0.65, y: -0.5 },
    ],
  }),
  makeMaster('road.roundabout', 'Roundabout', { t: 'none' }, 1.3, 1.3, {
    kw: 'road map roundabout traffic circle rotary',
    sol: { road: { kind: 'roundabout', t: 0.3 } },
    style: ROAD_STYLE,
    conns: [
      { x: 0.5, y: 0 },
      { x: 1, y: 0.5 },
      { x: 0.5, y: 1 },
      { x: 0, y: 0.5 },
    ],
  }),
];
