/*
 * Draws the bus and the ring of a network diagram, each with a tap to every control point of the
 * shape. The controls become handles in drawing coordinates first; the taps are drawn to those
 * same places, and the handles are returned with the geometry.
 */
import { controlPlace } from '../../core/model/control-place.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, GeomHandle, Point, Segments, Shape } from '../../core/types/index.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';

const { rect, line, ellipse, P } = PATH_KIT;

/**
 * The index `i` ties a handle to its control, so the order must stay that of `controls`.
 */
const handlesOf = ({ controls = [] }: Shape, h: number): GeomHandle[] =>
  controls.map((control, i) => ({ pos: controlPlace({ h }, control), i }));

const tap = (from: Point, to: Point) => P(line(from, to), 'line', false);

const ALONG: ConnPoint[] = [
  { x: 0, y: 0.5, dir: { x: -1, y: 0 } },
  { x: 1, y: 0.5, dir: { x: 1, y: 0 } },
  ...[0.25, 0.5, 0.75].map(x => ({ x, y: 0.5 })),
];

GENERATORS.netBus = (shape, w, h) => {
  const handles = handlesOf(shape, h);
  const thickness = Math.min(0.09, 0.4 * h);
  const taps = handles.map(({ pos }) => tap({ x: Math.min(w - 0.02, Math.max(0.02, pos.x)), y: h / 2 }, pos));
  // The bar comes last to cover the starts of the taps. Reversing changes only `taps`; `handles`
  // keeps its order.
  const paths = [...taps.reverse(), P(rect(0, h / 2 - thickness / 2, w, thickness))];
  return { ...onPaper(drawing(paths, textRect(0, h / 2 + thickness, w, h), ALONG)), handles };
};

GENERATORS.netRing = (shape, w, h) => {
  const handles = handlesOf(shape, h);
  const [cx, cy] = [w / 2, h / 2];
  const [rx, ry] = [Math.max(0.05, cx - 0.05), Math.max(0.05, cy - 0.05)];
  const taps = handles.map(({ pos }) => {
    // Dividing by the radii puts the start of the tap on the straight line from the centre to the
    // control, also when the ring is oval.
    const angle = Math.atan2((pos.y - cy) / ry, (pos.x - cx) / rx);
    return tap({ x: cx + rx * Math.cos(angle), y: cy + ry * Math.sin(angle) }, pos);
  });
  // `backwards` is declared further down, which works because it is called only when a ring is
  // drawn. It mirrors an ellipse to turn its direction round.
  const band: Segments = [...ellipse(cx, cy, 1.04 * rx, 1.04 * ry), ...backwards(cx, cy, 0.96 * rx, 0.96 * ry)];
  const [right, bottom] = [(1.04 * rx) / (w || 1), (1.04 * ry) / (h || 1)];
  const cxn = [
    { x: 0.5, y: 0.5 - bottom, dir: { x: 0, y: -1 } },
    { x: 0.5 + right, y: 0.5, dir: { x: 1, y: 0 } },
    { x: 0.5, y: 0.5 + bottom, dir: { x: 0, y: 1 } },
    { x: 0.5 - right, y: 0.5, dir: { x: -1, y: 0 } },
  ];
  return { ...onPaper(drawing([...taps, P(band)], textRect(0, 0, w, h), cxn)), handles };
};

/** An ellipse drawn the other way round, which makes a hole. */
const backwards = (cx: number, cy: number, rx: number, ry: number): Segments =>
  ellipse(-cx, cy, rx, ry).map(([type, ...values]) => [type, ...values.map((v, i) => (i % 2 ? v : -v))]) as Segments;
