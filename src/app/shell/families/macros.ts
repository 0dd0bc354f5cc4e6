/*
 * Controls the recording of macros and offers the commands that a recorded macro is played back
 * with. The second group turns pointer and keyboard steps into calls with plain arguments, which
 * are checked first because a macro can hold anything. Such a command does its work with the same
 * functions as the canvas tools. Where those would note a step themselves, the work goes through
 * `unrecorded`, which pauses the shared recorder meanwhile.
 */
import { keepTyped } from '../../canvas/text/commit.ts';
import { autoConnect, stepInstead } from '../../canvas/tools/auto-connect.ts';
import { drawConnector } from '../../canvas/tools/connector.ts';
import { type CreateTool, drawShape } from '../../canvas/tools/create.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { textOf } from '../../core/model/rich-text.ts';
import type { Direction } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { masterById } from '../../library/master-by-id.ts';
import { def } from '../../ui/commands.ts';
import { playMacro } from '../macros/player.ts';
import { macroByName, pauseRecording, recorder, stopRecording } from '../macros/recorder.ts';

const recording = () => recorder.on;

def('recordMacro', {
  label: 'Record Macro...',
  icon: 'record',
  tip: 'Record the commands you use as a macro you can run again.',
  checked: recording,
  run: () => (recorder.on ? stopRecording() : store.openDialog('recordMacro')),
});

def('stopRecording', { label: 'Stop Recording', icon: 'stop', enabled: recording, run: stopRecording });

def('pauseRecording', {
  label: 'Pause Recording',
  icon: 'pause',
  enabled: recording,
  checked: () => recorder.on && recorder.paused,
  run: pauseRecording,
});

def('macrosDialog', {
  label: 'Macros...',
  icon: 'macros',
  keys: 'Alt+F8',
  tip: 'Run, edit or delete the macros in this drawing.',
  run: () => store.openDialog('macros'),
});

def('runMacro', {
  label: 'Run Macro',
  icon: 'play',
  needs: 'argument',
  run: (name?: string) => {
    if (typeof name !== 'string') return;
    const macro = macroByName(name);
    // The result of `playMacro` is handed back, so that a caller can wait for the end of the
    // macro.
    if (macro) return playMacro(macro);
    store.showToast(`There is no macro named ${name}.`);
  },
});

// What only macros run: steps that people take with the pointer and the keyboard

def('selectShapes', {
  label: 'Select Shapes',
  icon: 'select',
  needs: 'argument',
  run: (ids?: unknown) => {
    if (Array.isArray(ids)) store.select(ids.filter(id => typeof id === 'string'));
  },
});

/** What people do with the pointer notes a step of its own, but the command that does it is noted already. */
function unrecorded(work: () => void): void {
  // The earlier state is put back rather than false, so a pause that the user has set outlasts the
  // work. `finally` does that also when the work throws; otherwise the recorder would stay paused.
  const { paused } = recorder;
  recorder.paused = true;
  try {
    work();
  } finally {
    recorder.paused = paused;
  }
}

def('dropShape', {
  label: 'Drop Shape',
  icon: 'shapes',
  needs: 'argument',
  run: ({ master: id, x, y }: { master?: string; x?: number; y?: number } = {}) => {
    if (typeof id !== 'string') return;
    const master = masterById(store.doc, id);
    if (!master) {
      store.showToast(`There is no master ${id} in this drawing.`);
      return;
    }
    const { w, h } = store.docPage;
    // A coordinate that is missing or can't be read as a number becomes the middle of the page,
    // each axis for itself.
    unrecorded(() => dropMaster(master, { x: Number(x) || w / 2, y: Number(y) || h / 2 }));
  },
});

/**
 * Typed as unknown so that `includes` takes whatever a macro names, while `satisfies` still checks
 * the entries against the tools.
 */
const DRAWN: readonly unknown[] = ['rect', 'ellipse', 'text', 'line', 'arc'] satisfies CreateTool[];

/**
 * `Number.isFinite` converts nothing, so a coordinate given as the string "2" is refused, and so
 * are null and NaN.
 */
const isPlace = (place?: Partial<Point>): place is Point => Number.isFinite(place?.x) && Number.isFinite(place?.y);

def('drawShape', {
  label: 'Draw Shape',
  icon: 'rect',
  needs: 'argument',
  run: (drawn?: { tool?: CreateTool | 'connector'; from?: Point; to?: Point; horizontalFirst?: boolean }) => {
    const { tool, from, to, horizontalFirst } = drawn ?? {};
    if (!tool || !isPlace(from) || !isPlace(to)) return;
    if (tool === 'connector') unrecorded(() => drawConnector(from, to));
    else if (DRAWN.includes(tool)) drawShape(tool, from, to, horizontalFirst !== false);
  },
});

def('connectNext', {
  label: 'Connect to Next Shape',
  icon: 'connector',
  needs: 'argument',
  run: ({ direction, master, instead }: { direction?: Direction; master?: string; instead?: boolean } = {}) => {
    const { primary } = store;
    // This comes before the checks below, because it needs neither a direction nor a selected
    // shape.
    if (instead) return void unrecorded(stepInstead);
    if (!primary || !direction || !['up', 'right', 'down', 'left'].includes(direction)) return;
    unrecorded(() => autoConnect(primary.id, direction, typeof master === 'string' ? master : undefined));
  },
});

def('setShapeText', {
  label: 'Set Text',
  icon: 'text',
  needs: 'argument',
  run: (text = '') => {
    const wanted = textOf(String(text));
    // Shapes whose text is protected are left out here, so neither the change nor `keepTyped`
    // reaches them.
    const shapes = store.selShapes.filter(shape => !shape.prot?.text);
    store.exec('Typing', (_, page) => {
      for (const { id } of shapes) applyChange(page.shapes[id]!, { text: wanted });
    });
    keepTyped(shapes.map(({ id }) => id));
  },
});
