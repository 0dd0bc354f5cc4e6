import { mapSegment } from '../../../core/cells/vgeom.ts';
import { filledTogether } from '../../../core/geometry/even-odd.ts';
import { apply, invertMatrix } from '../../../core/geometry/matrix.ts';
import { pointDistance } from '../../../core/geometry/rect.ts';
import { localMatrix } from '../../../core/model/frame.ts';
import { nextShapeId } from '../../../core/model/shape-id.ts';
import { VGEOM_ROW_CELLS, VGEOM_ROW_TYPES } from '../../../core/model/vgeom-rows.ts';
import type {
  ControlHandle,
  Guide,
  PathSpec,
  Point,
  Segment,
  Segments,
  Shape,
  TextBlock,
  VgeomSection,
} from '../../../core/types/index.ts';
import { newId } from '../../../lib/ids.ts';
import { PRIVATE_ROWS, readGuideRow, readShapeRow } from '../private-rows.ts';
import type { VisioImportContext } from './import-context.ts';
import type { PageImportState } from './page-state.ts';
import { masterChain, membersOf, type RawShape, sameEndPoint } from './raw-shape.ts';
import { geometryRowsToSegs } from './read-geometry.ts';
import { makeLine, placeLineText } from './read-line.ts';
import { readPicture } from './read-picture.ts';
import { readSections } from './read-sections.ts';
import { readVisioStyle, toDegrees } from './read-style.ts';
import { readVisioText } from './read-text.ts';
import { ShapeCells, type ShapeFrame } from './shape-cells.ts';
import { isPlanLine } from './solution-data.ts';
import { applyStyleRefs } from './style-sheets.ts';

/** Where a shape stands: the group around it, the height from which it counts, and where its group begins. */
export interface ShapePlace {
  parent?: Shape;
  height: number;
  left: number;
  /** The master of the group. */
  masterId?: string;
  /** The program itself wrote the group. */
  isOwn?: boolean;
}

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
  if (raw.type === 'Guide') {
    addGuide(state, cells, place);
    return undefined;
  }

  const master = masterId === undefined ? undefined : context.masters.get(masterId);
  const name = raw.name || raw.nameU || (master ? `${master.name}.${raw.id}` : `Sheet.${raw.id}`);
  const shape: Shape = { id: nextShapeId(context.doc), kind: 'shape', name, ...placeOf(cells, place) };
  if (place.parent) shape.parent = place.parent.id;
  page.shapes[shape.id] = shape;
  state.idMap.set(raw.id, shape.id);

  const own = readShapeRow(cells.user(PRIVATE_ROWS.shape));
  state.fxq.push({ id: shape.id, raw, chain, cells, ...(own && { own }) });
  // Members that only draw a part of their group have no row.
  const isOwn = own !== undefined || place.isOwn === true;
  // A line that draws more than a line is a group in the file.
  const members = membersOf(raw, chain, frame);
  const isGroup = (raw.type === 'Group' || members.length > 0) && !(own && own.kind === undefined);
  const hasEnds = cells.has('BeginX') && cells.has('EndX');
  const outlines = readOutlines(context, cells, isOwn);
  const ends = hasEnds ? endsOf(cells, place) : undefined;
  const line =
    ends &&
    !isGroup &&
    makeLine(cells, shape, outlines, ends, {
      masterName: master?.name,
      isPlan: isPlanLine(cells),
      isLine: own?.conn !== undefined,
    });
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

  const style = readVisioStyle(context, raw, chain, state.look, line);
  const { char, para } = style;
  shape.style = { ...style };
  applyStyleRefs(context, raw, shape);

  const text = raw.text ?? chain.find(source => source.text)?.text;
  if (text) {
    const found = readVisioText(context, text, raw, chain, { char, para }, char.color);
    const isShown = found.paras.some(({ runs }) => runs.some(({ t, f }) => f || t.trim()));
    if (isShown) shape.text = found;
  }
  if (line && shape.text) placeLineText(cells, shape, placeOf(cells, place));
  if (!line) readPicture(context, cells, shape, state.rels, master?.rels);
  readSections(cells, shape, state.layerIds, page.units);

  if (isGroup) {
    const inside: ShapePlace = { parent: shape, height: Math.max(frame.height, 0), left: frame.left, isOwn };
    if (masterId !== undefined) inside.masterId = masterId;
    shape.children = members.flatMap(child => readVisioShape(context, state, child, inside)?.id ?? []);
  }
  return shape;
}

function addGuide({ page, layerIds }: PageImportState, cells: ShapeCells, { height, left }: ShapePlace): void {
  const vertical = Math.abs(Math.sin(cells.num('Angle'))) > 0.7;
  const guide: Guide = {
    id: newId('gd'),
    vertical,
    pos: vertical ? cells.num('PinX') - left : height - cells.num('PinY'),
  };
  const { layers, id, ...own } = readGuideRow(cells.user(PRIVATE_ROWS.shape)) ?? {};
  Object.assign(guide, own);
  if (id && !page.guides.some(other => other.id === id)) guide.id = id;
  if (layers) guide.layers = layers.flatMap(at => layerIds[at] ?? []);
  page.guides.push(guide);
}

