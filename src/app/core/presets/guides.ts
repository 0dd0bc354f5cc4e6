import type { Operand, PresetShape } from './shape.ts';

/** The unit of the angles in preset shapes: 60000ths of a degree. */
export const ANGLE_UNIT = 60000;

export const angleToRadians = (angle: number): number => ((angle / ANGLE_UNIT) * Math.PI) / 180;
const radiansToAngle = (radians: number): number => ((radians * 180) / Math.PI) * ANGLE_UNIT;

type Operation = (x: number, y: number, z: number) => number;

const OPERATIONS: Record<string, Operation> = {
  val: x => x,
  '*/': (x, y, z) => (x * y) / (z || 1e-12),
  '+-': (x, y, z) => x + y - z,
  '+/': (x, y, z) => (x + y) / (z || 1e-12),
  '?:': (x, y, z) => (x > 0 ? y : z),
  abs: Math.abs,
  at2: (x, y) => radiansToAngle(Math.atan2(y, x)),
  cat2: (x, y, z) => x * Math.cos(Math.atan2(z, y)),
  sat2: (x, y, z) => x * Math.sin(Math.atan2(z, y)),
  cos: (x, y) => x * Math.cos(angleToRadians(y)),
  sin: (x, y) => x * Math.sin(angleToRadians(y)),
  tan: (x, y) => x * Math.tan(angleToRadians(y)),
  max: (x, y) => Math.max(x, y),
  min: (x, y) => Math.min(x, y),
  mod: (x, y, z) => Math.hypot(x, y, z),
  pin: (x, y, z) => (y < x ? x : Math.min(y, z)),
  sqrt: x => Math.sqrt(Math.max(0, x)),
};

const FRACTIONS = [2, 3, 4, 5, 6, 8, 10, 12, 16, 32];
const ANGLES = { cd2: 180, cd4: 90, cd8: 45, '3cd4': 270, '3cd8': 135, '5cd8': 225, '7cd8': 315 };

const sizeValues = (w: number, h: number): number[] => {
  const short = Math.min(w, h);
  const parts = FRACTIONS.flatMap(n => [w / n, h / n, short / n]);
  return [w, h, 0, 0, w, h, w / 2, h / 2, short, Math.max(w, h), ...parts];
};
const SIZE_NAMES = ['w', 'h', 'l', 't', 'r', 'b', 'hc', 'vc', 'ss', 'ls'].concat(
  FRACTIONS.flatMap(n => [`wd${n}`, `hd${n}`, `ssd${n}`]),
);

interface Step {
  operation: Operation;
  /** Places of the operands and of the result. */
  x: number;
  y: number;
  z: number;
  to: number;
  /** The adjust value that the step sets: a value given under its name replaces the formula's. */
  adjust?: string;
}

/** The formulas of a shape, read once: every variable and constant has a place in one list of numbers. */
interface Program {
  start: number[];
  places: Map<string, number>;
  steps: Step[];
}

const programs = new WeakMap<PresetShape, Program>();

function programOf(shape: PresetShape): Program {
  let program = programs.get(shape);
  if (!program) {
    program = readFormulas(shape);
    programs.set(shape, program);
  }
  return program;
}

function readFormulas(shape: PresetShape): Program {
  const start: number[] = [];
  const places = new Map<string, number>();
  const constant = (value: number) => start.push(value) - 1;
  for (const name of SIZE_NAMES) places.set(name, constant(0));
  for (const [name, degrees] of Object.entries(ANGLES)) places.set(name, constant(degrees * ANGLE_UNIT));
  const zero = constant(0);
  const place = (operand: string | undefined) =>
    operand === undefined ? zero : (places.get(operand) ?? constant(Number(operand) || 0));

  const steps: Step[] = [];
  const read = ([name, formula]: [string, string], adjust?: string) => {
    const [operator = '', x, y, z] = formula.split(' ');
    const operation = OPERATIONS[operator] ?? (() => 0);
    const step = { operation, x: place(x), y: place(y), z: place(z), to: constant(0), adjust };
    steps.push(step);
    places.set(name, step.to);
  };
  for (const guide of shape.av) read(guide, guide[0]);
  for (const guide of shape.gd) read(guide);
  return { start, places, steps };
}

export type Adjusts = Readonly<Record<string, number>>;

/** Gives the value of an operand. */
export type Values = (operand: Operand) => number;

/**
 * The variables of a preset shape at a size, for any adjust values; those that are not given have the shape's defaults.
 * One set of variables is good until the next is asked for.
 */
export function presetGuides(shape: PresetShape, w: number, h: number): (adjusts: Adjusts) => Values {
  const { start, places, steps } = programOf(shape);
  const values = Float64Array.from(start);
  values.set(sizeValues(w, h));
  const resolve: Values = operand => {
    if (typeof operand === 'number') return operand;
    const place = places.get(operand);
    return place === undefined ? Number(operand) || 0 : values[place]!;
  };
  return adjusts => {
    for (const { operation, x, y, z, to, adjust } of steps) {
      const given = adjust === undefined ? undefined : adjusts[adjust];
      values[to] = given ?? operation(values[x]!, values[y]!, values[z]!);
    }
    return resolve;
  };
}
