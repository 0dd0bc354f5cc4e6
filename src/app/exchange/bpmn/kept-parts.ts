import { BPMN_NS } from '../../lib/namespaces.ts';
import { parseXml } from '../../lib/xml.ts';
import { isLostMark, isShownMark } from './event-marks.ts';
import type { Source } from './shown.ts';

/*
 * Files say more of an element than a drawing shows: forms, conditions, and settings of the engine that runs the process. Its
 * shape keeps that as XML, in an element of the same name, and the next file has it again.
 */

interface Holder {
  user?: Record<string, string>;
}

const XMLNS = 'http://www.w3.org/2000/xmlns/';

const isOwn = ({ namespaceURI }: Element): boolean => namespaceURI === BPMN_NS;

/** What stands before the flows of an element, after them, and what an event waits for or sends. */
const FIRST = /^(?:documentation|extensionElements)$/;
const LAST = /^(?:conditionExpression|completionCondition|script|\w+LoopCharacteristics)$/;
const MARK = /^\w+EventDefinition$/;
/** What stands beside the processes for those that refer to it. */
const SHARED = /^(?:message|error|signal|escalation)$/;
/** What a drawing says itself. */
const TOLD =
  /^(?:id|name|default|attachedToRef|cancelActivity|isInterrupting|triggeredByEvent|associationDirection|gatewayDirection|isClosed)$/;
/** What says no more than nothing does. */
const USUAL = /^(?:startQuantity="1"|completionQuantity="1"|isForCompensation="false"|isExecutable="false")$/;

const sharedBy = (value: string, { byId }: Source): Element | undefined => {
  const element = byId.get(value);
  return element && SHARED.test(element.localName) ? element : undefined;
};

/** Takes out of an element what leads nowhere, and ids that would be there twice once its shape is copied. */
function clean(element: Element, source: Source): void {
  for (const { name, value } of isOwn(element) ? Array.from(element.attributes) : []) {
    const isId = name === 'id' && !SHARED.test(element.localName);
    if (isId || (/Ref$/.test(name) && !sharedBy(value, source))) element.removeAttribute(name);
  }
  const hasElements = element.children.length > 0;
  for (const node of Array.from(element.childNodes)) {
    if (node instanceof Element && !(isOwn(node) && /Ref$/.test(node.localName))) clean(node, source);
    else if (node.nodeType === Node.CDATA_SECTION_NODE) node.replaceWith(node.textContent ?? '');
    else if (node.nodeType !== Node.TEXT_NODE || (hasElements && !node.textContent?.trim())) node.remove();
  }
}

/** Whether the drawing says all of what an event waits for. */
const isPlain = (mark: Element): boolean =>
  !isLostMark(mark) && mark.children.length === 0 && Array.from(mark.attributes).every(({ name }) => name === 'id');

/** Keeps with a shape or a page what the file says of its element beyond what is drawn. */
export function keepParts(holder: Holder, element: Element, source: Source): void {
  const children = Array.from(element.children);
  const hasMarks = children.some(child => MARK.test(child.localName) && !isPlain(child));
  const parts = children.filter(
    child =>
      isOwn(child) &&
      (FIRST.test(child.localName) || LAST.test(child.localName) || (hasMarks && MARK.test(child.localName))),
  );
  const kept = element.cloneNode(false) as Element;
  for (const { name, value, namespaceURI } of Array.from(kept.attributes)) {
    const isLost = /Ref$/.test(name) && !sharedBy(value, source);
    if (!namespaceURI && (isLost || TOLD.test(name) || USUAL.test(`${name}="${value}"`))) kept.removeAttribute(name);
  }
  const flow = element.getAttribute('default');
  if (flow) {
    kept.setAttribute('default', flow);
    source.kept.add(element);
  }
  const keep = (part: Element) => {
    for (const one of [part, ...part.getElementsByTagName('*')]) source.kept.add(one);
    kept.append(part.cloneNode(true));
  };
  parts.forEach(keep);
  const inside = [kept, ...kept.getElementsByTagName('*')].filter(isOwn);
  const referred = inside.flatMap(one =>
    Array.from(one.attributes).flatMap(({ name, value }) => (/Ref$/.test(name) && sharedBy(value, source)) || []),
  );
  new Set(referred).forEach(keep);
  for (const child of Array.from(kept.children)) clean(child, source);
  const says =
    kept.children.length > 0 || Array.from(kept.attributes).some(({ namespaceURI }) => namespaceURI !== XMLNS);
  if (says) holder.user = { ...holder.user, bpmnKept: new XMLSerializer().serializeToString(kept) };
}

function readKept({ user }: Holder): Element | undefined {
  try {
    return user?.bpmnKept ? parseXml(user.bpmnKept).documentElement : undefined;
  } catch {
    return undefined;
  }
}

/** What is written of an element again. */
export interface KeptParts {
  attributes: Record<string, string>;
  /** The id that the flow had which is taken where no condition holds. */
  defaultFlow?: string | null;
  /** Before its flows, and after them. */
  first: string[];
  last: string[];
  /** What an event waits for or sends, and the name of that which the drawing shows. */
  marks: string[];
  shownMark?: string | undefined;
  /** What stands beside the processes, by id. */
  shared: ReadonlyMap<string, string>;
}

/** In one line, since lines are indented. */
const written = (element: Element): string => new XMLSerializer().serializeToString(element).replaceAll('\n', '&#10;');

/** Whether a shape keeps parts of another element than the one that it stands for now. */
export function hasOtherParts(holder: Holder, name: string): boolean {
  const kept = readKept(holder);
  return kept !== undefined && kept.localName !== name;
}

/** What a shape or a page keeps for an element of this name; nothing of it fits another one. */
export function keptParts(holder: Holder, name: string): KeptParts {
  const kept = readKept(holder);
  if (kept?.localName !== name) return { attributes: {}, first: [], last: [], marks: [], shared: new Map() };
  const attributes: Record<string, string> = {};
  for (const { name, value, prefix, namespaceURI } of Array.from(kept.attributes)) {
    // The prefix of the element itself has a meaning already.
    if (namespaceURI === XMLNS || name === 'default' || prefix === 'bpmn') continue;
    if (prefix && prefix !== 'xml') attributes[`xmlns:${prefix}`] = namespaceURI!;
    attributes[name] = value;
  }
  const children = Array.from(kept.children);
  const named = (names: RegExp) => children.filter(child => isOwn(child) && names.test(child.localName));
  return {
    attributes,
    defaultFlow: kept.getAttribute('default'),
    first: named(FIRST).map(written),
    last: named(LAST).map(written),
    marks: named(MARK).map(written),
    shownMark: named(MARK).find(isShownMark)?.localName,
    shared: new Map(named(SHARED).map(part => [part.id, written(part)])),
  };
}
