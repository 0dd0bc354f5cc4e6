import type { GenParams, ResolvedGeom, Shape } from '../types/index.ts';

/** Draws a shape of w by h inches from its parameters; a pure function of its arguments. */
export type Generator = (shape: Shape, w: number, h: number, params: GenParams) => ResolvedGeom;

/** Drawing procedures by name; a later one of the same name replaces the earlier. */
export const GENERATORS: Record<string, Generator> = {};

/** Procedures whose figures are also recognised when they are less long than usual: small pictures show them so. */
export const ADAPTABLE = new Set<string>();
