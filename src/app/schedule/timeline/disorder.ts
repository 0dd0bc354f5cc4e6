import type { Page, Shape } from '../../core/types/index.ts';
import { collide, isOverMarks, isRowBody, marksOf, type Part, partsOn } from './marker-parts.ts';
import { isInRow, markerKind } from './record.ts';

/**
 * The markers of a page whose texts lie on other texts, on intervals, or on the dates of a timeline: its milestones, and
 * intervals that stand off the bar. Each comes with the markers, or the timeline, that it lies on.
 */
export function covered(page: Page, timeline: Shape, ids: readonly string[]): Map<string, readonly string[]> {
  const marks = marksOf(timeline);
  const parts = ids.map(id => ({
    id,
    parts: partsOn(page, timeline, [id]).filter(({ is }) => is === 'text' || is === 'body'),
  }));
  const under = ({ id, parts: own }: (typeof parts)[number]): string[] => {
    const marker = page.shapes[id];
    if (markerKind(marker) !== 'milestone' && !marker?.sol?.lift && !isInRow(marker)) return [];
    // Intervals that overlap on the bar are still to be read.
    const isOver = (a: Part, b: Part) => !(isRowBody(a) && isRowBody(b)) && collide(a, b);
    const isOn = (other: readonly Part[]) => other.some(part => own.some(text => isOver(text, part)));
    const others = parts.filter(other => other.id !== id && isOn(other.parts)).map(other => other.id);
    return isOverMarks(own, marks) ? [timeline.id, ...others] : others;
  };
  return new Map(parts.map(part => [part.id, under(part)] as const).filter(([, others]) => others.length > 0));
}

/**
 * How bad it is that texts or bars cover each other, that a line runs through a text, or through a bar off the timeline, and
 * that an interval is far from the bar which could be nearer with its name beside it.
 */
const DISORDER = { covered: 10, crossed: 3, passed: 1, far: 0.5 };

/** In inches from the middle of the timeline. */
const FAR = 2;

const isFar = ({ is, isAside, bottom, top }: Part): boolean =>
  is === 'body' && !isAside && Math.max(-bottom, top) > FAR;

/** Says how much of a marker covers or crosses others, or the dates below a timeline. */
export function disorderOn(timeline: Shape): (marker: readonly Part[], others: readonly Part[]) => number {
  const marks = marksOf(timeline);
  return (marker, others) => {
    let sum = (isOverMarks(marker, marks) ? DISORDER.covered : 0) + (marker.some(isFar) ? DISORDER.far : 0);
    for (const a of marker) {
      for (const b of others) {
        if ((a.is === 'line' && b.is === 'line') || (isRowBody(a) && isRowBody(b)) || !collide(a, b)) continue;
        if (a.is !== 'line' && b.is !== 'line') sum += DISORDER.covered;
        else sum += a.is === 'text' || b.is === 'text' ? DISORDER.crossed : DISORDER.passed;
      }
    }
    return sum;
  };
}

/** How much of the markers of a timeline covers or crosses others, given the parts of each. */
export function disorderOf(timeline: Shape, markers: readonly (readonly Part[])[]): number {
  const disorder = disorderOn(timeline);
  return markers.reduce((sum, parts, i) => sum + disorder(parts, markers.slice(i + 1).flat()), 0);
}
