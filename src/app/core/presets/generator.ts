import { guarded } from '../../lib/guarded.ts';
import { GENERATORS, type Generator } from '../registries/generators.ts';
import type { GenParams, ResolvedGeom, Shape } from '../types/index.ts';
import { makePath, rectSegs, SIDE_CONNECTIONS } from './path-kit.ts';

/** The parametric shapes of the built-in structure stencils; their names can't be taken by another procedure. */
export const BASE_GENERATORS: Record<string, Generator> = {};

/**
 * Draws a shape with the named procedure: the figure that it draws for an empty shape, when what this one holds can't be
 * read, and a plain rectangle when there is no such procedure.
 */
export function runGenerator(name: string, shape: Shape, w: number, h: number, params: GenParams): ResolvedGeom {
  const table = [BASE_GENERATORS, GENERATORS].find(generators => Object.hasOwn(generators, name));
  const draw = (from: Shape) => guarded(`Drawing "${name}"`, () => table?.[name]?.(from, w, h, params));
  const drawn = draw(shape) ?? (table && draw({ ...shape, sol: undefined, data: undefined, text: undefined }));
  if (drawn) return drawn;
  return {
    paths: [makePath(rectSegs(0, 0, w, h))],
    text: { l: 0, t: 0, r: w, b: h },
    handles: [],
    cxn: SIDE_CONNECTIONS,
  };
}
