import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { PertFigures } from '../../generators/business/pert-node.ts';
import { readNumber } from '../../lib/read-number.ts';
import { rounded } from '../../lib/round.ts';
import { criticalPath, type Link, type Plan, type Times } from './critical-path.ts';

/** Whether a shape is a task with figures, and not the legend that explains them. */
export function isPertBox(shape: Shape | undefined): shape is Shape & { sol: { pert: PertFigures } } {
  if (!shape?.sol?.pert || shape.kind === 'line') return false;
  const geom = geomOf(store.doc, shape);
  return geom.t !== 'gen' || !geom.p?.legend;
}

/** The number of a duration, whatever unit is written behind it; nothing where none can be read. */
function readDuration(text: string): number | undefined {
  const value = readNumber(text.replace(/\p{L}+\.?\s*$/u, ''));
  return value >= 0 ? value : undefined;
}

const typedDuration = ({ sol }: Shape): string => (sol?.pert?.dur ?? '').trim();

const durationOf = (shape: Shape): number => readDuration(typedDuration(shape)) ?? 0;

const numberText = (value: number): string => String(rounded(value, 2));

/** The tasks of a page and what hangs on them, with the lines between these. */
function network(page: Page): { nodes: Shape[]; links: Link[] } {
  const lines = Object.values(page.shapes).flatMap((shape): Link[] => {
    const from = shape.conn?.begin?.shape ?? '';
    const to = shape.conn?.end?.shape ?? '';
    if (shape.kind !== 'line' || !page.shapes[from] || !page.shapes[to] || !takesPart(page, shape)) return [];
    return [{ id: shape.id, from, to }];
  });
  const nodes = new Set(Object.keys(page.shapes).filter(id => isPertBox(page.shapes[id])));
  for (let size = -1; size !== nodes.size; ) {
    size = nodes.size;
    for (const { from, to } of lines) {
      if (nodes.has(from)) nodes.add(to);
      else if (nodes.has(to)) nodes.add(from);
    }
  }
  return {
    nodes: [...nodes].map(id => page.shapes[id]!),
    links: lines.filter(({ from, to }) => from !== to && nodes.has(from)),
  };
}

const CRITICAL = { color: '#d63b2f', weight: 2 };
const USUAL = { color: '@dk1', weight: 0.75 };

const figuresOf = ({ es, ef, ls, lf }: Times): PertFigures => ({
  es: numberText(es),
  ef: numberText(ef),
  ls: numberText(ls),
  lf: numberText(lf),
  slack: numberText(ls - es),
});

const showsFigures = (node: Shape, figures: PertFigures): boolean =>
  Object.entries(figures).every(([key, value]) => node.sol?.pert?.[key as keyof PertFigures] === value);

function colour(page: Page, id: string, look: typeof USUAL): void {
  const { line } = plain(page.shapes[id]!).style ?? {};
  if (line?.color === look.color && line.weight === look.weight) return;
  const target = page.shapes[id]!;
  target.style = { ...target.style, line: { ...line, ...look } };
}

/** Writes a plan onto a draft page, and touches only what shows something else. */
function write(page: Page, nodes: readonly Shape[], links: readonly Link[], { times, critical }: Plan): void {
  for (const node of nodes.filter(isPertBox)) {
    const figures = { dur: node.sol.pert.dur || '0', ...figuresOf(times.get(node.id)!) };
    if (!showsFigures(node, figures)) Object.assign(page.shapes[node.id]!.sol!.pert!, figures);
  }
  for (const { id } of links) colour(page, id, critical.has(id) ? CRITICAL : USUAL);
  bringForward(page, links, critical);
}

/** Where lines share their way, the critical ones lie on top: all keep the places that links have in the page's order. */
function bringForward(page: Page, links: readonly Link[], critical: ReadonlySet<string>): void {
  const { root } = plain(page);
  const isLink = new Set(links.map(({ id }) => id));
  const own = root.filter(id => isLink.has(id));
  const ordered = [...own.filter(id => !critical.has(id)), ...own.filter(id => critical.has(id))];
  if (ordered.every((id, i) => id === own[i])) return;
  const next = ordered.values();
  page.root = root.map(id => (isLink.has(id) ? next.next().value! : id));
}

/** When the tasks can take place; nothing when the links go round in a loop. */
const planOf = (nodes: readonly Shape[], links: readonly Link[]) =>
  criticalPath(
    nodes.map(node => ({ id: node.id, duration: isPertBox(node) ? durationOf(node) : 0 })),
    links,
  );

/** Writes the dates of its tasks onto a draft page, and marks the critical path. */
export function markCriticalPath(page: Page): void {
  const { nodes, links } = network(plain(page));
  const plan = planOf(nodes, links);
  if (plan) write(page, nodes, links, plan);
}

/** Whether all tasks of a page show what follows from their durations and links, and not what somebody typed. */
function isCalculated(nodes: readonly Shape[], plan: Plan | undefined): boolean {
  const boxes = nodes.filter(isPertBox);
  return (
    boxes.length > 0 &&
    boxes.every(box => (plan ? showsFigures(box, figuresOf(plan.times.get(box.id)!)) : box.sol.pert.es))
  );
}

/** Once they have been calculated, the dates and the critical path of a draft page follow an edit; `base` is what it left. */
export function followEdit(before: Page, base: Page, page: Page): void {
  const old = network(before);
  const was = planOf(old.nodes, old.links);
  if (!isCalculated(old.nodes, was)) return;
  const { nodes, links } = network(base);
  const plan = planOf(nodes, links);
  if (!plan) return;
  write(page, nodes, links, plan);
  const isLink = new Set(links.map(({ id }) => id));
  for (const id of was?.critical ?? []) if (!isLink.has(id) && base.shapes[id]) colour(page, id, USUAL);
}

/** Works out the dates of the tasks on the current page, marks the critical path and tells the user. */
export function calculatePert(): void {
  const { nodes, links } = network(store.docPage);
  if (nodes.length === 0) {
    store.showToast('There are no PERT boxes on this page.');
    return;
  }
  const plan = planOf(nodes, links);
  if (!plan) {
    store.showToast(
      "The links go round in a loop, so the critical path can't be worked out. Remove a link that points back to an earlier task.",
    );
    return;
  }
  store.exec('Calculate Critical Path', (_, page) => write(page, nodes, links, plan));
  const none = plan.critical.size === 0 ? ' (no links are on it)' : '';
  const result = `Project length: ${numberText(plan.length)}. The critical path is marked in red${none}.`;
  const unread = nodes
    .filter(isPertBox)
    .map(typedDuration)
    .filter(text => text && readDuration(text) === undefined);
  const list = [...new Set(unread)].map(text => `"${text}"`).join(', ');
  store.showToast(list ? `${result} What is no number counts as 0: ${list}.` : result);
}
