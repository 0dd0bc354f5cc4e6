/*
 * Fills a builder's page with sample process diagrams, each one a function that adds shapes at
 * fixed places and then joins them. Positions are the centres of shapes in page inches, with y
 * growing downwards, so shapes that share an x or y line up and their connectors can run straight.
 * Shapes come before connectors, because joining needs the objects that adding returns. Plain
 * sequences go through a chain, while branches with a label are connected one by one.
 */
import type { StarterBuild } from '../template.ts';
import { arrowAt, boxPoint, chain, restyle, wire } from './joining.ts';

export const sdlDiagram: StarterBuild = b => {
  const x = 4.25;
  // After the string come the font size and the width of the text box, here 18 and 5.
  b.text(x, 0.55, 'Vending Machine', 18, 5, true);
  const start = b.add('sdl.start', x, 1.3, '');
  const idle = b.add('sdl.state', x, 2.3, 'Idle');
  const coin = b.add('sdl.input', x, 3.3, 'Coin');
  const credit = b.add('sdl.task', x, 4.3, 'Add to credit');
  const enough = b.add('sdl.decision', x, 5.4, 'Credit ≥ price?', { w: 1.5, h: 0.8 });
  const dispense = b.add('sdl.output', x, 6.6, 'Dispense item');
  const reset = b.add('sdl.task', x, 7.6, 'Reset credit');
  const again = b.add('sdl.state', x, 8.6, 'Idle');
  const waiting = b.add('sdl.state', 6.6, 5.4, 'Waiting');
  // The chain stops at the decision because its two exits carry labels; the main path resumes from
  // the dispensing step below.
  chain(b, [start, idle, coin, credit, enough]);
  b.connect(enough, dispense, 'Yes');
  b.connect(enough, waiting, 'No');
  chain(b, [dispense, reset, again]);
};

export const idef0Diagram: StarterBuild = b => {
  b.text(5.5, 0.6, 'A0  Make the Product', 18, 6, true);
  const activities = [
    ['Plan production', 2.6, 2.3],
    ['Make parts', 5.5, 3.9],
    ['Assemble and test', 8.4, 5.5],
  ] as const;
  // The order of the activities matters twice: it numbers the boxes A1 to A3, and the arrow rows
  // further down pick their box by its index here.
  const boxes = activities.map(([text, x, y], i) =>
    b.add('idef0.box', x, y, text, { w: 1.8, h: 1.1, data: { Node: `A${i + 1}` } }),
  );
  // Two labels serve three boxes: at i = 0 "Schedule" joins the first box to the second, at i = 1
  // "Parts" joins the second to the third. A further label would need a fourth box.
  for (const [i, text] of ['Schedule', 'Parts'].entries()) {
    const [from, to] = [boxes[i]!, boxes[i + 1]!];
    wire(b, [from, boxPoint(from, 1, 0.35)], [to, boxPoint(to, 0, 0.35)], 'idef0.output', text);
  }
  const arrows = [
    ['idef0.input', 'Orders', 0, 'left', 1.1],
    ['idef0.control', 'Budget', 0, 'top', 0.75],
    ['idef0.control', 'Drawings', 1, 'top', 0.85],
    ['idef0.output', 'Product', 2, 'right', 1.2],
    ['idef0.mechanism', 'Test crew', 2, 'bottom', 1.05],
    ['idef0.mechanism', 'Machines', 1, 'bottom', 0.95],
  ] as const;
  for (const [master, text, i, side, length] of arrows) {
    arrowAt(b, master, boxes[i]!, side, length, text, master === 'idef0.output');
  }
};

