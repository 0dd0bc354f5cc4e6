/*
 * Writes a shape with a box as one XML element of a Visio drawing. A single Sheet collects its
 * cells, from place and look to geometry, connection points and text, while ShapeParts collects
 * what stands beside the cells: picture, members and text. The shape becomes a plain shape, a
 * picture or a group, depending on whether one outline can show it. What was really written is
 * handed to finish at the end, so that the private row can record it. Drawings count y downwards
 * and the file upwards, so heights are turned over throughout.
 */
import { CONNECTION_KINDS } from '../../../core/cells/section-cells.ts';
import { apply } from '../../../core/geometry/matrix.ts';
import { localMatrix } from '../../../core/model/frame.ts';
import { emptyText, hasText } from '../../../core/model/rich-text.ts';
import { rectSegs } from '../../../core/presets/path-kit.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { shapeGeometry } from '../../../core/style/geometry.ts';
import { textArea } from '../../../core/style/text-area.ts';
import type { ConnPoint, FullStyle, Shape } from '../../../core/types/index.ts';
import { pointsLess } from '../../../render/block-layout.ts';
import { uprightArea, uprightTurn } from '../../../render/text-turn.ts';
import { groupCells } from '../group-cells.ts';
import type { ShownPart, ShownShape } from '../private-rows.ts';
import { DrawnMembers } from './drawn-members.ts';
import { type DrawnParts, drawnParts } from './drawn-parts.ts';
import { type BoxPath, inFractions, pathSections, rawSections } from './geometry.ts';
import { glueEnds } from './glue.ts';
import { extraShapes, ownLooks } from './own-drawing.tsx';
import type { PageJob } from './page-job.ts';
import { pictureCells } from './picture-cells.ts';
import { finish } from './shape-rows.ts';
import { header, lookCells, type ShapeParts, shapeElement } from './shape-xml.ts';
import { Sheet } from './sheet.ts';
import { textSections } from './text.ts';
import { moveEndsWith, setPart, spanEnds, stretchWith } from './ties.ts';

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Gives the elements of shapes, measured from the bottom of what they stand in. */
export type WriteShapes = (job: PageJob, ids: readonly string[], height: number) => string;

