/*
 * Builds the plumbing masters along two routes that end up in one list. Fixtures, valves and
 * fittings are paths on a grid of real inches, which the shared factory scales down to the page,
 * and pipes are line masters with a colour, weight and pattern of their own. Both routes put
 * `plumb.` before the key, so a key must not be used twice across symbols and pipes. The styles
 * and connection sets above the list are shared objects that entries spread and partly replace.
 */
import { makeLineMaster } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { point } from '../master-parts.ts';
import { darkerTone, outlineOnly, planCircle, planRect, planRoundRect } from './figures.ts';
import { planMasterFactory, SYMBOL_STYLE } from './recipes.ts';
import { VALVE_BODY } from './shared-figures.ts';

/**
 * With a divisor of 48, a valve of 20 by 12 inches comes out about 0.42 by 0.25 inches on the
 * page. `SYMBOL_STYLE` has to be passed as this very object: the factory compares it by identity
 * before it hands a master with text to `signed`, so an equal copy would leave letters such as BFP
 * as ordinary text.
 */
const symbol = planMasterFactory('plumb', 'plumbing piping water fixture valve plan symbol', 48, SYMBOL_STYLE);

/** What lies in a pipe is joined at its two ends. */
const IN_PIPE = { passes: true, conns: [point(0, 0.5, 'left'), point(1, 0.5, 'right')] };

/**
 * For fittings that consist of bare strokes, so the line alone carries the shape. The inner `line`
 * is spread too, because a new `line` object would otherwise lose its colour; the weight goes from
 * 0.75 to 1.5.
 */
const FITTING_STYLE: Style = { ...SYMBOL_STYLE, line: { ...SYMBOL_STYLE.line, weight: 1.5 } };

/**
 * The pattern stays 1 unless given, and both arrow values are set to 0. The search words are
 * written out here and not built by `keywords`, so `words` must hold what people look for, such as
 * the medium in the pipe.
 */
const pipe = (key: string, name: string, words: string, color: string, weight: number, pattern = 1): Master =>
  makeLineMaster(`plumb.${key}`, name, 2, {
    kw: `plumbing pipe ${words}`,
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color, weight, pattern, beginArrow: 0, endArrow: 0 }, char: { size: 8 } },
  });

/**
 * Connection points are fractions of the box and must follow the drawing. The elbow starts at y 2
 * of 12 and ends at x 10 of 12, hence 1/6 and 5/6; the pressure valve has its axis at y 10 of 16,
 * hence 0.625. Where `IN_PIPE` is spread, `conns` has to come after it, or the two middle points
 * would win. A `kw` given here replaces the words the factory makes.
 */
export const plumbingAndPiping = (): Master[] => [
  symbol('gate', 'Gate Valve', 20, 12, [...VALVE_BODY], { ...IN_PIPE, kw: 'gate valve' }),
  symbol('globe', 'Globe Valve', 20, 12, [...VALVE_BODY, darkerTone(planCircle(10, 6, 2.5))], IN_PIPE),
  symbol('check', 'Check Valve', 20, 12, ['M0 0L20 6L0 12Z', 'M20 0V12'], IN_PIPE),
  symbol('ball', 'Ball Valve', 20, 12, [...VALVE_BODY, planCircle(10, 6, 3)], IN_PIPE),
  symbol('butterfly', 'Butterfly Valve', 20, 12, ['M0 0V12M20 0V12M0 12L20 0', planCircle(10, 6, 2)], IN_PIPE),
  symbol(
    'pressure',
    'Pressure Reducing Valve',
    20,
    16,
    ['M0 4L10 10L0 16Z', 'M20 4L10 10L20 16Z', outlineOnly('M10 10V2H16')],
    { ...IN_PIPE, conns: [point(0, 0.625, 'left'), point(1, 0.625, 'right')] },
  ),
  symbol('backflow', 'Backflow Preventer', 28, 12, [planRect(0, 0, 28, 12), 'M6 0V12M22 0V12'], {
    ...IN_PIPE,
    text: 'BFP',
  }),
  symbol('elbow', 'Elbow', 12, 12, ['M0 2H10V12'], {
    ...IN_PIPE,
    style: FITTING_STYLE,
    conns: [point(0, 1 / 6, 'left'), point(5 / 6, 1, 'down')],
  }),
  symbol('tee', 'Tee', 16, 10, ['M0 2H16M8 2V10'], {
    style: FITTING_STYLE,
    conns: [point(0, 0.2, 'left'), point(1, 0.2, 'right'), point(0.5, 1, 'down')],
  }),
  symbol('cross', 'Cross', 14, 14, ['M0 7H14M7 0V14'], { style: FITTING_STYLE }),
  symbol('reducer', 'Reducer', 16, 10, ['M0 0L16 3V7L0 10Z'], IN_PIPE),
  symbol('cap', 'Cap', 10, 10, ['M0 5H7M7 0V10'], {
    style: FITTING_STYLE,
    conns: [point(0, 0.5, 'left')],
  }),
  symbol('union', 'Union', 16, 10, ['M0 5H16M6 0V10M10 0V10M8 0V10'], IN_PIPE),
  symbol('floorDrain', 'Floor Drain', 12, 12, [planCircle(6, 6, 6), 'M2 6H10M6 2V10'], { kw: 'floor drain fd' }),
  symbol('cleanout', 'Cleanout', 10, 10, [planCircle(5, 5, 5), darkerTone(planCircle(5, 5, 2))], { kw: 'cleanout co' }),
  symbol('hoseBibb', 'Hose Bibb', 12, 8, [planRect(0, 0, 4, 8), 'M4 4H12', planCircle(10, 4, 2)]),
  symbol('waterMeter', 'Water Meter', 12, 12, [planCircle(6, 6, 6)], { passes: true, text: 'WM' }),
  symbol('pump', 'Pump', 14, 14, [planCircle(7, 7, 7), darkerTone('M3 4L12 7L3 10Z')], { passes: true }),
  symbol('sumpPump', 'Sump Pump', 18, 18, [planRect(0, 0, 18, 18), planCircle(9, 9, 6)], { text: 'SP' }),
  symbol('waterHeater', 'Water Heater', 20, 20, [planCircle(10, 10, 10)], { passes: false, text: 'WH' }),
  symbol('expansionTank', 'Expansion Tank', 12, 16, [planRoundRect(0, 0, 12, 16, 6)], { text: 'ET' }),
  pipe('cold', 'Cold Water Pipe', 'cold water line', '#2f6fd6', 1.25),
  pipe('hot', 'Hot Water Pipe', 'hot water line', '#c00000', 1.25, 9),
  pipe('waste', 'Waste Pipe', 'waste sanitary drain line', '#404040', 2),
  pipe('gas', 'Gas Pipe', 'gas line', '#d4a017', 1.25, 4),
];
