import type { Page, Shape } from '../types/index.ts';
import { everyShape, foundOnPage } from './found-on-page.ts';
import { shapeBounds } from './frame.ts';
import { isConnector } from './glued-lines.ts';
import { placesOnPage } from './places.ts';
import { hasText } from './rich-text.ts';

/** The kinds of shapes that a recalculation looks for. */
const KINDS = {
  callouts: ({ callout }: Shape) => Boolean(callout?.target),
  lists: ({ cont }: Shape) => cont?.kind === 'list',
  followers: ({ glue2d }: Shape) => glue2d !== undefined,
  oneD: ({ oneD }: Shape) => oneD !== undefined,
  containers: ({ cont }: Shape) => cont !== undefined,
  phases: ({ sol }: Shape) => sol?.cff === 'phase',
  takers: ({ cont, beh }: Shape) => cont !== undefined || beh?.acceptDrop === true,
  textHeights: ({ beh, text }: Shape) => Boolean(beh?.textAutoHeight && text),
  formulas: ({ fx }: Shape) => fx !== undefined,
  labels: (shape: Shape) => isConnector(shape) && hasText(shape),
  namedEnds: ({ sol }: Shape) => sol?.ends !== undefined,
};

type Kind = keyof typeof KINDS;
const KIND_NAMES = Object.keys(KINDS) as Kind[];

interface Contents {
  ids: Record<Kind, string[]>;
  glued: Map<string, string[]>;
  /** The connectors with their places in the page's order. */
  connectors: Map<string, number>;
}

function contentsOf(shapes: Page['shapes']): Contents {
  const ids = Object.fromEntries(KIND_NAMES.map(kind => [kind, []])) as unknown as Contents['ids'];
  const contents: Contents = { ids, glued: new Map(), connectors: new Map() };
  const { glued, connectors } = contents;
  for (const shape of everyShape(shapes)) {
    const { id } = shape;
    if (isConnector(shape)) {
      connectors.set(id, connectors.size);
      for (const end of gluedShapes(shape)) {
        const lines = glued.get(end);
        if (lines) lines.push(id);
        else glued.set(end, [id]);
      }
    }
    for (const kind of KIND_NAMES) if (KINDS[kind](shape)) ids[kind].push(id);
  }
  return contents;
}

const linesOn = placesOnPage((page, ids) =>
  [...ids].flatMap(id => {
    const shape = page.shapes[id];
    return shape && isConnector(shape) ? { id, r: shapeBounds(page, shape) } : [];
  }),
);

/** What there is on a page, by kind and in the page's order. */
export class PageIndex {
  constructor(
    private readonly page: Page,
    private readonly contents = contentsOf(page.shapes),
  ) {}

  /** The same for a page that an edit made of this one, whose shapes are all indexed alike. */
  after(page: Page): PageIndex {
    return new PageIndex(page, this.contents);
  }

  /** The connectors glued to a shape. */
  get glued(): ReadonlyMap<string, readonly string[]> {
    return this.contents.glued;
  }

  /** The connectors glued to any of some shapes. */
  linesOf(ids: Iterable<string>): string[] {
    return [...ids].flatMap(id => this.contents.glued.get(id) ?? []);
  }

  of(kind: Kind): readonly string[] {
    return this.contents.ids[kind];
  }

  /** The places of the connectors in the page's order. */
  get order(): ReadonlyMap<string, number> {
    return this.contents.connectors;
  }

  /** The connectors by the place of their routes. */
  get lines() {
    return linesOn(this.page);
  }
}

function gluedShapes({ conn }: Shape): string[] {
  const ends = [conn?.begin?.shape, conn?.end?.shape];
  return ends.filter((id, i): id is string => id !== undefined && ends.indexOf(id) === i);
}

/** Whether an index that holds one record of a shape holds for the other too, the places of lines aside. */
export function isIndexedAlike(a: Shape, b: Shape): boolean {
  if (a === b) return true;
  if (KIND_NAMES.some(kind => KINDS[kind](a) !== KINDS[kind](b)) || isConnector(a) !== isConnector(b)) return false;
  return a.conn?.begin?.shape === b.conn?.begin?.shape && a.conn?.end?.shape === b.conn?.end?.shape;
}

const kept = new WeakMap<Page, PageIndex>();
const contentsOn = foundOnPage(contentsOf, (was, now) => was === now || (!!was && !!now && isIndexedAlike(was, now)));

/** The index of a page that nobody changes in place. */
export function indexOf(page: Page): PageIndex {
  const known = kept.get(page);
  if (known) return known;
  const index = new PageIndex(page, contentsOn(page));
  kept.set(page, index);
  return index;
}
