/*
 * Builds a document shape from a raw one and, for a group, its members by recursion.
 * `readVisioShape` enters the bare shape in the page, settles whether it is a line, a group or a
 * plain shape, and then adds style, text, picture and sections in an order that matters, since
 * later steps read or replace what earlier ones set. The recursion shares one `PageImportState`,
 * which collects ids, guides and the queue `fxq`. Positions come in with y upwards and are stored
 * as fractions of a box with y downwards.
 */
import { mapSegment } from '../../../core/cells/vgeom.ts';
import { apply, invertMatrix } from '../../../core/geometry/matrix.ts';
import { pointDistance } from '../../../core/geometry/rect.ts';
import { localMatrix } from '../../../core/model/frame.ts';
import { pageScaleFactor } from '../../../core/model/page-scale.ts';
import { nextShapeId } from '../../../core/model/shape-id.ts';
import { VGEOM_ROW_CELLS, VGEOM_ROW_TYPES } from '../../../core/model/vgeom-rows.ts';
import type {
  ControlHandle,
  Guide,
  PathSpec,
  Point,
  Shape,
  TextBlock,
  VgeomSection,
} from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';
import { PRIVATE_ROWS, readGuideRow, readShapeRow } from '../private-rows.ts';
import type { VisioImportContext } from './import-context.ts';
import { addLabels, labelsOf, placeText } from './line-labels.ts';
import { membersOf } from './members.ts';
import type { PageImportState } from './page-state.ts';
import { masterChain, type RawShape } from './raw-shape.ts';
import { isRouted, makeLine } from './read-line.ts';
import { isOpen, type Outline, readOutlines } from './read-outlines.ts';
import { readPicture } from './read-picture.ts';
import { readSections } from './read-sections.ts';
import { readVisioStyle, toDegrees } from './read-style.ts';
import { readVisioText } from './read-text.ts';
import { ShapeCells, type ShapeFrame } from './shape-cells.ts';
import { boxOf, endsOf, insideOf, type ShapePlace, textStance } from './shape-place.ts';
import { isPlanLine } from './solution-data.ts';
import { applyStyleRefs } from './style-sheets.ts';

/** Inches on paper that a mark beside a connector may be large, such as an arrow beside its name. */
const MARK = 0.25;

