/*
 * Builds the general starters, from simple blocks and flowcharts to process, data flow, audit and
 * onboarding diagrams. Shapes are placed by hand at fixed points and kept in constants, then
 * joined. Plain sequences go through one helper that leaves labels empty, so a decision ends a
 * sequence and its ways out are connected one by one with "Yes" and "No". Two of the flowcharts
 * are reached by name through an exported list.
 */
import type { Starter, StarterBuild } from '../template.ts';
import { chain } from './joining.ts';

export const basicDiagram: StarterBuild = b => {
  b.text(5.5, 0.8, 'Basic Diagram', 24, 5, true);
  const idea = b.add('basic.roundRect', 1.9, 3, 'Idea', { w: 1.8, h: 1.2, size: 16 });
  const plan = b.add('basic.ellipse', 5.5, 3, 'Plan', { w: 1.8, h: 1.2, size: 16, quick: { c: 2, s: 3 } });
  // The height is about 1.8 × √3 / 2 = 1.56, that of a regular hexagon 1.8 wide from corner to
  // corner. The star below keeps its proportions in the same way, 2.2 to 2.09.
  const build = b.add('basic.hexagon', 9.1, 3, 'Build', { w: 1.8, h: 1.56, size: 16, quick: { c: 3, s: 3 } });
  const launch = b.add('basic.star5', 5.5, 6.25, 'Launch', { w: 2.2, h: 2.09, size: 16, quick: { c: 4, s: 3 } });
  // White letters are lost on yellow.
  launch.style = { ...launch.style, char: { ...launch.style?.char, color: '@dk1' } };
  // The link from Build to Launch stays out of the chain because its beginning is then moved to
  // the middle of the hexagon's lower side.
  chain(b, [idea, plan, build]);
  // A hexagon has its connection points at its corners.
  b.connect(build, launch).conn!.begin = { shape: build.id, rel: { x: 0.5, y: 1 } };
};

/**
 * The arrows are shapes, not connectors, so nothing glues them to the blocks and the spacing is
 * kept by the numbers alone. Input ends at 1.7 + 1.1 = 2.8 and the arrow begins at 3.4 - 0.45 =
 * 2.95; the other gaps are 0.15 too. Changing a width means moving its neighbours.
 */
export const blockDiagram: StarterBuild = b => {
  b.add('basic.rectangle', 1.7, 4.25, 'Input', { w: 2.2, h: 2.2, size: 20 });
  b.add('arrow.right', 3.4, 4.25, '', { w: 0.9, h: 0.8 });
  b.add('basic.rectangle', 5.5, 4.25, 'Processing', { w: 3, h: 3.4, size: 20, quick: { c: 2, s: 3 } });
  b.add('arrow.right', 7.6, 4.25, '', { w: 0.9, h: 0.8 });
  b.add('basic.rectangle', 9.3, 4.25, 'Output', { w: 2.2, h: 2.2, size: 20 });
};

export const flowchart: StarterBuild = b => {
  const start = b.add('flow.startEnd', 4.25, 1.2, 'Start');
  const needs = b.add('flow.process', 4.25, 2.5, 'Gather needs');
  const approved = b.add('flow.decision', 4.25, 4, 'Approved?', { w: 1.4, h: 1 });
  const build = b.add('flow.process', 4.25, 5.6, 'Build the solution');
  const report = b.add('flow.document', 4.25, 7, 'Write the report');
  const end = b.add('flow.startEnd', 4.25, 8.5, 'End');
  const revise = b.add('flow.process', 6.8, 4, 'Revise the plan');
  // Stops at the decision, whose two ways out need labels that a chain cannot give.
  chain(b, [start, needs, approved]);
  b.connect(approved, build, 'Yes');
  b.connect(approved, revise, 'No');
  // Closes the loop: a refusal goes through the revision back to the gathering of needs, and so
  // comes to the decision again.
  b.connect(revise, needs);
  chain(b, [build, report, end]);
};

