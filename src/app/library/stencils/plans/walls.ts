/*
 * Makes the masters of a floor plan: walls and dimensions as lines, rooms and columns as boxes,
 * and doors, windows and stairs as drawn symbols. Symbols go through plan, plain boxes through
 * boxOf, and room supplies the options that make either of them a room. What a shape means to the
 * rest of the program travels in its sol data, such as a wall's thickness or the kind of an
 * opening.
 */
import {
  type MasterOptions,
  makeDataField,
  makeLineMaster,
  makeMaster,
  type PathSource,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { planRect, repeated } from './figures.ts';
import { FLOOR_PLAN_STYLE, planMaster, type Size } from './recipes.ts';

/**
 * Declaration merging adds these fields to the existing interface, so the path has to resolve to
 * the module that declares it. Both are optional, which lets other shapes leave them out.
 */
declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** What a shape that sits in walls is. */
    opening?: 'door' | 'window' | 'opening';
    /** The shape is a space: a room without walls of its own. */
    space?: boolean;
  }
}

/** The thickness of walls in inches of the page. */
const THICKNESS = 0.125;

/**
 * The name joins the search words, so a shape is found by either.
 */
const floorPlanWords = (name: string): string => keywords('floor plan office furniture', name);

/**
 * Takes only fill and line from the floor plan's style; the text has its own size and grey.
 */
const WALL_STYLE: Style = {
  fill: FLOOR_PLAN_STYLE.fill,
  line: FLOOR_PLAN_STYLE.line,
  char: { size: 9, color: '#555555' },
};
/**
 * Without a fill, the area between a door's leaf and its arc stays see-through.
 */
const OPEN_STYLE: Style = { ...FLOOR_PLAN_STYLE, fill: { type: 'none' } };

/**
 * Options are spread last and not merged deeply: a style given by a caller replaces
 * FLOOR_PLAN_STYLE whole.
 */
const plan = (
  key: string,
  name: string,
  grid: Size,
  size: Size,
  paths: PathSource[],
  options?: MasterOptions,
): Master =>
  planMaster(`fp.${key}`, name, grid, size, paths, { kw: floorPlanWords(name), style: FLOOR_PLAN_STYLE, ...options });

/** What rooms are asked for; the area comes from their walls. */
const roomData = (name: string) => [
  makeDataField('Name', 'Name', 'string', name),
  makeDataField('Area', 'Area', 'number'),
  makeDataField('Department', 'Department'),
];

/**
 * Overrides replace whole entries here too. Passed on to plan, the WALL_STYLE set here wins over
 * the style plan sets.
 */
const room = (options?: MasterOptions): MasterOptions => ({
  text: 'Room',
  style: WALL_STYLE,
  sol: { wallRoom: { t: THICKNESS } },
  data: roomData('Room'),
  ...options,
});

/**
 * Unlike plan, sets no style, so the column has to spread FLOOR_PLAN_STYLE itself.
 */
const boxOf = (key: string, name: string, w: number, h: number, options: MasterOptions): Master =>
  makeMaster(`fp.${key}`, name, presetGeom('rect'), w, h, { kw: floorPlanWords(name), ...options });

/**
 * Paths use grid units and sizes are inches: a door is 36 units over 0.75 and a window's depth 6
 * over 0.125, both 48 to the inch. wallY is 1 for doors, whose leaf and arc end at the bottom
 * edge, and 0.5 for symbols as deep as a wall. The text of the L-shaped room starts at 0.4 because
 * its full-width part begins at 4 of 10.
 */
export const wallsDoorsAndWindows = (): Master[] => [
  makeLineMaster('fp.wall', 'Wall', 2.5, {
    kw: 'wall floor plan',
    conn: { dynamic: false, route: 'straight' },
    style: WALL_STYLE,
    sol: { wall: { t: THICKNESS } },
  }),
  plan(
    'lRoom',
    'L-Shaped Room',
    [10, 10],
    [3.5, 3],
    [{ d: 'M0 0H6V4H10V10H0Z', fill: false }],
    room({ textRect: [0, 0.4, 1, 1] }),
  ),
  plan(
    'tRoom',
    'T-Shaped Room',
    [12, 10],
    [4, 3],
    [{ d: 'M0 0H12V4H8V10H4V4H0Z', fill: false }],
    room({ textRect: [0, 0, 1, 0.4] }),
  ),
  boxOf('space', 'Space', 3, 2.5, {
    text: 'Space',
    style: {
      fill: { type: 'solid', color: '#eef4fb' },
      line: { color: '#9fb6d3', weight: 0.5, pattern: 2 },
      char: WALL_STYLE.char,
    },
    sol: { space: true },
    data: roomData('Space'),
  }),
  boxOf('room', 'Room', 3, 2.5, room()),
  plan('door', 'Door', [36, 36], [0.75, 0.75], ['M0 36V0', 'M0 0A36 36 0 0 1 36 36'], {
    style: OPEN_STYLE,
    sol: { opening: 'door', wallY: 1 },
  }),
  plan(
    'doubleDoor',
    'Double Door',
    [72, 36],
    [1.5, 0.75],
    ['M0 36V0M72 36V0', 'M0 0A36 36 0 0 1 36 36A36 36 0 0 1 72 0'],
    { style: OPEN_STYLE, sol: { opening: 'door', wallY: 1 } },
  ),
  plan('slidingDoor', 'Sliding Door', [48, 6], [1, THICKNESS], [planRect(0, 0, 26, 3), planRect(22, 3, 26, 3)], {
    sol: { opening: 'window', wallY: 0.5 },
  }),
  plan('window', 'Window', [36, 6], [0.75, THICKNESS], [planRect(0, 0, 36, 6), 'M0 3H36'], {
    sol: { opening: 'window', wallY: 0.5 },
  }),
  plan('opening', 'Opening', [36, 6], [0.75, THICKNESS], ['M0 0V6M36 0V6'], {
    style: OPEN_STYLE,
    sol: { opening: 'opening', wallY: 0.5 },
  }),
  plan(
    'stairs',
    'Stairs',
    [30, 60],
    [0.9, 2.5],
    [planRect(0, 0, 30, 60), repeated(6, 54, 6, y => `M0 ${y}H30`), 'M15 57V4', { d: 'M15 2L17 6H13Z', tone: 'text' }],
  ),
  boxOf('column', 'Column', 0.25, 0.25, {
    style: {
      ...FLOOR_PLAN_STYLE,
      fill: { type: 'solid', color: '#7f7f7f' },
      line: { color: '#404040', weight: 0.5 },
      char: { size: 6, color: '#ffffff' },
    },
  }),
  makeLineMaster('fp.dimension', 'Dimension Line', 2.5, {
    kw: 'dimension measure length floor plan',
    conn: { dynamic: false, route: 'straight' },
    style: { fill: { type: 'none' }, line: { color: '#404040', weight: 0.5 }, char: { size: 8, color: '#202020' } },
    sol: { dim: { kind: 'aligned', style: 'arch' } },
  }),
];
