import { genGeom } from '../../core/catalogue/master.ts';
import { masterIdOf } from '../../core/process/steps.ts';
import type { Shape } from '../../core/types/index.ts';

/** The marks that events of a drawing can show, by the element that stands for them. */
const MARKS: Readonly<Record<string, string>> = {
  timerEventDefinition: 'timer',
  messageEventDefinition: 'message',
  errorEventDefinition: 'error',
  terminateEventDefinition: 'terminate',
};

/** Events between start and end that show a mark by themselves. */
const MARKED_MASTERS: Readonly<Record<string, string>> = { 'bpmn.timer': 'timer', 'bpmn.messageEvent': 'message' };

const isDefinition = ({ localName }: Element): boolean => /EventDefinition(?:Ref)?$/.test(localName);

export const isShownMark = ({ localName }: Element): boolean => Object.hasOwn(MARKS, localName);

/** The first thing that an event waits for or sends, of those that can be shown. */
const shownDefinition = (event: Element): Element | undefined => Array.from(event.children).find(isShownMark);

/** Draws what an event waits for or sends. */
export function markEvent(shape: Shape, event: Element): void {
  const marker = MARKS[shownDefinition(event)?.localName ?? ''];
  const throws = /^(?:end|intermediateThrow)Event$/.test(event.localName);
  if (!marker || (!throws && MARKED_MASTERS[masterIdOf(shape)] === marker)) return;
  const isBetween = !/^(?:start|end)Event$/.test(event.localName);
  shape.geom = genGeom('bpmnEvent', { marker, ...(isBetween && { ring: 'double' }), ...(throws && { throws }) });
}

/** Whether an element is what an event waits for or sends, and no drawing shows it. */
export const isLostMark = (element: Element): boolean =>
  isDefinition(element) &&
  /Event$/.test(element.parentElement?.localName ?? '') &&
  shownDefinition(element.parentElement!) !== element;

/** The element for the mark that an event shows. */
export function definitionOf({ geom, ...shape }: Shape): string | undefined {
  const marker = geom?.t === 'gen' && geom.g === 'bpmnEvent' ? geom.p?.marker : MARKED_MASTERS[masterIdOf(shape)];
  return Object.keys(MARKS).find(name => MARKS[name] === marker);
}
