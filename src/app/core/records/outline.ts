/*
 * Describes outlines, connection points and the rows of sections. geom looks at the tag of a value
 * to choose one of the FORMS, which then checks the rest, down to the single segments of a path.
 */
import type {
  ConnPoint,
  GenGeom,
  Geom,
  IconGeom,
  NoGeom,
  PathGeom,
  PathSpec,
  PresetGeom,
  Segment,
  Tone,
  VgeomRow,
  VgeomSection,
} from '../types/index.ts';
import { either, flag, type Kind, list, nothing, number, oneOf, open, or, record, table, text, tuple } from './kind.ts';
import { point } from './look.ts';

const tone = oneOf<Tone>({
  norm: 1,
  light: 1,
  lighter: 1,
  dark: 1,
  darker: 1,
  white: 1,
  text: 1,
  none: 1,
  line: 1,
});

/** How many numbers stand in a move, a line, a curve and a close. */
const NUMBERS = [3, 3, 7, 1];

/**
 * The first item picks the length from NUMBERS, itself included: [2, 1] fails because a curve
 * needs 7. Digits in a text don't count here, unlike in number, and a segment is kept or dropped
 * whole.
 */
const segment: Kind<Segment> = value =>
  Array.isArray(value) && NUMBERS[value[0]] === value.length && value.every(Number.isFinite)
    ? (value as Segment)
    : undefined;

const path = record<PathSpec>(
  { segs: or(list(segment), () => []) },
  {
    fill: flag,
    stroke: flag,
    isOff: flag,
    tone,
    color: text,
    strokeColor: text,
    strokeW: number,
    dash: number,
    usual: record({ fill: text }, { line: record({ color: text, weight: number }, {}) }),
    isMark: flag,
    isDetail: flag,
  },
);

/**
 * The mapped type asks for an entry for each tag of Geom, so a new form won't compile until it is
 * described here.
 */
const FORMS: { [T in Geom['t']]: Kind<Extract<Geom, { t: T }>> } = {
  preset: record<PresetGeom>({ t: oneOf({ preset: 1 }), p: text }, {}),
  gen: record<GenGeom>({ t: oneOf({ gen: 1 }), g: text }, { p: open() }),
  path: record<PathGeom>({ t: oneOf({ path: 1 }), paths: or(list(path), () => []) }, {}),
  icon: record<IconGeom>(
    {
      t: oneOf({ icon: 1 }),
      vb: or(tuple<[number, number]>(number, number), () => [24, 24]),
      els: or(list(record<IconGeom['els'][number]>({ d: text }, { fill: flag, tone })), () => []),
    },
    { mode: oneOf({ stroke: 1, fill: 1 }), sw: number },
  ),
  none: record<NoGeom>({ t: oneOf({ none: 1 }) }, {}),
};

export const geom: Kind<Geom> = (value, lost) => {
  // The cast is only for the compiler; the value may still be null or a plain number, for which ?.
  // gives undefined.
  const form = (value as Geom | null)?.t;
  // Without hasOwn, the tag 'constructor' would find the function that objects inherit, which
  // would hand the value back unchecked.
  return typeof form === 'string' && Object.hasOwn(FORMS, form) ? FORMS[form](value, lost) : undefined;
};

/** A point with an odd place stays, in the middle: lines are glued to points by their number. */
export const connPoint = record<ConnPoint>(
  { x: or(number, () => 0.5), y: or(number, () => 0.5) },
  { dir: either(nothing, point), kind: oneOf({ in: 1, out: 1, inout: 1 }), name: text },
);

/**
 * A section without n is dropped, but one without rows gets an empty list. A wrong number inside v
 * costs only that entry, not its row.
 */
export const vgeomSection = record<VgeomSection>(
  {
    n: number,
    rows: or(list(record<VgeomRow>({ t: text, ix: number, v: or(table(number), () => ({})) }, {})), () => []),
  },
  { noFill: flag, noLine: flag, noShow: flag },
);