/** A shape with a box; `writeMembers` gives the elements of a group's members, measured from its bottom. */
export function boxShapeXml(job: PageJob, shape: Shape, parentHeight: number, writeMembers: WriteShapes): string {
  const { doc, paper } = job;
  const { palette } = job.text;
  // What is drawn comes from this copy, while the cells for place and size come from the shape
  // itself; the two may differ in size. The paper must hold a copy under the same id.
  const onPaper = paper.shapes[shape.id]!;
  const style = effectiveStyle(doc, shape, palette.theme);
  const sheet = new Sheet();
  placeCells(sheet, shape, parentHeight);
  const around = job.around(shape);
  if (around) stretchWith(sheet, around);
  if (shape.oneD) {
    // The ends are given in the shape's own box, but the cells want them in the space around it,
    // so they go through the shape's matrix before y is turned over.
    const M = localMatrix(shape);
    const ends = [shape.oneD.b, shape.oneD.e].map(p => apply(M, p));
    for (const [i, name] of ['Begin', 'End'].entries()) {
      sheet.set(`${name}X`, ends[i]!.x).set(`${name}Y`, parentHeight - ends[i]!.y);
    }
    if (around) moveEndsWith(sheet, around);
    if (isSpanned(shape)) spanEnds(sheet);
    glueEnds(job, sheet, shape.id, shape.oneD);
  }
  lookCells(sheet, palette, style);
  textFrame(job, sheet, shape, onPaper, style);

  const parts: ShapeParts = {};
  const looks = ownLooks(job, onPaper, style);
  const parted = drawnParts(doc, paper, onPaper, style, palette);
  // Looks of its own replace the outlines found by drawnParts, and simple must then be false, or
  // the shape would be written as one plain outline.
  const drawn = looks ? { ...parted, looks, simple: false } : parted;
  // Geometry kept together with its controls is written back as rows, so nothing is drawn in its
  // place and no extras are added.
  const isRaw = Boolean(shape.vgeom && shape.controls);
  const extras = isRaw ? undefined : extraShapes(job, onPaper, style);
  const picture = job.pictures.of(onPaper);
  const isGroup = shape.kind === 'group';
  // Only a picture with nothing drawn over or around it can be a Foreign shape. Any extras,
  // outlines, texts or a box of its own within the shape make it a member of a group instead.
  const isPicture = picture !== undefined && !extras && !drawn.looks.length && !drawn.texts.length && !shape.image!.box;
  // Raw geometry leaves this empty part as it is; shapeRow writes no trace for a shape with vgeom.
  let shown: readonly ShownPart[] = [{ paths: [] }];
  let type: 'Shape' | 'Group' | 'Foreign' = isGroup ? 'Group' : 'Shape';
  if (isRaw) rawSections(sheet, shape, job.text.renumbered);
  else if (isPicture) {
    type = 'Foreign';
    // A picture drawn anew is already cut, so cropping it again would cut it twice.
    const crop = picture.drawn ? undefined : shape.image!.crop;
    parts.foreign = pictureCells(job, sheet, picture, crop, shape.w, shape.h);
    const paths = frameOf(style);
    pathSections(sheet, paths);
    shown = [{ paths }];
  } else if (isGroup || (drawn.simple && !picture && !extras)) {
    // A group that one outline can't show gets no paths here; amongMembers adds what it draws as
    // further members.
    const paths = drawn.simple ? ownPaths(drawn, onPaper) : [];
    pathSections(sheet, paths);
    shown = [{ paths }];
  } else {
    // One outline is not enough, so a group takes the shape's place and its members draw the
    // parts. Their parts, not the shape's own paths, are what a later reading has to compare.
    type = 'Group';
    const members = new DrawnMembers(job, onPaper, style);
    members.addAll(drawn, picture);
    parts.members = members.xml;
    shown = members.parts;
    for (const [name, value] of Object.entries(groupCells({ groupOnly: true, groupData: 'front' }, false))) {
      sheet.set(name, value);
    }
  }
  if (isGroup) {
    for (const [name, value] of Object.entries(groupCells(shape.beh, shown[0]!.paths.length > 0)))
      sheet.set(name, value);
    const members = writeMembers(job, shape.children ?? [], shape.h);
    parts.members = drawn.simple ? members : amongMembers(job, onPaper, style, drawn, members);
  }
  // The members are set by now: extras rule out the raw, picture and plain branches, so the shape
  // is a group or was written as one.
  if (extras) parts.members += writeMembers(job.inside(extras), extras.page.root, shape.h);
  connectionRows(sheet, shape, shapeGeometry(doc, onPaper).cxn);
  const text = writeText(job, sheet, shape, onPaper, style, parts);
  // For a real group, isWhole means that its own drawing went into extra members; for other
  // shapes, that a group stands in their place.
  finish(job, sheet, shape, {
    parts: shown,
    isWhole: isGroup ? !drawn.simple : type === 'Group',
    isRedrawn: picture?.drawn === true,
    ...text,
    ...(picture?.original && { original: job.picture(picture.original) }),
    ...(picture?.source && { source: job.picture(picture.source) }),
  });
  return shapeElement(header(doc, shape, job.numbers.get(shape.id)!, type), sheet, parts);
}

/** A picture's border and what fills it behind the picture need an outline; others go without. */
function frameOf({ fill, line }: FullStyle): BoxPath[] {
  const [isFilled, isStroked] = [Boolean(fill.type) && fill.type !== 'none', Boolean(line.pattern)];
  // Paths are in fractions of the box, so this is the whole box at any size.
  const segs = rectSegs(0, 0, 1, 1);
  return isFilled || isStroked ? [{ segs, fill: isFilled, stroke: isStroked }] : [];
}

/**
 * The pin is measured from the bottom of the parent: with a parent 11 high, y = 3 gives PinY 8.
 * The pin within the shape is turned over too, so locY = 0.25 in a height of 2 gives 1.5, with the
 * formula Height*0.75 to keep its share when the height changes.
 */
function placeCells(sheet: Sheet, shape: Shape, parentHeight: number): void {
  const { x, y, w, h, locX = 0.5, locY = 0.5, angle = 0, flipX = false, flipY = false } = shape;
  sheet
    .set('PinX', x)
    .set('PinY', parentHeight - y)
    .set('Width', w)
    .set('Height', h)
    .set('LocPinX', locX * w, undefined, `Width*${locX}`)
    .set('LocPinY', (1 - locY) * h, undefined, `Height*${1 - locY}`)
    .set('Angle', radians(angle))
    .set('FlipX', flipX)
    .set('FlipY', flipY)
    .set('ResizeMode', 0);
}

/** Whether the shape reaches from its begin, in the middle of its left side, to its end, in that of its right one. */
function isSpanned({ w, h, locX = 0.5, locY = 0.5, flipX, flipY, oneD }: Shape): boolean {
  // The shape must have oneD. With w = 4 and h = 2, the ends must be at (0, 1) and (4, 1), the pin
  // in the centre and nothing flipped.
  const { b, e } = oneD!;
  const places = [b.x, b.y - h / 2, e.x - w, e.y - h / 2, locX - 0.5, locY - 0.5];
  return !flipX && !flipY && places.every(difference => Math.abs(difference) < 1e-6);
}

