import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { isBareGroup } from '../../core/pages/delete.ts';
import { fitFrame, memberCorners } from '../../core/pages/group-frame.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { besideBounds } from '../../render/outside-texts.ts';

/**
 * What moves as a whole on a plain page to make room for a step in a line: groups do, but those that hold both ends of the line
 * part, and containers that hold neither these nor the step.
 */
export class Wholes {
  /** The groups that part, the outermost first. */
  private readonly parting: readonly string[];
  /** The containers in which room is made. */
  private readonly open: ReadonlySet<string>;

  constructor(
    private readonly doc: Doc,
    readonly page: Page,
    ends: readonly [before: string, after: string] = ['', ''],
    step = '',
  ) {
    const [groups, others] = ends.map(id => this.groupsAround(id)) as [string[], string[]];
    const first = groups.findIndex((id, i) => id !== others[i] || !this.isBare(page.shapes[id]!));
    this.parting = first < 0 ? groups : groups.slice(0, first);
    this.open = new Set([...ends, step].flatMap(id => this.containersAround(this.groupsAround(id)[0] ?? id)));
  }

  /** The whole that a shape belongs to. */
  of(id: string): string {
    const whole = [...this.groupsAround(id), id].find(up => !this.parting.includes(up))!;
    const isClosed = (up: string) => !this.open.has(up) && !isChartPart(this.page.shapes[up]!);
    return this.containersAround(whole).findLast(isClosed) ?? whole;
  }

  /** What may make room, each with all that belongs to it. */
  movable(): Shape[] {
    return this.solid(true).filter(({ id, cont }) => this.of(id) === id && !(cont && this.open.has(id)));
  }

  /** What nothing may come to lie on; `withContainers` also gives those for what isn't in them. */
  solid(withContainers = false): Shape[] {
    const { page, parting } = this;
    const all = [page.root, ...parting.map(id => page.shapes[id]!.children!)].flat();
    return all
      .filter(id => !parting.includes(id))
      .map(id => page.shapes[id]!)
      .filter(shape => shape.kind !== 'line' && shape.kind !== 'guide' && !isScenery(shape))
      .filter(({ cont }) => !cont || withContainers)
      .filter(shape => takesPart(page, shape));
  }

  /** The places that a shape takes up: with a group that draws nothing itself those of its members, which may lie far apart. */
  boxesOf(shape: Shape): Rect[] {
    const members = this.isBare(shape) ? (shape.children ?? []) : [];
    const boxes = members.flatMap(id => this.boxesOf(this.page.shapes[id]!));
    return boxes.length > 0 ? boxes : [shapeBounds(this.page, shape)];
  }

  /** The same, and what stands beside the shape, such as the name below an icon. */
  seenOf(shape: Shape): Rect[] {
    const beside = besideBounds(this.doc, this.page, shape);
    return [...this.boxesOf(shape), ...(beside ? [beside] : [])];
  }

  /** Has the groups that part hold their members still, wherever these stand on a draft page. */
  fitGroups(page: Page): void {
    for (const id of this.parting.toReversed()) {
      const group = page.shapes[id]!;
      const { w, h } = group;
      fitFrame(page, group, [{ x: 0, y: 0 }, { x: w, y: h }, ...memberCorners(page, group)]);
    }
  }

  private isBare(shape: Shape): boolean {
    return isBareGroup(this.doc, shape) && !hasText(shape);
  }

  /** The containers that hold a shape, the innermost first. */
  private containersAround(id: string): string[] {
    const { shapes } = this.page;
    const found: string[] = [];
    for (let up = shapes[id]?.memberOf; up && shapes[up] && !found.includes(up); up = shapes[up]?.memberOf)
      found.push(up);
    return found;
  }

  private groupsAround(id: string): string[] {
    const { shapes } = this.page;
    const groups: string[] = [];
    for (let up = shapes[id]?.parent; up && shapes[up]; up = shapes[up]?.parent) groups.unshift(up);
    return groups;
  }
}
