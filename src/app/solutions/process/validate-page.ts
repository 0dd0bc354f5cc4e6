/*
 * Checks one page against the rule sets asked for and returns the issues found. validatePage joins
 * each process step with its connectors, then passes the page or these joined steps, with one
 * shared report callback, to the checks of the sets in use. The checks only read the page and name
 * a rule; report alone decides whether an issue comes of it, so ignoring, switching off and
 * merging repeats happen in one place.
 */
import { keptBounds } from '../../core/model/bounds.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { isBetweenPools } from '../../core/process/pools.ts';
import { laneAround, masterIdOf, processOf } from '../../core/process/steps.ts';
import type { Issue } from '../../core/store/state.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { doubledTags } from '../piping/doubled-tags.ts';
import { tagOf } from '../piping/tags.ts';
import { ruleById } from './rules.ts';

/** `words` say more than the rule's own text. */
type Report = (rule: string, shape?: Shape, words?: string) => void;

/** A step with the connectors that end and begin there. */
interface Joined {
  step: Shape;
  master: string;
  into: readonly Shape[];
  out: readonly Shape[];
}

/** What is wrong with a page by some rule sets, but for what the drawing ignores. */
export function validatePage(doc: Pick<Doc, 'validation'>, page: Page, sets: readonly string[]): Issue[] {
  const { ignored = [], disabled = [] } = doc.validation ?? {};
  const silent = new Set(ignored);
  const off = new Set(disabled);
  const issues = new Map<string, Issue>();
  const report: Report = (rule, shape, words) => {
    // Ids stored as ignored are matched against this text, so another format would bring ignored
    // issues back. An issue of a whole page has an empty middle: page p1 without a start gives
    // "p1::noStart". A second report with the same id replaces the first.
    const id = `${page.id}:${shape?.id ?? ''}:${rule}`;
    if (silent.has(id) || off.has(rule)) return;
    const { text, set } = ruleById(rule)!;
    issues.set(id, { id, page: page.id, ...(shape && { shape: shape.id }), rule, text: words ?? text, ruleSet: set });
  };

  const { steps, incoming, outgoing } = processOf(page);
  const joined = steps.map(step => ({
    step,
    master: masterIdOf(step),
    into: incoming.get(step.id) ?? [],
    out: outgoing.get(step.id) ?? [],
  }));
  const uses = (set: string) => sets.includes(set);
  // Two sets share this check; with both in use it still runs once.
  if (uses('flowchart') || uses('general')) checkConnectors(page, report);
  if (uses('flowchart')) checkFlowchart(joined, report);
  if (uses('cff')) checkLanes(page, steps, report);
  if (uses('bpmn')) {
    checkBpmn(joined, report);
    checkPools(page, report);
  }
  if (uses('general')) {
    checkStacks(page, report);
    for (const shape of doubledTags(page)) {
      report('doubledTag', shape, `The tag ${tagOf(shape)} stands on more than one component.`);
    }
  }
  return [...issues.values()];
}

/** Arrows of function models come from the edge of their page, or go there. */
const endsAtEdge = ({ conn, ...line }: Shape): boolean =>
  masterIdOf(line).startsWith('idef0.') && Boolean(conn?.begin || conn?.end);

function checkConnectors(page: Page, report: Report): void {
  for (const shape of Object.values(page.shapes)) {
    const { kind, conn } = shape;
    const isLoose = kind === 'line' && conn?.dynamic && !(conn.begin && conn.end);
    // One free end is enough to be loose. An idef0 arrow is let off only if its other end is
    // glued; with both ends free it is reported like any other.
    if (isLoose && !endsAtEdge(shape) && takesPart(page, shape)) report('connectorUnglued', shape);
  }
}

const REFERENCES = new Set(['flow.onPageRef', 'flow.offPageRef']);
/** Symbols that say all by their form. */
const MUTE = new Set([
  ...REFERENCES,
  ...['flow.or', 'flow.summingJunction', 'flow.merge', 'flow.extract', 'flow.collate', 'flow.sort'],
]);

const isStartEnd = (master: string): boolean => master === 'flow.startEnd' || master === 'flow.terminator';
const isDecision = (master: string): boolean => master === 'flow.decision' || master === 'audit.decision';

function checkFlowchart(joined: readonly Joined[], report: Report): void {
  const chart = joined.filter(({ master }) => master.startsWith('flow.'));
  // Also needed in the loop: steps without an incoming connector are reported only on a chart that
  // has a start or end, since without one noStartEnd already covers the page.
  const hasStartEnd = chart.some(({ master }) => isStartEnd(master));
  if (chart.length > 0 && !hasStartEnd) report('noStartEnd');
  for (const { step, master, into, out } of chart) {
    if (!into.length && !out.length && !REFERENCES.has(master)) report('notConnected', step);
    if (!hasText(step) && !MUTE.has(master)) report('noText', step);
    if (isDecision(master)) {
      if (out.length < 2) report('decisionBranches', step);
      // With no outgoing connectors `every` is true, so such a decision is reported for its
      // branches and not for labels as well.
      if (!out.every(hasText)) report('decisionLabels', step);
    } else if (isStartEnd(master)) {
      if (into.length && out.length) report('startEndBoth', step);
    } else if (hasStartEnd && out.length && !into.length) report('noIncoming', step);
  }
}

