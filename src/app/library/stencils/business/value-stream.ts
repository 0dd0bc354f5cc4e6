/*
 * Returns the masters of a value stream map: plants, process and data boxes, stock, kanban cards,
 * arrows, transport, information flows and the ladder of times. Most shapes are paths on a grid of
 * their own, with text boxes and connection points given as fractions of that grid. Those
 * fractions were derived from the path coordinates, so a change to a path usually calls for new
 * ones. A common black and white style applies unless a shape brings another.
 */
import {
  genGeom,
  type MasterOptions,
  makeLineMaster,
  makeMaster,
  pathGeom,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Geom, Master, Style } from '../../../core/types/index.ts';
import { point, sidePoints, textBelow } from '../master-parts.ts';

/**
 * One object serves many masters, so shapes that differ spread it into a new one instead of
 * changing it.
 */
const STYLE: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: { color: '@dk1', weight: 1 },
  char: { size: 8, color: '@dk1' },
};

/**
 * The options come last and a style in them replaces `STYLE` as a whole. The data box therefore
 * spreads `STYLE` and its characters before adding its own settings. The search words are a
 * required argument, and value stream is put before them.
 */
const vsm = (
  key: string,
  name: string,
  geom: Geom,
  w: number,
  h: number,
  kw: string,
  options?: MasterOptions,
): Master => makeMaster(`vsm.${key}`, name, geom, w, h, { kw: `value stream ${kw}`, style: STYLE, ...options });

/**
 * Both conditional spreads add nothing when their condition fails: without `sol` the connector
 * gets neither a text offset nor an undefined `sol` key. Only the electronic flow sets `zigzag`,
 * and its text is moved up by 0.2.
 */
const information = (key: string, name: string, kw: string, sol?: Master['sol']): Master =>
  makeLineMaster(`vsm.${key}`, name, 1.6, {
    kw: `value stream ${kw}`,
    // A text stands above the lightning.
    conn: { route: 'straight', dynamic: true, ...(sol?.zigzag && { textOffset: { x: 0, y: -0.2 } }) },
    style: { line: { color: '@dk1', weight: 1, endArrow: 4 } },
    ...(sol && { sol }),
  });

/**
 * Gives a fill and nothing else, so callers add the character style themselves where they need
 * one.
 */
const filled = (color: string): Style => ({ fill: { type: 'solid', color } });

/**
 * A sheet of 40 by 30 with its upper right corner cut off, shared by the production and withdrawal
 * cards.
 */
const CARD = 'M0 0H30L40 10V30H0Z';

/**
 * Points sit on the drawn lines. The push arrow's shaft runs from 6 to 14 of 20, hence 0.3 and
 * 0.7; the pull arrow's tip at 6, 26 on a grid of 60 by 40 gives 0.1 and 0.65. The truck's text
 * keeps to the cargo box, 44 of 70 or 0.63 wide. The withdrawal card's circle ends at 8.01 instead
 * of 8, since an arc with equal ends vanishes, and its text starts at 0.35, where the circle
 * stops. Supermarket leaves its left side open, while the buffer closes it.
 */
