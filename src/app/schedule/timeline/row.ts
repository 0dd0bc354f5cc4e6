import type { Shape } from '../../core/types/index.ts';
import { intervalLabels } from '../../generators/business/timeline-labels.ts';
import { roomInBody } from '../../generators/business/timeline-markers.ts';
import { isInRow, markerType } from './record.ts';

/** Whether the dates of an interval have room in its body; nothing when none are shown. */
function hasRoom(interval: Shape): boolean | undefined {
  const { datesOut: _, ...sol } = interval.sol!;
  const { dates } = intervalLabels({ ...interval, sol }, interval.w, interval.h, roomInBody(markerType(interval)));
  return dates && dates.isInBody === true;
}

/**
 * The intervals on the bar of a timeline, among its markers, whose dates have to change sides: all have them in their bodies,
 * or none.
 */
export function unlikeOthers(markers: readonly Shape[]): { ids: string[]; areOut: boolean } {
  const row = markers.filter(isInRow).map(marker => ({ marker, hasRoom: hasRoom(marker) }));
  const areOut = row.some(({ hasRoom }) => hasRoom === false);
  const unlike = row.filter(({ marker, hasRoom }) => hasRoom && Boolean(marker.sol!.datesOut) !== areOut);
  return { ids: unlike.map(({ marker }) => marker.id), areOut };
}
