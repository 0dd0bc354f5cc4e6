/*
 * Adds the BPMN shapes and an envelope to BASE_GENERATORS. Each generator draws its outline first
 * and its marker after it, so that the marker lies on top. Positions inside the events and
 * gateways are fractions of the width and height, so the marks stretch with the shape. Apart from
 * bpmnSub, the text begins at the lower edge of the shape instead of inside it.
 */
import { BASE_GENERATORS } from '../core/presets/generator.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { ResolvedPath, Segments } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, rrect, line, ellipse, P } = PATH_KIT;

BASE_GENERATORS.bpmnSub = (_shape, w, h) => {
  const k = Math.min(0.16, 0.22 * h);
  // The box of the plus ends 0.03 above the lower edge: with h = 1, k is 0.16 and the box begins
  // at 0.81.
  const top = h - k - 0.03;
  // Both arms are two thirds of k long and cross in the middle of the box.
  const plus = [
    ...line({ x: w / 2 - k / 3, y: top + k / 2 }, { x: w / 2 + k / 3, y: top + k / 2 }),
    ...line({ x: w / 2, y: top + k / 6 }, { x: w / 2, y: top + (5 * k) / 6 }),
  ];
  const paths = [
    P(rrect(0, 0, w, h, 0.1 * Math.min(w, h))),
    P(rect(w / 2 - k / 2, top, k, k), 'none', false),
    P(plus, 'line', false),
  ];
  return drawing(paths, textRect(0, 0, w, h - k));
};

/** An event with one or two rings. `throws`: it sends what its marker stands for, which is dark then. */
BASE_GENERATORS.bpmnEvent = (_shape, w, h, { ring, marker, throws }) => {
  const circle = (rx: number, ry: number) => ellipse(w / 2, h / 2, rx * w, ry * h);
  const polyline = (...points: [x: number, y: number][]) => line(...points.map(([x, y]) => ({ x: x * w, y: y * h })));
  // Marks have no dashes, whatever the rings have.
  const sign = (segs: Segments) => (throws ? P(segs, 'text', true, false) : { ...P(segs, 'white'), dash: 1 });
  const stroke = (segs: Segments) => ({ ...P(segs, 'line', false), dash: 1 });
  const paths: ResolvedPath[] = [P(circle(0.5, 0.5))];
  if (ring === 'double') paths.push(P(circle(0.42, 0.42), 'none', false));
  if (marker === 'timer') {
    paths.push({ ...P(circle(0.26, 0.26), 'white'), dash: 1 }, stroke(polyline([0.5, 0.3], [0.5, 0.5], [0.64, 0.58])));
  }
  if (marker === 'message') {
    const flap = stroke(polyline([0.28, 0.34], [0.5, 0.516], [0.72, 0.34]));
    paths.push(sign(rect(0.28 * w, 0.34 * h, 0.44 * w, 0.32 * h)));
    // On the dark envelope of a sent message the flap has to be white to show.
    paths.push(throws ? { ...flap, strokeColor: '#ffffff', strokeW: 1 } : flap);
  }
  if (marker === 'error') {
    const flash = polyline([0.27, 0.74], [0.4, 0.3], [0.58, 0.54], [0.73, 0.26], [0.6, 0.7], [0.42, 0.47]);
    // The flash is an open line until the last segment closes it, which its fill needs.
    paths.push(sign([...flash, [3]]));
  }
  // This disc is dark whether or not the event throws, so it doesn't go through sign.
  if (marker === 'terminate') paths.push(P(circle(0.28, 0.28), 'text', true, false));
  return drawing(paths, textRect(-0.5 * w, h, 1.5 * w, 1.7 * h));
};

BASE_GENERATORS.bpmnGateway = (_shape, w, h, { marker }) => {
  const stroke = (x1: number, y1: number, x2: number, y2: number) =>
    line({ x: x1 * w, y: y1 * h }, { x: x2 * w, y: y2 * h });
  const diamond = line({ x: w / 2, y: 0 }, { x: w, y: h / 2 }, { x: w / 2, y: h }, { x: 0, y: h / 2 });
  const paths: ResolvedPath[] = [P([...diamond, [3]])];
  if (marker === 'x') {
    // The tips stay just inside the diamond: its upper left edge lies where both fractions add up
    // to 0.5, and here they make 0.56.
    paths.push(P([...stroke(0.28, 0.28, 0.72, 0.72), ...stroke(0.72, 0.28, 0.28, 0.72)], 'line', false));
  } else if (marker === '+') {
    paths.push(P([...stroke(0.5, 0.22, 0.5, 0.78), ...stroke(0.22, 0.5, 0.78, 0.5)], 'line', false));
  } else if (marker === 'o') {
    paths.push(P(ellipse(w / 2, h / 2, 0.2 * w, 0.2 * h), 'none', false));
  }
  return drawing(paths, textRect(-0.6 * w, h, 1.6 * w, 1.6 * h));
};

BASE_GENERATORS.envelope = (_shape, w, h) => {
  const flap = line({ x: 0, y: 0 }, { x: w / 2, y: 0.55 * h }, { x: w, y: 0 });
  return drawing([P(rect(0, 0, w, h)), P(flap, 'line', false)], textRect(-0.5 * w, h, 1.5 * w, 1.6 * h));
};
