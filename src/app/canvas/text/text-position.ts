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
  return [node, within(node, position.at(-1)!)];
}

const within = (node: Node, offset: number) =>
  Math.min(offset, node instanceof Text ? node.length : node.childNodes.length);

/** Does something that puts texts into other elements, and selects them again. */
export function keepSelection(work: () => void): void {
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  work();
  if (!anchorNode || !focusNode) return;
  selection?.setBaseAndExtent(anchorNode, within(anchorNode, anchorOffset), focusNode, within(focusNode, focusOffset));
}
