import { setContainer } from '../../core/pages/containers.ts';
import type { Shape } from '../../core/types/index.ts';
import { builderHooks, type LaneFlow, type StarterBuilder } from '../../library/templates/starter-builder.ts';
import { addCffFrame, TITLE_BAR } from './new-chart.ts';

/** Adds swimlanes with a process to a new drawing; gives the shapes of its steps. */
function laneFlow(
  b: StarterBuilder,
  { title, lanes: names, height = b.page.h - 2.4, steps, links }: LaneFlow,
): Shape[] {
  const laneH = height / names.length;
  const { lanes } = addCffFrame(b.doc, b.page, { x: 0.5, y: 0.6, w: b.page.w - 1, laneH, lanes: names, title });
  const shapes = steps.map(([lane, at, master, text]) => {
    const { id, x, y, w } = lanes[lane]!;
    const shape = b.add(master, x - w / 2 + TITLE_BAR + (w - TITLE_BAR) * at, y, text);
    setContainer(b.page, shape.id, id);
    return shape;
  });
  for (const [from, to, label] of links) b.connect(shapes[from]!, shapes[to]!, label);
  return shapes;
}

function orderProcess(b: StarterBuilder, lanes: readonly string[]): void {
  const last = lanes.length - 1;
  const middle = Math.min(1, last);
  laneFlow(b, {
    title: 'Order Process',
    lanes,
    height: b.page.h - 1.6,
    steps: [
      [0, 0.08, 'flow.startEnd', 'Place order'],
      [middle, 0.25, 'flow.process', 'Check order'],
      [middle, 0.45, 'flow.decision', 'In stock?'],
      [last, 0.65, 'flow.process', 'Ship order'],
      [0, 0.45, 'flow.process', 'Choose another item'],
      [0, 0.9, 'flow.startEnd', 'Receive order'],
    ],
    links: [
      [0, 1],
      [1, 2],
      [2, 3, 'Yes'],
      [2, 4, 'No'],
      [4, 1],
      [3, 5],
    ],
  });
}

builderHooks.push(b => {
  b.cff = lanes => orderProcess(b, lanes);
  b.cffFlow = flow => laneFlow(b, flow);
});
