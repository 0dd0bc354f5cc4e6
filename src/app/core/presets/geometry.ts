import { type Span, spanAt } from '../geometry/coverage.ts';
import { arcSegments } from '../geometry/curves.ts';
import { lerpPoint } from '../geometry/rect.ts';
import type { Point, Segments } from '../types/geometry.ts';
import { type Adjusts, ANGLE_UNIT, angleToRadians, presetGuides } from './guides.ts';
import type { Operand, PresetFill, PresetPath, PresetShape } from './shape.ts';
import { PRESET_SHAPES } from './shapes.generated.ts';

/** A preset shape at a size, in inches of its own box. */
export interface PresetGeometry {
  paths: { segs: Segments; fill: 'norm' | PresetFill; stroke: boolean }[];
  /** Connection sites: `ang` in degrees, clockwise from the right, points out of the shape. */
  cxn: { ang: number; x: number; y: number }[];
  text: { l: number; t: number; r: number; b: number };
  /** How far to the sides text may reach where a word needs more room than that. */
  textRoom: { l: number; r: number };
  /** The text stands on the page, or not on the fill alone. */
  onPaper: boolean;
  /** `refs` names the adjust values that the handle moves: along x and y, or radius and angle ("" for neither). */
  handles: { kind: 'xy' | 'polar'; pos: Point; refs: [string, string] }[];
}

type Pair = [x: number, y: number];

const entryOf = (name: string) => (Object.hasOwn(PRESET_SHAPES, name) ? PRESET_SHAPES[name] : undefined);

/** The adjust values that a preset shape starts with. */
export function presetDefaults(name: string): Record<string, number> {
  const defaults = (entryOf(name)?.av ?? []).map(([key, formula]) => [key, Number(formula.split(' ')[1]) || 0]);
  return Object.fromEntries(defaults);
}

/** The drawings made last: most shapes of a page are drawn like many others. */
const drawn = new Map<string, PresetGeometry>();
const MOST_DRAWN = 1000;

/**
 * Draws a preset shape, or gives nothing when there is none of that name. Shapes that look the same share the drawing, so
 * never change it.
 */
export function presetGeometry(name: string, w: number, h: number, adjusts: Adjusts): PresetGeometry | undefined {
  const shape = entryOf(name);
  if (!shape) return undefined;
  let key = `${name} ${w} ${h}`;
  for (const [adjust] of shape.av) key += ` ${adjusts[adjust]}`;
  let geometry = drawn.get(key);
  if (!geometry) {
    geometry = draw(shape, Math.max(w, 1e-6), Math.max(h, 1e-6), adjusts);
    if (drawn.size >= MOST_DRAWN) drawn.clear();
    drawn.set(key, geometry);
  }
  return geometry;
}

function draw(shape: PresetShape, width: number, height: number, adjusts: Adjusts): PresetGeometry {
  const value = presetGuides(shape, width, height)(adjusts);
  const [l = 0, t = 0, r = width, b = height] = shape.rect?.map(value) ?? [];
  const paths: PresetGeometry['paths'] = shape.paths.map(path => ({
    segs: drawPath(path, value, path.w ? width / path.w : 1, path.h ? height / path.h : 1),
    fill: path.fill ?? 'norm',
    stroke: path.stroke !== false,
  }));
  return {
    paths,
    cxn: shape.cxn.map(([angle, x, y]) => ({ ang: value(angle) / ANGLE_UNIT, x: value(x), y: value(y) })),
    ...textPlace(paths, { l, t, r, b }, width),
    handles: shape.ah.map(handle => ({
      kind: handle.t,
      pos: { x: value(handle.x), y: value(handle.y) },
      refs: handle.t === 'xy' ? [handle.gx ?? '', handle.gy ?? ''] : [handle.gr ?? '', handle.ga ?? ''],
    })),
  };
}

/** A short word, in inches. */
const WORD = { w: 0.5, h: 0.16 };

