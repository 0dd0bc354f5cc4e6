import type { Doc, Shape } from '../types/index.ts';

const RUNS_MACRO = /\b(RUNMACRO|CALLTHIS|RUNADDON|RUNADDONWARGS)\s*\(/i;

const runsMacro = (holder: Pick<Shape, 'events'>) =>
  Object.values(holder.events ?? {}).some(text => RUNS_MACRO.test(text));

/** Whether a drawing holds macros, or events that would run some. */
export function holdsMacros(doc: Doc): boolean {
  return (
    (doc.macros?.length ?? 0) > 0 ||
    Object.values(doc.masters).some(runsMacro) ||
    doc.pages.some(page => Object.values(page.shapes).some(runsMacro))
  );
}