/** Converts a shape with its members and enters them in the page; nothing for a guide. */
export function readVisioShape(
  context: VisioImportContext,
  state: PageImportState,
  raw: RawShape,
  place: ShapePlace,
): Shape | undefined {
  const { page } = state;
  const { chain, masterId } = masterChain(context.masters, raw, place.masterId);
  const cells = new ShapeCells(context.res, raw, chain);
  const { frame } = cells;
  // A guide belongs to the page and not to its shapes, so it leaves before an id is made or
  // `idMap` is touched.
  if (raw.type === 'Guide') {
    addGuide(state, cells, place);
    return undefined;
  }

  const master = masterId === undefined ? undefined : context.masters.get(masterId);
  // A nameless shape with id 7 is called `Box.7` when its master is named Box, and `Sheet.7`
  // without a master.
  const name = raw.name || raw.nameU || (master ? `${master.name}.${raw.id}` : `Sheet.${raw.id}`);
  const shape: Shape = { id: nextShapeId(context.doc), kind: 'shape', name, ...boxOf(cells, place) };
  if (place.parent) shape.parent = place.parent.id;
  // Entered before the members are read, so that the parent they name is already in the page.
  page.shapes[shape.id] = shape;
  state.idMap.set(raw.id, shape.id);

  const own = readShapeRow(cells.user(PRIVATE_ROWS.shape));
  state.fxq.push({ id: shape.id, raw, chain, cells, ...(own && { own }) });
  // Members that only draw a part of their group have no row.
  const isOwn = own !== undefined || place.isOwn === true;
  // A line that draws more than a line is a group in the file.
  const members = membersOf(cells);
  // A private row without a kind marks a shape that was a line; it stays one even when the file
  // stores it as a group.
  const wasLine = own !== undefined && own.kind === undefined;
  const hasMembers = (raw.type === 'Group' || members.length > 0) && !wasLine;
  const ends = cells.has('BeginX') && cells.has('EndX') ? endsOf(cells, place) : undefined;
  const outlines = readOutlines(context, cells, isOwn);
  const isGlued = state.glue.joining.has(raw.id);
  // A line that others are glued to, such as a bus or a lifeline, has its places for them as a shape only.
  const isRail = !own && state.glue.joined.has(raw.id) && !isGlued && !isRouted(cells, master?.name);
  const scale = 1 / pageScaleFactor(page);
  // The symbol in a pipe or a wire is larger than a mark.
  const most = isGlued && outlines.filter(({ stroke }) => stroke).length === 1 ? MARK * scale : 0;
  // Only a foreign group with two ends is tried as a line with labels. When `labelsOf` gives
  // nothing, the members count and the shape stays a group.
  const labels = ends && hasMembers && !own ? labelsOf(context, state.look, cells, place, most) : undefined;
  // Falsy as soon as one condition fails, and the code below then treats the shape as a group or a
  // plain shape. `makeLine` comes last because it is given the shape itself.
  const line =
    ends &&
    (wasLine || !own) &&
    (!hasMembers || labels) &&
    !isRail &&
    makeLine(cells, shape, outlines, place, ends, {
      masterName: master?.name,
      isPlan: isPlanLine(cells),
      wasLine,
      isLabelled: labels !== undefined,
      isGlued,
      isStraightPage: page.layout.routeStyle === 'straight',
      scale,
    });
  const isGroup = hasMembers && !line;
  if (!line) {
    if (isGroup) shape.kind = 'group';
    if (ends) {
      addEnds(shape, ends);
      // A line, however it bends, has nothing to fill.
      for (const outline of outlines) outline.fill &&= !isOpen(outline.segs);
    }
    shape.geom = outlines.length
      ? { t: 'path', paths: outlines.map(path => inBox(path, frame, shape)) }
      : { t: 'none' };
    if (!isGroup) keepRawGeometry(cells, shape);
    const block = textBlockOf(cells);
    if (block) shape.textBlock = block;
  }

  // Must follow the choice above: for a line the style has no fill and takes the line cells of the
  // quick style.
  const style = readVisioStyle(context, raw, chain, state.look, line);
  const { char, para } = style;
  // The copy leaves `style` as it was read, since fill, effects and block are still taken from it
  // below.
  shape.style = { ...style };
  // A shadow with no filled outline to fall from is marked as the shadow of the lines.
  if (style.effects?.shadow && !isOwn && !line && !outlines.some(({ fill }) => fill && style.fill?.type !== 'none')) {
    shape.style.effects = { ...style.effects, shadow: { ...style.effects.shadow, ofLine: true } };
  }
  // The text of a shape as flat as a line has its middle there.
  if (isRail && !frame.height) shape.style.block = { ...style.block, marginT: 0, marginB: 0 };
  applyStyleRefs(context, raw, shape);

  const text = readVisioText(context, cells, { char, para });
  if (text) shape.text = text;
  if (line && text) placeText(shape, textStance(cells, place));
  if (line && labels) addLabels(shape, labels);
  // Runs after the style is set, because a picture replaces fill, line and outline, and before the
  // sections, which look at the outline it leaves.
  if (!line) readPicture(context, cells, shape, state.rels, master?.rels);
  readSections(cells, shape, state.layerIds, page.units, isOwn ? context.pointsLead : undefined);

  if (isGroup) {
    // Members are placed in the group's own frame and inherit its master, from which their own
    // chains are found.
    const inside: ShapePlace = { ...insideOf(cells), parent: shape, isOwn };
    if (masterId !== undefined) inside.masterId = masterId;
    // A guide among the members gives no shape, and the empty array keeps it out of the children.
    shape.children = members.flatMap(child => readVisioShape(context, state, child, inside)?.id ?? []);
  }
  return shape;
}

function addGuide({ page, layerIds }: PageImportState, cells: ShapeCells, { height, left }: ShapePlace): void {
  // A quarter turn has a sine of 1 and makes the guide vertical; an angle of 0 makes it
  // horizontal.
  const vertical = Math.abs(Math.sin(cells.num('Angle'))) > 0.7;
  const guide: Guide = {
    id: newId('gd'),
    vertical,
    pos: vertical ? cells.num('PinX') - left : height - cells.num('PinY'),
  };
  // `layers` and `id` are held back because they need checking; the other private fields overwrite
  // what was worked out above.
  const { layers, id, ...own } = readGuideRow(cells.user(PRIVATE_ROWS.shape)) ?? {};
  Object.assign(guide, own);
  // A stored id is taken up only when no guide of the page has it yet; otherwise the new one
  // stays.
  if (id && !page.guides.some(other => other.id === id)) guide.id = id;
  if (layers) guide.layers = layers.flatMap(at => layerIds.get(at) ?? []);
  page.guides.push(guide);
}

