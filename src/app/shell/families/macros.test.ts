import { expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { drag, open } from '../../canvas/tools/testing/mouse.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import { playMacro } from '../macros/player.ts';
import { macroByName, startRecording, stopRecording } from '../macros/recorder.ts';
import './macros.ts';

const nextTurn = () => new Promise(done => setTimeout(done));

/** The shapes of the page without their ids. */
function drawn() {
  const { shapes } = store.docPage;
  const nameOf = (end?: { shape: string }) => end && Object.keys(shapes).indexOf(end.shape);
  return Object.values(shapes).map(({ kind, x, y, w, h, conn }) => [
    kind,
    ...[x, y, w, h].map(n => n.toFixed(3)),
    nameOf(conn?.begin),
    nameOf(conn?.end),
  ]);
}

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
  expect(made).toHaveLength(5);

  const macro = macroByName('Drawn')!;
  store.setDoc(drawing({}));
  await playMacro(macro);
  expect(drawn()).toEqual(made);
});