/** Text keeps to the part of the outline that it stands on, unless that has no room for a word. */
function textPlace(paths: PresetGeometry['paths'], text: PresetGeometry['text'], width: number) {
  const [x, y] = [(text.l + text.r) / 2, (text.t + text.b) / 2];
  const widest = { l: 0, r: width };
  const filled = paths.filter(({ fill }) => fill !== 'none').map(({ segs }) => segs);
  const spanOf = (level: number): Span => spanAt(filled, x, level) ?? [x, x];
  const half = Math.min(WORD.h, text.b - text.t) / 2;
  const [left, right] = [y - half, y, y + half]
    .map(spanOf)
    .reduce(([l, r], span) => [Math.max(l, span[0]), Math.min(r, span[1])]);
  if (right - left < 0.8 * Math.min(WORD.w, width)) return { text, textRoom: widest, onPaper: true };
  const [l, r] = spanOf(y);
  return { text: { ...text, l: Math.max(text.l, l), r: Math.min(text.r, r) }, textRoom: { l, r }, onPaper: false };
}

function drawPath({ cmds }: PresetPath, value: (operand: Operand) => number, sx: number, sy: number): Segments {
  const segs: Segments = [];
  let start: Point = { x: 0, y: 0 };
  let at = start;
  for (const [command, ...operands] of cmds) {
    const numbers = operands.map(value);
    const point = (i: number): Point => ({ x: numbers[i]! * sx, y: numbers[i + 1]! * sy });
    switch (command) {
      case 'M':
        start = at = point(0);
        segs.push([0, at.x, at.y]);
        break;
      case 'L':
        at = point(0);
        segs.push([1, at.x, at.y]);
        break;
      case 'C': {
        const [first, second, end] = [point(0), point(2), point(4)];
        segs.push([2, first.x, first.y, second.x, second.y, end.x, end.y]);
        at = end;
        break;
      }
      case 'Q': {
        const [control, end] = [point(0), point(2)];
        const [first, second] = [lerpPoint(at, control, 2 / 3), lerpPoint(end, control, 2 / 3)];
        segs.push([2, first.x, first.y, second.x, second.y, end.x, end.y]);
        at = end;
        break;
      }
      case 'A': {
        const [rx = 0, ry = 0, start = 0, swing = 0] = numbers;
        const arc = drawArc(at, [rx, ry], [sx, sy], angleToRadians(start), angleToRadians(swing));
        segs.push(...arc);
        const last = arc.at(-1);
        if (last?.[0] === 2) at = { x: last[5], y: last[6] };
        break;
      }
      case 'Z':
        segs.push([3]);
        at = start;
        break;
    }
  }
  return segs;
}

/**
 * An arc from a point of the box. Its angles are directions as seen from the centre, not parameters of the ellipse, and
 * hold in the path's own coordinates, before they are scaled to the box.
 */
function drawArc(from: Point, radii: Pair, [sx, sy]: Pair, start: number, swing: number): Segments {
  const longer = Math.max(...radii);
  if (!(longer > 0 && Math.min(...radii) >= 0) || Math.abs(swing) < 1e-12) return [];
  // One flat radius makes a line of the arc, as in a can whose lid lies level.
  const [rx, ry] = radii.map(radius => radius || 1e-9 * longer) as Pair;
  const parameter = (angle: number) => Math.atan2(rx * Math.sin(angle), ry * Math.cos(angle));
  const first = parameter(start);
  const turn = 2 * Math.PI;
  let sweep = parameter(start + swing) - first;
  if (Math.abs(swing) >= turn - 1e-9) sweep = Math.sign(swing) * turn;
  else if (swing > 0 && sweep < 0) sweep += turn;
  else if (swing < 0 && sweep > 0) sweep -= turn;
  const [w, h] = [rx * sx, ry * sy];
  return arcSegments(from.x - w * Math.cos(first), from.y - h * Math.sin(first), w, h, first, sweep);
}
