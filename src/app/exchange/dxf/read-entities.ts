/*
 * Walks the entities of a drawing and turns them into flat lists of lines, areas, texts and
 * insertions in the drawing's coordinates. `readEntity` picks a method by type, and the results
 * end in `addPath` or `addText`. For a block, `placeBlock` calls `readEntity` again with a new
 * context that holds the combined matrix, the look to inherit and the blocks already open. The
 * counters belong to the whole walk, so once a limit is reached, `cut` stays true and later
 * entities are passed over at every depth.
 */
import { apply, applyToVector, enlargement, multiplyMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { clamp, pointDistance, unitVector } from '../../core/geometry/rect.ts';
import type { Matrix, Point, Segments } from '../../core/types/index.ts';
import { aciColor } from './colors.ts';
import { columnsOf } from './columns.ts';
import { ocsMatrix } from './curves.ts';
import type { Block, Entity } from './entities.ts';
import { type DxfObject, numberOr0 } from './groups.ts';
import type { DxfInsert, DxfPath, DxfPrim, DxfTextItem } from './model.ts';
import { OUTLINES, type Outline } from './outlines.ts';
import { type Tables, trueColor } from './tables.ts';
import { cadText, mtextPlain, unescaped } from './text-codes.ts';
import { estimateTextWidth, wrapCadText } from './text-lines.ts';
import { polylineStrokes, type WideVertex } from './wide-lines.ts';

/** Lines, areas and texts that are made of a file at most. */
const MOST_PRIMS = 400_000;
/**
 * Groups and points that are read at most. Blocks are read again wherever they are placed, and blocks in blocks can ask
 * for more than any time is enough for, even where they draw nothing.
 */
const MOST_READ = 20_000_000;
/** Placing a block takes as long as reading so many groups. */
const PLACING = 20;
/**
 * Compared with the depth at which a block is placed. The drawing itself has depth 0, so blocks
 * can lie 13 deep.
 */
const DEEPEST = 12;
/**
 * Holds for columns and rows separately, so one insertion can still ask for 200 * 200 = 40,000
 * copies.
 */
const MOST_COPIES = 200;

/**
 * Colour numbers that name no colour but say where it comes from.
 */
const [BY_LAYER, BY_BLOCK] = [256, 0];
/** Justifications of a text that stands between two points: one gets its height from them, one keeps its own. */
const [ALIGNED, FITTED] = [3, 5];
const DIMENSIONS = new Set(['DIMENSION', 'ARC_DIMENSION', 'LARGE_RADIAL_DIMENSION']);
/**
 * These are passed over without a count in `skipped`, unlike types that `readEntity` has no method
 * for.
 */
const NOT_SHOWN = new Set(['ATTDEF', 'XLINE', 'RAY', 'VIEWPORT']);

/** The width of a point in hundredths of a millimetre. */
const DOT = 80;

/** Where an entity is read: in the drawing itself, or in a block that is being placed. */
interface Context {
  /** To the drawing. */
  M: Matrix;
  /** The look of the insertion, which entities of the block may take. */
  look?: Look;
  depth: number;
  /**
   * The index in `inserts` of the outermost insertion. It is undefined in the drawing itself,
   * which tells `insertion` to add an entry.
   */
  ins?: number;
  /** The blocks that are being placed. */
  stack: readonly Block[];
}

type Look = Pick<DxfPath, 'layer' | 'color' | 'lt' | 'lw'>;

/** Makes lines, areas and texts of the entities of a drawing. */
export class EntityReader {
  readonly prims: DxfPrim[] = [];
  /**
   * Prims refer to these by index through `ins`, so entries must keep their places.
   */
  readonly inserts: DxfInsert[] = [];
  readonly skipped = new Map<string, number>();
  /**
   * Measures work, not results, so that blocks which draw nothing still reach the limit.
   */
  private read = 0;
  /** Whether there was more than can be shown. */
  cut = false;

  constructor(
    private readonly tables: Tables,
    private readonly blocks: ReadonlyMap<string, Block>,
  ) {}

  /** Reads the entities of the drawing itself. */
  readAll(entities: readonly Entity[], M: Matrix): void {
    const context: Context = { M, depth: 0, stack: [] };
    for (const entity of entities) this.readEntity(entity, context);
  }

  private isFull(): boolean {
    this.cut ||= this.prims.length >= MOST_PRIMS || this.read > MOST_READ;
    return this.cut;
  }

  private readEntity(entity: Entity, context: Context): void {
    const { object: e } = entity;
    // Counted before the checks below, so hidden entities use up the allowance too.
    this.read += 1 + e.to - e.from;
    // Code 67 marks paper space and 60 an invisible entity. `isFull` comes last because it sets
    // `cut`: an entity that wouldn't show anyway must not make the drawing count as cut.
    if (NOT_SHOWN.has(e.type) || e.num(67) === 1 || e.num(60) === 1 || this.isFull()) return;
    const outline = OUTLINES.get(e.type);
    if (outline) this.readOutline(e, context, outline);
    else if (e.type === 'POLYLINE') this.readPolyline(entity, context);
    else if (e.type === 'LWPOLYLINE') this.addStrokes(e, context, inPlane(context.M, e, e.num(38)), lightVertices(e));
    else if (e.type === 'POINT') this.readPoint(e, context);
    else if (e.type === 'TEXT') this.readText(e, context, 73);
    else if (e.type === 'MTEXT') this.readParagraphs(e, context);
    else if (e.type === 'INSERT') this.readInsert(entity, context);
    else if (e.type === 'ACAD_TABLE') this.readTable(e, context);
    else if (DIMENSIONS.has(e.type)) {
      // A dimension is not worked out from its measurements: the block that it names is placed,
      // moved by the point in code 12.
      const { x, y } = e.point(12);
      const placed = multiplyMatrix(context.M, translateMatrix(x, y));
      this.placeBlock(e, this.blockOf(e), context, placed, this.insertion(e, context, 'Dimension'));
    } else this.skip(e.type);
  }

  private skip(type: string): void {
    this.skipped.set(type, (this.skipped.get(type) ?? 0) + 1);
  }

  /** The look of an entity, which may be that of its layer or of the insertion of its block. */
  private lookOf(e: DxfObject, { look }: Context): Look {
    const own = this.tables.layer(e.text(8, '0'));
    // Layer 0 in a block stands for the layer of the insertion. `look.layer` was settled one level
    // further out, so this also works through blocks in blocks.
    const layer = look && own.name === '0' ? this.tables.layer(look.layer) : own;
    const index = e.num(62, BY_LAYER);
    // A true colour in 420 wins over the number in 62. In the drawing itself there is no
    // insertion, so a colour by block falls back to that of the layer.
    const color = e.has(420)
      ? trueColor(e.num(420))
      : index === BY_LAYER
        ? layer.color
        : index === BY_BLOCK
          ? (look?.color ?? layer.color)
          : aciColor(index);
    const named = e.text(6, 'BYLAYER').toUpperCase();
    const lt = named === 'BYLAYER' ? layer.lt : named === 'BYBLOCK' ? (look?.lt ?? 'CONTINUOUS') : named;
    const weight = e.num(370, -1);
    const lw = weight === -1 ? layer.lw : weight;
    // -1 was replaced by the weight of the layer above; -2 asks for that of the insertion, and -3
    // is the default. Testing the result, not `weight`, also settles a layer whose own weight is
    // -2.
    return { layer: layer.name, color, lt, lw: lw === -2 ? (look?.lw ?? -3) : lw };
  }

  /**
   * Takes points before the matrix `M` and applies it. `own` is spread last, so what it holds
   * replaces the look of the entity.
   */
  private addPath(e: DxfObject, context: Context, M: Matrix, segs: Segments, own?: Partial<DxfPath>): void {
    const prim: DxfPath = {
      ...this.lookOf(e, context),
      lts: e.num(48, 1) || 1,
      segs: isIdentity(M) ? segs : transformSegs(segs, M),
      ...own,
    };
    // The width is given in the same units as the points, so it has to grow with them: 2 in a
    // block placed at double size becomes 4.
    if (own?.width) prim.width = own.width * enlargement(M);
    if (context.ins !== undefined) prim.ins = context.ins;
    this.prims.push(prim);
  }

  /**
   * Expects a text that is already in the drawing's coordinates; unlike `addPath`, it applies no
   * matrix.
   */
  private addText(e: DxfObject, context: Context, text: DxfTextItem): void {
    const { ins } = context;
    const prim = { ...this.lookOf(e, context), lts: 1, text };
    this.prims.push(ins === undefined ? prim : { ...prim, ins });
  }

  private readPolyline({ object: e, parts }: Entity, context: Context): void {
    const { M } = context;
    const flags = e.num(70);
    // Vertices are objects of their own, which `readEntity` has not counted.
    for (const part of parts) this.read += part.to - part.from;
    if (flags & 64) {
      // In a mesh of faces, parts with both bits 64 and 128 are points, and those with 128 alone
      // are faces that name points by number.
      const points = parts.filter(part => (part.num(70) & 192) === 192).map(part => part.point(10));
      for (const face of parts) {
        if ((face.num(70) & 192) !== 128 || this.isFull()) continue;
        // Numbers start at 1, and a minus sign only marks a hidden edge, hence `Math.abs`. A
        // number 0 leads to index -1, finds nothing and drops out, which leaves a triangle with
        // three corners.
        const corners = [71, 72, 73, 74].flatMap(code => points[Math.abs(face.num(code)) - 1] ?? []);
        if (corners.length > 1) this.addPath(e, context, M, polylineToSegs(corners, true));
      }
    } else if (flags & 16) {
      const points = parts.map(part => part.point(10));
      // Both counts come from the file; without the upper bound a wrong one would make huge arrays
      // below.
      const [rows, columns] = [71, 72].map(code => clamp(Math.floor(e.num(code, 1)), 1, points.length));
      // Points stand row by row: with 3 columns, row 1 and column 2 lead to index 1 * 3 + 2 = 5.
      // Each row and each column gives a line, and places past the last point are left out.
      const lines = [
        ...Array.from({ length: rows! }, (_, m) => points.slice(m * columns!, (m + 1) * columns!)),
        ...Array.from({ length: columns! }, (_, n) =>
          Array.from({ length: rows! }, (_, m) => points[m * columns! + n]).filter(p => p !== undefined),
        ),
      ];
      for (const line of lines) if (line.length > 1) this.addPath(e, context, M, polylineToSegs(line));
    } else {
      // Points of the frame of a curve are no part of it.
      const vertices = parts
        .filter(part => !(part.num(70) & 16))
        .map((part): WideVertex => {
          // A vertex without widths of its own takes those of the polyline.
          const widths = [part.num(40, e.num(40)), part.num(41, e.num(41))] as const;
          return { ...part.point(10), b: part.num(42), widths };
        });
      // Vertices of a polyline in space need only the matrix of the context; others lie in the
      // plane of the entity, at its elevation.
      const isInSpace = Boolean(flags & 8);
      this.addStrokes(e, context, isInSpace ? M : inPlane(M, e, e.num(30)), vertices);
    }
  }

  private addStrokes(e: DxfObject, context: Context, M: Matrix, vertices: readonly WideVertex[]): void {
    if (vertices.length < 2) return;
    for (const { segs, ...look } of polylineStrokes(vertices, Boolean(e.num(70) & 1))) {
      this.addPath(e, context, M, segs, look);
    }
  }

  /** A point shows as a dot; those by which dimensions were measured don't. */
  private readPoint(e: DxfObject, context: Context): void {
    if (e.text(8).toUpperCase() === 'DEFPOINTS') return;
    const { x, y } = e.point(10);
    // Two equal points make a path without extent, which `pathShape` turns into a filled circle as
    // wide as `lw`.
    const dot = polylineToSegs([
      { x, y },
      { x, y },
    ]);
    this.addPath(e, context, context.M, dot, { lw: DOT, lt: 'CONTINUOUS' });
  }

  private readOutline(e: DxfObject, context: Context, outline: (e: DxfObject) => Outline | undefined): void {
    let drawn: Outline | undefined;
    // An error costs only this one entity, which then counts as skipped. An outline that returns
    // nothing is not counted.
    try {
      drawn = outline(e);
    } catch {
      this.skip(e.type);
    }
    if (!drawn) return;
    const { segs, elevation, fill, color } = drawn;
    // A few groups can give many segments, so these count as work too.
    this.read += segs.length;
    const to = elevation === undefined ? context.M : inPlane(context.M, e, elevation);
    // Missing values must be left out, not passed as undefined, or the spread in `addPath` would
    // wipe the colour of the layer.
    this.addPath(e, context, to, segs, { ...(fill !== undefined && { fill }), ...(color !== undefined && { color }) });
  }

  /** A single line of text; its vertical justification stands in another code for attributes. */
  private readText(e: DxfObject, context: Context, verticalCode: 73 | 74): void {
    const text = cadText(e.text(1));
    if (!text.trim()) return;
    const across = e.num(72);
    const upright = e.num(verticalCode);
    const M = inPlane(context.M, e, e.num(30));
    let at = e.point(10);
    let angle = (e.num(50) * Math.PI) / 180;
    let span = 0;
    if (e.has(11)) {
      const second = e.point(11);
      // Between two points, the second gives direction and length: from (0, 0) to (3, 4) the span
      // is 5 at about 53 degrees. With other justifications than left on the baseline, the second
      // point is where the text stands.
      if (across === ALIGNED || across === FITTED) {
        angle = Math.atan2(second.y - at.y, second.x - at.x);
        span = pointDistance(at, second);
      } else if (across || upright) at = second;
    }
    const wf = e.num(41, 1) || 1;
    // An aligned text gets the height at which its estimated width fills the span: if it is 4 wide
    // at height 1 and the span is 10, the height is 2.5.
    const size = across === ALIGNED && span ? span / estimateTextWidth({ h: 1, wf }, [text]) : e.num(40, 1) || 1;
    // The matrix may stretch the two directions differently, so each has its own vector: `ahead`
    // gives the angle and the stretch of the span, `up` the height of the letters.
    const ahead = applyToVector(M, { x: Math.cos(angle), y: Math.sin(angle) });
    const up = applyToVector(M, { x: -Math.sin(angle) * size, y: Math.cos(angle) * size });
    const font = this.tables.font(e.text(7, 'STANDARD'));
    this.addText(e, context, {
      ...apply(M, at),
      h: Math.hypot(up.x, up.y) || 1e-9,
      ...stanceOf(M, ahead),
      text,
      halign: across === 1 || across === 4 ? 'center' : across === 2 ? 'right' : 'left',
      valign: across === 4 ? 'middle' : ((['baseline', 'bottom', 'middle', 'top'] as const)[upright] ?? 'baseline'),
      ...(span ? { span: span * Math.hypot(ahead.x, ahead.y) } : { wf }),
      ...(font && { font }),
    });
  }

  /** A text of several lines. */
  private readParagraphs(e: DxfObject, context: Context): void {
    const { M } = context;
    const { groups } = e;
    // A long text is stored in pieces, the last of them in code 1. They are joined before the
    // codes in them are read, since a piece can end in the middle of one.
    const text = mtextPlain([...e.all(3)].map(i => groups.raw(i)).join('') + (e.has(1) ? groups.raw(e.find(1)) : ''));
    if (!text.trim()) return;
    const angle = (e.num(50) * Math.PI) / 180;
    const way = e.has(11) ? e.point(11) : { x: Math.cos(angle), y: Math.sin(angle) };
    const scale = enlargement(M) || Math.hypot(M[0], M[1]);
    const h = (e.num(40, 1) || 1) * scale || 1e-9;
    // Places 1 to 9 run row by row from the top left: 5 gives (5 - 1) % 3 = 1, so centre, and lies
    // in the middle row.
    const attachment = e.num(71, 1) || 1;
    const width = e.num(41) * scale;
    const font = this.tables.font(e.text(7, 'STANDARD'));
    // Lines are 5/3 of the height apart, times the factor in 44: height 3 gives 5, and with a
    // factor of 1.5 it gives 7.5.
    const pitch = ((h * 5) / 3) * (e.num(44, 1) || 1);
    const lines = wrapCadText({ text, h, ...(width > 0 && { width }) });
    const at = e.point(10);
    const ahead = unitVector(way);
    // Columns are laid out before the matrix is applied, so the pitch is brought back to those
    // units. Each column becomes a text of its own, moved along the direction of writing.
    for (const column of columnsOf(lines, e.embedded, pitch / scale)) {
      this.addText(e, context, {
        ...apply(M, { x: at.x + ahead.x * column.ahead, y: at.y + ahead.y * column.ahead }),
        h,
        ...stanceOf(M, applyToVector(M, way)),
        text: column.lines.join('\n'),
        halign: (['left', 'center', 'right'] as const)[(attachment - 1) % 3] ?? 'left',
        valign: attachment <= 3 ? 'top' : attachment <= 6 ? 'middle' : 'bottom',
        pitch,
        ...(width > 0 && { width }),
        ...(font && { font }),
      });
    }
  }

  /** All that comes out of one insertion in the drawing itself belongs to that, however deep it lies. */
  private insertion(e: DxfObject, context: Context, name: string): number {
    // `push` returns the new length, so the index is one less.
    return context.ins ?? this.inserts.push({ name, layer: this.lookOf(e, context).layer }) - 1;
  }

  private readInsert({ object: e, parts }: Entity, context: Context): void {
    const ins = this.insertion(e, context, unescaped(e.text(2)));
    const to = inPlane(context.M, e, e.num(30));
    const at = e.point(10);
    const [sx, sy] = [e.num(41, 1) || 1, e.num(42, 1) || 1];
    const angle = (e.num(50) * Math.PI) / 180;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const [columns, rows] = [70, 71].map(code => clamp(Math.floor(e.num(code, 1)), 1, MOST_COPIES));
    const [across, up] = [e.num(44), e.num(45)];
    const placed = multiplyMatrix(to, [cos, sin, -sin, cos, at.x, at.y]);
    // Looked up once before the loops, so a missing block counts once and not for every copy.
    const block = this.blockOf(e);
    for (let column = 0; column < columns!; column++) {
      for (let row = 0; row < rows! && !this.isFull(); row++) {
        // The scale acts on the block but not on the distance between copies: at 10 apart and
        // scale 2, column 3 is moved by 30, not 60. The rotation in `placed` turns both.
        this.placeBlock(e, block, context, multiplyMatrix(placed, [sx, 0, 0, sy, column * across, row * up]), ins);
      }
    }
    // Attributes stand in the coordinates around the insertion, not in those of the block, so they
    // get `context` with only `ins` added. Bit 1 marks a hidden one.
    for (const attribute of parts) {
      this.read += attribute.to - attribute.from;
      if (!(attribute.num(70) & 1) && !this.isFull()) this.readText(attribute, { ...context, ins }, 74);
    }
  }

  private readTable(e: DxfObject, context: Context): void {
    const at = e.point(10);
    const way = e.has(11) ? unitVector(e.point(11)) : { x: 1, y: 0 };
    // The direction of the table becomes the x axis, and the same vector turned by a quarter the y
    // axis.
    const placed = multiplyMatrix(context.M, [way.x, way.y, -way.y, way.x, at.x, at.y]);
    this.placeBlock(e, this.blockOf(e), context, placed, this.insertion(e, context, 'Table'));
  }

  /** The block that an entity names. One whose content the file doesn't have counts as left out. */
  private blockOf(e: DxfObject): Block | undefined {
    // Looked up in capitals, so `blocks` needs keys in capitals.
    const block = this.blocks.get(e.text(2).toUpperCase());
    if (!block) this.skip(e.type);
    else if (block.isElsewhere) this.skip('XREF');
    return block;
  }

  /** Reads the entities of the block that an entity shows. */
  private placeBlock(e: DxfObject, block: Block | undefined, context: Context, M: Matrix, ins: number): void {
    this.read += PLACING;
    // The stack stops a block that contains itself, directly or through others; the depth limits
    // long chains of different blocks.
    if (!block || context.depth > DEEPEST || context.stack.includes(block)) return;
    // The base point moves to the origin first, so that it lands on the insertion point. The stack
    // is copied, so a block can still appear twice side by side.
    const inner: Context = {
      M: multiplyMatrix(M, translateMatrix(-block.base.x, -block.base.y)),
      look: this.lookOf(e, context),
      depth: context.depth + 1,
      ins,
      stack: [...context.stack, block],
    };
    for (const entity of block.entities) this.readEntity(entity, inner);
  }
}

/** The vertices of a polyline in one object. */
function lightVertices(e: DxfObject): WideVertex[] {
  const { groups, from, to } = e;
  // The width for all vertices; codes 40 and 41 after a vertex replace its first and second width.
  const usual = e.num(43);
  const vertices: { x: number; y: number; b: number; widths: [number, number] }[] = [];
  for (let i = from; i < to; i++) {
    const code = groups.codes[i];
    if (code === 10) vertices.push({ x: numberOr0(groups, i), y: 0, b: 0, widths: [usual, usual] });
    const last = vertices.at(-1);
    // Code 10 opens a vertex and the codes after it fill that one, so the order of groups matters.
    // Whatever comes before the first 10 belongs to the polyline as a whole.
    if (!last) continue;
    if (code === 20) last.y = numberOr0(groups, i);
    else if (code === 42) last.b = numberOr0(groups, i);
    else if (code === 40 || code === 41) last.widths[code - 40] = numberOr0(groups, i);
  }
  return vertices;
}

const isIdentity = ([a, b, c, d, e, f]: Matrix) => a === 1 && d === 1 && !b && !c && !e && !f;

/** How a text stands that runs in a direction. */
const stanceOf = ([a, b, c, d]: Matrix, ahead: Point): Pick<DxfTextItem, 'rot' | 'mirrored'> => ({
  rot: (Math.atan2(ahead.y, ahead.x) * 180) / Math.PI,
  ...(a * d < b * c && { mirrored: true }),
});

/**
 * Points go through the plane of the entity first and through `M` after that; the order of the
 * product must stay so.
 */
const inPlane = (M: Matrix, e: DxfObject, elevation: number): Matrix => {
  const plane = ocsMatrix(e, elevation);
  return isIdentity(plane) ? M : multiplyMatrix(M, plane);
};
