import { recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { inOrder } from '../../shell/families/number-shapes.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import {
  componentsOf,
  fieldValue,
  formatOf,
  groupOf,
  makeTag,
  pidKind,
  prefixOf,
  setTag,
  showTag,
  tagNumber,
  tagOf,
  takePrefix,
} from './tags.ts';

const components = shapesOfKind(shape => pidKind(shape) !== undefined);

/** The first number from the format's start that none of the others has. */
function freeTag(doc: Doc, shape: Shape, others: readonly Shape[]): string {
  const format = formatOf(doc, pidKind(shape)!);
  const taken = new Set(others.map(other => tagNumber(other, formatOf(doc, pidKind(other)!))));
  let number = format.start;
  while (taken.has(number)) number++;
  return makeTag(prefixOf(shape), number, format);
}

/** New components get the next free tag of their kind, and equipment goes on showing its tag when that is changed. */
recalcHooks.add((doc, before, page, changed, base) => {
  const edited = [...changed].filter(id => pidKind(base.shapes[id]));
  if (edited.length === 0) return;
  const all = new Map(components(before, base, changed).map(shape => [shape.id, shape]));
  for (const id of edited) {
    const shape = all.get(id)!;
    const tag = tagOf(shape);
    const was = before?.shapes[id];
    if (was) {
      const old = tagOf(was);
      if (old === tag) continue;
      if (old !== '') showTag(page.shapes[id]!, old, tag, true);
      if (fieldValue(was, 'TagPrefix') === fieldValue(shape, 'TagPrefix')) takePrefix(page.shapes[id]!, tag);
      continue;
    }
    const others = [...all.values()].filter(other => other !== shape && groupOf(other) === groupOf(shape));
    const isTaken = others.some(other => tagOf(other).toLowerCase() === tag.toLowerCase());
    if (tag !== '' && !isTaken) continue;
    setTag(page.shapes[id]!, freeTag(doc, shape, others));
    all.set(id, plain(page.shapes[id]!));
  }
});

/** Numbers the components of a draft page anew, row by row, but not its instruments. Gives how many tags changed. */
export function renumberPid(doc: Doc, page: Page): number {
  const now = plain(page);
  const next = new Map<string, number>();
  let count = 0;
  for (const shape of inOrder(
    now,
    componentsOf(now).filter(shape => pidKind(shape) !== 'instrument'),
    'lr',
  )) {
    const group = groupOf(shape);
    const format = formatOf(doc, pidKind(shape)!);
    const number = next.get(group) ?? format.start;
    next.set(group, number + 1);
    const tag = makeTag(prefixOf(shape), number, format);
    if (tag === tagOf(shape)) continue;
    setTag(page.shapes[shape.id]!, tag);
    count++;
  }
  return count;
}

export const hasComponents = (): boolean => components(undefined, store.docPage, new Set()).length > 0;
