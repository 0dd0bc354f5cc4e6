/*
 * Records steps as a macro, plays them on a fresh drawing and compares the outcome. The store and
 * the recorder are shared by all steps, so the drawing is replaced between recording and playing.
 * Steps are taken one turn of the event loop apart.
 */
import { expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { drag, open } from '../../canvas/tools/testing/mouse.ts';
import { masterFromShape } from '../../core/masters/from-shape.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { Master } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import { playMacro } from '../macros/player.ts';
import { macroByName, startRecording, stopRecording } from '../macros/recorder.ts';
import './macros.ts';

/**
 * Resolves in a later task, when promise callbacks that were already waiting have run.
 */
const nextTurn = () => new Promise(done => setTimeout(done));

/** The shapes of the page without their ids. */
function drawn() {
  // The ends of a connector are given as positions in the list of shapes, since ids may differ
  // from one run to the next. Sizes are rounded to three decimals, which hides floating-point
  // noise.
  const { shapes } = store.docPage;
  const nameOf = (end?: { shape: string }) => end && Object.keys(shapes).indexOf(end.shape);
  return Object.values(shapes).map(({ kind, x, y, w, h, conn }) => [
    kind,
    ...[x, y, w, h].map(n => n.toFixed(3)),
    nameOf(conn?.begin),
    nameOf(conn?.end),
  ]);
}

test('a macro means the whole shape that it drops, also when its master has got another part since', async () => {
  const panel = (...parts: string[]): Master => {
    const members = Object.fromEntries(parts.map((part, i) => [part, box(i, 0.5)]));
    const doc = drawing({ ...members, g: group(2, 2, 2, 1, parts) });
    return { id: 'panel', name: 'Panel', ...masterFromShape(doc, doc.pages[0]!, doc.pages[0]!.shapes.g!) };
  };
  const begin = (master: Master) => open({ ...drawing({}), masters: { panel: master } });
  begin(panel('a'));
  startRecording('Panels');
  for (const x of [1, 5]) {
    run('dropShape', { master: 'panel', x, y: 1 });
    await nextTurn();
  }
  store.select([store.docPage.root[0]!]);
  run('setShapeText', 'First');
  await nextTurn();
  stopRecording();

  const macro = macroByName('Panels')!;
  // The macro now meets a master with two parts where it was recorded with one. It must still give
  // two root shapes, with the text on the first.
  begin(panel('a', 'b'));
  await playMacro(macro);
  const { root, shapes } = store.docPage;
  expect(root.map(id => plainTextOf(shapes[id]!))).toEqual(['First', '']);
});

test('what is drawn and connected while a macro is recorded is there again after it ran on an empty page', async () => {
  open(drawing({}));
  startRecording('Drawn');
  const draw = async (tool: string, ...way: [number, number][]) => {
    store.setTool(tool);
    drag(way);
    await nextTurn();
  };
  await draw('rect', [1, 1], [2, 2]);
  await draw('ellipse', [5, 1], [6, 2]);
  await draw('connector', [1.5, 1.5], [5.5, 1.5]);
  await draw('arc', [1, 4], [2, 6]);
  autoConnect(store.docPage.root[0]!, 'down');
  await nextTurn();
  stopRecording();
  const made = drawn();
  // Four strokes and the one shape that `autoConnect` adds make five. The count also keeps the
  // last comparison from passing with two empty lists.
  expect(made).toHaveLength(5);

  const macro = macroByName('Drawn')!;
  store.setDoc(drawing({}));
  await playMacro(macro);
  expect(drawn()).toEqual(made);
});
