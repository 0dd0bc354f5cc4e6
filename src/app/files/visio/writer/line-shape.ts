/*
 * Writes a line, connector or dimension as a shape element. The route gives a frame, and
 * everything that is drawn or lettered is converted into it, with y turned to run upwards. Cells
 * for place and look come first, then the outline and text, and then glue and the remaining rows;
 * the element is made last from the finished sheet. A line with a drawing of its own becomes a
 * group whose members are written through the callback.
 */
import { pointsBounds } from '../../../core/geometry/rect.ts';
import { routePoints } from '../../../core/model/frame.ts';
import { labelPoint } from '../../../core/model/label-point.ts';
import { emptyText, hasText, textOf } from '../../../core/model/rich-text.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import type { FullStyle, Point, Segments, Shape } from '../../../core/types/index.ts';
import { type DimensionLine, type DimGeometry, dimGeometry, isDimension } from '../../../render/dimension/dimension.ts';
import { planLabel } from '../../../render/plan/plan-label.ts';
import { lineSegs } from '../../../render/plan/road.ts';
import type { WriteShapes } from './box-shape.ts';
import { glueEnds } from './glue.ts';
import { ownDrawing } from './own-drawing.tsx';
import type { PageJob } from './page-job.ts';
import { finish } from './shape-rows.ts';
import { header, lookCells, type ShapeParts, shapeElement } from './shape-xml.ts';
import { type Section, Sheet } from './sheet.ts';
import { textSections } from './text.ts';
import { followEnds, moveEndsWith, reachEnds, stayBetweenEnds } from './ties.ts';

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** A line without any extent can't be turned. */
const LEAST = 1e-6;

/**
 * The frame in which the way of a line is counted, from its origin to the right and upwards. It reaches from the line's
 * begin to its end, as connectors have it that other programs lay again; around curves and drawings it is their box.
 */
interface Frame {
  /** Its middle. */
  pin: Point;
  /**
   * The lower left corner of a box; otherwise the point where the line begins. Its y still counts
   * downwards, as on the page.
   */
  origin: Point;
  /** These may be negative. */
  w: number;
  h: number;
  isBox: boolean;
}

/**
 * Replaces a length near zero, so that `lineRows` can divide by it. A flat line has a height of
 * 0.000001 instead of 0.
 */
const extent = (length: number): number => (Math.abs(length) < LEAST ? LEAST : length);

function frameOf(route: readonly Point[], isBox: boolean): Frame {
  const [begin, end] = [route[0]!, route.at(-1)!];
  // Without a box the sizes keep their sign. From (1, 4) to (3, 1) they are w 2 and h 3, the
  // middle is (2, 2.5) and the origin is (1, 4), the begin. An end that lies lower on the page
  // gives a negative h, and the origin is still the begin.
  const { x, y, w, h } = isBox ? pointsBounds(route) : { x: begin.x, y: end.y, w: end.x - begin.x, h: begin.y - end.y };
  const [width, height] = [extent(w), extent(h)];
  const pin = { x: x + w / 2, y: y + h / 2 };
  return { pin, origin: { x: pin.x - width / 2, y: pin.y + height / 2 }, w: width, h: height, isBox };
}

/** Where a point lies in the line's frame. */
type InBox = (p: Point) => Point;

