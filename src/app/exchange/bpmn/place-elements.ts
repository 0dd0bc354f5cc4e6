import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import type { Doc, LineStyle, Page, Shape } from '../../core/types/index.ts';
import {
  BPMN_PPI,
  BPMN_TASK_TYPES,
  bpmnChildren,
  elementMaster,
  isDashed,
  isDrawnAsOther,
  isOpenActivity,
  LETTERS,
} from './elements.ts';
import { markEvent } from './event-marks.ts';
import { keepParts } from './kept-parts.ts';
import { placeLabel } from './place-label.ts';
import { headTo } from './pools.ts';
import { boundsOf, elementOf, labelOf, leaveOut, type Source, type ToPage } from './shown.ts';

/** Whether an element lies behind others: the lower, the farther. */
function depthOf(element: Element | undefined, shown: Element): number {
  const name = element?.localName ?? '';
  const behind = ['participant', 'lane', 'group'].indexOf(name);
  if (behind >= 0) return behind;
  if (element && isOpenActivity(element, shown)) return OPEN_ACTIVITY;
  // An event on the edge of an activity can be listed before that one.
  return name === 'boundaryEvent' ? 5 : 4;
}

const OPEN_ACTIVITY = 3;

const areaOf = (shown: Element): number => {
  const { w, h } = boundsOf(shown) ?? { w: 0, h: 0 };
  return w * h;
};

/** Places the shapes of a diagram; gives them by the ids of their elements. */
export function placeElements(
  doc: Doc,
  page: Page,
  shapes: readonly Element[],
  toPage: ToPage,
  source: Source,
): Map<string, Shape> {
  const placed = new Map<string, Shape>();
  const inOrder = shapes
    .map(shown => ({ shown, element: elementOf(shown, source) }))
    .map(entry => ({ ...entry, depth: depthOf(entry.element, entry.shown) }))
    // Of activities that hold others the smaller one lies in front.
    .sort((a, b) => a.depth - b.depth || (a.depth === OPEN_ACTIVITY ? areaOf(b.shown) - areaOf(a.shown) : 0));
  for (const { shown, element } of inOrder) {
    const box = boundsOf(shown);
    if (!element || !box) continue;
    const master = builtinMaster(elementMaster(element, shown) ?? '');
    if (!master) {
      if (!isOnlyFrame(element, shapes)) leaveOut(element, source);
      continue;
    }
    const { x, y } = toPage({ x: box.x + box.w / 2, y: box.y + box.h / 2 });
    const shape = placeMaster(doc, page, master, x, y, {
      w: Math.max(0.1, box.w / BPMN_PPI),
      h: Math.max(0.1, box.h / BPMN_PPI),
      text: textOfElement(element, source),
    });
    setLetters(shape);
    dress(shape, element, shown);
    // A pool stands for its process.
    const process = source.byId.get(element.getAttribute('processRef') ?? '');
    keepParts(shape, process ?? element, source);
    const label = labelOf(shown, toPage);
    if (label && master.id !== 'bpmn.pool') placeLabel(shape, label);
    placed.set(element.getAttribute('id')!, shape);
  }
  return placed;
}

/** Whether an element is there only to hold others, and these are shown themselves. */
function isOnlyFrame(element: Element, shapes: readonly Element[]): boolean {
  if (element.localName !== 'process') return false;
  const shown = new Set(shapes.map(shape => shape.getAttribute('bpmnElement')));
  const steps = Array.from(element.children).filter(child => elementMaster(child, child));
  return steps.every(step => shown.has(step.getAttribute('id')));
}

function textOfElement(element: Element, { byId }: Source): string {
  const name = element.getAttribute('name') ?? '';
  if (element.localName === 'textAnnotation') return bpmnChildren(element, 'text')[0]?.textContent?.trim() ?? '';
  if (element.localName !== 'group') return name;
  return byId.get(element.getAttribute('categoryValueRef') ?? '')?.getAttribute('value') || name;
}

/** Gives a shape letters for which a diagram has room. */
export function setLetters(shape: Shape): void {
  shape.style = { ...shape.style, char: { ...shape.style?.char, size: LETTERS } };
}

export function setLine(shape: Shape, line: LineStyle): void {
  shape.style = { ...shape.style, line: { ...shape.style?.line, ...line } };
}

/** Gives a shape what its element says beyond its text. */
function dress(shape: Shape, element: Element, shown: Element): void {
  const name = element.localName;
  shape.user = { ...shape.user, bpmnId: element.getAttribute('id')! };
  const type = shape.data?.find(({ key }) => key === 'TaskType');
  if (type && Object.hasOwn(BPMN_TASK_TYPES, name)) type.value = BPMN_TASK_TYPES[name]!;
  if (isDrawnAsOther(name)) shape.user.bpmnElement = name;
  if (name.endsWith('Event')) markEvent(shape, element);
  if (name === 'callActivity') setLine(shape, { weight: 3 });
  if (isDashed(element)) setLine(shape, { pattern: 2 });
  if (name !== 'participant' && name !== 'lane') return;
  shape.name = name === 'lane' ? 'Lane' : 'Pool';
  if (shown.getAttribute('isHorizontal') === 'false') headTo(shape, 'top');
}
