import { idsOfKind } from '../../core/model/found-on-page.ts';
import { settledHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';

const partitions = idsOfKind(({ master, parent, angle }) => master === 'uml.act.partition' && !parent && !angle);

/** Inches by which partitions may miss each other and still stand side by side. */
const NEAR = 0.03;

const isNear = (a: number, b: number): boolean => Math.abs(a - b) < NEAR;
const topOf = ({ y, h }: Shape): number => y - h / 2;
const bottomOf = ({ y, h }: Shape): number => y + h / 2;

/** A partition of a page and all that stand side by side with it and are as high. */
function rowOf(page: Page, id: string): string[] {
  const row = [id];
  const others = new Set(partitions(page));
  for (const one of row) {
    others.delete(one);
    const a = page.shapes[one]!;
    for (const other of others) {
      const b = page.shapes[other]!;
      const isBeside = isNear(Math.abs(a.x - b.x), (a.w + b.w) / 2);
      if (isBeside && isNear(topOf(a), topOf(b)) && isNear(bottomOf(a), bottomOf(b)) && !row.includes(other))
        row.push(other);
    }
  }
  return row;
}

/** Partitions that get higher, such as for an action below their names, take those with them that stand in one row. */
settledHooks.add((before, after) => {
  const old = new Map(before.pages.map(page => [page.id, page]));
  const higher = after.pages.flatMap((page, at) => {
    const was = old.get(page.id);
    if (!was || was.shapes === page.shapes || partitions(page).length < 2) return [];
    return partitions(page).flatMap(id => {
      const [from, to] = [was.shapes[id], page.shapes[id]!];
      if (!from || to.h <= from.h + NEAR) return [];
      const row = rowOf(was, id).filter(other => page.shapes[other]);
      const [top, bottom] = [
        Math.min(...row.map(other => topOf(page.shapes[other]!))),
        Math.max(...row.map(other => bottomOf(page.shapes[other]!))),
      ];
      return row.flatMap(other => {
        const { y, h } = page.shapes[other]!;
        const place = { y: (top + bottom) / 2, h: bottom - top };
        return isNear(y, place.y) && isNear(h, place.h) ? [] : { at, id: other, place };
      });
    });
  });
  if (higher.length === 0) return after;
  return update(after, draft => {
    for (const { at, id, place } of higher) Object.assign(draft.pages[at]!.shapes[id]!, place);
  });
});