function checkLanes(page: Page, steps: readonly Shape[], report: Report): void {
  const isLane = ({ sol, cont }: Shape) => sol?.cff === 'lane' || cont?.kind === 'swimlane';
  // A page without a lane that takes part yields nothing, instead of one issue for each step.
  if (!Object.values(page.shapes).some(shape => isLane(shape) && takesPart(page, shape))) return;
  for (const step of steps) if (!laneAround(page, step)) report('notInLane', step);
}

const ACTIVITIES = new Set(['bpmn.task', 'bpmn.collapsedSub', 'bpmn.expandedSub']);
/** Gateways whose outgoing flows are chosen by conditions. */
const CHOICES = new Set(['bpmn.gateway', 'bpmn.exclusive', 'bpmn.inclusive']);

/**
 * Whatever is not a message flow or an association counts, so a line with some other master is
 * held to the rules for sequence flows too.
 */
const isSequenceFlow = (line: Shape): boolean => !/^bpmn\.(?:messageFlow|association)$/.test(masterIdOf(line));

function checkBpmn(joined: readonly Joined[], report: Report): void {
  const chart = joined.filter(({ master }) => master.startsWith('bpmn.'));
  for (const { step, master, into, out } of chart) {
    if (master === 'bpmn.start') {
      if (into.some(isSequenceFlow)) report('startIncoming', step);
      if (!out.length) report('startOutgoing', step);
    } else if (master === 'bpmn.end') {
      if (out.some(isSequenceFlow)) report('endOutgoing', step);
      if (!into.length) report('endIncoming', step);
    } else if (ACTIVITIES.has(master)) {
      if (!into.length && !out.length) report('activityDisconnected', step);
    } else if (CHOICES.has(master) || master === 'bpmn.parallel') {
      // Two connectors on either side will do: one in and two out splits, two in and one out
      // joins. One in and one out is reported.
      if (out.length < 2 && into.length < 2) report('gatewayBranches', step);
      const flows = out.filter(isSequenceFlow);
      // A single way out needs no condition, and a parallel gateway takes all of its flows, so
      // neither is asked for text.
      if (CHOICES.has(master) && flows.length > 1 && !flows.every(hasText)) report('gatewayConditions', step);
    }
  }
  if (chart.length > 0 && !chart.some(({ master }) => master === 'bpmn.start')) report('noStart');
}

function checkPools(page: Page, report: Report): void {
  const { at } = processOf(page);
  for (const line of Object.values(page.shapes)) {
    const { begin, end } = line.conn ?? {};
    // A line with a free end can't be placed in two pools, so both ends must be glued.
    if (!begin || !end || !isSequenceFlow(line) || !takesPart(page, line)) continue;
    const [from, to] = [begin, end].map(glue => at(glue) ?? page.shapes[glue.shape]);
    if (from && to && isBetweenPools(page, from, to)) report('flowBetweenPools', line);
  }
}

/** Boxes that differ by less are the same, in inches. */
const SAME = 0.01;

function checkStacks(page: Page, report: Report): void {
  const boxes = page.root.flatMap((id, order) => {
    const shape = page.shapes[id];
    if (!shape || shape.kind === 'line' || shape.cont || isScenery(shape) || !takesPart(page, shape)) return [];
    return { shape, order, ...keptBounds(page, shape) };
  });
  const isSame = (a: number, b: number) => Math.abs(a - b) < SAME;
  const upper = new Map<number, Shape>();
  // From left to right, each is compared only with those that begin where it does.
  boxes.sort((a, b) => a.x - b.x);
  for (const [i, a] of boxes.entries()) {
    // The sort lets the loop stop early: from a box at x = 1, one at 1.005 is compared, while one
    // at 1.02 ends the search.
    for (let j = i + 1; j < boxes.length && boxes[j]!.x - a.x < SAME; j++) {
      const b = boxes[j]!;
      if (!isSame(a.y, b.y) || !isSame(a.w, b.w) || !isSame(a.h, b.h)) continue;
      // The one later in page.root is reported. The order as key keeps a shape with several
      // matches to one entry: of three equal boxes at 0, 1 and 2, those at 1 and 2 are reported
      // and the lowest is not.
      const { order, shape } = a.order > b.order ? a : b;
      upper.set(order, shape);
    }
  }
  // Pairs were found from left to right; this puts the reports back in the order of page.root.
  for (const [, shape] of [...upper].sort(([a], [b]) => a - b)) report('duplicate', shape);
}
