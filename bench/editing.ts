// Times in milliseconds: one step of a drag with all that follows from it, and connectors routed at once.
import '../src/app/canvas/snap/guide-glue.ts';
import '../src/app/core/model/layers.ts';
import '../src/app/shell/families/scenery.ts';
import '../src/app/shell/macros/brought-in.ts';
import { routeConnector, routingBatch } from '../src/app/core/connectors/route/route.ts';
import { newDoc } from '../src/app/core/model/create.ts';
import { moveShapes } from '../src/app/core/pages/move.ts';
import { Edit } from '../src/app/core/recalc/edit.ts';
import type { Doc, Shape } from '../src/app/core/types/index.ts';

// What diagram types do on every edit.
import.meta.glob('../src/app/{data,schedule,solutions}/**/index.ts', { eager: true });

/** Boxes in rows and connectors between neighbours; the middle box holds `hub` connectors at least. */
function scene(boxes: number, lines: number, hub: number): { doc: Doc; middle: string } {
  // 2000 boxes give 45 columns, and number 1022 as the middle box.
  const columns = Math.ceil(Math.sqrt(boxes));
  const middle = Math.floor(boxes / 2 + columns / 2);
  const shapes: Record<string, Shape> = {};
  for (let i = 0; i < boxes; i++) {
    const [x, y] = [1 + (i % columns) * 2, 1 + Math.floor(i / columns) * 1.5];
    shapes[`s${i}`] = { id: `s${i}`, kind: 'shape', name: '', x, y, w: 1, h: 0.75, geom: { t: 'preset', p: 'rect' } };
  }
  for (let i = 0; i < lines; i++) {
    // The first `hub` connectors leave the middle box for five boxes in each row below, from two
    // left to two right of it: with 45 columns number 7 ends at 1022 + 90 = 1112. The others start
    // at least two rows before the end, so that the box one row down and one to the right exists.
    const from = i < hub ? middle : (i * 7) % (boxes - 2 * columns);
    const to = i < hub ? middle + (i % 5) - 2 + columns * (Math.floor(i / 5) + 1) : from + (i % 2 ? 1 : columns + 1);
    const ends = { begin: { shape: `s${from}` }, end: { shape: `s${to}` } };
    const conn = { route: 'rightAngle' as const, dynamic: true, ...ends };
    shapes[`c${i}`] = { id: `c${i}`, kind: 'line', name: '', x: 0, y: 0, w: 0, h: 0, conn };
  }
  const empty = newDoc();
  const edit = new Edit(empty, ({ pages }) => void Object.assign(pages[0]!, { shapes, root: Object.keys(shapes) }));
  return { doc: edit.followed().doc, middle: `s${middle}` };
}

function time(what: string, limit: number, work: (round: number) => void): void {
  const times: number[] = [];
  for (let round = 0; round < 60; round++) {
    const start = performance.now();
    // Rounds count from 1, so that even the first one moves something.
    work(round + 1);
    times.push(performance.now() - start);
  }
  // Sorted, the first of the 60 times is the best and the one at index 30 stands for the median.
  times.sort((a, b) => a - b);
  const shown = [times[0]!, times[30]!].map(ms => ms.toFixed(1).padStart(7)).join('');
  console.log(`${what.padEnd(52)}${shown}   (at most ${limit})`);
}

console.log(`${''.padEnd(52)}   best median`);
for (const [boxes, lines, hub] of [
  [2000, 500, 20],
  [5000, 2500, 2],
] as const) {
  const { doc, middle } = scene(boxes, lines, hub);
  // Each round starts from the same document with a larger distance, as the steps of one drag do:
  // round 3 moves by 0.06 and 0.03 from where the shapes were at first.
  const drag = (ids: string[]) => (round: number) => {
    const edit = new Edit(doc, ({ pages }) => moveShapes(pages[0]!, ids, round * 0.02, round * 0.01));
    edit.followed({ isGoingOn: true });
  };
  time(`a box with ${hub} connectors among ${boxes}`, 16, drag([middle]));
  if (boxes < 5000) continue;
  time('all of them together', 400, drag([...doc.pages[0]!.root]));
  // Here an edit starts from the result of the one before, so whatever piles up from edit to edit
  // shows in the times.
  let now = doc;
  time('one edit after another', 16, () => {
    now = new Edit(now, ({ pages }) => moveShapes(pages[0]!, [middle], 0.01, 0)).followed().doc;
  });
}

const { doc } = scene(300, 60, 0);
const page = doc.pages[0]!;
const connectors = Object.values(page.shapes).filter(shape => shape.conn);
time('60 connectors routed among 300 boxes', 50, () => {
  // The batch encloses the whole loop, so the connectors are routed within one batch and not in 60
  // of their own.
  routingBatch(() => {
    for (const line of connectors) routeConnector(doc, page, line);
  });
});
