import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, Point, ResolvedPath, Segments, TextItem } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';
import { intervalLabels, milestoneLabels, raiseOf } from './timeline-labels.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** What a marker of a timeline is. */
    kind?: string;
    /** The day of a milestone. */
    date?: string;
    /** The days of an interval; the end is included. */
    start?: string;
    end?: string;
    /** False hides the dates of a marker. */
    showDate?: boolean;
    /** Where the line to the name of a marker leaves out a date of its timeline, in inches from its foot. */
    gap?: [from: number, to: number];
    /** Name and dates stand beside the line of a milestone, or the body of an interval: -1 to the left, 1 to the right. */
    aside?: number;
    /** How far above its body an interval has its name and its dates, which a line leads to; right above it when absent. */
    raise?: number;
    /** The dates of an interval stand above its body, though they would fit in it: others of its row have no room for theirs. */
    datesOut?: boolean;
    /** One of `TL_DATE_FORMATS`. */
    fmt?: string;
  }
}

const { rect, rrect, line, ellipse, P } = PATH_KIT;

const closed = (...points: Point[]): Segments => [...line(...points), [3]];

const BOTTOM: ConnPoint[] = [{ x: 0.5, y: 1, dir: { x: 0, y: 1 } }];

/** Where a milestone's symbol stands: its size, the middle, and the bottom of the shape. */
type Symbol = (r: number, c: number, h: number) => Segments;

const diamond: Symbol = (r, c, h) =>
  closed({ x: c, y: h - r }, { x: c + r / 2, y: h - r / 2 }, { x: c, y: h }, { x: c - r / 2, y: h - r / 2 });

const [LINE, FLAG, BLOCK] = [3, 6, 7];

const SYMBOLS: Record<number, Symbol> = {
  1: (r, c, h) => ellipse(c, h - r / 2, r / 2, r / 2),
  2: (r, c, h) => closed({ x: c - r / 2, y: h - r }, { x: c + r / 2, y: h - r }, { x: c, y: h }),
  4: (r, c, h) => closed({ x: c, y: h - r }, { x: c + r / 2, y: h }, { x: c - r / 2, y: h }),
  5: (r, c, h) => rect(c - 0.4 * r, h - 0.9 * r, 0.8 * r, 0.8 * r),
};

/** The size of a milestone's symbol, which stands at the bottom of its shape. */
export const milestoneSize = (w: number): number => Math.min(w, 0.22);

/** How much of its timeline the symbol of a milestone covers; a line covers next to nothing. */
export const symbolWidth = (w: number, style: number): number =>
  style === LINE || style === FLAG ? 0.03 : milestoneSize(w);

/** The line from a marker up to its name, which leaves out a date of the timeline. */
function stem(x: number, foot: number, top: number, h: number, [from, to]: readonly [number, number] = [0, 0]) {
  const at = (y: number) => ({ x, y: Math.max(y, top) });
  const parts = to > from ? [...line(at(foot), at(h - from)), ...line(at(h - to), at(top))] : line(at(foot), at(top));
  return P(parts, 'line', false);
}

GENERATORS.tlMilestone = (shape, w, h, params) => {
  const { sol } = shape;
  const style = Number(params.style);
  const r = milestoneSize(w);
  const c = w / 2;
  const hasStemOnly = style === LINE || style === FLAG;
  const isBlock = style === BLOCK;
  const { text, name, dates } = milestoneLabels(shape, w, h, style);
  const items: TextItem[] = [];
  let top = (isBlock ? 0.3 : 0.32) * h;
  if (dates) {
    const { x, y, w: width, h: room, text, size } = dates;
    const item = { y, h: room, text, size, color: 'dim' };
    if (sol?.aside && !isBlock) items.push({ ...item, x, w: width, align: sol.aside < 0 ? 'right' : 'left' });
    else items.push({ ...item, x: x + width / 2 - w / 2 - 0.5, w: w + 1 });
    // The stem begins below the date.
    top = Math.min(Math.max(top, y + room), h - r);
  }
  if (sol?.aside && !isBlock) top = Math.min(top, name?.y ?? top, dates?.y ?? top);
  const foot = hasStemOnly ? h : h - r;
  const paths = [stem(c, foot, top, h, sol?.gap)];
  if (isBlock) paths.unshift(P(rect(0, 0, w, 0.3 * h), 'lighter'));
  if (style === FLAG) {
    const flag = Math.min(0.16 * h, h - top);
    paths.push(P(closed({ x: c, y: top }, { x: c + 1.1 * r, y: top + flag / 2 }, { x: c, y: top + flag })));
  } else if (style !== LINE) paths.push(P((SYMBOLS[style] ?? diamond)(r, c, h)));
  return onPaper(drawing(paths, text, BOTTOM, items));
};