/** The path in fractions of the shape's box, y downwards. */
const inBox = ({ segs, fill, stroke }: Outline, { left, top }: ShapeFrame, { w, h }: Shape): PathSpec => ({
  segs: segs.map(seg =>
    mapSegment(
      seg,
      x => (x - left) / w,
      y => (top - y) / h,
    ),
  ),
  fill,
  stroke,
});

function addEnds(shape: Shape, [begin, end]: [Point, Point]): void {
  // The ends come in the coordinates around the shape, and the inverse matrix takes them into its
  // own. Box and parent must be set by then.
  const M = invertMatrix(localMatrix(shape));
  const [b, e] = [apply(M, begin), apply(M, end)];
  // Ends that fall together give no direction, so the shape stays without `oneD`.
  if (pointDistance(b, e) > 1e-6) shape.oneD = { b, e };
}

/** Keeps the sections as they are for a shape whose control handles may drive them; its formulas decide later. */
function keepRawGeometry(cells: ShapeCells, shape: Shape): void {
  const handles = cells.rows('Controls');
  const { width, height } = cells.frame;
  if (!handles.length || !(width > 0) || !(height > 0)) return;
  const sections = cells.geometry;
  // One unknown row type gives up the whole geometry, as a part of it would draw something else.
  // Rows without a type don't count and are filtered out below.
  if (!sections.length || sections.some(({ rows }) => rows.some(({ t }) => t && !VGEOM_ROW_TYPES.has(t)))) return;
  const number = (text: string | undefined) => Number(text) || 0;
  shape.vgeom = sections.map(({ section, rows }): VgeomSection => {
    // The flags are kept only when on, and their first letter becomes small: `NoFill` is stored as
    // `noFill`.
    const flags = (['NoFill', 'NoLine', 'NoShow'] as const).filter(name => section.cells.get(name)?.v === '1');
    // Sections count from 0 in the file and from 1 here.
    return {
      n: number(section.ix) + 1,
      ...Object.fromEntries(flags.map(name => [`n${name.slice(1)}`, true])),
      rows: rows
        .filter(({ t }) => t)
        .map(({ t, ix, cells: values }) => ({
          t,
          ix: number(ix),
          v: Object.fromEntries(VGEOM_ROW_CELLS[t]!.map(name => [name, number(values.get(name)?.v)])),
        })),
    };
  });
  shape.controls = handles.map(({ n, cells: values }, i) => {
    const value = (name: string) => number(values.get(name)?.v);
    const handle: ControlHandle = { name: n || `Row_${i + 1}`, x: value('X'), y: value('Y') };
    if (value('XCon')) handle.xCon = value('XCon');
    if (value('YCon')) handle.yCon = value('YCon');
    const prompt = values.get('Prompt')?.v;
    if (prompt) handle.prompt = prompt;
    return handle;
  });
}

/** The text's own rectangle in fractions of the box, unless it is the box. */
function textBlockOf(cells: ShapeCells): TextBlock | undefined {
  // Without any of these cells the text takes the whole box, and nothing needs to be worked out.
  if (!['TxtWidth', 'TxtPinX', 'TxtAngle'].some(name => cells.has(name))) return undefined;
  const { width, height, left, top } = cells.frame;
  const [w, h] = [cells.num('TxtWidth', width), cells.num('TxtHeight', height)];
  // The pin less its place within the text block gives the left edge. In a box 4 wide with left 0,
  // a block 2 wide pinned at 2 by its middle starts at 2 - 1 = 1, stored as 0.25.
  const x = cells.num('TxtPinX', width / 2) - cells.num('TxtLocPinX', w / 2) - left;
  // Adding `h` finds the upper edge, which is then measured down from the top: with top 2, pin 1,
  // local pin 0.5 and height 1 it is 2 - 1.5 = 0.5.
  const y = top - (cells.num('TxtPinY', height / 2) - cells.num('TxtLocPinY', h / 2) + h);
  const angle = toDegrees(cells.num('TxtAngle'));
  const [boxW, boxH] = [Math.abs(width), Math.abs(height)];
  // The tolerance keeps rounding in the file from making a block of what is really the box.
  const isBox = [x, y, w - boxW, h - boxH].every(difference => Math.abs(difference) <= 1e-6);
  if (isBox && !angle) return undefined;
  // A box without width or height can't be divided by, so the block then starts at 0 and spans 1
  // in that direction.
  return {
    x: boxW ? x / boxW : 0,
    y: boxH ? y / boxH : 0,
    w: boxW ? w / boxW : 1,
    h: boxH ? h / boxH : 1,
    ...(angle && { angle }),
  };
}
