import type { GanttDef, GanttLink, GanttTask, LinkType } from './definition.ts';
import { type Outline, outlineOf } from './outline.ts';

const TYPES = new Set<unknown>(['FS', 'SS', 'FF', 'SF'] satisfies LinkType[]);

export const linkTypeOf = ([, , type]: GanttLink): LinkType => (TYPES.has(type) ? type! : 'FS');

export const linkLag = ([, , , lag]: GanttLink): number => Number(lag) || 0;

export const countsWorkDays = ([, , , , days]: GanttLink): boolean => days === 'work';

export function makeLink(from: number, to: number, type: LinkType = 'FS', lag = 0, inWorkDays = false): GanttLink {
  if (type === 'FS' && lag === 0) return [from, to];
  return inWorkDays && lag !== 0 ? [from, to, type, lag, 'work'] : [from, to, type, lag];
}

/**
 * The order in which the dates of tasks follow from each other. Every task is two events: it begins (2i) and is placed
 * (2i + 1). A summary begins before its subtasks and is placed after them, so a link to or from it counts for them all.
 */
export interface Sequence {
  /** Links by the place of the task that follows. */
  incoming: GanttLink[][];
  /** Events in order; those in or behind a loop are missing. */
  events: number[];
}

type Places = ReadonlyMap<number, number>;

export const placesOf = (tasks: readonly GanttTask[]): Places => new Map(tasks.map(({ id }, i) => [id, i]));

/** For each event, the events that wait for it. */
function waiting(tasks: readonly GanttTask[], links: readonly GanttLink[], { parent }: Outline, places: Places) {
  const next: number[][] = Array.from({ length: 2 * tasks.length }, () => []);
  for (const [i, above] of parent.entries()) {
    next[2 * i]!.push(2 * i + 1);
    if (above < 0) continue;
    next[2 * above]!.push(2 * i);
    next[2 * i + 1]!.push(2 * above + 1);
  }
  for (const [from, to] of links) next[2 * places.get(from)! + 1]!.push(2 * places.get(to)!);
  return next;
}

export function sequenceOf(tasks: readonly GanttTask[], links: readonly GanttLink[], outline: Outline): Sequence {
  const places = placesOf(tasks);
  const next = waiting(tasks, links, outline, places);
  const awaited = new Int32Array(next.length);
  for (const events of next) for (const event of events) awaited[event]!++;
  const events: number[] = [];
  for (let event = 0; event < next.length; event++) if (awaited[event] === 0) events.push(event);
  for (let at = 0; at < events.length; at++) {
    for (const event of next[events[at]!]!) if (--awaited[event]! === 0) events.push(event);
  }
  const incoming: GanttLink[][] = tasks.map(() => []);
  for (const link of links) incoming[places.get(link[1])!]!.push(link);
  return { incoming, events };
}

/** Whether one event comes before another. */
function leadsTo(next: readonly (readonly number[])[], from: number, to: number): boolean {
  const seen = new Set([from]);
  for (const event of seen) {
    if (event === to) return true;
    for (const later of next[event]!) seen.add(later);
  }
  return false;
}

/**
 * Whether following links forward from a task reaches another, or its summary or subtasks: a link back would close a
 * loop.
 */
export function linksReach({ tasks, links }: Pick<GanttDef, 'tasks' | 'links'>, from: number, to: number): boolean {
  const places = placesOf(tasks);
  const [a, b] = [places.get(from), places.get(to)];
  if (a === undefined || b === undefined) return false;
  const known = links.filter(([p, q]) => places.has(p) && places.has(q));
  return leadsTo(waiting(tasks, known, outlineOf(tasks), places), 2 * a, 2 * b + 1);
}

/** The links that close a loop with those before them in the list. */
export function loopingLinks(
  tasks: readonly GanttTask[],
  links: readonly GanttLink[],
  outline: Outline,
  { events }: Sequence,
): GanttLink[] {
  if (events.length === 2 * tasks.length) return [];
  const inOrder = new Set(events);
  const places = placesOf(tasks);
  const begins = (id: number) => 2 * places.get(id)!;
  // Only what is caught in loops has to be looked at link by link.
  const isCaught = ([from, to]: GanttLink) => !inOrder.has(begins(from) + 1) && !inOrder.has(begins(to));
  const free = links.filter(link => !isCaught(link));
  const next = waiting(tasks, free, outline, places);
  return links.filter(isCaught).filter(([from, to]) => {
    if (leadsTo(next, begins(to), begins(from) + 1)) return true;
    next[begins(from) + 1]!.push(begins(to));
    return false;
  });
}