/** A line or connector; one that draws more than a line is written as a group. */
export function lineShapeXml(job: PageJob, shape: Shape, parentHeight: number, writeShapes: WriteShapes): string {
  const { conn } = shape;
  const style = effectiveStyle(job.doc, shape, job.text.palette.theme);
  const route = routePoints(shape);
  const own = ownDrawing(job, shape.id, style);
  // A single curve is enough to take the box, since a curve may leave the stretch between begin
  // and end.
  const frame = frameOf(route, own !== undefined || lineSegs(shape).some(([type]) => type === 2));
  const { origin } = frame;
  const inBox: InBox = ({ x, y }) => ({ x: x - origin.x, y: origin.y - y });

  const sheet = new Sheet();
  placeCells(sheet, frame, route, parentHeight);
  const around = job.around(shape);
  if (around) moveEndsWith(sheet, around);
  sheet.set('ObjType', conn?.dynamic ? 2 : 0);
  lookCells(sheet, job.text.palette, style);
  if (conn?.dynamic) {
    sheet
      .set('GlueType', 2)
      .set('DynFeedback', 2)
      .set('ShapeRouteStyle', conn.route === 'straight' ? 2 : 0)
      .set('ConLineRouteExt', conn.route === 'curved' ? 2 : 1)
      .set('ConFixedCode', 0)
      .set('ConLineJumpCode', conn.jumps === false);
  }

  const parts: ShapeParts = {};
  let drawsText = false;
  let text = shape.text;
  // The members stand inside the group, so their heights are counted from that of its frame and
  // not from the parent's.
  if (own) parts.members = writeShapes(job.inside(own), own.page.root, frame.h);
  // The members show the measure already, so the group gets empty text and `finish` is told that
  // the text is drawn.
  if (own && isDimension(shape)) {
    drawsText = true;
    textSections(job.text, sheet, shape, emptyText(), style);
  } else if (isDimension(shape)) {
    // The measure is taken on paper and only then scaled into the frame, which keeps the size of
    // letters and ticks independent of the drawing's scale.
    const measured = dimensionOf(job, shape, style);
    drawsText = !hasText(shape);
    const fromPaper: InBox = ({ x, y }) => inBox({ x: x * job.scale, y: y * job.scale });
    dimensionRows(sheet, measured, fromPaper);
    const [label] = measured.geometry.labels;
    if (label) labelFrame(sheet, label, fromPaper, job.scale);
    // Text that the user has set wins over the measured labels. Several labels are joined into one
    // text with two spaces, though only the first one places the box.
    const shown = drawsText ? textOf(measured.geometry.labels.map(({ text }) => text).join('  ')) : shape.text!;
    const written = textSections(job.text, sheet, shape, shown, style);
    parts.text = written.markup;
    if (!drawsText) text = written.shown;
  } else {
    // What is drawn in its place has the way of the line, too.
    lineRows(outlineSection(sheet, !own || shape.sol?.ends !== undefined), shape, inBox, frame);
    if (hasText(shape)) textFrame(job, sheet, shape, inBox);
    const written = textSections(job.text, sheet, shape, hasText(shape) ? shape.text! : emptyText(), style);
    if (hasText(shape)) {
      parts.text = written.markup;
      text = written.shown;
    }
  }
  // Must come after `placeCells`: the glue gives its formulas to the cells BeginX to EndY, which
  // have to exist by then.
  if (conn) glueEnds(job, sheet, shape.id, conn);
  finish(job, sheet, shape, { ...(drawsText && { drawsText }), ...(text && { text }) });
  return shapeElement(header(job.doc, shape, job.numbers.get(shape.id)!, own ? 'Group' : 'Shape'), sheet, parts);
}

/**
 * The angle stays 0 and nothing is flipped: the direction of a line lies in the signs of its width
 * and height. All y are taken from the parent's height, so a begin at 4 on a page 11 high is
 * written as 7.
 */
function placeCells(sheet: Sheet, { pin, w, h, isBox }: Frame, route: readonly Point[], parentHeight: number): void {
  const [begin, end] = [route[0]!, route.at(-1)!];
  sheet
    .set('PinX', pin.x)
    .set('PinY', parentHeight - pin.y)
    .set('Width', w)
    .set('Height', h)
    .set('LocPinX', w / 2, undefined, 'Width*0.5')
    .set('LocPinY', h / 2, undefined, 'Height*0.5')
    .set('Angle', 0)
    .set('FlipX', 0)
    .set('FlipY', 0)
    .set('BeginX', begin.x)
    .set('BeginY', parentHeight - begin.y)
    .set('EndX', end.x)
    .set('EndY', parentHeight - end.y);
  followEnds(sheet, !isBox);
}

/**
 * A line never fills its outline. Unseen, it keeps its rows and only loses its stroke.
 */
function outlineSection(sheet: Sheet, isSeen = true): Section {
  return sheet
    .section('Geometry', 0)
    .set('NoFill', 1)
    .set('NoLine', !isSeen)
    .set('NoShow', 0)
    .set('NoSnap', 0)
    .set('NoQuickDrag', 0) as Section;
}

const addRow = (section: Section, t: string, { x, y }: Point) =>
  section
    .row({ t, ix: section.rows.length + 1 })
    .set('X', x)
    .set('Y', y);

/** The way of the line: a bow, the curve that is drawn, or its corners. */
function lineRows(section: Section, shape: Shape, inBox: InBox, { w, h }: Frame): void {
  // Every branch has to add all its rows before `reachEnds` gets them.
  const route = routePoints(shape);
  // A bow is possible only between two points; with more corners `arc` is passed over and the
  // segments are drawn.
  if (shape.arc && route.length === 2) {
    addRow(section, 'MoveTo', inBox(route[0]!));
    addRow(section, 'ArcTo', inBox(route[1]!)).set('A', shape.arc);
    reachEnds(section.rows);
    return;
  }
  const segs: Segments = lineSegs(shape);
  for (const seg of segs) {
    if (seg[0] === 3) continue;
    const end = inBox({ x: seg.at(-2)!, y: seg.at(-1)! });
    if (seg[0] !== 2) {
      addRow(section, seg[0] ? 'LineTo' : 'MoveTo', end);
      continue;
    }
    const [, x1, y1, x2, y2] = seg;
    const [c1, c2] = [inBox({ x: x1, y: y1 }), inBox({ x: x2, y: y2 })];
    // This row type counts in fractions of width and height, unlike MoveTo and LineTo, which take
    // lengths. With a negative height both parts of the division are negative, and the fraction
    // comes out right.
    addRow(section, 'RelCubBezTo', { x: end.x / w, y: end.y / h })
      .set('A', c1.x / w)
      .set('B', c1.y / h)
      .set('C', c2.x / w)
      .set('D', c2.y / h);
  }
  reachEnds(section.rows);
}

