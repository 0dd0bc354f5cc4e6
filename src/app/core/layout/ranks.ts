import type { Diagram } from './diagram.ts';

/** With more shapes a cycle begins at the first of them. */
const MAX_TRIED = 200;
/** So many fewer links lead back where a cycle begins at another shape than the first. */
const CLEARLY = 2;

/**
 * The links that close a cycle, as text "from,to". What nothing leads to comes first; a cycle begins at the first shape
 * unless clearly fewer links lead back when it begins elsewhere.
 */
function backLinks(diagram: Diagram): Set<string> {
  const { flowOrder } = diagram;
  const usual = followed(diagram, flowOrder);
  let best = usual;
  if (flowOrder.length > MAX_TRIED) return usual;
  for (const first of flowOrder) {
    if (best.size <= 1) break;
    const other = followed(diagram, [first, ...flowOrder]);
    if (other.size < best.size) best = other;
  }
  return best.size <= usual.size - CLEARLY ? best : usual;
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
