/** A number, or the name of a built-in variable, an adjust value or a guide. Angles count 60000ths of a degree. */
export type Operand = number | string;

/** A name and its formula: an operator and up to three operands, separated by single blanks. */
export type Guide = [name: string, formula: string];

/** A handle that moves one adjust value along x, one along y, or both. Missing limits are unbounded. */
export interface XYHandle {
  t: 'xy';
  gx?: string;
  minX?: Operand;
  maxX?: Operand;
  gy?: string;
  minY?: Operand;
  maxY?: Operand;
  x: Operand;
  y: Operand;
}

/** A handle that moves the adjust values of a radius, an angle, or both. */
export interface PolarHandle {
  t: 'polar';
  gr?: string;
  minR?: Operand;
  maxR?: Operand;
  ga?: string;
  minA?: Operand;
  maxA?: Operand;
  x: Operand;
  y: Operand;
}

export type PresetHandle = XYHandle | PolarHandle;

export type PresetFill = 'none' | 'darken' | 'darkenLess' | 'lighten' | 'lightenLess';

/** A command letter (M, L, C, Q, A or Z) and its operands. */
export type PresetCommand = [command: string, ...operands: Operand[]];

export interface PresetPath {
  cmds: PresetCommand[];
  /** Absent for the normal fill. */
  fill?: PresetFill;
  stroke?: false;
  /** The path's own coordinate size; without one it is drawn in the shape's. */
  w?: number;
  h?: number;
}

/** A preset shape as the standard defines it. */
export interface PresetShape {
  /** The adjust values with their defaults. */
  av: Guide[];
  gd: Guide[];
  ah: PresetHandle[];
  /** Connection sites: outward angle, x and y. */
  cxn: [angle: Operand, x: Operand, y: Operand][];
  /** The text rectangle: left, top, right and bottom. */
  rect?: [Operand, Operand, Operand, Operand];
  paths: PresetPath[];
}
