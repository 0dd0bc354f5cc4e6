/*
 * Turns a timeline and its dated markers into rows of text: a header, a row for the timeline
 * itself, then one for each marker whose `sol.tl` is its id.
 */
import { plainTextOf } from '../../../core/model/rich-text.ts';
import type { Page, Shape } from '../../../core/types/index.ts';
import { isDated, recordOf, timelineParts } from '../record.ts';

/** A timeline of a plain page with its milestones and intervals, in the order of their dates. */
export function timelineTable(page: Page, timeline: Shape): string[][] {
  const { start, end } = recordOf(timeline);
  const markers = timelineParts(page)
    .map(id => page.shapes[id]!)
    .filter(shape => isDated(shape) && shape.sol!.tl === timeline.id)
    .map(shape => {
      // A missing day becomes an empty string, so a row keeps its four cells, and the sort, which
      // compares the third cell as text, puts it first.
      const { kind, date = '', start = '', end = '' } = shape.sol!;
      return kind === 'interval'
        ? ['Interval', plainTextOf(shape), start, end]
        : ['Milestone', plainTextOf(shape), date, ''];
    })
    .sort((a, b) => (a[2]! < b[2]! ? -1 : a[2]! > b[2]! ? 1 : 0));
  return [
    ['Type', 'Description', 'Start', 'Finish'],
    ['Timeline', plainTextOf(timeline) || timeline.name || 'Timeline', start, end],
    ...markers,
  ];
}
