import { shapeBounds } from '../model/frame.ts';
import { isConnector } from '../routing/glued-lines.ts';
import { PlaceIndex } from '../routing/place-index.ts';
import type { Page, Rect, Shape } from '../types/index.ts';

/** The kinds of shapes that a recalculation looks for. */
const KINDS = {
  callouts: ({ callout }: Shape) => Boolean(callout?.target),
  lists: ({ cont }: Shape) => cont?.kind === 'list',
  followers: ({ glue2d }: Shape) => glue2d !== undefined,
  oneD: ({ oneD }: Shape) => oneD !== undefined,
  containers: ({ cont }: Shape) => cont !== undefined,
  takers: ({ cont, beh }: Shape) => cont !== undefined || beh?.acceptDrop === true,
  textHeights: ({ beh, text }: Shape) => Boolean(beh?.textAutoHeight && text),
  formulas: ({ fx }: Shape) => fx !== undefined,
};

type Kind = keyof typeof KINDS;
const KIND_NAMES = Object.keys(KINDS) as Kind[];

export interface PlacedLine {
  id: string;
  r: Rect;
  /** Its place in the page's order. */
  order: number;
}

/** What there is on a page, by kind and in the page's order. */
export class PageIndex {
  readonly count: number;
  /** The connectors glued to a shape. */
  readonly glued = new Map<string, string[]>();
  private readonly ids = Object.fromEntries(KIND_NAMES.map(kind => [kind, []])) as unknown as Record<Kind, string[]>;
  private readonly connectors: string[] = [];
  private placed: PlaceIndex<PlacedLine> | undefined;
  private places: Map<string, number> | undefined;

  constructor(private readonly page: Page) {
    let count = 0;
    for (const id in page.shapes) {
      const shape = page.shapes[id]!;
      count++;
      if (isConnector(shape)) {
        this.connectors.push(id);
        for (const end of gluedShapes(shape)) {
          const lines = this.glued.get(end);
          if (lines) lines.push(id);
          else this.glued.set(end, [id]);
        }
      }
      for (const kind of KIND_NAMES) if (KINDS[kind](shape)) this.ids[kind].push(id);
    }
    this.count = count;
  }

  of(kind: Kind): readonly string[] {
    return this.ids[kind];
  }

  /** The places of the connectors in the page's order. */
  get order(): ReadonlyMap<string, number> {
    this.places ??= new Map(this.connectors.map((id, place) => [id, place]));
    return this.places;
  }

  /** The connectors by the place of their routes. */
  get lines(): PlaceIndex<PlacedLine> {
    this.placed ??= new PlaceIndex(
      this.connectors.map((id, order) => ({ id, order, r: shapeBounds(this.page, this.page.shapes[id]!) })),
    );
    return this.placed;
  }
}

function gluedShapes({ conn }: Shape): Set<string> {
  return new Set([conn?.begin?.shape, conn?.end?.shape].filter(id => id !== undefined));
}

/** Whether an index that holds one record of a shape holds for the other too, the places of lines aside. */
export function isIndexedAlike(a: Shape, b: Shape): boolean {
  if (a === b) return true;
  if (KIND_NAMES.some(kind => KINDS[kind](a) !== KINDS[kind](b)) || isConnector(a) !== isConnector(b)) return false;
  return a.conn?.begin?.shape === b.conn?.begin?.shape && a.conn?.end?.shape === b.conn?.end?.shape;
}

const kept = new WeakMap<Page, PageIndex>();

/** The index of a page that nobody changes in place. */
export function indexOf(page: Page): PageIndex {
  const known = kept.get(page);
  if (known) return known;
  const index = new PageIndex(page);
  kept.set(page, index);
  return index;
}
