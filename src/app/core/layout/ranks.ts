import type { Diagram } from './diagram.ts';

/** At so many shapes it is tried to begin. */
const MAX_TRIED = 100;
/** So many fewer links lead back where a cycle begins at another shape than the first. */
const CLEARLY = 2;

/**
 * The links that close a cycle, as text "from,to". A cycle begins at the first shape unless clearly fewer links lead back
 * when it begins elsewhere.
 */
function backLinks(diagram: Diagram): Set<string> {
  const { flowOrder } = diagram;
  const first = followed(diagram, flowOrder);
  if (first.size === 0) return first;
  const asTheyStand = diagram.isRound ? null : upwards(diagram);
  let fewest = first;
  for (const start of flowOrder.slice(0, MAX_TRIED)) {
    if (fewest.size === 1) break;
    const other = followed(diagram, [start, ...flowOrder.keys()]);
    if (other.size < fewest.size) fewest = other;
  }
  const isKept = (back: Set<string> | null) => back !== null && back.size < fewest.size + CLEARLY;
  return [asTheyStand, first].find(isKept) ?? fewest;
}

/**
 * The links that lead to an earlier shape as they stand now, if each of them closes a cycle: a drawing that has been laid
 * out stays as it is.
 */
function upwards({ out, flowOrder }: Diagram): Set<string> | null {
  const places: number[] = [];
  for (const [i, node] of flowOrder.entries()) places[node] = i;
  const isUp = (from: number, to: number) => places[to]! < places[from]!;
  const up = out.flatMap((next, node) => next.filter(to => isUp(node, to)).map(to => [node, to] as const));
  if (up.length > MAX_TRIED) return null;
  const leadsOn = (from: number, to: number) => {
    const reached = new Set([from]);
    // What is added while the loop runs is visited too.
    for (const node of reached) for (const next of out[node]!) if (!isUp(node, next)) reached.add(next);
    return reached.has(to);
  };
  return up.every(([from, to]) => leadsOn(to, from)) ? new Set(up.map(link => link.join())) : null;
}

/** The links that lead back when the others are followed from some shapes, one after the other. */
function followed({ out, into }: Diagram, starts: readonly number[]): Set<string> {
  const back = new Set<string>();
  const state: ('new' | 'open' | 'done')[] = out.map(() => 'new');
  const follow = (start: number) => {
    // A stack of its own: a long chain of shapes would exhaust that of the calls.
    const path = [{ node: start, next: 0 }];
    state[start] = 'open';
    while (path.length > 0) {
      const top = path.at(-1)!;
      const child = out[top.node]![top.next++];
      if (child === undefined) {
        state[top.node] = 'done';
        path.pop();
      } else if (state[child] === 'open') back.add(`${top.node},${child}`);
      else if (state[child] === 'new') {
        state[child] = 'open';
        path.push({ node: child, next: 0 });
      }
    }
  };
  for (const node of starts) if (state[node] === 'new' && into[node]!.length === 0) follow(node);
  for (const node of starts) if (state[node] === 'new') follow(node);
  return back;
}

/** The layer of each shape, from 0: below every shape that leads to it, but for the links that close a cycle. */
export function layerRanks(diagram: Diagram): number[] {
  const { out, into, flowOrder } = diagram;
  const back = backLinks(diagram);
  const isForward = (from: number, to: number) => !back.has(`${from},${to}`);
  const ranks = out.map(() => 0);
  const waiting = into.map((parents, node) => parents.filter(parent => isForward(parent, node)).length);
  const ready = flowOrder.filter(node => waiting[node] === 0);
  // What joins while the loop runs is visited too.
  for (const node of ready) {
    for (const child of out[node]!) {
      if (!isForward(node, child)) continue;
      ranks[child] = Math.max(ranks[child]!, ranks[node]! + 1);
      if (--waiting[child]! === 0) ready.push(child);
    }
  }
  return ranks;
}
