import type { Point, Rect } from '../../core/types/index.ts';
import { BPMN_PPI, bpmnChildren } from './elements.ts';

export interface Source {
  /** All elements with an id, by it. */
  byId: ReadonlyMap<string, Element>;
  /** How many elements of a name no shape stands for. */
  leftOut: Map<string, number>;
  /** What shapes keep for the next file, and elements whose default flow they know. */
  kept: Set<Element>;
}

/** The element that a shape or an edge of a diagram shows. */
export const elementOf = (shown: Element, { byId }: Source): Element | undefined =>
  byId.get(shown.getAttribute('bpmnElement') ?? '');

export function leaveOut({ localName }: Element, { leftOut }: Source): void {
  leftOut.set(localName, (leftOut.get(localName) ?? 0) + 1);
}

/** A number from an attribute; a missing one is 0. */
const numberAt = (element: Element, name: string): number => Number(element.getAttribute(name) || 0);

const isFinitePoint = ({ x, y }: Point): boolean => Number.isFinite(x) && Number.isFinite(y);

/** Where a shape or a label is shown. */
export function boundsOf(shown: Element): Rect | undefined {
  const [bounds] = bpmnChildren(shown, 'Bounds');
  if (!bounds) return undefined;
  const [x, y, w, h] = ['x', 'y', 'width', 'height'].map(name => numberAt(bounds, name)) as [
    number,
    number,
    number,
    number,
  ];
  return [x, y, w, h].every(Number.isFinite) ? { x, y, w, h } : undefined;
}

export const waypointsOf = (edge: Element): Point[] =>
  bpmnChildren(edge, 'waypoint')
    .map(point => ({ x: numberAt(point, 'x'), y: numberAt(point, 'y') }))
    .filter(isFinitePoint);

/** From the units of a diagram to page inches. */
export type ToPage = (p: Point) => Point;

/** Where the text of a shape or connector is shown on the page, if the file says so. */
export function labelOf(shown: Element, toPage: ToPage): Rect | undefined {
  const [label] = bpmnChildren(shown, 'BPMNLabel');
  const box = label && boundsOf(label);
  return box && box.w > 0 && box.h > 0 ? { ...toPage(box), w: box.w / BPMN_PPI, h: box.h / BPMN_PPI } : undefined;
}
