import { openAddress } from '../../canvas/menus/open-address.ts';
import { type ActionHandler, evalActionFormula, writeCellFormula } from '../../core/cells/formula.ts';
import { parseFormula } from '../../core/formula/parse.ts';
import { formulaLiteral, toNumber, valueText } from '../../core/formula/text.ts';
import type { CellValue, FormulaNode } from '../../core/formula/types.ts';
import { isError, numValue } from '../../core/formula/value.ts';
import { pageOf } from '../../core/model/page-of.ts';
import { type CellTarget, shapeByName } from '../../core/model/sheet.ts';
import { linkedPage } from '../../core/pages/page-list.ts';
import { distrust, holdsMacros, needsLeave, runsCommands, type Sheet } from '../../core/store/macros.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { C, runForDrawing, runsForDrawing } from '../../ui/commands.ts';
import { askAgain, isOfDrawing, mayWriteOthers, writtenByFormula } from './brought-in.ts';
import { macrosAllowed, playMacro } from './player.ts';
import { macroByName } from './recorder.ts';
import { VISIO_COMMANDS } from './visio-commands.ts';
import { whyProtected } from './why-protected.ts';

/** Carries out an action function for the shape whose formula calls it, if one does. */
type Action = (shape: Shape | undefined, args: readonly CellValue[], request: Request) => void;

interface Request {
  /** The user has asked for nothing: the shape was only moved or dropped. */
  byItself: boolean;
  /** The text that runs. */
  formula: string;
  /** The shape, page or document whose formula calls the function. */
  sheet: Sheet;
  /** The addresses that the text has opened so far. */
  opened: Set<string>;
  /** What the text writes, all in one step. */
  writes: Write[];
}

/** A cell that a formula writes. */
interface Write {
  id: string | undefined;
  isItself: boolean;
  /** Whether the formula acts for the drawing itself. */
  isOwn: boolean;
  /** Gives a refusal when the cell doesn't take it. */
  write(doc: Doc, page: Page): string | null;
}

const text = (value: CellValue | undefined) => (value ? valueText(value) : '');

function select(shape: Shape | undefined): void {
  if (shape && !store.sel.includes(shape.id)) store.select([shape.id]);
}

function targetOf(page: Page, sheet: string | undefined, caller: Shape | undefined): CellTarget | undefined {
  const name = sheet?.toLowerCase();
  if (name === 'thepage') return { t: 'page' };
  if (name === 'thedoc') return { t: 'doc' };
  const id = sheet === undefined ? caller?.id : shapeByName(store.docPage, sheet)?.id;
  const shape = id === undefined ? undefined : page.shapes[id];
  return shape && { t: 'shape', s: shape };
}

/** The cell that a call writes: the shape that has it, and whether that is the one whose formula runs. */
function writtenCell(caller: Shape | undefined, [cell, value]: readonly CellValue[]) {
  const target = cell?.k === 'r' && value ? targetOf(store.docPage, cell.sheet, caller) : undefined;
  if (cell?.k !== 'r' || !value || !target) return undefined;
  const id = target.t === 'shape' ? target.s.id : undefined;
  return { cell, value, id, isItself: cell.sheet === undefined || (id !== undefined && id === caller?.id) };
}

const setCell: Action = (caller, args, { byItself, sheet, writes }) => {
  const written = writtenCell(caller, args);
  if (!written) return;
  const { cell, value, id, isItself } = written;
  if (!isItself && !mayWriteOthers(sheet) && (byItself || !macrosAllowed())) return;
  const formula = value.k === 's' ? value.v.trim().replace(/^=/, '') : formulaLiteral(value);
  // What was put together here was not found when the drawing was searched.
  if (needsLeave(formula)) askAgain();
  const write: Write['write'] = (doc, page) => {
    const target = targetOf(page, cell.sheet, caller);
    return target ? writeCellFormula(doc, page, target, cell.cell, formula, { byFormula: true }) : null;
  };
  writes.push({ id, isItself, isOwn: isOfDrawing(sheet), write });
};

/**
 * Writes cells after the running edit or formula. What an event writes belongs to the step that is its cause, and is
 * written whole or not at all: half of it would leave a false number, such as one that was counted and not noted.
 */
function writeCells(writes: readonly Write[], byItself: boolean): void {
  const { pageId } = store;
  const cause = byItself ? store.undoStack.at(-1) : undefined;
  setTimeout(() => {
    const protections = writes.map(each => (each.isOwn ? undefined : whyProtected(each.write, pageId, each)));
    const why = protections.find(Boolean);
    if (why) store.showToast(why);
    const allowed = writes.filter((_, i) => !protections[i]);
    let refusals: string[] = [];
    const writeAll: Recipe = (doc, page) => {
      refusals = allowed.flatMap(({ write }) => write(doc, page) ?? []);
    };
    if (byItself && writes.length > 1) {
      update(store.committedDoc, draft => writeAll(draft, pageOf(draft, pageId)));
      if (why || refusals.length > 0) return;
    }
    writtenByFormula(() => store.exec('Set Cell', writeAll, { pageId, ofItself: true, cause }));
    if (refusals[0] && !byItself) store.showToast(refusals[0]);
  });
}

const goToPage: Action = (_, [name]) => {
  const page = linkedPage(store.doc.pages, text(name));
  if (page) store.setPage(page.id);
  else store.showToast(`There is no page named ${text(name)}.`);
};