export const epcDiagram: StarterBuild = b => {
  const x = 5.5;
  const received = b.add('epc.event', x, 1, 'Customer order received', { w: 1.8 });
  const check = b.add('epc.function', x, 2.15, 'Check order');
  const sales = b.add('epc.orgUnit', x + 2.35, 2.15, 'Sales');
  const order = b.add('epc.info', x - 2.35, 2.15, 'Order');
  const split = b.add('epc.xor', x, 3.15);
  const accepted = b.add('epc.event', x - 1.65, 4.05, 'Order accepted');
  const rejected = b.add('epc.event', x + 1.65, 4.05, 'Order rejected');
  const ship = b.add('epc.function', x - 1.65, 5.15, 'Ship goods');
  const notify = b.add('epc.function', x + 1.65, 5.15, 'Notify customer');
  const join = b.add('epc.xor', x, 6.15);
  const processed = b.add('epc.event', x, 7.1, 'Order processed');
  const flow = { master: 'epc.flow' };
  // Both chains share the split and the join, so the second one adds just the rejected branch
  // between them.
  chain(b, [received, check, split, accepted, ship, join, processed], flow);
  chain(b, [split, rejected, notify, join], flow);
  for (const part of [sales, order]) b.connect(part, check, '', { master: 'epc.assign' });
};

export const tqmDiagram: StarterBuild = b => {
  b.text(5.4, 0.8, 'Incoming Material Inspection', 18, 6, true);
  const y = 3;
  const supplier = b.add('tqm.supplier', 1.1, y, 'Supplier');
  const receive = b.add('tqm.process', 2.9, y, 'Receive materials');
  // The symbol gets an empty text and its caption is a separate text 0.45 above it, so moving one
  // in this layout means moving the other.
  const inspect = b.add('tqm.inspection', 4.55, y, '');
  b.text(4.55, y - 0.45, 'Inspect', 9, 1);
  const pass = b.add('tqm.decision', 6.1, y, 'Pass?');
  const build = b.add('tqm.process', 7.9, y, 'Build product');
  const customer = b.add('tqm.customer', 9.7, y, 'Customer');
  const giveBack = b.add('tqm.process', 6.1, 5.9, 'Return to supplier');
  const storage = b.add('tqm.storage', 7.9, 5.9, '');
  const flow = { master: 'tqm.flow' };
  chain(b, [supplier, receive, inspect, pass], flow);
  b.connect(pass, build, 'Yes', flow);
  b.connect(build, customer, '', flow);
  b.connect(pass, giveBack, 'No', flow);
  b.connect(giveBack, supplier, '', flow);
  b.connect(build, storage, 'Surplus', flow);
};

export const sixSigmaDiagram: StarterBuild = b => {
  b.text(5.5, 0.6, 'Reduce Order Errors', 18, 6, true);
  // Centres run from 1.7 to 9.3 in steps of 1.9; at a width of 1.8 this leaves a gap of 0.1
  // between neighbours. The index is also part of the master's name.
  for (let i = 0; i < 5; i++) b.add(`six.dmaic${i}`, 1.7 + 1.9 * i, 1.5, undefined, { w: 1.8, h: 0.65 });
  b.add('six.sipoc', 5.5, 3.75, undefined, { w: 9, h: 2.4 });
  // The three charts are centred at 2.2, 5.5 and 8.8, so the middle one lies under the wide table
  // above.
  for (const [i, chart] of ['pareto', 'control', 'capability'].entries()) {
    b.add(`six.${chart}`, 2.2 + 3.3 * i, 6.75, undefined, { w: 2.6, h: 1.6 });
  }
};

export const itilDiagram: StarterBuild = b => {
  b.text(5.25, 0.8, 'Incident to Release', 18, 6, true);
  const user = b.add('itil.User', 1.2, 3, 'User');
  const desk = b.add('itil.Headset', 3.1, 3, 'Service Desk');
  const incident = b.add('itil.TriangleAlert', 5.1, 3, 'Incident Management');
  const problem = b.add('itil.Bug', 7.1, 3, 'Problem Management');
  const change = b.add('itil.RefreshCcw', 9.3, 3, 'Change Management');
  const records = b.add('itil.Database', 6.1, 5.7, 'CMDB');
  const release = b.add('itil.Rocket', 9.3, 5.7, 'Release Management');
  b.connect(user, desk, 'Reports');
  b.connect(desk, incident, 'Logs');
  b.connect(incident, problem, 'Recurring');
  b.connect(problem, change, 'Fix');
  b.connect(change, release, 'Approved');
  // These links to the shared records run straight and get another line pattern, which sets them
  // apart from the labelled main flow.
  for (const each of [incident, problem, change]) {
    restyle(b.connect(each, records, '', { route: 'straight' }), { pattern: 2 });
  }
};
