import type { Page, Shape } from '../types/index.ts';
import { writeTo } from '../update.ts';
import { idsOn } from './found-on-page.ts';
import { laidOver, layersOf } from './laid-over.ts';

type Shapes = Page['shapes'];

/** With more new records than this it takes longer to read them laid over than to copy all. */
const FEW = 100;

/** Shapes as a plain record of their own. */
function copyOf(below: Shapes, others: Shapes): Shapes {
  const all: Shapes = {};
  // With the ids known, a copy of thousands takes two thirds of the time.
  for (const id of idsOn({ shapes: below })) all[id] = below[id]!;
  return Object.assign(all, others);
}

/** Shapes as a plain record, to keep. Those that only pass may stay laid over others, when these are few. */
export function flattened(shapes: Shapes, isPassing = false): Shapes {
  const { below, others } = layersOf(shapes);
  const isKept = below === shapes || (isPassing && Object.keys(others).length <= FEW);
  return isKept ? shapes : copyOf(below, others);
}

/**
 * What an edit writes to in place of a copy of all shapes of a page. That is made only for many new records, or when shapes
 * come or go.
 */
export class DraftShapes implements ProxyHandler<Shapes> {
  readonly shapes: Shapes = new Proxy({}, this);
  /** The copy of all, once there is one. */
  copy: Shapes | undefined;
  /** What was written to, or only read as a draft, before all were copied. */
  readonly touched = new Set<string>();
  private readonly below: Shapes;
  private readonly others: Shapes;
  private draft: Shapes | undefined;

  constructor(readonly base: Shapes) {
    const { below, others } = layersOf(base);
    this.below = below;
    this.others = { ...others };
  }

  /** Has a draft of the shapes write here. */
  serve(draft: Shapes): void {
    this.draft = draft;
    writeTo(draft, this.shapes);
  }

  /** What was written, over the shapes that were there. */
  laidOver(): Shapes {
    return laidOver(this.below, this.others);
  }

  get(_: Shapes, id: string): Shape | undefined {
    if (this.copy) return this.copy[id];
    return id in this.others ? this.others[id] : this.below[id];
  }

  set(_: Shapes, id: string, shape: Shape): boolean {
    this.touched.add(id);
    const all = this.touched.size > FEW || !(id in this.below) ? this.copied() : this.copy;
    (all ?? this.others)[id] = shape;
    return true;
  }

  deleteProperty(_: Shapes, id: string): boolean {
    this.touched.add(id);
    return delete this.copied()[id];
  }

  has(_: Shapes, id: string): boolean {
    return id in (this.copy ?? this.below);
  }

  ownKeys(): (string | symbol)[] {
    return Reflect.ownKeys(this.copy ?? this.below);
  }

  getOwnPropertyDescriptor(all: Shapes, id: string): PropertyDescriptor | undefined {
    if (!Object.hasOwn(this.copy ?? this.below, id)) return undefined;
    return { value: this.get(all, id), writable: true, enumerable: true, configurable: true };
  }

  private copied(): Shapes {
    if (!this.copy) {
      this.copy = copyOf(this.below, this.others);
      // Without the detour from now on.
      if (this.draft) writeTo(this.draft, this.copy);
    }
    return this.copy;
  }
}
