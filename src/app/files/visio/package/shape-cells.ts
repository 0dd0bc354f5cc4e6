import type { RawShape, VisioCell, VisioRow } from './raw-shape.ts';
import type { MergedGeometry, MergedRows, VisioStyleResolver } from './style-resolver.ts';

/** How a shape lies in its own frame, and how it is stretched beside its master. */
export interface ShapeFrame {
  width: number;
  height: number;
  /** Of the box, in the frame that cells count in: a negative width has its edge on the other side. */
  left: number;
  top: number;
  masterX: number;
  masterY: number;
}

/** The cells of one shape with what it inherits. */
export class ShapeCells {
  readonly frame: ShapeFrame;
  private outlines: readonly MergedGeometry[] | undefined;

  constructor(
    readonly res: VisioStyleResolver,
    readonly raw: RawShape,
    readonly chain: readonly RawShape[],
  ) {
    const [width, height] = [this.num('Width', 1), this.num('Height', 1)];
    const drawn = chain.find(({ sections }) => sections.has('Geometry|0')) ?? chain[0];
    const [masterX, masterY] = this.stretch(drawn);
    this.frame = { width, height, left: Math.min(width, 0), top: Math.max(height, 0), masterX, masterY };
  }

  /** How many times the shape is as wide and as high as one that it inherits from. */
  stretch(source: RawShape | undefined): [x: number, y: number] {
    if (!source) return [1, 1];
    const below = this.chain.slice(this.chain.indexOf(source) + 1);
    const [x, y] = ['Width', 'Height'].map(name => {
      const size = this.num(name, 1);
      return finite(size / this.res.num(source, below, name, size) || 1);
    });
    return [x!, y!];
  }

  cell(name: string): VisioCell | undefined {
    return this.res.cell(this.raw, this.chain, name);
  }

  /** Whether the cell has a value or a formula, on the shape or below it. */
  has(name: string): boolean {
    return this.cell(name) !== undefined;
  }

  num(name: string, standard = 0): number {
    return this.res.num(this.raw, this.chain, name, standard);
  }

  str(name: string): string {
    return this.res.str(this.raw, this.chain, name);
  }

  /** The value of a user-defined cell. */
  user(name: string): string | undefined {
    return this.rows('User')
      .find(({ n }) => n?.replace(/^User\./i, '') === name)
      ?.cells.get('Value')?.v;
  }

  /** The geometry sections, hidden ones too. */
  get geometry(): readonly MergedGeometry[] {
    this.outlines ??= this.res.geometry(this.raw, this.chain);
    return this.outlines;
  }

  merged(section: string): MergedRows {
    return this.res.section(this.raw, this.chain, section);
  }

  rows(section: string): VisioRow[] {
    return this.merged(section).rows;
  }
}

const finite = (value: number) => (Number.isFinite(value) ? value : 1);
