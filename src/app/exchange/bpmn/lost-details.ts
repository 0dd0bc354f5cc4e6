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

const SETTINGS: Kind<Element> = [
  ({ localName, children }) => localName === 'extensionElements' && children.length > 0,
  "element with another program's settings",
  "elements with other programs' settings",
];

/** Counts what of some elements of a file a drawing doesn't have; empty when that is nothing. */
export const lostDetails = (elements: readonly Element[]): string => countKinds(elements, [...DETAILS, SETTINGS]);

/** The same for what no drawing shows. */
export const unseenDetails = (elements: readonly Element[]): string => countKinds(elements, DETAILS);
