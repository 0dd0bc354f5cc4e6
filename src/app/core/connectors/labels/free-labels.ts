import { isEqual } from '../../equal.ts';
import { inflateRect } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { labelWay } from '../../model/label-point.ts';
import { isOnLockedLayer } from '../../model/locked-layers.ts';
import { hasText, plainTextOf } from '../../model/rich-text.ts';
import type { WorkPage } from '../../model/work-page.ts';
import { effectiveStyle } from '../../style/effective.ts';
import { inOneLine } from '../../style/label-box.ts';
import { wordWidth } from '../../style/word-width.ts';
import { themeOf } from '../../theme/resolve.ts';
import type { Shape } from '../../types/index.ts';
import { copiesOnOriginals } from '../on-originals.ts';
import { isOnlyRedrawn } from '../redrawn.ts';
import { routingBatch } from '../route/obstacles.ts';
import { HINDERS, LabelCosts, REACH } from './label-costs.ts';
import { besideLine, type Place, placeOf, placesOn } from './label-places.ts';
import { isTextFree, usualOffset } from './placed-texts.ts';

/** With more texts in an edit than this only those of its own lines are looked at. */
const MAX_BESIDE = 60;
/** A text that left the middle of its line moves on only for a place that is better by this. */
const LOYAL = 0.25;

/**
 * The texts of connectors that an edit changed, or that it got in the way of, move along their lines to a place where they
 * can be read, the nearest to the middle, and beside their lines where there is none on them. Those that the user placed
 * stay.
 */
export function freeLabels(work: WorkPage): void {
  const { page, index, before } = work;
  if (index.of('labels').length === 0) return;
  const copies = copiesOnOriginals(work);
  const moved = new Set([...work.changed, ...work.replaced].filter(id => !copies.has(id)));
  const isFree = (line: Shape | undefined) => line !== undefined && isTextFree(work.doc, page, line);
  const own = [...moved].filter(id => !work.carried.has(id) && isFree(work.get(id)));
  const beside = new Set<string>();
  for (const id of moved) {
    const shape = work.get(id);
    if (!shape || beside.size > MAX_BESIDE || (shape.kind !== 'line' && isOnlyRedrawn(work, id))) continue;
    const old = before?.shapes[id];
    for (const place of [work.bounds(shape), ...(old ? [shapeBounds(before!, old)] : [])]) {
      for (const { id } of index.lines.near(inflateRect(place, REACH))) {
        if (!moved.has(id) && hasText(work.get(id)!)) beside.add(id);
      }
    }
  }
  const met = beside.size > MAX_BESIDE ? [] : [...beside].filter(id => isFree(work.get(id)));
  // What went along with its line stays there, unless something else has come under it.
  for (const id of work.carried.keys()) if (!copies.has(id) && isFree(work.get(id))) met.push(id);
  if (own.length + met.length === 0) return;
  const edit = work.isSteady && before ? { page, before, changed: work.changed } : undefined;
  routingBatch(() => {
    const labels = new Labels(work, new LabelCosts(work, moved, own));
    const inOrder = (ids: string[]) => ids.sort((a, b) => index.order.get(a)! - index.order.get(b)!);
    for (const id of inOrder(own)) labels.free(work.get(id)!);
    for (const id of inOrder(met)) {
      const line = work.get(id)!;
      if (isOnLockedLayer(page, line)) continue;
      if (labels.isHidden(line)) labels.free(line);
      else if (line.conn!.textFree && !work.carried.has(id)) labels.letReturn(line);
    }
  }, edit);
}

/** Finds places for the texts of connectors. */
class Labels {
  constructor(
    private readonly work: WorkPage,
    private readonly costs: LabelCosts,
  ) {}