/** The text's own box around the place that the line has for it. */
function textFrame({ paper, scale }: PageJob, sheet: Sheet, line: Shape, inBox: InBox): void {
  // A label of the plan is found on paper and scaled afterwards. Its angle changes sign because y
  // runs the other way in the file.
  const label = planLabel(paper.shapes[line.id]!);
  if (label) {
    const [x, y, w, h] = [label.x, label.y, label.w, label.h].map(length => length * scale) as [
      number,
      number,
      number,
      number,
    ];
    frameCells(sheet, inBox({ x, y }), { w, h }, { x: w / 2, y: h / 2 }, radians(-label.angle));
    return;
  }
  const pin = inBox(labelPoint(line));
  // Without settings the text sits halfway along the line in a box 2 wide and 0.4 high, before
  // scaling.
  const { textPos = 0.5, textOffset, textWidth = 2 } = line.conn ?? {};
  frameCells(
    sheet,
    pin,
    { w: textWidth * scale, h: 0.4 * scale },
    { x: (textWidth / 2) * scale, y: 0.2 * scale },
    radians(line.textBlock?.angle ?? 0),
  );
  // Halfway between two ends is only a place on the line while it is straight and the text isn't
  // moved off it. Bows, corners and offsets keep the computed place.
  if (!textOffset && !line.arc && routePoints(line).length === 2) stayBetweenEnds(sheet, textPos);
}

/**
 * `pin` is a place in the line's frame, `local` the point of the text's box that lies on it and
 * about which the box turns.
 */
function frameCells(sheet: Sheet, pin: Point, { w, h }: { w: number; h: number }, local: Point, angle: number): void {
  sheet
    .set('TxtPinX', pin.x)
    .set('TxtPinY', pin.y)
    .set('TxtWidth', w)
    .set('TxtHeight', h)
    .set('TxtLocPinX', local.x)
    .set('TxtLocPinY', local.y)
    .set('TxtAngle', angle);
}

interface Dimension {
  /** Measured on paper. */
  geometry: DimGeometry;
  /** Inches of the letters. */
  size: number;
}

/**
 * Letters have at least 2 points, and 8 where no size is set or it is 0: 8 / 72 is about 0.11
 * inches.
 */
function dimensionOf({ paper }: PageJob, { id }: DimensionLine, { char }: FullStyle): Dimension {
  const size = Math.max(2, char.size || 8) / 72;
  return { geometry: dimGeometry(paper, paper.shapes[id] as DimensionLine, size), size };
}

function labelFrame(
  sheet: Sheet,
  { text, at, angle, align }: DimGeometry['labels'][number],
  inBox: InBox,
  scale: number,
): void {
  // The width is estimated at 0.1 for each letter, so 8 letters take 0.8, and short labels get
  // 0.5.
  const w = Math.max(0.5, 0.1 * text.length) * scale;
  // The box hangs on the label's anchor by its left edge, right edge or middle, so the text grows
  // away from the anchor as its alignment asks.
  const x = align === 'start' ? 0 : align === 'end' ? w : w / 2;
  frameCells(sheet, inBox(at), { w, h: 0.25 * scale }, { x, y: 0.04 * scale }, -angle);
}

function dimensionRows(sheet: Sheet, { geometry, size }: Dimension, inBox: InBox): void {
  const section = outlineSection(sheet);
  // Each call begins with a MoveTo, so lines and ticks are separate paths within one section.
  const draw = (points: readonly Point[]) => {
    for (const [i, p] of points.entries()) addRow(section, i ? 'LineTo' : 'MoveTo', inBox(p));
  };
  for (const { pts } of geometry.lines) draw(pts);
  for (const { at, dir } of geometry.ends) {
    // A tick lies 45 degrees off the direction of its end and reaches 0.45 of the letter size to
    // both sides. With letters of 8 points it is 0.1 inches long on paper.
    const [dx, dy] = [0.45 * size * Math.cos(dir - Math.PI / 4), 0.45 * size * Math.sin(dir - Math.PI / 4)];
    draw([
      { x: at.x - dx, y: at.y - dy },
      { x: at.x + dx, y: at.y + dy },
    ]);
  }
}