/** The body of an interval, in the lower half of its shape. */
type Body = (w: number, h: number) => ResolvedPath[];

const bracket: Body = (w, h) => [
  P(line({ x: 0, y: h }, { x: 0, y: 0.55 * h }, { x: w, y: 0.55 * h }, { x: w, y: h }), 'line', false),
];

const halfBracket: Body = (w, h) => [
  P(line({ x: 0, y: h }, { x: 0, y: 0.55 * h }, { x: w, y: 0.55 * h }), 'line', false),
];

const cylinder: Body = (w, h) => [
  P(rrect(0, 0.5 * h, w, 0.5 * h, 0.25 * h)),
  P(rrect(0.08 * h, 0.56 * h, Math.max(0, w - 0.16 * h), 0.1 * h, 0.05 * h), 'lighter', true, false),
];

const span: Body = (w, h) => {
  const end = (x: number) => line({ x, y: 0.6 * h }, { x, y: 0.9 * h });
  return [P([...line({ x: 0, y: 0.75 * h }, { x: w, y: 0.75 * h }), ...end(0), ...end(w)], 'line', false)];
};

const block: Body = (w, h) => [P(rrect(0, 0.5 * h, w, 0.5 * h, Math.min(0.06, 0.2 * h)))];

interface IntervalLook {
  body: Body;
  /** The colour of dates in the body; lines have none in them, where the timeline lies behind. */
  ink?: string;
  /** Where the room for them begins, as a share of the height; at the body's top when absent. */
  top?: number;
}

const INTERVALS: IntervalLook[] = [
  { body: block, ink: 'light' },
  { body: bracket },
  { body: halfBracket },
  { body: cylinder, ink: 'light', top: 0.63 },
  { body: span },
  { body: (w, h) => [P(rect(0, 0.5 * h, w, 0.5 * h), 'white')], ink: 'dim' },
  { body: (w, h) => [P(rect(0, 0.5 * h, w, 0.5 * h), 'norm', true, false)], ink: 'light' },
];

const intervalLook = (style: unknown): IntervalLook => INTERVALS[Number(style)] ?? INTERVALS[0]!;

/** Where the room for dates in the body of an interval begins, as a share of the height; lines have none. */
export function roomInBody(style: unknown): number | undefined {
  const { ink, top = 0.5 } = intervalLook(style);
  return ink ? top : undefined;
}

GENERATORS.tlInterval = (shape, w, h, params) => {
  const { body, ink } = intervalLook(params.style);
  const { text, dates } = intervalLabels(shape, w, h, roomInBody(params.style));
  const items: TextItem[] = [];
  if (dates) {
    const { isInBody, ...item } = dates;
    // Letters that are wider elsewhere have room beside them.
    if (isInBody) items.push({ ...item, color: ink, isOnFill: ink === 'light' });
    else if (shape.sol?.aside) items.push({ ...item, color: 'dim', align: 'left', oneLine: true });
    else items.push({ ...item, x: text.l, w: text.r - text.l, color: 'dim' });
  }
  const raise = raiseOf(shape);
  const paths = raise > 0 ? [stem(w / 2, 0.5 * h, 0.5 * h - raise, h, shape.sol?.gap)] : [];
  return onPaper(drawing([...paths, ...body(w, h)], text, undefined, items));
};

const TODAY = '#d63b2f';

GENERATORS.tlToday = (_shape, w, h) => {
  const tip = 0.22 * h;
  const s = Math.min(0.12, w);
  const top = tip - 0.8 * s;
  const marker = closed({ x: w / 2 - s / 2, y: top }, { x: w / 2 + s / 2, y: top }, { x: w / 2, y: tip });
  const paths = [strokePath(line({ x: w / 2, y: tip }, { x: w / 2, y: h }), TODAY, 1.5, 2), fillPath(marker, TODAY)];
  return drawing(paths, textRect(-0.6, 0, w + 0.6, top), []);
};

GENERATORS.tlElapsed = (_shape, w, h) => {
  const end = line({ x: w, y: -0.04 }, { x: w, y: h + 0.04 });
  return drawing([P(rect(0, 0, w, h), 'norm', true, false), P(end, 'line', false)], textRect(0, 0, w, h), []);
};
