import { formattedMembers } from '../core/pages/style.ts';
import { slots } from '../core/slots.ts';
import { store } from '../core/store/store.ts';
import type { Page } from '../core/types/index.ts';
import { guarded } from '../lib/guarded.ts';
import { reasonOf } from '../lib/reason.ts';

/** Something a user can do by name: from a button, a menu, a key, a macro or the search. */
export interface Command {
  /** Ends in "..." when the command opens a dialog unless it gets an argument. */
  label?: string;
  icon?: string;
  /** Shortcuts as shown, separated by commas. */
  keys?: string;
  tip?: string;
  /** Further words by which the search finds the command. */
  search?: string;
  /** Whether it can run now, with the argument that it is offered with; always when missing. */
  // biome-ignore lint/suspicious/noExplicitAny: each command knows its own argument
  enabled?: (arg?: any) => boolean;
  /** Whether it shows as on. */
  checked?: () => boolean;
  /**
   * What it can't do without: a "choice" that the user is offered in a menu, or an "argument" that only the program gives
   * (a pane, a macro). Missing for commands that do something when they are run by their name alone.
   */
  needs?: 'choice' | 'argument';
  /**
   * It works on the text that is being edited, or not on the drawing at all. Before any other command the typed text is
   * entered into the drawing; it is open again afterwards when the command left its shape selected.
   */
  keepsTyping?: boolean;
  // biome-ignore lint/suspicious/noExplicitAny: each command knows its own argument
  run: (arg?: any) => unknown;
}

/** The command table. */
export const C: Record<string, Command> = {};

/** See every accepted command before it runs. */
export const runHooks: ((id: string, arg?: unknown) => void)[] = [];

/** Asked before selected shapes are deleted; the first that answers true has taken over. */
export const deleteHooks: ((ids: string[]) => boolean | undefined)[] = [];

/** Puts a command into the table; a later one of the same id replaces it. */
export function def(id: string, command: Command): void {
  C[id] = command;
}

export function enabled(id: string, arg?: unknown): boolean {
  const command = C[id];
  return command !== undefined && (command.enabled?.(arg) ?? true);
}

export function noteStep(id: string, arg?: unknown): void {
  for (const hook of runHooks) guarded('a hook on a command', () => hook(id, arg));
}

const REMEMBERS_NOTHING = new Set(['undo', 'redo', 'repeat']);

/** Runs a command; failures are shown to the user. A promise that it gives always settles well. */
export function run(id: string, arg?: unknown): unknown {
  const command = C[id];
  if (!command) {
    console.warn('no command', id);
    return undefined;
  }
  if (!enabled(id, arg)) return undefined;
  noteStep(id, arg);
  if (!REMEMBERS_NOTHING.has(id)) store.lastCommand = { id, arg };
  const failed = (error: unknown) => {
    console.error(`command ${id} failed`, error);
    store.showToast(`${command.label ?? 'That command'} couldn't be completed: ${reasonOf(error)}`, 'error');
  };
  try {
    let result: unknown;
    const work = () => {
      result = command.run(arg);
    };
    if (command.keepsTyping || !editing() || !slots.outsideTextEdit) work();
    else slots.outsideTextEdit(work);
    if (typeof (result as PromiseLike<unknown> | undefined)?.then !== 'function') return undefined;
    return (result as PromiseLike<unknown>).then(value => value, failed);
  } catch (error) {
    failed(error);
    return undefined;
  }
}

let forDrawing = false;

/**
 * Whether the command that starts now was asked for by a macro or an event of the drawing and not by the user. Commands
 * that take a path or follow a link to a file then refuse.
 */
export const runsForDrawing = (): boolean => forDrawing;

/** Runs a command for a macro or an event of the drawing. */
export function runForDrawing(id: string, arg?: unknown): unknown {
  const before = forDrawing;
  forDrawing = true;
  try {
    return run(id, arg);
  } finally {
    forDrawing = before;
  }
}

/** Whether text is being edited in place. */
export const editing = (): boolean => store.editing !== null && Boolean(slots.textEditor?.());

/** Questions about the selection that many commands ask. */
export const util = {
  hasSel: () => store.sel.length > 0,
  has2: () => store.sel.length > 1,
  sel: () => store.sel,
  ids2d: () => store.selShapes.filter(shape => shape.kind !== 'line').map(shape => shape.id),
  /** The selected shapes and everything in them that is formatted with them. */
  withKids: (page: Page) => store.sel.flatMap(id => [id, ...formattedMembers(page, id)]),
};

def('undo', {
  label: 'Undo',
  icon: 'undo',
  keys: 'Ctrl+Z',
  keepsTyping: true,
  enabled: () => store.canUndo || editing(),
  run: () => (editing() ? slots.stepInText?.(true) : store.undo()),
});

def('redo', {
  label: 'Redo',
  icon: 'redo',
  keys: 'Ctrl+Y',
  keepsTyping: true,
  enabled: () => store.canRedo || editing(),
  run: () => (editing() ? slots.stepInText?.(false) : store.redo()),
});

def('repeat', {
  label: 'Repeat',
  keys: 'F4',
  keepsTyping: true,
  run: () => {
    const last = store.lastCommand;
    if (last && !REMEMBERS_NOTHING.has(last.id)) return run(last.id, last.arg);
  },
});
