import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { companionRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { reachOfEnds } from '../../generators/business/timeline.ts';
import type { Period } from '../../generators/business/timeline-scale.ts';
import { isDay } from '../../lib/days.ts';
import { goneAmong } from '../gone.ts';
import { PageWork } from '../page-work.ts';
import { boxWithin, isAtRest, isSame } from '../place-in.ts';
import { covered, disorderOf } from './disorder.ts';
import { updateExpansion } from './expansion.ts';
import { freeInterval, freePlaceOf, type Place, putMarker, takePlace } from './free-place.ts';
import { datesFromPlace, datesOnto } from './marker-dates.ts';
import { crossings, isRowBody, partsAround, partsBeside, partsOn } from './marker-parts.ts';
import { hangsDown, markerBox, placeMarker } from './marker-place.ts';
import { nearestTimeline } from './nearest.ts';
import {
  captionsOn,
  datesLikeThoseOf,
  isDated,
  isInRow,
  isTimeline,
  type MarkerDates,
  markerDates,
  markerKind,
  recordOf,
  timelineParts,
} from './record.ts';
import { unlikeOthers } from './row.ts';
import { tidyPlaces } from './tidy.ts';

const hasOtherSize = (before: Page, { w, h }: Page): boolean => before.w !== w || before.h !== h;

/** So often markers make room for each other in one edit. */
const TURNS = 3;

const liesBeyond = (period: Period, { date, start = date, end = date }: MarkerDates): boolean =>
  start !== undefined && end !== undefined && (end < period.start || start > period.end);

const sizeOf = ({ style }: Shape): number | undefined => style?.char?.size;

/** Brings the markers of a page to their dates after an edit, or their dates to where the edit has put them. */
class Follow extends PageWork {
  /** All timelines and markers. */
  private readonly parts: ReadonlySet<string>;
  /** Titles and the like, which markers keep off. */
  private readonly captions: readonly string[];
  /** Those whose markers are placed anew. */
  private readonly timelines = new Set<string>();
  /** Markers to place beside these. */
  private readonly markers = new Set<string>();

  constructor(
    private readonly before: Page,
    draft: Page,
    changed: Set<string>,
    private readonly base: Page,
    private readonly isGoingOn: boolean,
  ) {
    super(draft, changed);
    const isPart = (id: string) => isTimeline(this.get(id)) || markerKind(this.get(id)) !== undefined;
    this.captions = [...captionsOn(base)];
    this.parts = new Set([...timelineParts(before), ...changed].filter(isPart));
  }

  run(gone: readonly string[]): void {
    const edited = [...this.parts].filter(id => this.changed.has(id));
    for (const id of edited) if (isTimeline(this.get(id)) && !this.isSteady(id)) this.timelines.add(id);
    const placed = hasOtherSize(this.before, this.base) ? this.parts : edited;
    for (const id of placed) if (isTimeline(this.get(id))) this.keepEndsInSight(id);
    this.replaceFirstOfGroups(edited);
    for (const id of edited) if (markerKind(this.get(id))) this.followMarker(id);
    for (const id of this.hostsOf(gone)) if (isTimeline(this.get(id))) this.keepEndsInSight(id);
    for (const id of this.parts) {
      const marker = this.get(id)!;
      const timeline = this.get(marker.sol!.tl);
      if (!markerKind(marker) || !isTimeline(timeline)) continue;
      if (!this.markers.has(id) && !this.timelines.has(timeline.id)) continue;
      placeMarker(this.page, timeline, marker, () => this.edit(id), this.hangsDown(timeline, marker));
    }
    if (!this.isGoingOn) {
      this.hideBeyond();
      for (const id of edited) if (!this.before.shapes[id]) this.uncover(id);
      const hosts = this.hostsOf(gone);
      this.likenRows(hosts);
      this.partTexts();
      this.makeRoomForNames();
      this.lowerNames(hosts);
      // What comes down to a bar has its dates where the others there have them, and that may ask for other places.
      for (let turn = 0; turn < TURNS && this.tidy(hosts); turn++) this.likenRows(hosts);
    }
    for (const id of this.parts) {
      const child = this.get(id)!;
      if (isTimeline(child) && (child.sol!.expandOf || child.sol!.expand)) {
        updateExpansion(this.page, child, () => this.edit(id));
      }
    }
    this.keepEqual(this.before);
  }

  /** Markers whose days their timeline doesn't show would read as if they were at its ends: they are hidden, which is told. */
  private hideBeyond(): void {
    const hidden: Shape[] = [];
    for (const id of this.parts) {
      const marker = this.get(id)!;
      const timeline = this.get(marker.sol!.tl);
      const { beyond } = marker.sol!;
      const isBeyond = isDated(marker) && isTimeline(timeline) && liesBeyond(recordOf(timeline), markerDates(marker));
      if (isBeyond === Boolean(beyond) || (isBeyond && marker.hidden)) continue;
      const own = this.edit(id);
      if (isBeyond) {
        own.hidden = true;
        own.sol!.beyond = true;
        hidden.push(own);
      } else {
        delete own.hidden;
        delete own.sol!.beyond;
      }
    }
    if (hidden.length === 0) return;
    const name = plainTextOf(hidden[0]!).trim();
    const which = hidden.length === 1 ? (name ? `"${name}" is` : '1 entry is') : `${hidden.length} entries are`;
    setTimeout(() => store.showToast(`${which} hidden: the timeline doesn't show these days.`));
  }

  /** Whether a marker on the bar of a timeline goes on beyond an end of it. */
  private reachesOut(id: string, timeline: Shape): boolean {
    const marker = this.get(id)!;
    if (marker.sol!.tl !== timeline.id || marker.hidden) return false;
    if (markerKind(marker) !== 'milestone' && !isInRow(marker)) return false;
    const { start, end } = recordOf(timeline);
    if (liesBeyond({ start, end }, markerDates(marker))) return false;
    return Object.values(markerDates(marker)).some(day => day !== undefined && (day < start || day > end));
  }

  /** The days at the ends of a timeline stand below its bar where a marker, or the end of the paper, is beside it. */
  private keepEndsInSight(id: string): void {
    const timeline = this.get(id)!;
    const { page } = this;
    const M = worldMatrix(page, timeline);
    const isOnPaper = ({ x, y }: Point) => x >= 0 && y >= 0 && x <= page.w && y <= page.h;
    const hasRoom = (reach: number) =>
      [-reach, timeline.w + reach].every(x => isOnPaper(apply(M, { x, y: timeline.h / 2 })));
    const isHidden = [...this.parts].some(part => this.reachesOut(part, timeline));
    // Where the bar itself leaves the paper, its ends are no better off below it.
    const isBelow = isHidden || (hasRoom(0) && !hasRoom(reachOfEnds(timeline)));
    if (isBelow === Boolean(timeline.sol!.endsBelow)) return;
    this.timelines.add(id);
    if (isBelow) this.edit(id).sol!.endsBelow = true;
    else delete this.edit(id).sol!.endsBelow;
  }

  /** A new bar that lies on a timeline hides none of the markers that stand there. */
  private uncover(id: string): void {
    const { tl, kind } = this.get(id)!.sol!;
    if (!this.before.shapes[tl ?? ''] || (kind !== 'interval' && kind !== 'elapsed')) return;
    const others = kind === 'interval' ? ['milestone', 'today'] : ['milestone', 'today', 'interval'];
    this.putBehind(id, ({ sol }) => sol?.tl === tl && others.includes(sol?.kind ?? ''));
  }

  /** The timelines whose markers have changed, or are gone. */
  private hostsOf(gone: readonly string[]): Set<string> {
    const changed = [...this.parts].filter(id => this.changed.has(id));
    const markers = [...changed.map(id => this.get(id)!), ...gone.map(id => this.before.shapes[id]!)];
    return new Set(markers.flatMap(({ sol }) => sol!.tl ?? []));
  }

  /** The dates of intervals on a bar stand in all of them, or above all. Says whether some have changed sides. */
  private likenRows(hosts: ReadonlySet<string>): boolean {
    let hasChanged = false;
    for (const host of hosts) {
      const timeline = this.get(host);
      if (!isTimeline(timeline)) continue;
      const markers = [...this.parts].map(id => this.get(id)!).filter(({ sol }) => sol!.tl === host);
      const { ids, areOut } = unlikeOthers(this.page, timeline, markers);
      for (const id of ids) {
        if (areOut) this.edit(id).sol!.datesOut = true;
        else delete this.edit(id).sol!.datesOut;
      }
      hasChanged ||= ids.length > 0;
    }
    return hasChanged;
  }

  /** Markers whose texts have come to lie on others by new dates or larger letters get another height. */
  private partTexts(): void {
    for (const id of this.parts) {
      const host = this.before.shapes[id];
      if (!host || !isTimeline(this.get(id))) continue;
      const all = [...this.parts].filter(part => this.get(part)!.sol!.tl === id);
      const moved = all.filter(part => {
        const was = this.before.shapes[part];
        if (!was) return false;
        if (Boolean(was.sol?.datesOut) !== Boolean(this.get(part)!.sol!.datesOut)) return true;
        if (sizeOf(was) !== sizeOf(this.get(part)!) || sizeOf(host) !== sizeOf(this.get(id)!)) return true;
        const hasPlace = markerKind(was) === 'milestone' || isInRow(was);
        return hasPlace && (this.timelines.has(id) || !isEqual(markerDates(was), markerDates(this.get(part)!)));
      });
      if (moved.length === 0) continue;
      // What the user had on others before stays there.
      const [before, now] = [covered(this.before, host, all), covered(this.page, this.get(id)!, all)];
      const isNew = (marker: string) => now.get(marker)?.some(other => !before.get(marker)?.includes(other));
      for (const marker of moved) if (isNew(marker)) this.raise(id, marker, all);
    }
  }

  /** A marker whose new name is crossed by more than the old one was finds another place. */
  private makeRoomForNames(): void {
    for (const id of this.parts) {
      const [was, marker] = [this.before.shapes[id], this.get(id)!];
      if (!was?.text || was.text === marker.text || !isDated(marker)) continue;
      const host = marker.sol.tl;
      const crossedOn = (page: Page): number => {
        const timeline = page.shapes[host];
        if (!isTimeline(timeline)) return Infinity;
        const others = [...this.parts].filter(other => other !== id);
        return crossings(partsOn(page, timeline, [id]), partsOn(page, timeline, others)) ?? Infinity;
      };
      if (crossedOn(this.page) > crossedOn(this.before)) this.findPlace(this.get(host)!, marker);
    }
  }

  /** A name that went up for others comes down when these are gone. */
  private lowerNames(hosts: ReadonlySet<string>): void {
    for (const id of this.parts) {
      const marker = this.get(id)!;
      const timeline = this.get(marker.sol!.tl);
      if (!marker.sol!.raise || !isInRow(marker) || !isTimeline(timeline) || !hosts.has(timeline.id)) continue;
      const others = [...this.parts].filter(other => other !== id);
      const place = freeInterval(timeline, marker, [
        ...partsOn(this.page, timeline, others),
        ...partsBeside(this.page, timeline, this.captions),
      ]);
      const isLower = place && place.lift === undefined && (place.raise ?? 0) < marker.sol!.raise;
      if (!isLower || place.headDown !== hangsDown(this.page, timeline, marker)) continue;
      takePlace(this.edit(id), place);
    }
  }

  /**
   * Where markers cover or cross each other since the edit, all make room that nobody has put where they are. Says whether
   * some did.
   */
  private tidy(hosts: ReadonlySet<string>): boolean {
    let hasMoved = false;
    for (const host of new Set([...this.timelines, ...hosts])) {
      const timeline = this.get(host);
      if (!isTimeline(timeline)) continue;
      const ids = [...this.parts].filter(id => isDated(this.get(id)) && this.get(id)!.sol!.tl === host);
      if (!this.timelines.has(host) && !ids.some(id => this.showsOther(id))) continue;
      const disorderOn = (page: Page) => {
        const on = page.shapes[host];
        return isTimeline(on)
          ? disorderOf(on, [
              partsBeside(page, on, [...this.parts, ...this.captions]),
              ...ids.map(id => partsOn(page, on, [id])),
            ])
          : 0;
      };
      const now = disorderOn(this.page);
      if (now === 0 || now <= disorderOn(this.before)) continue;
      const beside = partsBeside(this.page, timeline, [...this.parts, ...this.captions]);
      for (const [id, place] of tidyPlaces(this.page, timeline, ids, beside) ?? []) {
        this.put(timeline, id, place);
        hasMoved = true;
      }
    }
    return hasMoved;
  }

  /** Gives a marker a place, and puts it there. */
  private put(timeline: Shape, id: string, place: Place): void {
    const marker = this.edit(id);
    putMarker(this.page, timeline, marker, place);
  }

  /** Whether a marker is new, or has other days or letters than before. */
  private showsOther(id: string): boolean {
    const [was, marker] = [this.before.shapes[id], this.get(id)!];
    if (!was || !isEqual(was.text, marker.text) || sizeOf(was) !== sizeOf(marker)) return true;
    return (
      Boolean(was.sol?.datesOut) !== Boolean(marker.sol!.datesOut) || !isEqual(markerDates(was), markerDates(marker))
    );
  }

  private raise(host: string, id: string, all: readonly string[]): void {
    const timeline = this.get(host)!;
    // Another one may have made room meanwhile.
    if (!covered(this.page, timeline, all).has(id)) return;
    const marker = this.get(id)!;
    const others = all.filter(other => other !== id);
    let parts = [...partsOn(this.page, timeline, others), ...partsBeside(this.page, timeline, this.captions)];
    // Who puts an interval over another one wants both on the bar.
    if (isInRow(marker)) parts = parts.filter(part => !isRowBody(part));
    const place = freePlaceOf(timeline, marker, parts);
    if (!place || (place.lift !== undefined && isInRow(marker))) return;
    this.put(timeline, id, place);
  }

  /** Whether a timeline shows the same at the same place as before. */
  private isSteady(id: string): boolean {
    return (
      isEqual(this.before.shapes[id]?.sol?.timeline, this.get(id)!.sol!.timeline) &&
      isAtRest(this.before, this.page, id)
    );
  }

  /** A marker that stayed as it was while its timeline turned hangs as it hung. */
  private hangsDown(timeline: Shape, marker: Shape): boolean {
    const [host, was] = [this.before.shapes[timeline.id], this.before.shapes[marker.id]];
    const isLeft =
      host && was && was.angle === marker.angle && was.flipX === marker.flipX && was.flipY === marker.flipY;
    return isLeft && was.parent === marker.parent
      ? hangsDown(this.before, host, was)
      : hangsDown(this.page, timeline, marker);
  }

  /** Markers that kept the dates of one that is gone keep those of the next. */
  private replaceFirstOfGroups(edited: readonly string[]): void {
    const next = new Map<string, string>();
    for (const id of edited) {
      const first = this.base.shapes[id]?.sol?.sync;
      if (first === undefined || this.get(id)!.sol!.sync !== undefined || !this.before.shapes[id]) continue;
      const heir = next.get(first);
      if (heir === undefined) next.set(first, id);
      else this.edit(id).sol!.sync = heir;
    }
  }

  private followMarker(id: string): void {
    const marker = this.get(id)!;
    const timeline = this.get(marker.sol!.tl);
    const was = this.before.shapes[id];
    if (!isTimeline(timeline)) {
      this.join(marker, was);
      return;
    }
    if (was && !isEqual(markerDates(was), markerDates(marker))) this.setDates(id, markerDates(marker));
    else if (!this.timelines.has(timeline.id)) {
      const now = boxWithin(this.page, timeline, marker);
      const host = this.before.shapes[timeline.id];
      // A copy was where the dates are that it has from its original.
      const old =
        was && host && was.sol?.tl === timeline.id
          ? boxWithin(this.before, host, was)
          : markerBox(timeline, marker, hangsDown(this.page, timeline, marker));
      const isPutElsewhere = !isSame(old.x, now.x) || !isSame(old.w, now.w);
      if (isPutElsewhere && timeline.sol!.timeline!.autoUpdate === false) return;
      const dates = isPutElsewhere ? datesFromPlace(timeline, marker, old, now) : undefined;
      if (dates) this.setDates(id, dates);
      // A copy beside its original is named as that is.
      const all = [...this.parts].filter(part => this.get(part)!.sol!.tl === timeline.id);
      const isCopy = dates && !was && host && isDated(marker);
      if (isCopy && covered(this.page, timeline, all).has(id)) this.findPlace(timeline, this.edit(id));
    }
    this.markers.add(id);
  }

  /** A marker without a timeline belongs to the one that it is put next to. */
  private join(marker: Shape, was: Shape | undefined): void {
    const isMoved = !was || (isSame(was.w, marker.w) && !isAtRest(this.before, this.page, marker.id));
    const timeline = isMoved && !this.isGoingOn ? nearestTimeline(this.page, marker) : undefined;
    if (!timeline) return;
    const own = this.edit(marker.id);
    own.sol!.tl = timeline.id;
    const isNew = !was && isDated(own);
    if (isNew) own.sol = { ...datesLikeThoseOf(timeline), ...own.sol };
    // A copy from another timeline has its own dates, and only what is dragged gets that of its place.
    const { date, start, end } = marker.sol!;
    const isCopy = !was && (isDay(date) || (isDay(start) && isDay(end)));
    const onto = () => datesOnto(timeline, marker, boxWithin(this.page, timeline, marker));
    this.setDates(marker.id, isCopy ? markerDates(marker) : onto());
    if (!isNew) return;
    this.findPlace(timeline, own);
  }

  /** Puts a marker where there is room for it. */
  private findPlace(timeline: Shape, marker: Shape): void {
    const { id } = marker;
    const others = partsAround(
      this.page,
      timeline,
      [...this.parts, ...this.captions].filter(other => other !== id),
    );
    const place = freePlaceOf(timeline, marker, others);
    if (!place) return;
    this.put(timeline, id, place);
  }

  /** Gives a marker dates, and all that keep the same ones. */
  private setDates(id: string, dates: MarkerDates): void {
    const marker = this.get(id)!;
    const group = marker.sol!.sync ?? id;
    const alike = isDated(marker)
      ? [...this.parts].filter(other => isDated(this.get(other)) && (this.get(other)!.sol!.sync ?? other) === group)
      : [id];
    for (const other of alike) {
      this.markers.add(other);
      if (!isEqual(markerDates(this.get(other)!), dates)) Object.assign(this.edit(other).sol!, dates);
      if (dates.start !== undefined) this.setExpanded(other, dates);
    }
  }

  /** The timelines that show an interval at large begin and end with it. */
  private setExpanded(interval: string, { start, end }: MarkerDates): void {
    for (const id of this.parts) {
      const { sol } = this.get(id)!;
      if (sol!.expandSrc !== interval || !sol!.timeline) continue;
      const record = { ...sol!.timeline, start: start!, end: end! };
      if (isEqual(record, sol!.timeline)) continue;
      this.edit(id).sol!.timeline = record;
      this.timelines.add(id);
    }
  }
}

// Moved, turned, copied or brought to the front, a timeline takes along what is on it.
companionRules.push((page, shape) => {
  if (!isTimeline(shape)) return [];
  const { shapes } = plain(page);
  return Object.keys(shapes).filter(id => shapes[id]!.sol?.tl === shape.id);
});

recalcHooks.add(({ before, page, changed, base, isGoingOn }) => {
  if (!before) return;
  const gone = goneAmong(timelineParts, before, base, changed);
  const resized = hasOtherSize(before, base) ? timelineParts(base) : [];
  const isPart = (id: string) => isTimeline(base.shapes[id]) || markerKind(base.shapes[id]) !== undefined;
  if (gone.length > 0 || [...changed, ...resized].some(isPart)) {
    new Follow(before, page, changed, base, isGoingOn).run(gone);
  }
});
