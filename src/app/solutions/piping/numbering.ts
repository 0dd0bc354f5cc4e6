import { isEqual } from '../../core/equal.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, original } from '../../core/update.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { shareData } from './pipelines.ts';
import { hideCrowdedTags } from './shown-tags.ts';
import {
  areaIn,
  areaOf,
  fieldValue,
  firstOf,
  formatLike,
  formatOf,
  groupOf,
  loopName,
  loopOf,
  makeTag,
  pidKind,
  prefixOf,
  setTag,
  showTag,
  tagOf,
  tagParts,
  takeLoop,
  takePrefix,
} from './tags.ts';
import { takeTyped } from './typed-tags.ts';

const components = shapesOfKind(shape => pidKind(shape) !== undefined);

/** The components of the other sheets of a drawing. */
export const componentsElsewhere = (doc: Doc, page: Page): Shape[] =>
  original(doc).pages.flatMap(other => (other.id === page.id ? [] : components(undefined, other, new Set())));

/** The tags that are in use, by the group in which they are counted. */
class Taken {
  private readonly tags = new Set<string>();
  private readonly numbers = new Map<string, Set<number>>();
  private readonly loops = new Set<string>();

  constructor(
    private readonly doc: Doc,
    shapes: Iterable<Shape>,
  ) {
    for (const shape of shapes) this.add(shape);
  }

  add(shape: Shape): void {
    const format = formatOf(this.doc, pidKind(shape)!);
    const group = groupOf(shape);
    this.tags.add(`${group} ${tagOf(shape).toLowerCase()}`);
    const number = tagParts(shape, format)?.number;
    const known = this.numbers.get(group);
    if (number !== undefined && known) known.add(number);
    else if (number !== undefined) this.numbers.set(group, new Set([number]));
    const loop = loopOf(shape, format);
    if (loop !== undefined) this.loops.add(loop);
  }

  has = (shape: Shape): boolean => this.tags.has(`${groupOf(shape)} ${tagOf(shape).toLowerCase()}`);

  /** The first free number of their area, from the formats' start on; several get one that no loop has either. */
  freeNumber(shapes: readonly Shape[]): number {
    const isFree = (number: number) =>
      shapes.every(shape => {
        const isInLoop = shapes.length > 1 && this.loops.has(loopName(shape, number));
        return !isInLoop && !this.numbers.get(groupOf(shape))?.has(number);
      });
    const firsts = shapes.map(shape => {
      const format = formatOf(this.doc, pidKind(shape)!);
      const old = tagParts(shape, format)?.number ?? 0;
      return Math.max(format.start, firstOf(areaOf(old), format.start));
    });
    let number = Math.max(...firsts);
    while (!isFree(number)) number++;
    return number;
  }
}

/** The tag of a copy: that of its original with another number, and without the letter of a spare that is copied alone, unless its symbol stands for several. */
function numbered(doc: Doc, shape: Shape, number: number, isAlone: boolean): string {
  const format = formatLike(shape, formatOf(doc, pidKind(shape)!));
  const spare = spareOf(doc, shape);
  const isPipe = pidKind(shape) === 'line';
  const isKept = pidKind(shape) === 'equipment' && (!isAlone || /^\p{L}[/-]\p{L}/u.test(spare));
  const kept = isPipe ? spare.replace(/^\p{L}/u, '') : isKept ? spare : '';
  return areaIn(shape) + makeTag(prefixOf(shape), number, format) + kept;
}

const spareOf = (doc: Doc, shape: Shape): string => tagParts(shape, formatOf(doc, pidKind(shape)!))?.spare ?? '';

/** What the spares of one machine have in common, as P-301A and P-301B. */
function machineOf(doc: Doc, shape: Shape): string | undefined {
  const parts = tagParts(shape, formatOf(doc, pidKind(shape)!));
  return parts?.spare ? `${groupOf(shape)} ${parts.number}` : undefined;
}

/** What new components share their number with: the copied parts of one pipeline, those of one control loop, and spares. */
function bundles(doc: Doc, fresh: readonly Shape[]): Shape[][] {
  const found = new Map<string, Shape[]>();
  for (const shape of fresh) {
    const kind = pidKind(shape)!;
    const own =
      kind === 'line'
        ? tagOf(shape)
        : kind === 'equipment'
          ? machineOf(doc, shape)
          : loopOf(shape, formatOf(doc, kind));
    const key = own ? `${kind === 'line'} ${own}` : shape.id;
    const bundle = found.get(key);
    if (bundle) bundle.push(shape);
    else found.set(key, [shape]);
  }
  // Valves of one number are no loop without an instrument.
  return [...found.values()].flatMap(bundle => {
    if (pidKind(bundle[0]) === 'equipment') {
      const isOne = new Set(bundle.map(shape => spareOf(doc, shape))).size === bundle.length;
      return isOne ? [bundle] : bundle.map(shape => [shape]);
    }
    const isOne = bundle.some(shape => pidKind(shape) === 'instrument' || pidKind(shape) === 'line');
    return isOne && !hasTwins(bundle) ? [bundle] : bundle.map(shape => [shape]);
  });
}