/** Where the text stands, unless it fills the box. */
function textFrame({ doc, page, paper }: PageJob, sheet: Sheet, shape: Shape, onPaper: Shape, style: FullStyle): void {
  const { w, h } = shape;
  const { l, t, r, b } = uprightArea(paper, onPaper, textArea(doc, onPaper, style));
  // The area is measured on the paper's copy and scaled to the shape: 2 wide against 4 gives 0.5.
  // A quotient of 0 or NaN, as for a shape without width, becomes 1.
  const [sx, sy] = [w / onPaper.w || 1, h / onPaper.h || 1];
  const [width, height] = [(r - l) * sx, (b - t) * sy];
  const angle = (shape.textBlock?.angle ?? 0) + uprightTurn(page, shape);
  const isBox = [l * sx, t * sy, width - w, height - h].every(difference => Math.abs(difference) <= 1e-6);
  // Without these cells the text fills the box, so they are needed only for another place or a
  // turn.
  if (isBox && !angle) return;
  // The pin is the centre of the text's area, so that a turn goes round its middle. An area from 0
  // to 1 at the top of a shape 4 high has its pin at 4 - 0 - 0.5 = 3.5.
  setPart(sheet, 'TxtPinX', l * sx + width / 2, 'Width', w);
  setPart(sheet, 'TxtPinY', h - t * sy - height / 2, 'Height', h);
  setPart(sheet, 'TxtWidth', width, 'Width', w);
  setPart(sheet, 'TxtHeight', height, 'Height', h);
  setPart(sheet, 'TxtLocPinX', width / 2, 'TxtWidth', width);
  setPart(sheet, 'TxtLocPinY', height / 2, 'TxtHeight', height);
  sheet.set('TxtAngle', radians(angle));
}

/** What a group draws that one outline can't show, as further members, in the order in which all is drawn. */
function amongMembers(
  job: PageJob,
  group: Shape,
  style: FullStyle,
  { looks, texts }: DrawnParts,
  members: string,
): string {
  const drawn = (part: Omit<DrawnParts, 'simple'>) => {
    const own = new DrawnMembers(job, group, style, true);
    own.addAll(part, undefined);
    return own.xml;
  };
  // Later members cover earlier ones. Without a setting, the outlines lie below the members and
  // the texts above them; 'hide' drops the outlines but keeps the texts.
  const place = group.beh?.groupData;
  const outlines = place === 'hide' ? '' : drawn({ looks, texts: [] });
  const items = drawn({ looks: [], texts });
  if (place === 'behind') return outlines + items + members;
  return place === 'front' ? members + outlines + items : outlines + members + items;
}

/** The outline with the shape's own look; parts in other tones have it too. */
const ownPaths = ({ looks }: DrawnParts, { w, h }: Shape) =>
  looks.flatMap(({ paths }) => paths.map(path => ({ ...path, segs: inFractions(path.segs, w, h) })));

/** Their directions lead into the shape. */
function connectionRows(sheet: Sheet, { w, h }: Shape, points: readonly ConnPoint[]): void {
  const section = sheet.section('Connection');
  for (const [ix, { x, y, dir, kind }] of points.entries()) {
    const row = section.row({ ix });
    setPart(row, 'X', x * w, 'Width', w);
    // Points are fractions from the top: y = 0.25 in a height of 2 becomes 1.5.
    setPart(row, 'Y', (1 - y) * h, 'Height', h);
    // Directions lead out of the shape in the drawing, so x is negated: (1, 0) becomes DirX -1.
    // For y, this and the turned axis cancel out, so it stays. Subtracting from 0 avoids a
    // negative zero. A kind that isn't in the list has index -1, which is raised to 0.
    row
      .set('DirX', 0 - (dir?.x ?? 0))
      .set('DirY', dir?.y ?? 0)
      .set('Type', Math.max(0, CONNECTION_KINDS.indexOf(kind as 'out' | 'inout' | undefined)))
      .set('AutoGen', 0);
  }
}

/** A shape without text says what one would look like. */
function writeText(
  job: PageJob,
  sheet: Sheet,
  shape: Shape,
  onPaper: Shape,
  style: FullStyle,
  parts: ShapeParts,
): Pick<ShownShape, 'text' | 'smaller'> {
  // The sections are written for an empty text, so that words typed later have the right format. A
  // text that exists but has no words is still handed on for the private row.
  if (!hasText(shape)) {
    textSections(job.text, sheet, shape, emptyText(), style);
    return shape.text ? { text: shape.text } : {};
  }
  // Letters may be written smaller than in the drawing; the pairs of sizes in smaller let the row
  // keep the real ones.
  const less = pointsLess(job.doc, onPaper, style);
  const { markup, shown: text, smaller } = textSections(job.text, sheet, shape, shape.text!, style, less);
  parts.text = markup;
  return { text, ...(smaller.length > 0 && { smaller }) };
}
