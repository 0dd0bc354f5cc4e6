import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { isBareGroup } from '../../core/pages/delete.ts';
import { fitFrame, memberCorners } from '../../core/pages/group-frame.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';

/** What moves as a whole on a plain page to make room in a line: groups do, but those that hold both ends of the line part. */
export class Wholes {
  /** The groups that part, the outermost first. */
  private readonly parting: readonly string[];

  constructor(
    private readonly doc: Doc,
    readonly page: Page,
    ends: readonly [before: string, after: string] = ['', ''],
  ) {
    const [groups, others] = ends.map(id => this.groupsAround(id)) as [string[], string[]];
    const first = groups.findIndex((id, i) => id !== others[i] || !this.isBare(page.shapes[id]!));
    this.parting = first < 0 ? groups : groups.slice(0, first);
  }

  /** The whole that a shape belongs to. */
  of(id: string): string {
    return [...this.groupsAround(id), id].find(up => !this.parting.includes(up))!;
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

  private groupsAround(id: string): string[] {
    const { shapes } = this.page;
    const groups: string[] = [];
    for (let up = shapes[id]?.parent; up && shapes[up]; up = shapes[up]?.parent) groups.unshift(up);
    return groups;
  }
}
