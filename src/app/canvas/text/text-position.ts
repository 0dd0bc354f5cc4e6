/** A place between characters or elements, as the numbers of the nodes on the way to it: it holds in any copy. */
export type Position = readonly number[];

export function positionOf(root: Node, node: Node, offset: number): Position {
  const steps = [offset];
  for (let at = node; at !== root; at = at.parentNode!)
    steps.unshift([...at.parentNode!.childNodes].indexOf(at as ChildNode));
  return steps;
}

/** The node and the offset that a range takes. */
export function placeAt(root: Node, position: Position): [Node, number] {
  let node = root;
  for (const step of position.slice(0, -1)) node = node.childNodes[step] ?? node;
  const length = node instanceof Text ? node.data.length : node.childNodes.length;
  return [node, Math.min(position.at(-1)!, length)];
}
