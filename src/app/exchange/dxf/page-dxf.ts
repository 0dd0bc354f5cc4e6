/*
 * Turns one page into the text of a DXF file. Walls and roads are written first as joined
 * outlines; then the shapes are walked from the page's roots, and each adds its outline, texts or
 * dimension parts to one shared writer. The walls and roads must come before the walk, because
 * they fill the set by which the walk knows whose outline is there already. Curves reach the
 * writer only as chords, and colours as the nearest index of the DXF palette.
 */
import { apply, applyToVector } from '../../core/geometry/matrix.ts';
import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { cornerPoints, parentMatrix, routeSegs, worldMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { allIdsInOrder } from '../../core/model/tree.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry, vertexPolylines } from '../../core/style/geometry.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type {
  ColorRef,
  Doc,
  FullStyle,
  LineStyle,
  Matrix,
  Page,
  Point,
  ResolvedPath,
  Segments,
  Shape,
} from '../../core/types/index.ts';
import { inchesIn } from '../../lib/length-units.ts';
import { layerState, type RenderContext, renderContext } from '../../render/context.ts';
import { type DimensionLine, dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import { arrowhead, tick } from '../../render/dimension/end-marks.ts';
import { withLineEnds } from '../../render/line-ends.tsx';
import { inShapesColors } from '../../render/own-colors.ts';
import { isRoad, roadOf } from '../../render/plan/road.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { besideWalls, placesInWalls } from './beside-walls.ts';
import { nearestAci } from './colors.ts';
import { angleOf, drawnTexts } from './drawn-texts.ts';
import { DxfWriter, dxfLayerName, type Linetype, type Pen } from './dxf-writer.ts';
import { roadFaces, wallFaces } from './line-faces.ts';
import { type CadUnit, pageRatio } from './units.ts';

/** Inches by which the chords of a curve may miss it. */
const TOLERANCE = 0.01;
/**
 * Pen colour for the frame of an image, of which nothing but the four-cornered outline is written.
 */
const FRAME_COLOR = 8;

/** The outlines and texts of a page as a DXF file, in the units of the page's drawing scale. */
export function pageDxf(doc: Doc, page: Page): string {
  // The scale's ratio is divided by the inches in one file unit, so a ratio of 100 written in
  // inches makes the factor 100.
  const ratio = pageRatio(page);
  const unit = unitFor(doc, page, ratio);
  const writer = new DxfWriter(page, unit, ratio / inchesIn(unit));
  const walk = new PageWalk(renderContext(doc, page, { withExtras: false }), writer);
  walk.addWalls();
  walk.addRoads();
  for (const id of page.root) walk.visit(page.shapes[id]);
  // Comes last, when the writer has everything. An entry without a colour gives undefined here and
  // is not resolved through the theme.
  return writer.file(({ color }) => (color ? walk.hex(color) : undefined));
}

/** Units that files are written in; feet, yards and miles become inches. */
const WRITTEN = new Set(['mm', 'cm', 'm', 'km']);

/**
 * Without a scale, or at 1:1, the document's own units decide between mm and in. Otherwise the
 * scale's unit stays if it is in WRITTEN: 'm' stays 'm', while 'ft' becomes 'in'.
 */
function unitFor({ units }: Doc, { scale }: Page, ratio: number): CadUnit {
  if (!scale || ratio === 1) return units === 'metric' ? 'mm' : 'in';
  return WRITTEN.has(scale.unit) ? (scale.unit as CadUnit) : 'in';
}

/**
 * Patterns 0 and 1 give no linetype, so the pen carries none. Numbers that no list names fall
 * through to 'DASHED': 13 is 'DASHDOT', but 9 is 'DASHED'.
 */
function linetypeOf(pattern = 1): Linetype | undefined {
  if (pattern < 2) return undefined;
  if ([3, 10, 18].includes(pattern)) return 'DOT';
  if ([4, 13].includes(pattern)) return 'DASHDOT';
  if ([5, 14].includes(pattern)) return 'DIVIDE';
  return [8, 16, 17].includes(pattern) ? 'PHANTOM' : 'DASHED';
}

/** Writes shapes with all that belongs to them. */
class PageWalk {
  /** Walls and roads that are there already. */
  private readonly withFaces = new Set<Shape>();
  /**
   * Made when the first space is drawn and then kept, so pages without spaces never pay for it.
   */
  private isInWall: ((p: Point) => boolean) | undefined;

  constructor(
    private readonly ctx: RenderContext,
    private readonly writer: DxfWriter,
  ) {}

  hex(color: ColorRef | undefined): string {
    return resolveColor(color, this.ctx.theme);
  }

  /**
   * A colour set by the layer's state wins over the one passed in, for lines, fills and texts
   * alike.
   */
  private penOf(shape: Shape, color: ColorRef | undefined): Pen {
    return { layer: this.layerOf(shape), color: nearestAci(layerState(this.ctx, shape).color ?? this.hex(color)) };
  }

  /** The shapes of a kind that are drawn with the same pen and have the same `key`. */
  private alike(is: (shape: Shape | undefined) => boolean, key: (shape: Shape) => string = () => '') {
    const { doc, page, theme } = this.ctx;
    const found = new Map<string, { pen: Pen; shapes: Shape[] }>();
    for (const id of allIdsInOrder(page)) {
      const shape = page.shapes[id];
      if (!shape || !is(shape) || !takesPart(page, shape)) continue;
      const pen = this.penOf(shape, effectiveStyle(doc, shape, theme).line.color);
      // Pen and key together name the group: two walls of one layer and colour are joined, while a
      // third in another colour gets a group and faces of its own.
      const known = JSON.stringify([pen, key(shape)]);
      const group = found.get(known) ?? { pen, shapes: [] };
      group.shapes.push(shape);
      found.set(known, group);
    }
    return [...found.values()];
  }

  /**
   * Without faces the shapes are not marked either, so the later walk still writes their outlines
   * one by one.
   */
  private addFaces(faces: readonly Point[][] | undefined, pen: Pen, shapes: readonly Shape[]): void {
    if (!faces) return;
    for (const face of faces) this.writer.addPoints(face, true, pen);
    for (const shape of shapes) this.withFaces.add(shape);
  }

  /** Walls are one drawing, in which those that meet run into each other. */
  addWalls(): void {
    const { doc, page } = this.ctx;
    const { wallStyle } = page.layout;
    // Nothing is marked here, so the walk draws each wall by its own outline.
    if (wallStyle === 'single') return;
    for (const { pen, shapes } of this.alike(isWall)) {
      const faces = wallFaces(this.ctx, shapes);
      this.addFaces(faces, pen, shapes);
      // The style 'reference' has the walls' own polylines as well, dashed, between the faces just
      // written.
      if (!faces || wallStyle !== 'reference') continue;
      for (const wall of shapes) {
        for (const { pts, closed } of vertexPolylines(doc, page, wall))
          this.writer.addPoints(pts, closed, { ...pen, linetype: 'DASHED' });
      }
    }
  }

  /** So are roads; rivers, railways and bridges lie under or over them. */
  addRoads(): void {
    // The three kinds are kept apart even when their pens match, so a river never joins a road.
    // All other roads share the empty key.
    const kindOf = (shape: Shape) => ['river', 'rail', 'bridge'].find(kind => kind === roadOf(shape)?.kind) ?? '';
    for (const { pen, shapes } of this.alike(isRoad, kindOf))
      this.addFaces(roadFaces(this.ctx.page, shapes), pen, shapes);
  }

  /**
   * Writes a shape before its children. A shape that takes no part drops its whole subtree, and
   * the children of a dimension are not visited.
   */
  visit(shape: Shape | undefined): void {
    const { doc, page, theme } = this.ctx;
    if (!shape || !takesPart(page, shape)) return;
    const style = effectiveStyle(doc, shape, theme);
    const pen = (color: ColorRef | undefined) => this.penOf(shape, color);
    if (isDimension(shape)) this.addDimension(shape, style, pen);
    else {
      // Such a group loses its own outline and texts only; its children are still written.
      const isHidden = shape.kind === 'group' && shape.beh?.groupData === 'hide';
      if (!isHidden) {
        // Shapes drawn by their faces skip the outline but keep their texts.
        if (!this.withFaces.has(shape)) this.addOutline(shape, style, pen);
        for (const text of drawnTexts(this.ctx, shape, style)) this.writer.addText(text, pen(text.color));
      }
      for (const id of shape.children ?? []) this.visit(page.shapes[id]);
    }
  }

  /**
   * Only the first of a shape's layers counts. Without one, or with an id the page doesn't have,
   * the shape goes to layer '0'.
   */
  private layerOf({ layers }: Shape): string {
    const layer = this.ctx.page.layers.find(({ id }) => id === layers?.[0]);
    return layer ? dxfLayerName(layer.name) : '0';
  }

  /**
   * Transformed before it is flattened, so the tolerance holds at the size on the page, however
   * much the matrix enlarges.
   */
  private addPath(segs: Segments, M: Matrix, pen: Pen): void {
    for (const { pts, closed } of flattenPath(transformSegs(segs, M), TOLERANCE))
      this.writer.addPoints(pts, closed, pen);
  }

  /** A line with what stands at its ends. */
  private addLine(line: LineStyle, path: Segments, M: Matrix, pen: Pen): void {
    // No line is wider than a hair in the file, so nothing reaches beyond a tip.
    const { segs, begin, end } = withLineEnds({ ...line, weight: 0 }, path);
    this.addPath(segs, M, pen);
    // The ends are drawn without the line's linetype, or a dashed line would have dashed
    // arrowheads.
    const { linetype: _, ...solid } = pen;
    for (const head of [begin, end]) {
      if (!head) continue;
      if (head.fill !== 'line') this.addPath(head.segs, M, solid);
      else for (const { pts } of flattenPath(transformSegs(head.segs, M), TOLERANCE)) this.writer.addArea(pts, solid);
    }
  }

  /** Spaces reach to the faces of the walls around them or to their middle, where their outline can't be seen. */
  private addSpace(segs: Segments, M: Matrix, pen: Pen): void {
    this.isInWall ??= placesInWalls(this.ctx.doc, this.ctx.page);
    for (const { pts, closed } of flattenPath(transformSegs(segs, M), TOLERANCE)) {
      // The first point is repeated so that the closing edge is tested too. A square gives 5
      // points; if the first piece has all 5, nothing was cut and it is written closed, otherwise
      // each piece is written open.
      const outline = closed ? [...pts, pts[0]!] : pts;
      const lines = besideWalls(outline, this.isInWall);
      if (lines[0]?.length === outline.length) this.writer.addPoints(pts, closed, pen);
      else for (const line of lines) this.writer.addPoints(line, false, pen);
    }
  }

  private addOutline(shape: Shape, style: FullStyle, pen: (color?: ColorRef) => Pen): void {
    const { doc, page } = this.ctx;
    const { line, fill } = style;
    const hasLine = line.pattern !== 0;
    // A path's own colour and dash come first; where they are undefined, the defaults take the
    // shape's line.
    const linePen = (color = line.color, pattern = line.pattern): Pen => {
      const linetype = linetypeOf(pattern);
      return { ...pen(color), ...(linetype && { linetype }) };
    };
    if (shape.kind === 'line') {
      if (hasLine) this.addLine(line, routeSegs(shape), parentMatrix(page, shape), linePen());
    } else if (shape.kind === 'image') {
      this.writer.addPoints(cornerPoints(page, shape), true, { layer: this.layerOf(shape), color: FRAME_COLOR });
    } else {
      const M = worldMatrix(page, shape);
      for (const drawn of shapeGeometry(doc, shape).paths) {
        const path = inShapesColors(drawn, style, this.ctx.theme);
        const figure = this.figureColor(path, style);
        // A path with a stroke colour of its own is drawn even when the shape has no line. The
        // last branch outlines a shape that has only a fill, which would otherwise be missing from
        // the file.
        if (path.stroke && (hasLine || path.strokeColor)) {
          const pen = linePen(path.strokeColor, path.dash);
          if (shape.sol?.space) this.addSpace(path.segs, M, pen);
          else this.addPath(path.segs, M, pen);
        } else if (figure) this.addPath(path.segs, M, pen(figure));
        else if (!hasLine && path.fill && fill.type !== 'none') this.addPath(path.segs, M, pen(fill.color));
      }
    }
  }

  /** The colour of an area that is a figure of its own on the shape, such as a dot or a bar of a chart. */
  private figureColor({ fill, tone, color }: ResolvedPath, { char }: FullStyle): ColorRef | undefined {
    if (!fill) return undefined;
    if (tone === 'text') return char.color;
    // A figure that resolves to white counts as none, and the path may still be outlined as a
    // plain fill.
    return color && this.hex(color) !== '#ffffff' ? color : undefined;
  }

  private addDimension(shape: DimensionLine, { line, char }: FullStyle, pen: (color?: ColorRef) => Pen): void {
    const { page } = this.ctx;
    const M = parentMatrix(page, shape);
    // A negative determinant means mirrored: a flip with the diagonal -1, 1 gives -1 < 0.
    const isMirrored = M[0] * M[3] < M[1] * M[2];
    // In points, hence the divisions by 72: 9 points are 0.125 inches.
    const size = char.size ?? 9;
    const { lines, ends, labels } = dimGeometry(page, shape, size / 72);
    for (const { pts, role } of lines) {
      const drawn = pts.map(p => apply(M, p));
      this.writer.addPoints(drawn, false, { ...pen(line.color), ...(role === 'ray' && { linetype: 'DASHED' }) });
    }
    for (const end of ends) {
      const onPage = (points: readonly Point[]) => points.map(p => apply(M, p));
      if (shape.sol.dim.style === 'eng') this.writer.addArea(onPage(arrowhead(end, size / 72, 0)), pen(line.color));
      else this.writer.addPoints(onPage(tick(end, size / 72)), false, pen(line.color));
    }
    for (const { text, at, angle, align } of labels) {
      // Labels stand on their points; mirrored ones are read the other way round.
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const half = (0.35 * size) / 72;
      // In a mirrored dimension the reading direction is reversed, so the sides must swap too:
      // 'start' becomes 'right' instead of 'left'.
      const ahead = applyToVector(M, isMirrored ? { x: -cos, y: -sin } : { x: cos, y: sin });
      const side = align === 'middle' ? 'center' : (align === 'start') !== isMirrored ? 'left' : 'right';
      // Moves the anchor across the reading direction by 0.35 of the text size; 9 points at angle
      // 0 shift y by -0.04375 inches.
      const middle = apply(M, { x: at.x + sin * half, y: at.y - cos * half });
      this.writer.addText({ text, at: middle, size, angle: angleOf(ahead), align: side }, pen(char.color));
    }
  }
}
