import { Call, type Evaluate, type FormulaFunction } from './call.ts';
import { COLOR_FUNCTIONS } from './color-functions.ts';
import { DATE_FUNCTIONS } from './date-functions.ts';
import { LAZY_FUNCTIONS, LOGIC_FUNCTIONS } from './logic-functions.ts';
import { MATH_FUNCTIONS } from './math-functions.ts';
import { TEXT_FUNCTIONS } from './text-functions.ts';
import type { CellValue, EvalContext, FormulaNode } from './types.ts';
import { errorValue, failureValue, firstError, numValue } from './value.ts';

const INFORMATION =
  'ID NAME MASTERNAME PAGENAME PAGENUMBER PAGECOUNT DOCNAME TYPE CREATOR TITLE SUBJECT MANAGER COMPANY CATEGORY ' +
  'KEYWORDS DESCRIPTION DOCCREATION DOCLASTSAVE DOCLASTEDIT DOCLASTPRINT HYPERLINKBASE LANGUAGE USERNAME';

const ACTIONS =
  'GOTOPAGE HYPERLINK RUNADDON RUNADDONWARGS DOCMD OPENFILE OPENSHEETWIN OPENTEXTWIN OPENGROUPWIN PLAYSOUND ' +
  'CALLTHIS RUNMACRO';

const information =
  (name: string): FormulaFunction =>
  call =>
    call.context.info?.(name, call.given(0) ? call.text(0) : undefined) ?? errorValue('#N/A');

const action =
  (name: string): FormulaFunction =>
  call =>
    call.context.act?.(name, [...call.values]) ?? numValue(0);

const FUNCTIONS: ReadonlyMap<string, FormulaFunction> = new Map([
  ...Object.entries({
    ...LOGIC_FUNCTIONS,
    ...MATH_FUNCTIONS,
    ...TEXT_FUNCTIONS,
    ...DATE_FUNCTIONS,
    ...COLOR_FUNCTIONS,
  }),
  ...INFORMATION.split(' ').map(name => [name, information(name.toLowerCase())] as const),
  ...ACTIONS.split(' ').map(name => [name, action(name)] as const),
]);
const LAZY = new Map(Object.entries(LAZY_FUNCTIONS));

/** Functions that are evaluated but not offered, since they only make sense in imported drawings. */
const UNLISTED = new Set(
  (
    'CALLTHIS DOCMD HYPERLINKBASE LANGUAGE OPENFILE OPENGROUPWIN OPENSHEETWIN OPENTEXTWIN PLAYSOUND RUNADDON ' +
    'RUNADDONWARGS RUNMACRO SATURATE SETATREF THEME TYPE'
  ).split(' '),
);

/** The functions offered to people, in alphabetical order. */
export const FUNCTION_NAMES: readonly string[] = [...FUNCTIONS.keys(), ...LAZY.keys()]
  .filter(name => !UNLISTED.has(name))
  .sort();

/** These make their own sense of errors among their arguments. */
const TAKES_ERRORS = new Set(['GUARD', 'THEMEGUARD', 'AND', 'OR']);

/** Calls a function by its upper-case name. What fails in it is its value, so that IFERROR and its like can see it. */
export function callFunction(
  name: string,
  args: readonly FormulaNode[],
  context: EvalContext,
  evaluate: Evaluate,
): CellValue {
  const lazy = LAZY.get(name);
  if (lazy) return lazy(args, context, evaluate);
  const compute = FUNCTIONS.get(name);
  if (!compute) return errorValue('#NAME?');
  const values = args.map(arg => evaluate(arg, context));
  const error = TAKES_ERRORS.has(name) ? undefined : firstError(values);
  if (error) return error;
  try {
    return compute(new Call(args, values, context));
  } catch (failure) {
    return failureValue(failure);
  }
}