  /** Moves a line's text to where it can be read best. */
  free(given: Shape): void {
    const { costs } = this;
    const line = inOneLine(given);
    costs.waiting.delete(line.id);
    const extent = costs.extentOf(line);
    if (!extent) return;
    const home = this.homeOf(line);
    let [best, least]: [Place, number] = [home, costs.at(line, home)];
    const choose = (places: readonly Place[], more = 0) => {
      for (const place of places) {
        if (least <= Math.max(0, more)) break;
        const cost = costs.at(line, place) + more;
        if (cost < least - 1e-6) [best, least] = [place, cost];
      }
    };
    const now = placeOf(line);
    if (this.isLoyal(line)) choose([now], (isEqual(now.offset, home.offset) ? 0 : HINDERS.beside) - LOYAL);
    if (least > 0) {
      const way = labelWay(line);
      const on = placesOn(way, extent);
      choose([...costs.betweenLifelines(way), ...on].map(at => ({ at, offset: home.offset })));
      const beside = home.offset ? [] : on.flatMap(at => besideLine(way, at, extent));
      choose(beside, HINDERS.beside);
      // In a gap that is narrower than its words a text would cover the shapes.
      if (least >= HINDERS.covers) {
        const broken = this.inShortLines(line);
        if (broken) {
          this.put(broken.line, broken.place);
          return;
        }
        choose(
          beside.flatMap(place => costs.past(line, place) ?? []),
          HINDERS.beside,
        );
      }
    }
    this.put(line, best);
  }

  /** A line whose text is broken into lines that have room in the gap, and their place on it or beside it. */
  private inShortLines(line: Shape): { line: Shape; place: Place } | undefined {
    const { work, costs } = this;
    const way = labelWay(line);
    const whole = costs.extentOf(line);
    if (!whole || line.text!.paras.length > 1 || !/\S\s+\S/.test(plainTextOf(line))) return undefined;
    const style = effectiveStyle(work.doc, line, themeOf(work.doc, work.page));
    const { marginL = 2, marginR = 2 } = style.block;
    const word = wordWidth(line, style) / 72;
    for (const width of [Math.max(word, 0.55 * whole.w), word]) {
      const textWidth = Math.round(1000 * (width + (marginL + marginR + 1) / 72)) / 1000;
      const broken = { ...line, conn: { ...line.conn!, textWidth } };
      const extent = costs.extentOf(broken);
      if (!extent) continue;
      const home = this.homeOf(line);
      const places = home.offset ? [home] : [home, ...besideLine(way, 0.5, extent)];
      const place = places.find(place => costs.at(broken, place) < HINDERS.crossed);
      if (place) return { line: broken, place };
    }
    return undefined;
  }

  private homeOf(line: Shape): Place {
    return { at: 0.5, offset: usualOffset(this.work.doc, line) };
  }

  /** Lets a text that can be read where it is go back to the middle of its line once nothing is in the way there. */
  letReturn(given: Shape): void {
    const line = inOneLine(given);
    const home = this.homeOf(line);
    if (this.costs.at(line, home) === 0) this.put(line, home);
  }

  /** Whether a text has left the middle of a line that still runs much as it did then. */
  private isLoyal({ id, conn, route }: Shape): boolean {
    return conn!.textFree === true && this.work.before?.shapes[id]?.route?.length === route?.length;
  }

  /** Whether something gets in the way of a text that didn't go along with it. */
  isHidden(line: Shape): boolean {
    const counts = this.work.carried.has(line.id) ? (id: string) => !this.work.wentAlong(line, id) : undefined;
    return this.costs.at(line, placeOf(line), counts) >= HINDERS.corner;
  }

  private put(line: Shape, { at, offset }: Place): void {
    const { textPos = 0.5, textOffset, textFree, ...conn } = line.conn!;
    const isBroken = conn.textWidth !== undefined;
    const hasSameLines = this.work.get(line.id)!.conn!.textWidth === conn.textWidth;
    if (hasSameLines && Math.abs(at - textPos) < 1e-6 && isEqual(offset, textOffset)) return;
    const isMoved = isBroken || at !== 0.5 || !isEqual(offset, usualOffset(this.work.doc, line));
    const place = { textPos: at, ...(offset && { textOffset: offset }), ...(isMoved && { textFree: true }) };
    this.work.put(line.id, { conn: { ...conn, ...place } });
  }
}
