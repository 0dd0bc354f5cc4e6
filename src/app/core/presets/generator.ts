import { GENERATORS, type Generator } from '../registries/generators.ts';
import type { GenParams, ResolvedGeom, Shape } from '../types/index.ts';
import { makePath, rectSegs, SIDE_CONNECTIONS } from './path-kit.ts';

/** The parametric shapes of the built-in structure stencils; their names can't be taken by another procedure. */
export const BASE_GENERATORS: Record<string, Generator> = {};

/** Draws a shape with the named procedure, or as a plain rectangle when there is none of that name. */
export function runGenerator(name: string, shape: Shape, w: number, h: number, params: GenParams): ResolvedGeom {
  const table = [BASE_GENERATORS, GENERATORS].find(generators => Object.hasOwn(generators, name));
  if (table) return table[name](shape, w, h, params);
  return {
    paths: [makePath(rectSegs(0, 0, w, h))],
    text: { l: 0, t: 0, r: w, b: h },
    handles: [],
    cxn: SIDE_CONNECTIONS,
  };
}
