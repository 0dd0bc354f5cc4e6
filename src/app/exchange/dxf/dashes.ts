import type { DxfModel, DxfPrim } from './model.ts';

/** Dashes, gaps and dots in inches for linetypes that a file names and doesn't describe. */
const USUAL: readonly (readonly [name: string, dashes: readonly number[]])[] = [
  ['DASHED', [0.5, -0.25]],
  ['HIDDEN', [0.25, -0.125]],
  ['CENTER', [1.25, -0.25, 0.25, -0.25]],
  ['DASHDOT', [0.5, -0.25, 0, -0.25]],
  ['DOT', [0, -0.25]],
  ['PHANTOM', [1.25, -0.25, 0.25, -0.25, 0.25, -0.25]],
  ['DIVIDE', [0.5, -0.25, 0, -0.25, 0, -0.25]],
  ['BORDER', [0.5, -0.25, 0.5, -0.25, 0, -0.25]],
];

const SOLID = new Set(['', 'CONTINUOUS', 'BYLAYER', 'BYBLOCK']);

export const isSolidLinetype = (name: string): boolean => SOLID.has(name.toUpperCase());

/** Lengths of the dashes and gaps of a line in drawing units; nothing for a solid one. */
export function dxfDashes(
  { ltypes, ltScale, metric }: Pick<DxfModel, 'ltypes' | 'ltScale' | 'metric'>,
  { lt, lts }: Pick<DxfPrim, 'lt' | 'lts'>,
): number[] | undefined {
  if (isSolidLinetype(lt)) return undefined;
  const name = lt.toUpperCase();
  const own = Object.hasOwn(ltypes, name) ? ltypes[name] : undefined;
  const dashes = own?.length
    ? own
    : USUAL.find(([usual]) => name.includes(usual))?.[1].map(dash => dash * (metric ? 25.4 : 1));
  const lengths = dashes?.map(dash => Math.abs(dash) * ltScale * lts);
  return lengths?.some(length => length > 0) ? lengths : undefined;
}