/**
 * Whether a formula opens this address whatever the drawing and its user are: it stands there as it is, and nothing
 * chooses whether it is opened.
 */
function isFixed(node: FormulaNode, address: string): boolean {
  if (node.t === 'bin') return isFixed(node.a, address) || isFixed(node.b, address);
  const [text] = node.t === 'call' && node.name === 'HYPERLINK' ? node.args : [];
  return text?.t === 'str' && text.v === address;
}

/** An address can carry away what it is made of, such as the user's name: it is opened only at a click. */
const followLink: Action = (shape, args, request) => {
  const address = text(args[0]).trim();
  if (!/^(?:https?|mailto):/i.test(address)) {
    if (address) goToPage(shape, args, request);
  } else if (!request.byItself && !runsForDrawing()) {
    // Whether the same one is opened twice can say something too.
    const isMade = request.opened.has(address) || !isFixed(parseFormula(request.formula), text(args[0]));
    request.opened.add(address);
    openAddress(address, { isMade }).catch(console.error);
  }
};

const openSheet: Action = shape => {
  if (shape) store.select([shape.id]);
  store.sheetOf = 'shape';
  store.setPane('shapeSheet', true);
};

const openText: Action = shape => {
  if (!shape) return;
  store.select([shape.id]);
  store.set('editing', { id: store.textTarget(shape.id), select: 'all' });
};

const openGroup: Action = shape => {
  if (!shape) return;
  store.select([shape.id]);
  if (Object.hasOwn(C, 'openGroup')) runForDrawing('openGroup');
};

/** Whether a command goes by this name: its id, or its label without the points of a dialog. */
const isNamed = (id: string, name: string) =>
  [id, C[id]!.label?.replace(/\.\.\.$/, '')].some(own => own?.toLowerCase() === name.toLowerCase());

const runMacro: Action = (shape, [first, argument]) => {
  const name = text(first).trim();
  const macro = macroByName(name);
  if (macro) {
    playMacro(macro).catch(console.error);
    return;
  }
  const id = Object.keys(C).find(id => isNamed(id, name));
  if (!id) {
    store.showToast(`There is no macro or add-on named ${name}.`);
    return;
  }
  select(shape);
  runForDrawing(id, argument && text(argument));
};

const runVisioCommand: Action = (shape, [value]) => {
  const number = value ? toNumber(value) : 0;
  const id = typeof number === 'number' ? VISIO_COMMANDS[Math.round(number)] : undefined;
  if (id === undefined || !Object.hasOwn(C, id)) {
    const shown = typeof number === 'number' ? Math.round(number) : text(value);
    store.showToast(`Visio command ${shown} has no match in Orvandel.`);
    return;
  }
  select(shape);
  runForDrawing(id);
};

/** With the user's permission only. Where nobody has asked for anything, nobody is told that it was refused. */
const allowed =
  (action: Action): Action =>
  (shape, args, request) => {
    // Leave was given for what a search of the drawing finds. What it has missed has none.
    if (store.macrosTrusted && !runsCommands(request.formula) && !holdsMacros(store.doc)) distrust(store);
    if (request.byItself ? store.macrosTrusted : macrosAllowed()) action(shape, args, request);
  };

/** The same for what the user has not asked for. */
const asked =
  (action: Action): Action =>
  (shape, args, request) => {
    if (!request.byItself || store.macrosTrusted) action(shape, args, request);
  };

const ACTIONS: Readonly<Record<string, Action>> = {
  SETF: setCell,
  GOTOPAGE: goToPage,
  HYPERLINK: followLink,
  OPENSHEETWIN: asked(openSheet),
  OPENTEXTWIN: asked(openText),
  OPENGROUPWIN: asked(openGroup),
  RUNMACRO: allowed(runMacro),
  CALLTHIS: allowed(runMacro),
  RUNADDON: allowed(runMacro),
  RUNADDONWARGS: allowed(runMacro),
  DOCMD: allowed(runVisioCommand),
};

/**
 * Runs the formula of an action or event of a shape on the current page. `byItself` when the user has not asked for it
 * with a click.
 */
export function runShapeFormula(shape: Shape, formula: string, { byItself = false } = {}): void {
  if (!formula.trim()) return;
  const opened = new Set<string>();
  const writes: Write[] = [];
  const deeds: (() => void)[] = [];
  let isRefused = false;
  const act: ActionHandler = (target, name, args) => {
    const sheet = target.t === 'shape' ? target.s : target.t === 'page' ? store.docPage : store.doc;
    const caller = target.t === 'shape' ? target.s : undefined;
    if (name === 'SETF') {
      const written = writtenCell(caller, args);
      isRefused ||= !written || (!written.isItself && !mayWriteOthers(sheet));
    }
    deeds.push(() => ACTIONS[name]?.(caller, args, { byItself, formula, sheet, opened, writes }));
    return numValue(0);
  };
  const value = evalActionFormula(store.doc, store.docPage, { t: 'shape', s: shape }, formula, act);
  if (!byItself && value && isError(value))
    store.showToast(`The action has a mistake (${value.v}): ${formula}`, 'error');
  // Nobody has asked, so nobody is told.
  if (byItself && isRefused) return;
  for (const deed of deeds) deed();
  if (writes.length > 0) writeCells(writes, byItself);
}