const approvalProcess: StarterBuild = b => {
  b.text(4.25, 0.7, 'Request Approval', 20, 5, true);
  const needed = b.add('flow.startEnd', 4.25, 1.6, 'Request needed');
  const form = b.add('flow.process', 4.25, 2.9, 'Fill in the request form');
  const review = b.add('flow.process', 4.25, 4.2, 'Manager reviews it');
  const approved = b.add('flow.decision', 4.25, 5.6, 'Approved?', { w: 1.4, h: 1 });
  const order = b.add('flow.process', 4.25, 7.1, 'Order and notify');
  const done = b.add('flow.startEnd', 4.25, 8.4, 'Done');
  const comments = b.add('flow.process', 6.8, 5.6, 'Return with comments');
  chain(b, [needed, form, review, approved]);
  b.connect(approved, order, 'Yes');
  b.connect(approved, comments, 'No');
  // Returns to the form rather than to the manager, so a corrected request passes through the
  // review once more.
  b.connect(comments, form);
  b.connect(order, done);
  b.tip(2.3, 9.8, 'Point to a shape and click one of its blue arrows to add the next step, already connected.', 3.5);
  b.tip(6.2, 9.8, 'Double-click a connector to label it, such as Yes or No.', 3.5);
};

const troubleshooting: StarterBuild = b => {
  b.text(4.25, 0.7, 'Printer Troubleshooting', 20, 5, true);
  const problem = b.add('flow.startEnd', 4.25, 1.5, "Printer won't print", { w: 1.4 });
  const isOn = b.add('flow.decision', 4.25, 2.8, 'Is it on?', { w: 1.4, h: 0.9 });
  const hasPaper = b.add('flow.decision', 4.25, 4.3, 'Paper loaded?', { w: 1.5, h: 0.9 });
  const testPage = b.add('flow.process', 4.25, 5.7, 'Print a test page');
  const didPrint = b.add('flow.decision', 4.25, 7.1, 'Did it print?', { w: 1.5, h: 0.9 });
  const fixed = b.add('flow.startEnd', 4.25, 8.5, 'Fixed');
  const turnOn = b.add('flow.process', 6.8, 2.8, 'Turn it on');
  const loadPaper = b.add('flow.process', 6.8, 4.3, 'Load paper');
  const support = b.add('flow.process', 6.8, 7.1, 'Call support');
  b.connect(problem, isOn);
  // In each row: the decision, where "Yes" leads, where "No" leads. The "Yes" targets lie below in
  // the main column, the "No" targets to the right at the same height.
  const decisions = [
    [isOn, hasPaper, turnOn],
    [hasPaper, testPage, loadPaper],
    [didPrint, fixed, support],
  ] as const;
  for (const [decision, yes, no] of decisions) {
    // Brings the label nearer to the decision, which leaves the lower part of the line free for
    // the remedy that joins there.
    b.connect(decision, yes, 'Yes').conn!.textPos = 0.25;
    b.connect(decision, no, 'No');
  }
  // The remedies join the line below the label "Yes", so that none runs along a "No".
  b.connect(turnOn, hasPaper, '', { aPoint: 2, bPoint: 0 });
  b.connect(loadPaper, testPage, '', { aPoint: 2, bPoint: 0 });
  // Both ways out of the paper question meet at the test page, so one connector is enough to lead
  // on to the last decision.
  b.connect(testPage, didPrint);
  b.tip(4.25, 9.8, 'Design > Re-Layout Page tidies a flowchart after you add steps. Undo puts it back as it was.', 4.6);
};

/**
 * The two builds are not exported themselves; other modules get them through this list.
 */
export const flowcharts: readonly Starter[] = [
  { name: 'Approval process', build: approvalProcess },
  { name: 'Troubleshooting guide', build: troubleshooting },
];

export const bpmnDiagram: StarterBuild = b => {
  const task = { w: 1.5, h: 1.1 };
  const received = b.add('bpmn.start', 0.9, 5, 'Order received');
  const check = b.add('bpmn.task', 2.9, 5, 'Check stock', task);
  const inStock = b.add('bpmn.exclusive', 5, 5, 'In stock?');
  // No way leads down from the gateway, where its question stands.
  const backOrder = b.add('bpmn.task', 7.5, 2.4, 'Back-order', task);
  const ship = b.add('bpmn.task', 7.5, 5, 'Ship order', task);
  const done = b.add('bpmn.end', 9.9, 5, 'Done');
  // The label is optional: rows of two give undefined for it. A back-order leads on to shipping,
  // so both answers end at "Done".
  const links = [
    [received, check],
    [check, inStock],
    [inStock, ship, 'Yes'],
    [inStock, backOrder, 'No'],
    [ship, done],
    [backOrder, ship],
  ] as const;
  for (const [from, to, label] of links) b.connect(from, to, label, { master: 'bpmn.sequence' });
};