/** Whether two instruments of a bundle have one tag, such as those dropped one after the other. */
const hasTwins = (bundle: readonly Shape[]): boolean =>
  pidKind(bundle[0]) !== 'line' && new Set(bundle.map(prefixOf)).size < bundle.length;

/** The pipe that a new one goes on behind a valve or an instrument that was put into it. */
function pipeBefore(before: Page, base: Page, shape: Shape, pipes: readonly Shape[]): Shape | undefined {
  const between = pidKind(shape) === 'line' ? shape.conn?.begin?.shape : undefined;
  if (between === undefined || before.shapes[between] || pidKind(base.shapes[between]) === 'equipment')
    return undefined;
  return pipes.find(pipe => pidKind(pipe) === 'line' && pipe.conn?.end?.shape === between && before.shapes[pipe.id]);
}

/**
 * What a component is tagged after another symbol took its place: the number stays, and so do letters that somebody chose.
 * The letters of an instrument say what it measures, so they change only with that, not with the balloon.
 */
function retagged(doc: Doc, was: Shape, shape: Shape): Shape {
  const isMoved = pidKind(was) === 'instrument' && !isEqual(masterOf(doc, was)?.geom, masterOf(doc, shape)?.geom);
  const prefix = prefixOf(isMoved ? was : shape);
  const parts = tagParts(was, formatOf(doc, pidKind(was)!));
  const isKept = prefix === prefixOf(was) || !parts;
  const tag = isKept
    ? tagOf(was)
    : parts.area + makeTag(prefix, parts.number, formatLike(was, formatOf(doc, pidKind(shape)!))) + parts.spare;
  const given = { ...shape, data: deepCopy(shape.data ?? []) };
  const field = given.data.find(({ key }) => key === 'TagPrefix');
  if (field) field.value = prefix;
  setTag(given, tag);
  showTag(given, tagOf(was), tag);
  return given;
}

/**
 * New components get tags that nothing in the drawing has, those that are there keep theirs. A changed tag shows where the
 * old one did, and one that is typed on a component is its tag.
 */
recalcHooks.add(({ doc, before, page, changed, base }) => {
  const edited = [...changed].filter(id => pidKind(base.shapes[id]));
  if (edited.length === 0) return;
  const fresh: Shape[] = [];
  for (const id of edited) {
    const [was, shape] = [before?.shapes[id], base.shapes[id]!];
    if (!was || !pidKind(was)) {
      fresh.push(shape);
      continue;
    }
    if (was.master !== shape.master && pidKind(was) !== 'line' && pidKind(shape) !== 'line' && tagOf(was) !== '') {
      const { data, text } = retagged(doc, was, shape);
      Object.assign(page.shapes[id]!, { data }, text && { text });
      if (tagOf(was) !== tagOf({ ...shape, data })) fresh.push({ ...shape, data });
      continue;
    }
    const [old, tag] = [tagOf(was), tagOf(shape)];
    if (old === tag) {
      if (plainTextOf(was) !== plainTextOf(shape)) takeTyped(doc, page.shapes[id]!);
      continue;
    }
    if (old !== '') showTag(page.shapes[id]!, old, tag, true);
    if (fieldValue(was, 'TagPrefix') === fieldValue(shape, 'TagPrefix')) takePrefix(page.shapes[id]!, tag);
    if (fieldValue(was, 'LoopNumber') === fieldValue(shape, 'LoopNumber')) takeLoop(page.shapes[id]!, tag);
  }
  if (fresh.length > 0) tagFresh({ doc, before, page, changed, base }, fresh);
  if (before) shareData(before, page, edited);
  hideCrowdedTags(doc, page, base, edited);
});

/** Gives new components the tags that are free. */
function tagFresh(
  { doc, before, page, changed, base }: Pick<PageEdit, 'doc' | 'before' | 'page' | 'changed' | 'base'>,
  fresh: readonly Shape[],
): void {
  const isNew = new Set(fresh.map(({ id }) => id));
  const others = components(before, base, changed).filter(({ id }) => !isNew.has(id));
  // A sheet that is copied as a whole keeps its tags.
  const taken = new Taken(doc, before ? [...others, ...componentsElsewhere(doc, page)] : others);
  const counted = fresh.filter(shape => {
    const pipe = before && pipeBefore(before, base, shape, others);
    if (pipe?.data) page.shapes[shape.id]!.data = deepCopy(pipe.data);
    return !pipe;
  });
  for (const bundle of bundles(doc, counted)) {
    if (bundle.some(shape => tagOf(shape) === '' || taken.has(shape))) {
      const number = taken.freeNumber(bundle);
      for (const shape of bundle) {
        setTag(page.shapes[shape.id]!, numbered(doc, shape, number, bundle.length === 1));
      }
    }
    for (const { id } of bundle) taken.add(page.shapes[id]!);
  }
}

export const hasComponents = (): boolean => components(undefined, store.docPage, new Set()).length > 0;
