import { pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../pages/bounds.ts';
import type { Point, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/** So many shapes are asked on the search for a way back. */
const MAX_SEARCHED = 60;

/**
 * Where connectors arrive at a shape and others leave it. Two that share a place would look like one that branches, so
 * the one that leaves takes another side. One that leads back to an earlier step gives way at both its ends.
 */
export class Meetings {
  private readonly back = new Map<string, boolean>();

  constructor(private readonly work: WorkPage) {}

  /** The same lines, those that lead to a shape before those that leave it, and those that lead back last. */
  inOrder(lines: ReadonlySet<string>): string[] {
    const ordered = new Set<string>();
    const seen = new Set<string>();
    const forward = [...lines].filter(id => !this.leadsBack(id));
    const wanted = new Set(forward);
    for (const line of forward) {
      const path = [line];
      while (path.length > 0) {
        const id = path.at(-1)!;
        const earlier = seen.has(id) ? [] : this.arrivingAt(this.glueOf(id, 'begin'));
        seen.add(id);
        const next = earlier.filter(other => wanted.has(other) && !seen.has(other));
        if (next.length > 0) path.push(...next);
        else ordered.add(path.pop()!);
      }
    }
    return [...ordered, ...[...lines].filter(id => !ordered.has(id))];
  }

  /** The page points at which a connector should neither begin nor end. */
  taken({ id, conn }: Shape): { begin: Point[]; end: Point[] } {
    const isFree = (end: 'begin' | 'end') => conn?.[end] && conn[end].point === undefined && !conn[end].rel;
    const leadsBack = this.leadsBack(id);
    const arriving = isFree('begin') ? this.arrivingAt(conn!.begin!.shape) : [];
    const leaving = leadsBack && isFree('end') ? this.leaving(conn!.end!.shape) : [];
    return {
      begin: arriving.flatMap(other => (leadsBack || !this.leadsBack(other) ? this.placeOf(other, -1) : [])),
      end: leaving.flatMap(other => this.placeOf(other, 0)),
    };
  }

  /** The other connectors that have to make way for the lines as they run now. */
  met(lines: ReadonlySet<string>): Set<string> {
    const met = new Set<string>();
    const meet = (place: Point | undefined, others: readonly string[], end: 0 | -1) => {
      if (!place) return;
      for (const other of others) {
        const [at] = lines.has(other) || !this.work.get(other)!.conn!.dynamic ? [] : this.placeOf(other, end);
        if (at && pointDistance(at, place) < 1e-6) met.add(other);
      }
    };
    for (const id of lines) {
      if (this.leadsBack(id)) continue;
      meet(this.placeOf(id, -1)[0], this.leaving(this.glueOf(id, 'end')), 0);
      const backwards = this.arrivingAt(this.glueOf(id, 'begin')).filter(other => this.leadsBack(other));
      meet(this.placeOf(id, 0)[0], backwards, -1);
    }
    return met;
  }

  /** Whether connectors that are older than this one lead from its end to its begin. */
  private leadsBack(id: string): boolean {
    const known = this.back.get(id);
    if (known !== undefined) return known;
    const { order } = this.work.index;
    const [from, to] = [this.glueOf(id, 'begin'), this.glueOf(id, 'end')];
    const reached = new Set(from === undefined || to === undefined || from === to ? [] : [to]);
    // What is added while the loop runs is visited too.
    for (const shape of reached) {
      if (shape === from || reached.size > MAX_SEARCHED) break;
      for (const line of this.leaving(shape)) {
        const next = this.glueOf(line, 'end');
        if (next !== undefined && order.get(line)! < order.get(id)!) reached.add(next);
      }
    }
    const leadsBack = from !== undefined && reached.has(from);
    this.back.set(id, leadsBack);
    return leadsBack;
  }

  private glueOf(id: string, end: 'begin' | 'end'): string | undefined {
    return this.work.get(id)?.conn?.[end]?.shape;
  }

  private arrivingAt(shape: string | undefined): string[] {
    const lines = shape === undefined ? undefined : this.work.index.glued.get(shape);
    return (lines ?? []).filter(id => this.glueOf(id, 'end') === shape && this.glueOf(id, 'begin') !== shape);
  }

  private leaving(shape: string | undefined): string[] {
    const lines = shape === undefined ? undefined : this.work.index.glued.get(shape);
    return (lines ?? []).filter(id => this.glueOf(id, 'begin') === shape && this.glueOf(id, 'end') !== shape);
  }

  /** The page point at which a connector begins or ends; none before it has been routed. */
  private placeOf(id: string, end: 0 | -1): Point[] {
    const line = this.work.get(id)!;
    return line.route ? [pageRoutePoints(this.work.page, line).at(end)!] : [];
  }
}