/**
 * Every flow begins or ends at the process. In a data flow diagram, entities and stores do not
 * exchange data directly, so a new flow should pass through a process as well.
 */
export const dataFlow: StarterBuild = b => {
  const customer = b.add('dfd.entity', 1.6, 2.5, 'Customer', { w: 1.8, h: 1.1 });
  const placeOrder = b.add('dfd.process', 5.5, 2.5, '1.0 Place order', { w: 2, h: 2 });
  const warehouse = b.add('dfd.entity', 9.4, 2.5, 'Warehouse', { w: 1.8, h: 1.1 });
  const orders = b.add('dfd.store', 5.5, 6, 'D1 Orders', { w: 2.2, h: 0.7 });
  b.connect(customer, placeOrder, 'Order details', { master: 'dfd.flow' });
  b.connect(placeOrder, orders, 'New order', { master: 'dfd.flow' });
  b.connect(placeOrder, warehouse, 'Pick list', { master: 'dfd.flow' });
};

export const auditDiagram: StarterBuild = b => {
  b.text(4.25, 0.7, 'Purchasing Audit', 20, 5, true);
  const order = b.add('audit.document', 4.25, 1.8, 'Purchase order');
  const review = b.add('audit.process', 4.25, 3.2, 'Review PO');
  const approved = b.add('audit.decision', 4.25, 4.7, 'Approved?', { w: 1.4, h: 0.9 });
  const sign = b.add('audit.manualOp', 4.25, 6.2, 'Sign and file');
  const file = b.add('audit.file', 4.25, 7.7, 'File');
  const buyer = b.add('audit.process', 6.6, 4.7, 'Return to buyer');
  // The tick mark and the note stand at the height of the review, 3.2, and are joined to nothing.
  // Moving the review means moving them too.
  b.add('audit.tickmark', 3.4, 3.2);
  // Its bracket opens towards the review.
  b.add('audit.annotation', 2.2, 3.2, 'Verify totals and vendor', { w: 1.6, h: 0.6 }).flipX = true;
  chain(b, [order, review, approved]);
  b.connect(approved, sign, 'Yes');
  b.connect(sign, file);
  b.connect(approved, buyer, 'No');
  b.connect(buyer, review);
};

/**
 * Icon, text of the person's step and task in the box above. The position in the list sets the
 * column.
 */
const ONBOARDING = [
  ['ico.UserPlus', 'Candidate accepts', 'Paperwork'],
  ['ico.Mail', 'HR sends welcome', 'Accounts'],
  ['ico.Briefcase', 'IT sets up laptop', 'Equipment'],
  ['ico.Users', 'Team introduction', 'Buddy'],
  ['ico.UserCheck', 'Manager check-in', 'Goals'],
] as const;

export const workFlow: StarterBuild = b => {
  b.text(5.5, 0.8, 'New Hire Onboarding', 22, 6, true);
  // Centre of a column: 1.3, 3.4, 5.5, 7.6 and 9.7 for the five entries, with the middle one under
  // the title. A sixth would fall at 11.8.
  const at = (i: number) => 1.3 + 2.1 * i;
  const people = ONBOARDING.map(([icon, text], i) => b.add(icon, at(i), 5.6, text, { w: 0.9, h: 0.9 }));
  for (const [i, person] of people.entries()) {
    // The first person has no one before. The others are joined from the right side of one icon to
    // the left side of the next.
    if (i > 0) b.connect(people[i - 1]!, person, '', { aPoint: 1, bPoint: 3 });
  }
  // Uses the same index as the people, so each box stands right above its person and the connector
  // runs straight up.
  for (const [i, [, , task]] of ONBOARDING.entries()) {
    const step = b.add('basic.rectangle', at(i), 2.8, task, { w: 1.5, h: 0.9 });
    b.connect(people[i]!, step, '', { aPoint: 0, bPoint: 2 });
  }
};
