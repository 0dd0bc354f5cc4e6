import type { Page, Shape } from '../../core/types/index.ts';
import { intervalLabels } from '../../generators/business/timeline-labels.ts';
import { roomInBody, symbolWidth } from '../../generators/business/timeline-markers.ts';
import { measuredWidth } from '../../generators/text-width.ts';
import { boxWithin } from '../place-in.ts';
import { isInRow, markerType } from './record.ts';

interface Reach {
  from: number;
  to: number;
}

const around = ({ x, w }: { x: number; w: number }, width: number): Reach => ({
  from: x + (w - width) / 2,
  to: x + (w + width) / 2,
});

/** Where the dates of an interval would stand in its body; nothing when none are shown, null when they have no room there. */
function datesIn(page: Page, timeline: Shape, interval: Shape): Reach | null | undefined {
  const { datesOut: _, ...sol } = interval.sol!;
  const { dates } = intervalLabels({ ...interval, sol }, interval.w, interval.h, roomInBody(markerType(interval)));
  if (!dates?.isInBody) return dates && null;
  return around(boxWithin(page, timeline, interval), measuredWidth(dates.text, dates.size));
}

/**
 * The intervals on the bar of a timeline, among its markers, whose dates have to change sides: all have them in their bodies,
 * or none, as when milestones stand on some.
 */
export function unlikeOthers(
  page: Page,
  timeline: Shape,
  markers: readonly Shape[],
): { ids: string[]; areOut: boolean } {
  const milestones = markers.filter(({ sol, hidden }) => sol!.kind === 'milestone' && !hidden);
  const symbols = milestones.map(marker =>
    around(boxWithin(page, timeline, marker), symbolWidth(marker.w, markerType(marker))),
  );
  const row = markers.filter(isInRow).map(marker => {
    const body = around(boxWithin(page, timeline, marker), marker.w);
    return { marker, body, dates: datesIn(page, timeline, marker) };
  });
  const isHidden = ({ from, to }: Reach, own: Shape) => {
    const others = row.flatMap(({ marker, body }) => (marker === own || marker.hidden ? [] : body));
    return [...symbols, ...others].some(other => other.from < to && from < other.to);
  };
  const areOut = row.some(({ dates, marker }) => dates === null || (dates && isHidden(dates, marker)));
  const unlike = row.filter(({ marker, dates }) => dates && Boolean(marker.sol!.datesOut) !== areOut);
  return { ids: unlike.map(({ marker }) => marker.id), areOut };
}
