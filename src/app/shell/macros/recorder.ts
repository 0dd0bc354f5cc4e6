import { store } from '../../core/store/store.ts';
import type { Doc, Macro, MacroStep } from '../../core/types/index.ts';
import { C, runHooks } from '../../ui/commands.ts';
import { MadeShapes } from './made-shapes.ts';

export interface Recorder {
  on: boolean;
  paused: boolean;
  name: string;
  desc: string;
  steps: MacroStep[];
  /** The selection that the steps lead to, as ids joined by commas; at first the one that the macro will find. */
  lastSel: string;
}

/** What is being recorded in this window. */
export const recorder: Recorder = { on: false, paused: false, name: '', desc: '', steps: [], lastSel: '' };

const NEVER = new Set(
  (
    'recordMacro stopRecording pauseRecording macrosDialog runMacro undo redo repeat save saveAs open newDrawing close ' +
    'exit print devTools helpPane tellMe'
  ).split(' '),
);

/** A copy by way of JSON, or undefined for what that can't hold. */
function written(arg: unknown): unknown {
  if (arg instanceof Event || typeof arg === 'function') return undefined;
  try {
    return JSON.parse(JSON.stringify(arg));
  } catch {
    return undefined;
  }
}

/** Dropping and drawing note their steps when the new shape is selected already; played, they select the new one again. */
const selects = (cmd: string) => cmd === 'selectShapes' || cmd === 'dropShape' || cmd === 'drawShape';

/** Steps that are noted when their shapes are there already, and those before which shapes may have come late. */
const hasMade = (cmd: string) =>
  selects(cmd) || cmd === 'moveShapes' || /^(?:paste|insert)/.test(recorder.steps.at(-1)?.cmd ?? '');

let made = new MadeShapes();

/** The step that runs now: what was typed before it is entered only then. */
let running: MacroStep | undefined;

/** What a step led to. */
interface Outcome {
  doc: Doc;
  sel: string;
  made: MadeShapes;
}

let first: Outcome | undefined;
let outcomes = new Map<MacroStep, Outcome>();

const outcome = (): Outcome => ({ doc: store.doc, sel: store.sel.join(), made: made.copy() });

/** Steps that were undone, for Redo. */
let undone: MacroStep[] = [];

/** Whether a command that is a step was heard in this turn: what changes now is its doing. */
let isHeard = false;

/** The last step has changed nothing yet: it may wait for a file or an answer. */
let mayComeLate = false;

/** After Undo and Redo the macro has the steps that led to the drawing as it is now. */
function followUndo(): void {
  const all = [...recorder.steps, ...undone];
  const at = all.findLastIndex(step => outcomes.get(step)?.doc === store.doc);
  const reached = at < 0 ? first : outcomes.get(all[at]!);
  if (reached?.doc !== store.doc) return;
  recorder.steps = all.slice(0, at + 1);
  undone = all.slice(at + 1);
  recorder.lastSel = reached.sel;
  made = reached.made.copy();
  store.emit();
}

function record(cmd: string, arg: unknown): void {
  if (recorder.on && (cmd === 'undo' || cmd === 'redo')) queueMicrotask(followUndo);
  if (!recorder.on || recorder.paused || NEVER.has(cmd) || /^(?:pane|tool)\.|^pointer$/.test(cmd)) return;
  const command = C[cmd];
  if (!command || (arg === undefined && command.label?.endsWith('...'))) return;
  const copy = written(arg);
  if (arg !== undefined && copy === undefined) return;
  if (hasMade(cmd)) made.note();
  else made.pass();
  const { sel, doc, dialog } = store;
  const named = (ids: readonly string[]) => ids.map(id => made.nameOf(id));
  const steps: MacroStep[] = [];
  if (!selects(cmd) && sel.join() !== recorder.lastSel) steps.push({ cmd: 'selectShapes', arg: named(sel) });
  const step: MacroStep = copy === undefined ? { cmd } : { cmd, arg: made.withNames(copy) };
  if (cmd === 'selectShapes' && Array.isArray(copy)) step.arg = named(copy);
  steps.push(step);
  const at = cmd === 'setShapeText' && running ? recorder.steps.lastIndexOf(running) : -1;
  recorder.steps.splice(at < 0 ? recorder.steps.length : at, 0, ...steps);
  running ??= step;
  undone = [];
  recorder.lastSel = sel.join();
  store.emit();
  isHeard = true;
  setTimeout(() => {
    isHeard = false;
  });
  queueMicrotask(() => {
    running = undefined;
    made.note();
    // The command selects the same when the macro runs.
    recorder.lastSel = store.sel.join();
    for (const each of steps) outcomes.set(each, outcome());
    mayComeLate = store.doc === doc && !selects(cmd);
    // It only asked; what is answered is a step of its own.
    if (store.doc !== doc || !store.dialog || store.dialog === dialog) return;
    recorder.steps = recorder.steps.filter(step => !steps.includes(step));
    mayComeLate = false;
  });
}

runHooks.push(record);

/** Tells of an edit that no command made: the macro will lack it. */
store.afterStep.push(label => {
  if (!recorder.on || recorder.paused) return;
  // What people do with the pointer notes its step only behind the edit.
  queueMicrotask(() => {
    if (!isHeard && !mayComeLate) store.showToast(`"${label}" can't be recorded. The macro goes on without it.`);
    mayComeLate = false;
  });
});

export function startRecording(name: string, desc = ''): void {
  made = new MadeShapes();
  first = outcome();
  mayComeLate = false;
  outcomes = new Map();
  undone = [];
  Object.assign(recorder, {
    on: true,
    paused: false,
    name,
    desc,
    steps: [],
    lastSel: store.sel.join(),
  } satisfies Recorder);
  store.showToast(`Recording macro ${name}. Click Stop Recording when you're done.`);
}

/** Ends the recording and keeps it in the drawing, in place of a macro of the same name. */
export function stopRecording(): void {
  if (!recorder.on) return;
  const { name, desc, steps } = recorder;
  Object.assign(recorder, { on: false, paused: false, steps: [] } satisfies Partial<Recorder>);
  const macro: Macro = { name, ...(desc && { desc }), steps };
  store.execDoc('Record Macro', doc => {
    doc.macros = [...(doc.macros ?? []).filter(other => !isNamesake(other.name, name)), macro];
  });
  store.showToast(`Macro ${name} saved with ${steps.length} ${steps.length === 1 ? 'step' : 'steps'}.`);
}

export function pauseRecording(): void {
  if (!recorder.on) return;
  recorder.paused = !recorder.paused;
  store.emit();
}

/** Macros go by their names, in capitals or not. */
export const isNamesake = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

/** The macro of the drawing with this name. */
export const macroByName = (name: string): Macro | undefined =>
  store.doc.macros?.find(macro => isNamesake(macro.name, name));
