import { countKinds, type Kind } from './count-kinds.ts';
import { isLostMark } from './event-marks.ts';

const isFilled =
  (name: RegExp) =>
  (element: Element): boolean =>
    name.test(element.localName) && element.textContent !== '';

/** What drawings have no place for. */
const DETAILS: readonly Kind<Element>[] = [
  [isLostMark, 'mark of an event', 'marks of events'],
  [({ localName }) => /LoopCharacteristics$/.test(localName), 'loop mark', 'loop marks'],
  [element => element.hasAttribute('default'), 'mark of a default flow', 'marks of default flows'],
  [isFilled(/^conditionExpression$/), 'condition', 'conditions'],
  [isFilled(/^time(?:Date|Duration|Cycle)$/), 'time of a timer', 'times of timers'],
  [isFilled(/^script$/), 'script', 'scripts'],
  [isFilled(/^documentation$/), 'description', 'descriptions'],
];

/** Says what of the elements of a file the drawing doesn't have; empty when that is nothing. */
export function lostDetails(elements: readonly Element[]): string {
  const list = countKinds(elements, DETAILS);
  return list && `Not in the drawing: ${list}.`;
}
