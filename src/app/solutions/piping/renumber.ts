import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { inOrder } from '../../shell/families/number-shapes.ts';
import { componentsElsewhere } from './numbering.ts';
import {
  areaOf,
  componentsOf,
  firstOf,
  formatLike,
  formatOf,
  groupOf,
  loopOf,
  makeTag,
  pidKind,
  prefixOf,
  setTag,
  tagOf,
  tagParts,
} from './tags.ts';

/**
 * Numbers the components of a draft page anew, row by row within each area, and gives how many tags changed. Spares keep
 * their letters and share a number, as the parts of a pipeline do. Control loops keep their tags, and so does what other
 * sheets show, too.
 */
export function renumberPid(doc: Doc, page: Page): number {
  const now = plain(page);
  const all = componentsOf(now);
  const formatFor = (shape: Shape) => formatOf(doc, pidKind(shape)!);
  const elsewhere = componentsElsewhere(doc, page);
  const shared = new Set(elsewhere.map(shape => `${groupOf(shape)} ${tagOf(shape).toLowerCase()}`));
  const instruments = all.filter(shape => pidKind(shape) === 'instrument');
  const loops = new Set(instruments.map(shape => loopOf(shape, formatFor(shape))));
  const keepsTag = (shape: Shape) => {
    const loop = loopOf(shape, formatFor(shape));
    return (loop !== undefined && loops.has(loop)) || shared.has(`${groupOf(shape)} ${tagOf(shape).toLowerCase()}`);
  };
  const counted = all.filter(shape => pidKind(shape) !== 'instrument');
  const taken = new Set(
    [...elsewhere, ...counted.filter(keepsTag)].map(
      shape => `${groupOf(shape)} ${tagParts(shape, formatFor(shape))?.number}`,
    ),
  );

  /** What was given to the components that had one number, with the letters of the spares among them. */
  const given = new Map<string, { number: number; spares: Set<string> }>();
  let count = 0;
  for (const shape of inOrder(
    now,
    counted.filter(shape => !keepsTag(shape)),
    'lr',
  )) {
    const group = groupOf(shape);
    const format = formatFor(shape);
    const { area, number: old, spare } = tagParts(shape, format) ?? { area: '', number: 0, spare: '' };
    const key = old > 0 ? `${group} ${old}` : shape.id;
    let unit = given.get(key);
    if (!unit || (pidKind(shape) !== 'line' && unit.spares.has(spare))) {
      let number = firstOf(areaOf(old), format.start);
      while (taken.has(`${group} ${number}`)) number++;
      taken.add(`${group} ${number}`);
      unit = { number, spares: new Set() };
      given.set(key, unit);
    }
    unit.spares.add(spare);
    const tag = area + makeTag(prefixOf(shape), unit.number, formatLike(shape, format)) + spare;
    if (tag === tagOf(shape)) continue;
    setTag(page.shapes[shape.id]!, tag);
    count++;
  }
  return count;
}
