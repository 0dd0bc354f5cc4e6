import type { Style } from '../types/index.ts';

const SECTIONS = ['line', 'effects', 'char', 'para', 'block'] as const;

/** One style with another over it, which gives the fill whole and everything else field by field. */
export function layered(below: Style | undefined, above: Style | undefined): Style | undefined {
  if (!below || !above) return above ?? below;
  const style = over(below, above);
  for (const section of SECTIONS) {
    if (below[section] && above[section]) Object.assign(style, { [section]: over(below[section], above[section]) });
  }
  return style;
}

/** A record with another over it; what that one has no value for stays. */
function over<T extends object>(below: T, above: T): T {
  const values = Object.entries(above).filter(([, value]) => value !== undefined);
  return { ...below, ...Object.fromEntries(values) };
}
