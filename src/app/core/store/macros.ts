import { parseFormula } from '../formula/parse.ts';
import type { FormulaNode } from '../formula/types.ts';
import type { Doc, Master, Shape } from '../types/index.ts';
import type { StoreState } from './state.ts';

/** Functions that run commands, macros and add-ons. */
const RUN_COMMANDS = new Set(['RUNMACRO', 'CALLTHIS', 'RUNADDON', 'RUNADDONWARGS', 'DOCMD']);
/** What a shape that acts by itself may not do unasked, besides. */
const NOT_UNASKED = new Set([...RUN_COMMANDS, 'OPENSHEETWIN', 'OPENTEXTWIN', 'OPENGROUPWIN']);

type Sheet = Pick<Shape | Master, 'events' | 'actions' | 'fx' | 'user' | 'cells'>;

function callsOneOf(names: ReadonlySet<string>, node: FormulaNode): boolean {
  if (node.t === 'call') return names.has(node.name) || node.args.some(arg => callsOneOf(names, arg));
  if (node.t === 'bin') return callsOneOf(names, node.a) || callsOneOf(names, node.b);
  return (node.t === 'neg' || node.t === 'pct') && callsOneOf(names, node.a);
}

/** Whether a formula calls a function, as the parser that runs it sees it. */
function calls(names: ReadonlySet<string>, formula: string): boolean {
  // Parsing all formulas of a large drawing takes seconds.
  const capitals = formula.toUpperCase();
  if (![...names].some(name => capitals.includes(name))) return false;
  try {
    return callsOneOf(names, parseFormula(formula));
  } catch (error) {
    // What can't be parsed never runs; what is nested too deeply here may run elsewhere.
    return error instanceof RangeError;
  }
}

/** Whether a formula would run commands. */
export const runsCommands = (formula: string): boolean => calls(RUN_COMMANDS, formula);

/** The formulas of a shape, page or master that act only with the user's permission. */
export function guardedFormulas({ events, actions, fx, user, cells }: Sheet): string[] {
  const found: string[] = [];
  const look = (text: string | undefined, byItself = false) => {
    if (text && calls(byItself ? NOT_UNASKED : RUN_COMMANDS, text)) found.push(text);
  };
  for (const event in events) look(events[event as keyof typeof events], event !== 'dblClick');
  if (actions) for (const { action } of actions) look(action);
  for (const texts of [fx, user, cells]) for (const name in texts) look(texts[name], true);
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
