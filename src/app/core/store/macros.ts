import type { Doc, Master, Shape } from '../types/index.ts';
import type { StoreState } from './state.ts';

/** Functions that run commands, macros and add-ons. */
const RUNS_COMMAND = /\b(?:RUNMACRO|CALLTHIS|RUNADDON|RUNADDONWARGS|DOCMD)\s*\(/i;
/** What a shape that acts by itself may not do unasked, besides. */
const OPENS_WINDOW = /\bOPEN(?:SHEET|TEXT|GROUP)WIN\s*\(/i;

type Sheet = Pick<Shape | Master, 'events' | 'actions' | 'fx' | 'user' | 'cells'>;

/** Whether a formula would run commands. */
export const runsCommands = (formula: string): boolean => RUNS_COMMAND.test(formula);

/** The formulas of a shape, page or master that act only with the user's permission. */
export function guardedFormulas({ events, actions, fx, user, cells }: Sheet): string[] {
  const found: string[] = [];
  const look = (text: string | undefined, byItself = false) => {
    if (text && (RUNS_COMMAND.test(text) || (byItself && OPENS_WINDOW.test(text)))) found.push(text);
  };
  for (const event in events) look(events[event as keyof typeof events], event !== 'dblClick');
  if (actions) for (const { action } of actions) look(action);
  for (const texts of [fx, user, cells]) for (const name in texts) look(texts[name]);
  return found;
}

/** All such formulas of a drawing. */
export const guardedFormulasOf = (doc: Doc): string[] => [
  ...guardedFormulas(doc),
  ...Object.values(doc.masters).flatMap(master => [master, ...(master.shapes ?? [])].flatMap(guardedFormulas)),
  ...doc.pages.flatMap(page => [...guardedFormulas(page), ...Object.values(page.shapes).flatMap(guardedFormulas)]),
];

/** Whether a drawing holds macros, or formulas that would run some. */
export const holdsMacros = (doc: Doc): boolean => (doc.macros?.length ?? 0) > 0 || guardedFormulasOf(doc).length > 0;

type Trust = Pick<StoreState, 'macrosTrusted' | 'macroBar' | 'settings'>;

/** From now on the drawing's macros run only when the user allows it, unless the settings allow all. */
export function distrust(state: Trust): void {
  const { macroSecurity } = state.settings;
  if (macroSecurity === 'enable') return;
  state.macrosTrusted = false;
  state.macroBar = macroSecurity !== 'disable';
}
