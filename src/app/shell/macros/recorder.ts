import { store } from '../../core/store/store.ts';
import type { Macro, MacroStep } from '../../core/types/index.ts';
import { C, runHooks } from '../../ui/commands.ts';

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

/** Dropping notes its step when the new shape is selected already; played, it selects the new one again. */
const selects = (cmd: string) => cmd === 'selectShapes' || cmd === 'dropShape';

function record(cmd: string, arg: unknown): void {
  if (!recorder.on || recorder.paused || NEVER.has(cmd) || cmd.startsWith('pane.')) return;
  const command = C[cmd];
  if (!command || (arg === undefined && command.label?.endsWith('...'))) return;
  const copy = written(arg);
  if (arg !== undefined && copy === undefined) return;
  const { sel, doc, dialog } = store;
  const steps: MacroStep[] = [];
  if (!selects(cmd) && sel.join() !== recorder.lastSel) steps.push({ cmd: 'selectShapes', arg: [...sel] });
  steps.push(copy === undefined ? { cmd } : { cmd, arg: copy });
  recorder.steps.push(...steps);
  recorder.lastSel = sel.join();
  store.emit();
  queueMicrotask(() => {
    // The command selects the same when the macro runs.
    recorder.lastSel = store.sel.join();
    // It only asked; what is answered is a step of its own.
    if (store.doc !== doc || !store.dialog || store.dialog === dialog) return;
    recorder.steps = recorder.steps.filter(step => !steps.includes(step));
  });
}

runHooks.push(record);

export function startRecording(name: string, desc = ''): void {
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