/** The shape's pin, size and turn. */
function placeOf(cells: ShapeCells, { height: parentHeight, left: parentLeft }: ShapePlace) {
  const { width, height, left, top } = cells.frame;
  const [w, h] = [Math.abs(width) || 0.001, Math.abs(height) || 0.001];
  const locX = width ? (cells.num('LocPinX', width / 2) - left) / w : 0.5;
  const locY = height ? (top - cells.num('LocPinY', height / 2)) / h : 0.5;
  const box: Pick<Shape, 'x' | 'y' | 'w' | 'h' | 'locX' | 'locY' | 'angle' | 'flipX' | 'flipY'> = {
    x: cells.num('PinX') - parentLeft,
    y: parentHeight - cells.num('PinY'),
    w,
    h,
    locX,
    locY,
  };
  const angle = toDegrees(cells.num('Angle'));
  const turned = ((angle % 360) + 360) % 360;
  if (turned > 1e-6 && turned < 360 - 1e-6) box.angle = turned;
  if (cells.num('FlipX')) box.flipX = true;
  if (cells.num('FlipY')) box.flipY = true;
  return box;
}

const endsOf = (cells: ShapeCells, { height, left }: ShapePlace): [Point, Point] => [
  { x: cells.num('BeginX') - left, y: height - cells.num('BeginY') },
  { x: cells.num('EndX') - left, y: height - cells.num('EndY') },
];

/** A path in the shape's own frame: inches, y upwards. */
export interface Outline {
  segs: Segments;
  fill: boolean;
  stroke: boolean;
}

function readOutlines(context: VisioImportContext, cells: ShapeCells, isOwn: boolean): Outline[] {
  const found: Outline[] = [];
  for (const { section, rows, masterRows } of context.res.geometry(cells.raw, cells.chain)) {
    const isOn = (name: string) => section.cells.get(name)?.v === '1';
    if (isOn('NoShow')) continue;
    const segs = geometryRowsToSegs(context, rows, masterRows, cells.frame);
    if (!segs.length) continue;
    found.push({ segs: isOwn ? withoutClosingLines(segs) : segs, fill: !isOn('NoFill'), stroke: !isOn('NoLine') });
  }
  return isOwn ? found : filledTogether(found);
}

/** The program writes a line back to where a figure began in place of the mark that closes it. */
const withoutClosingLines = (segs: Segments): Segments => {
  let start: Segment | undefined;
  return segs.filter((seg, i) => {
    if (seg[0] === 0) start = seg;
    return !(seg[0] === 1 && segs[i + 1]?.[0] === 3 && sameEndPoint(start, seg));
  });
};

const isOpen = (segs: Segments): boolean => segs.at(-1)![0] !== 3 && !sameEndPoint(segs[0], segs.at(-1));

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
  const M = invertMatrix(localMatrix(shape));
  const [b, e] = [apply(M, begin), apply(M, end)];
  if (pointDistance(b, e) > 1e-6) shape.oneD = { b, e };
}

/** Keeps the sections as they are for a shape whose control handles may drive them; its formulas decide later. */
function keepRawGeometry(cells: ShapeCells, shape: Shape): void {
  const handles = cells.rows('Controls');
  const { width, height } = cells.frame;
  if (!handles.length || !(width > 0) || !(height > 0)) return;
  const sections = cells.res.geometry(cells.raw, cells.chain);
  if (!sections.length || sections.some(({ rows }) => rows.some(({ t }) => t && !VGEOM_ROW_TYPES.has(t)))) return;
  const number = (text: string | undefined) => Number(text) || 0;
  shape.vgeom = sections.map(({ section, rows }): VgeomSection => {
    const flags = (['NoFill', 'NoLine', 'NoShow'] as const).filter(name => section.cells.get(name)?.v === '1');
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
  if (!['TxtWidth', 'TxtPinX', 'TxtAngle'].some(name => cells.has(name))) return undefined;
  const { width, height, left, top } = cells.frame;
  const [w, h] = [cells.num('TxtWidth', width), cells.num('TxtHeight', height)];
  const x = cells.num('TxtPinX', width / 2) - cells.num('TxtLocPinX', w / 2) - left;
  const y = top - (cells.num('TxtPinY', height / 2) - cells.num('TxtLocPinY', h / 2) + h);
  const angle = toDegrees(cells.num('TxtAngle'));
  const [boxW, boxH] = [Math.abs(width), Math.abs(height)];
  const isBox = [x, y, w - boxW, h - boxH].every(difference => Math.abs(difference) <= 1e-6);
  if (isBox && !angle) return undefined;
  return {
    x: boxW ? x / boxW : 0,
    y: boxH ? y / boxH : 0,
    w: boxW ? w / boxW : 1,
    h: boxH ? h / boxH : 1,
    ...(angle && { angle }),
  };
}