export const valueStreamShapes = (): Master[] => [
  vsm(
    'supplier',
    'Customer/Supplier',
    pathGeom(60, 40, 'M0 40V14L15 4V14L30 4V14L45 4V0H60V40Z'),
    1.2,
    0.8,
    'customer supplier factory outside source',
    { text: 'Supplier', textRect: [0, 0.45, 1, 1], conns: sidePoints(0, 1, 0.1) },
  ),
  vsm('process', 'Process', pathGeom(60, 50, 'M0 0H60V50H0Z', 'M0 12H60'), 1.2, 1, 'process step operation', {
    text: 'Process',
    textRect: [0, 0, 1, 0.24],
  }),
  vsm(
    'data',
    'Data Box',
    pathGeom(60, 60, 'M0 0H60V60H0Z', 'M0 15H60M0 30H60M0 45H60'),
    1.2,
    1,
    'data box cycle time changeover uptime',
    {
      text: 'C/T =\nC/O =\nUptime =\nShifts =',
      // One line of text in each of the four rows.
      style: {
        ...STYLE,
        char: { ...STYLE.char, size: 7 },
        para: { align: 'left', spaceAfter: 9.5 },
        block: { vAlign: 'top', marginT: 5 },
      },
    },
  ),
  vsm(
    'inventory',
    'Inventory',
    pathGeom(40, 36, 'M20 0L40 36H0Z', 'M20 14V30'),
    0.6,
    0.55,
    'inventory triangle stock',
    { ...textBelow({ ...filled('#ffe08a'), char: STYLE.char }), conns: sidePoints(0.25, 0.75) },
  ),
  vsm(
    'push',
    'Push Arrow',
    pathGeom(80, 20, 'M0 6H64V0L80 10L64 20V14H0Z', 'M8 6L14 14M20 6L26 14M32 6L38 14M44 6L50 14'),
    1.6,
    0.4,
    'push arrow material flow',
    { ...textBelow(STYLE), conns: sidePoints(0, 1, 0.3, 0.7) },
  ),
  vsm(
    'pull',
    'Withdrawal (Pull) Arrow',
    pathGeom(60, 40, 'M50 40A25 25 0 1 0 6 18', 'M0 12L6 26L14 14Z'),
    0.9,
    0.6,
    'pull withdrawal arrow',
    { conns: [point(0.833, 1, 'down'), point(0.1, 0.65, 'down')] },
  ),
  vsm(
    'supermarket',
    'Supermarket',
    pathGeom(40, 40, 'M0 0H40V40H0M0 13H40M0 26H40'),
    0.6,
    0.6,
    'supermarket kanban stock',
  ),
  vsm('fifo', 'FIFO Lane', pathGeom(80, 24, 'M0 0H80M0 24H80'), 1.6, 0.4, 'fifo first in first out lane', {
    text: '—FIFO→',
  }),
  vsm(
    'buffer',
    'Buffer or Safety Stock',
    pathGeom(40, 40, 'M0 0H40V40H0ZM0 13H40M0 26H40'),
    0.6,
    0.6,
    'buffer safety stock',
  ),
  vsm('kanbanProd', 'Production Kanban', pathGeom(40, 30, CARD), 0.6, 0.45, 'production kanban card'),
  vsm(
    'kanbanWith',
    'Withdrawal Kanban',
    pathGeom(40, 30, CARD, 'M8 22A6 6 0 1 1 8.01 22'),
    0.6,
    0.45,
    'withdrawal kanban card',
    { textRect: [0.35, 0, 1, 1] },
  ),
  vsm('kanbanSignal', 'Signal Kanban', pathGeom(40, 34, 'M0 0H40L20 34Z'), 0.6, 0.5, 'signal kanban triangle', {
    textRect: [0, 0, 1, 0.55],
    conns: sidePoints(0.25, 0.75),
  }),
  vsm('kanbanPost', 'Kanban Post', pathGeom(40, 40, 'M4 0V40M36 0V40M4 10L36 4'), 0.5, 0.6, 'kanban post'),
  vsm('kaizen', 'Kaizen Burst', presetGeom('irregularSeal1'), 1.2, 0.8, 'kaizen burst improvement', {
    text: 'Kaizen',
    style: { ...filled('#ffd34d'), char: { color: '@dk1' } },
  }),
  vsm(
    'operator',
    'Operator',
    pathGeom(40, 40, 'M8 40A12 12 0 0 1 32 40', 'M14 14A6 6 0 1 1 26 14A6 6 0 1 1 14 14Z'),
    0.45,
    0.45,
    'operator person worker',
    { ...textBelow(STYLE), conns: [point(0.5, 0.2, 'up'), point(0.8, 1, 'right'), point(0.2, 1, 'left')] },
  ),
  vsm(
    'truck',
    'Truck Shipment',
    pathGeom(
      70,
      40,
      'M0 6H44V30H0Z',
      'M44 14H58L66 22V30H44Z',
      'M8 36A5 5 0 1 1 18 36A5 5 0 1 1 8 36Z',
      'M48 36A5 5 0 1 1 58 36A5 5 0 1 1 48 36Z',
    ),
    1.1,
    0.65,
    'truck shipment delivery',
    {
      textRect: [0, 0.15, 0.63, 0.75],
      conns: [point(0.31, 0.15, 'up'), point(0.943, 0.65, 'right'), point(0.4, 0.75, 'down'), point(0, 0.45, 'left')],
    },
  ),
  information('electronic', 'Electronic Information', 'electronic information flow lightning', { zigzag: true }),
  information('manual', 'Manual Information', 'manual information flow'),
  vsm(
    'goSee',
    'Go See Scheduling',
    pathGeom(
      60,
      30,
      'M4 15A11 11 0 1 1 26 15A11 11 0 1 1 4 15Z',
      'M34 15A11 11 0 1 1 56 15A11 11 0 1 1 34 15Z',
      'M26 13H34',
    ),
    0.8,
    0.4,
    'go see scheduling glasses',
    { ...textBelow(STYLE), conns: [point(0.933, 0.5, 'right'), point(0.067, 0.5, 'left')] },
  ),
  vsm('timeline', 'Timeline', genGeom('vsmTimeline'), 8, 1, 'timeline lead time processing time ladder', {
    style: { fill: { type: 'solid', color: '@lt1' }, line: { color: '@dk1', weight: 0.75 }, char: { color: '@dk1' } },
    sol: {
      vsmTimeline: {
        steps: [
          { wait: 5, proc: 30 },
          { wait: 2.5, proc: 45 },
          { wait: 1.5, proc: 60 },
        ],
        waitUnit: 'days',
        procUnit: 'sec',
      },
    },
  }),
];
