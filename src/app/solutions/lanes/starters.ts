/*
 * Builds three sample drawings with swimlanes and registers them as starters under 'cff'. Each
 * builder hands a table of steps and links to one shared function, which adds the chart, sets the
 * steps into its lanes and then connects them. Steps name their lane and links name their steps by
 * index, so the order of these arrays is part of the data. Two of the builders then add tips in
 * the room that the lanes leave at the bottom of the page.
 */
import { setContainer } from '../../core/pages/containers.ts';
import type { StarterBuilder } from '../../library/templates/starter-builder.ts';
import { addStarters, type StarterBuild } from '../../library/templates/template.ts';
import { addCffFrame, TITLE_BAR } from './new-chart.ts';

interface LaneFlow {
  title: string;
  lanes: readonly string[];
  /** The height of all lanes in inches. */
  height?: number;
  /** Lane, place along the lane from 0 to 1, master and text. */
  steps: readonly (readonly [lane: number, at: number, master: string, text: string])[];
  /** Indexes of two steps and a label. */
  links: readonly (readonly [from: number, to: number, label?: string])[];
}

/** Adds swimlanes with a process to a new drawing. */
function laneFlow(b: StarterBuilder, { title, lanes: names, height = b.page.h - 2.4, steps, links }: LaneFlow): void {
  // On a page 8.5 inches high the default height is 6.1, which gives each of three lanes about
  // 2.03.
  const laneH = height / names.length;
  const { lanes } = addCffFrame(b.doc, b.page, { x: 0.5, y: 0.6, w: b.page.w - 1, laneH, lanes: names, title });
  const shapes = steps.map(([lane, at, master, text]) => {
    const { id, x, y, w } = lanes[lane]!;
    // A lane's x is its middle, so x - w / 2 is its left edge. A step at 0 comes TITLE_BAR behind
    // that edge and one at 1 on the right edge, half outside; hence the places stay between 0.08
    // and 0.93.
    const shape = b.add(master, x - w / 2 + TITLE_BAR + (w - TITLE_BAR) * at, y, text);
    setContainer(b.page, shape.id, id);
    return shape;
  });
  // Links wait until all steps exist, as they may lead back: [4, 1] of the order process returns
  // to an earlier step.
  for (const [from, to, label] of links) b.connect(shapes[from]!, shapes[to]!, label);
}

const orderProcess: StarterBuild = b =>
  laneFlow(b, {
    title: 'Order Process',
    lanes: ['Customer', 'Sales', 'Fulfillment'],
    height: b.page.h - 1.6,
    steps: [
      [0, 0.08, 'flow.startEnd', 'Place order'],
      [1, 0.25, 'flow.process', 'Check order'],
      [1, 0.45, 'flow.decision', 'In stock?'],
      [2, 0.65, 'flow.process', 'Ship order'],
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

const hiringProcess: StarterBuild = b => {
  // 'Send a reply' comes last though it stands before 'Accept offer': only links depend on the
  // order, and a step put in between would shift their indexes.
  laneFlow(b, {
    title: 'Hiring Process',
    lanes: ['Hiring Manager', 'Recruiter', 'Candidate'],
    steps: [
      [0, 0.08, 'flow.startEnd', 'Open position'],
      [1, 0.17, 'flow.process', 'Post the job'],
      [2, 0.3, 'flow.process', 'Apply'],
      [1, 0.43, 'flow.process', 'Screen applicants'],
      [1, 0.6, 'flow.decision', 'Good fit?'],
      [0, 0.6, 'flow.process', 'Interview'],
      [0, 0.78, 'flow.process', 'Make an offer'],
      [2, 0.93, 'flow.startEnd', 'Accept offer'],
      [1, 0.8, 'flow.process', 'Send a reply'],
    ],
    links: [
      [0, 1],
      [1, 2],
      [2, 3],
      [3, 4],
      [4, 5, 'Yes'],
      [4, 8, 'No'],
      [5, 6],
      [6, 7],
    ],
  });
  // The default height leaves 2.4 inches of the page, 0.6 of them above the chart. The taller
  // lanes of the order process would come 0.8 closer to these tips.
  const y = b.page.h - 0.85;
  b.tip(3.2, y, 'Drag a shape into a lane and it joins that lane; move the lane and its shapes go with it.', 4);
  b.tip(7.8, y, 'Right-click a lane to insert another one, or use the Swimlanes tab.', 4);
};

const expenseApproval: StarterBuild = b => {
  laneFlow(b, {
    title: 'Expense Approval',
    lanes: ['Employee', 'Manager', 'Finance'],
    steps: [
      [0, 0.08, 'flow.startEnd', 'Trip ends'],
      [0, 0.22, 'flow.process', 'Submit expenses'],
      [1, 0.4, 'flow.process', 'Review receipts'],
      [1, 0.6, 'flow.decision', 'Approved?'],
      [2, 0.78, 'flow.process', 'Reimburse'],
      [2, 0.93, 'flow.startEnd', 'Paid'],
      [0, 0.6, 'flow.process', 'Fix and resubmit'],
    ],
    links: [
      [0, 1],
      [1, 2],
      [2, 3],
      [3, 4, 'Yes'],
      [3, 6, 'No'],
      [6, 2],
      [4, 5],
    ],
  });
  const { w, h } = b.page;
  b.tip(w / 2, h - 0.85, 'Swimlanes > Separator adds phases across the lanes, such as before and after the trip.', 5);
};

addStarters('cff', [
  { name: 'Starter diagram', build: orderProcess },
  { name: 'Hiring process', build: hiringProcess },
  { name: 'Expense approval', build: expenseApproval },
]);
