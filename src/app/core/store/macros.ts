import { parseFormula } from '../formula/parse.ts';
import type { FormulaNode } from '../formula/types.ts';
import type { Doc, Master, Shape } from '../types/index.ts';
import type { StoreState } from './state.ts';

/** Functions that run commands, macros and add-ons. */
const RUN_COMMANDS = new Set(['RUNMACRO', 'CALLTHIS', 'RUNADDON', 'RUNADDONWARGS', 'DOCMD']);
/** What a shape that acts by itself may not do unasked, besides. */
const NOT_UNASKED = new Set([...RUN_COMMANDS, 'OPENSHEETWIN', 'OPENTEXTWIN', 'OPENGROUPWIN']);

/** Functions that write a cell. */
const WRITERS = new Set(['SETF', 'SETATREF']);
const ACTORS = new Set([...RUN_COMMANDS, ...WRITERS]);

/** Parts of all these names: most texts of a drawing have none. */
const MAY_ACT = /RUN|CALLT|DOCM|OPEN|SET/iu;

/** What can hold formulas that act. */
export type Sheet = Pick<Shape | Master, 'events' | 'actions' | 'fx' | 'user' | 'cells'>;

type Call = Extract<FormulaNode, { t: 'call' }>;

function hasCall(node: FormulaNode, isMeant: (call: Call) => boolean): boolean {
  if (node.t === 'call') return isMeant(node) || node.args.some(arg => hasCall(arg, isMeant));
  if (node.t === 'bin') return hasCall(node.a, isMeant) || hasCall(node.b, isMeant);
  return (node.t === 'neg' || node.t === 'pct') && hasCall(node.a, isMeant);
}

/** Whether a formula has such a call of one of the functions, as the parser that runs it sees it. */
function calls(names: ReadonlySet<string>, formula: string, isMeant: (call: Call) => boolean = () => true): boolean {
  // Parsing all formulas of a large drawing takes seconds.
  const capitals = formula.toUpperCase();
  if (![...names].some(name => capitals.includes(name))) return false;
  try {
    return hasCall(parseFormula(formula), call => names.has(call.name) && isMeant(call));
  } catch (error) {
    // What can't be parsed never runs; what is nested too deeply here may run elsewhere.
    return error instanceof RangeError;
  }
}

/** Whether a formula would run commands. */
export const runsCommands = (formula: string): boolean => calls(RUN_COMMANDS, formula);

/** Whether a formula writes cells of another sheet than its own. */
const writesOthers = (formula: string): boolean =>
  calls(WRITERS, formula, ({ args: [target] }) => {
    const cell = target?.t === 'call' ? target.args[0] : target;
    return cell?.t === 'ref' && cell.sheet !== undefined;
  });

/** Whether a formula acts only with the user's permission, unless the user wrote it. */
export const needsLeave = (formula: string): boolean => runsCommands(formula) || writesOthers(formula);

/** The formulas of a shape, page or master that pass a test; `byItself` are those that may run without a click. */
function formulasWith(
  { events, actions, fx, user, cells }: Sheet,
  isMeant: (formula: string, byItself: boolean) => boolean,
): string[] {
  const found: string[] = [];
  const look = (text: string | undefined, byItself = false) => {
    if (text && MAY_ACT.test(text) && isMeant(text, byItself)) found.push(text);
  };
  for (const event in events) look(events[event as keyof typeof events], event !== 'dblClick');
  if (actions) for (const { action } of actions) look(action);
  for (const texts of [fx, user, cells]) for (const name in texts) look(texts[name], true);
  return found;
}

/** The formulas of a shape, page or master that act only with the user's permission. */
export const guardedFormulas = (sheet: Sheet): string[] =>
  formulasWith(sheet, (text, byItself) => calls(byItself ? NOT_UNASKED : RUN_COMMANDS, text) || writesOthers(text));

/** The same with those that only write cells of their own sheet. */
export const actingFormulas = (sheet: Sheet): string[] =>
  formulasWith(sheet, (text, byItself) => calls(byItself ? NOT_UNASKED : RUN_COMMANDS, text) || calls(ACTORS, text));

const sheetsOf = (doc: Doc): Sheet[] => [
  doc,
  ...Object.values(doc.masters).flatMap(master => [master, ...(master.shapes ?? [])]),
  ...doc.pages.flatMap(page => [page, ...Object.values(page.shapes)]),
];

/** All of these formulas of a drawing. */
export const actingFormulasOf = (doc: Doc): string[] => sheetsOf(doc).flatMap(actingFormulas);

/** Whether a drawing holds macros, or formulas that would run some or change what isn't theirs. */
export const holdsMacros = (doc: Doc): boolean =>
  (doc.macros?.length ?? 0) > 0 || sheetsOf(doc).some(sheet => guardedFormulas(sheet).length > 0);

type Trust = Pick<StoreState, 'macrosTrusted' | 'macroBar' | 'settings'>;

/** Called when all that a drawing came with waits for the user's leave. */
export const distrustHooks = new Set<() => void>();

/**
 * From now on the drawing's macros run only when the user allows it, unless the settings allow all. `newOnly` when the
 * reason is something that has come into the drawing: formulas that had leave until then go on writing to other shapes.
 */
export function distrust(state: Trust, { newOnly = false } = {}): void {
  const { macroSecurity } = state.settings;
  if (macroSecurity === 'enable') return;
  state.macrosTrusted = false;
  state.macroBar = macroSecurity !== 'disable';
  if (!newOnly) for (const hook of distrustHooks) hook();
}
