import type { Style } from '../types/index.ts';

const SECTIONS = ['line', 'effects', 'char', 'para', 'block'] as const;

/** One style with another over it, which gives the fill whole and everything else field by field. */
export function layered(below: Style | undefined, above: Style | undefined): Style | undefined {
  if (!below || !above) return above ?? below;
  const style: Style = { ...below, ...above };
  for (const section of SECTIONS) {
    if (below[section] && above[section]) Object.assign(style, { [section]: { ...below[section], ...above[section] } });
  }
  return style;
}
