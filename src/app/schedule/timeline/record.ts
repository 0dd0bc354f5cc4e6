import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { addReference } from '../../core/registries/references.ts';
import type { Page, Shape, SolutionData } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { knownDay } from '../../generators/business/date-format.ts';
import { defaultPeriod, markerDateForm, type TimelineRecord } from '../../generators/business/timeline-scale.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The timeline that a marker stands on. */
    tl?: string;
    /** The first of the markers that keep the same dates; that one has no such field. */
    sync?: string;
    /** How far off the middle of its timeline an interval begins, in inches; on the bar when absent. */
    lift?: number;
    /** The place that a milestone was given by itself; it has it until the user gives it another one. */
    found?: { h: number; headDown: boolean };
    /** It is hidden because its timeline doesn't show its days. */
    beyond?: boolean;
    /** The timeline that this one shows a part of. */
    expandOf?: string;
    /** The interval that gives this timeline its dates. */
    expandSrc?: string;
  }
}

addReference({ at: 'sol.tl', stays: true });
addReference({ at: 'sol.expandOf', stays: true });
// Copies stand for themselves.
addReference({ at: 'sol.expandSrc' });
addReference({ at: 'sol.sync' });

export type MarkerKind = 'milestone' | 'interval' | 'today' | 'elapsed';

const TL_MARKER_KINDS: readonly string[] = ['milestone', 'interval', 'today', 'elapsed'];

/** A type's number and name. */
type Types = readonly (readonly [value: number, name: string])[];

const types = (...names: string[]): Types => names.map((name, value) => [value, name] as const);

export const TIMELINE_TYPES = types('Block', 'Arrow', 'Cylindrical', 'Line', 'Ruler', 'Divided');
export const MILESTONE_TYPES = types('Diamond', 'Circle', 'Pin', 'Line', 'Triangle', 'Square', 'Flag', 'Block Diamond');
export const INTERVAL_TYPES = types('Block', 'Bracket', 'Half Bracket', 'Cylindrical', 'Line', 'Rectangle', 'Bar');

type With<K extends keyof SolutionData> = Shape & { sol: Required<Pick<SolutionData, K>> };

export const isTimeline = (shape: Shape | undefined): shape is With<'timeline'> => shape?.sol?.timeline !== undefined;

/** What a shape marks on a timeline, be it on one or not. */
export function markerKind(shape: Shape | undefined): MarkerKind | undefined {
  const kind = shape?.sol?.kind;
  return kind !== undefined && TL_MARKER_KINDS.includes(kind) ? (kind as MarkerKind) : undefined;
}

export const isTimelineMarker = (shape: Shape | undefined): shape is With<'tl'> =>
  shape?.sol?.tl !== undefined && markerKind(shape) !== undefined;

/** Whether a shape marks days that the user chose. */
export const isDated = (shape: Shape | undefined): shape is With<'tl'> =>
  isTimelineMarker(shape) && (shape.sol!.kind === 'milestone' || shape.sol!.kind === 'interval');

/** What a timeline shows; days that a file gives in no readable form are today. */
export function recordOf({ sol }: Shape): TimelineRecord {
  const { start, end, ...rest } = sol?.timeline ?? defaultPeriod();
  return { ...rest, start: knownDay(start), end: knownDay(end) };
}

/** Lets a new marker write its dates in the order of its timeline. */
export function datesLikeThoseOf(timeline: Shape): Pick<SolutionData, 'fmt'> {
  const fmt = markerDateForm(recordOf(timeline));
  return fmt === 'mdy' ? {} : { fmt };
}

/** Gives a timeline of a draft page what it shows now. Markers that wrote their dates as it did go on doing so. */
export function setTimeline(page: Page, timeline: Shape, record: TimelineRecord): void {
  const [old, next] = [recordOf(timeline), record].map(markerDateForm);
  page.shapes[timeline.id]!.sol!.timeline = record;
  if (old === next) return;
  for (const { id, sol } of Object.values(plain(page).shapes)) {
    if (sol?.tl === timeline.id && isDated(page.shapes[id]) && (sol.fmt ?? 'mdy') === old)
      page.shapes[id]!.sol!.fmt = next!;
  }
}

const [BRACKET, HALF_BRACKET] = [1, 2];

/** The type that a marker is drawn in. */
export function markerType({ geom, master }: Shape): number {
  // One from the stencil has its outline from there.
  const own = geom ?? (master === undefined ? undefined : builtinMaster(master)?.geom);
  return Number((own?.t === 'gen' && own.p?.style) || 0);
}

/** Whether an interval is a line above its days, with feet on the timeline. */
export const isBracket = (shape: Shape): boolean =>
  shape.sol?.kind === 'interval' && [BRACKET, HALF_BRACKET].includes(markerType(shape));

/** Whether an interval lies on the bar of its timeline, where others may follow it. */
export const isInRow = (shape: Shape | undefined): boolean =>
  markerKind(shape) === 'interval' && !shape!.sol!.lift && !isBracket(shape!);

export interface MarkerDates {
  date?: string;
  start?: string;
  end?: string;
}

export function markerDates({ sol }: Shape): MarkerDates {
  if (sol?.kind === 'interval') return { start: sol.start, end: sol.end };
  return { date: sol?.date };
}

/** Ids of the timelines and their markers on a page that nobody changes in place. */
export const timelineParts = idsOfKind(shape => isTimeline(shape) || isTimelineMarker(shape));

/** Such as the title above a timeline. */
export const isCaption = (shape: Shape): boolean => Boolean(shape.beh?.isTextBox) && !shape.parent && hasText(shape);

export const captionsOn = idsOfKind(isCaption);
