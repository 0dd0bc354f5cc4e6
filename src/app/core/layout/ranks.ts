import type { Diagram } from './diagram.ts';

/** The links that close a cycle, as text "from,to": following the shapes from the first, they lead back. */
function backLinks({ out, into, flowOrder }: Diagram): Set<string> {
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
  for (const node of flowOrder) if (into[node]!.length === 0) follow(node);
  for (const node of flowOrder) if (state[node] === 'new') follow(node);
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
