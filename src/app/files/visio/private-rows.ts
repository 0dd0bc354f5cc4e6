import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isEqual } from '../../core/equal.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { docRecord, pageRecord } from '../../core/records/doc.ts';
import { flag, type Kind, list, number, record, text, tuple } from '../../core/records/kind.ts';
import { point } from '../../core/records/look.ts';
import { shapeRecord, textTable } from '../../core/records/shape.ts';
import { layered } from '../../core/style/layered.ts';
import { geomOf, masterOf, styleAtWidth } from '../../core/style/master.ts';
import type {
  DataLink,
  Doc,
  Guide,
  Master,
  Page,
  Point,
  RichText,
  Segments,
  Shape,
  ThemeRef,
} from '../../core/types/index.ts';
import { isRecord } from '../../lib/untrusted.ts';

/**
 * What a drawing holds beyond the cells of a Visio file travels in user rows of the sheets of shapes, pages and
 * document, as JSON: there a record has only fields that no cell holds. Lengths are those of the record when it is
 * written, so they are scaled with it.
 */
export const PRIVATE_ROWS = { shape: 'qvShape', page: 'qvPage', doc: 'qvDoc' } as const;

/** Longer rows make a file that others refuse. */
export const ROW_LIMIT = 60_000;

/** A user row to be written, and the fields that found no place in it. */
export interface PrivateRow {
  /** The JSON text; nothing when there is nothing to say. */
  value?: string;
  leftOut: string[];
}

interface ShownPath {
  segs: Segments;
  /** It leaves its fill to another one that it lies in. */
  isWithin?: true;
}

/** A part of what a shape shows in the file: the shape itself, or a member of the group written in its place. */
export interface ShownPart {
  /** In fractions of the whole shape's box, y downwards. */
  paths: readonly ShownPath[];
  /** Of members only. */
  looks?: string;
}

/** What else another program may change in a member: its text, and the values of two cells as they are written. */
export const looksOf = (text: string, cells: { FillForegnd?: string; LineColor?: string }): string =>
  [text.trim(), cells.FillForegnd, cells.LineColor].join('\n').toLowerCase();

/** A number for the texts, and sums over all points; so small errors of writing and reading don't matter. */
export type Trace = [looks: number, points: number, x: number, y: number];

/** Tells whether what a file shows is still what was written. */
export function traceOf(parts: readonly ShownPart[]): Trace {
  const trace: Trace = [0, 0, 0, 0];
  for (const { paths, looks = '' } of parts) {
    for (const char of looks) trace[0] = (trace[0] * 31 + char.codePointAt(0)!) % 1_000_003;
    for (const { segs } of paths) addPoints(trace, segs);
  }
  return [trace[0], trace[1], ...([trace[2], trace[3]].map(sum => Math.round(sum * 1e6) / 1e6) as [number, number])];
}

function addPoints(trace: Trace, segs: Segments): void {
  let start: Point = { x: 0, y: 0 };
  for (const seg of segs) {
    if (seg[0] === 3) continue;
    const end = { x: seg.at(-2)!, y: seg.at(-1)! };
    // Whether a figure is closed by a line or by a mark says nothing.
    const closes = seg[0] === 1 && Math.abs(end.x - start.x) + Math.abs(end.y - start.y) < 1e-6;
    if (seg[0] === 0) start = end;
    if (closes) continue;
    for (let i = 1; i < seg.length; i += 2) {
      trace[1]++;
      // Neighbours weigh differently, so that points which change places are noticed.
      const weight = 1 + (trace[1] % 7);
      trace[2] += weight * seg[i]!;
      trace[3] += weight * seg[i + 1]!;
    }
  }
}

export function sameTrace(a: Trace, b: Trace): boolean {
  const error = 1e-5 * (1 + a[1]);
  return a[0] === b[0] && a[1] === b[1] && Math.abs(a[2] - b[2]) < error && Math.abs(a[3] - b[3]) < error;
}

/** The row of a member that only stands for what its group draws. */
export const EXTRA_ROW = '{"isExtra":true}';

export interface ShownShape {
  /** What the file shows of a shape that is no line: its own paths, or the members of the group written in its place. */
  parts?: readonly ShownPart[];
  /** It only stands for what the shape around it draws. */
  isExtra?: boolean;
  /** The file has the shape's master, whatever that is. */
  hasMaster?: boolean;
  /** A group stands in the place of the one shape. */
  isWhole?: boolean;
  /** The picture is one of how the shape shows it: cut, coloured and clipped. */
  isRedrawn?: boolean;
  /** The relationship of a picture's original, when the file shows another form of it. */
  original?: string;
  /** That of the CAD drawing that a picture was made from. */
  source?: string;
  /** The text with what its fields show, when cells don't hold all of its format. */
  text?: RichText;
  /** Sizes of letters in the file, each with that in the drawing, which shows them smaller for their words to have room. */
  smaller?: [written: number, own: number][];
  /** The shape draws the text itself, so that the file shows another. */
  drawsText?: boolean;
  /** Keys of shape data by the names of their rows, where those are others. */
  keys?: Record<string, string>;
  /** Formulas that no cell of the file holds. */
  fx?: Record<string, string>;
  /** The page has it on the layer of hidden shapes; these are the numbers of its own layers. */
  layers?: readonly number[];
}

/**
 * The row of a shape. `numbers` are those that its page's shapes have in the file. The shape's own style stands beside
 * the cells, which say how it looks: while both look the same, it goes on following the theme.
 */
export function shapeRow(
  doc: Doc,
  shape: Shape,
  numbers: ReadonlyMap<string, number>,
  { parts = [], hasMaster = false, isWhole = false, isRedrawn = false, layers, ...shown }: ShownShape = {},
): PrivateRow {
  const { kind, conn, oneD, glue2d, callout, controls, image, vgeom } = shape;
  const row: Record<string, unknown> = { ...picked(shape, ['hidden', 'alt', 'arc', 'gg', 'quick', 'style', 'dg']) };
  Object.assign(row, shown, { layers: layers?.map(String) });
  const master = masterOf(doc, shape);
  if (master && (hasMaster || isBuiltIn(master))) row.master = master.id;
  else if (master) {
    // The shape says itself what it took from its master.
    row.quick ??= master.quick;
    if (!shape.styleRefs) row.style = layered(styleAtWidth(master, shape.w), shape.style);
  }
  if (kind !== 'line') Object.assign(row, { kind }, outlineOf(doc, shape, parts, isWhole, row.master !== undefined));

  row.beh = shape.beh && filled(shape.beh);
  // The file has the text's place as wide as its longest word, and an upright one where it stands beside a turned shape.
  // One that stands in it as its shape may be turned or not.
  const { reach, angle } = shape.textBlock ?? {};
  if (reach || shape.beh?.upright || (angle && shape.angle)) row.textBlock = shape.textBlock;
  if (conn)
    row.conn = picked(conn, [
      'route',
      'dynamic',
      'jumps',
      'textPos',
      'textFree',
      'textOffset',
      'textWidth',
      'manual',
      'poly',
    ]);
  // The file has the curve, not the corners that it comes from.
  if (conn?.route === 'curved' && (shape.route?.length ?? 0) > 2) row.route = shape.route;
  const ends = conn ?? oneD;
  row.rel = filled({ begin: ends?.begin?.rel, end: ends?.end?.rel });
  row.dlink = goneLink(doc, shape);
  // Cards say what their data say.
  if (shape.sol?.org) row.says = saidValues(shape);
  if (callout) row.callout = filled({ dx: callout.dx, dy: callout.dy });
  if (glue2d && numbers.has(glue2d.shape)) row.glue2d = { ...glue2d, shape: numbers.get(glue2d.shape) };
  if (controls?.length && !vgeom) {
    row.controls = controls.map(({ glue, ...control }) =>
      glue && numbers.has(glue.shape) ? { ...control, glue: { ...glue, shape: numbers.get(glue.shape) } } : control,
    );
  }
  const look = image && picked(image, ['box', 'round', 'brightness', 'contrast', 'recolor', 'transparency']);
  if (look && (filled(look) || isWhole)) row.image = { ...look, asset: '', ...(isRedrawn && { crop: image.crop }) };
  return rowOf(row);
}

const builtIn = new WeakMap<Master, boolean>();

/** What a master is, whatever a stencil calls it. */
const lookOf = ({ name: _, keywords: __, prompt: ___, stencil: ____, ...look }: Partial<Master>) => look;

/** Whether every copy of the program has the master. */
export function isBuiltIn(master: Master): boolean {
  let known = builtIn.get(master);
  if (known === undefined) {
    known = isEqual(lookOf(master), lookOf(builtinMaster(master.id) ?? {}));
    builtIn.set(master, known);
  }
  return known;
}

/** The values of shape data that are lines of its text, by their fields. */
function saidValues(shape: Shape): Record<string, string> | undefined {
  const lines = plainTextOf(shape).split('\n');
  const said = (shape.data ?? []).filter(({ value }) => value && lines.includes(value));
  return filled(Object.fromEntries(said.map(({ key, value }) => [key, value])));
}

/** The link to a row that its table lacks for now: the number of the table, and the row. */
function goneLink({ recordsets }: Doc, { dlink }: Shape): DataLink | undefined {
  const set = recordsets.findIndex(({ id }) => id === dlink?.rs);
  return recordsets[set]?.gone?.some(({ id }) => id === dlink!.row) ? { rs: String(set), row: dlink!.row } : undefined;
}

/** The shape's outline, unless the file holds it whole. A master that every copy of the program has need not be said. */
function outlineOf(
  doc: Doc,
  shape: Shape,
  parts: readonly ShownPart[],
  isWhole: boolean,
  hasMaster: boolean,
): Record<string, unknown> {
  if (shape.vgeom) return {};
  const shown = traceOf(parts);
  if (hasMaster) return { ...picked(shape, ['geom', 'adj']), shown };
  const geom = geomOf(doc, shape);
  const isHeld =
    geom.t === 'none' ||
    (geom.t === 'path' &&
      !geom.paths.some(({ tone }) => tone) &&
      !parts.some(({ paths }) => paths.some(({ isWithin }) => isWithin)));
  if (isHeld && !isWhole) return {};
  return { geom, adj: { ...masterOf(doc, shape)?.adj, ...shape.adj }, shown };
}

/** The row of a guide, which is a shape in the file. */
export const guideRow = (page: Page, guide: Guide): PrivateRow =>
  rowOf({
    ...picked(guide, ['id', 'point', 'py', 'angle', 'pin']),
    layers: guide.layers?.map(id => page.layers.findIndex(layer => layer.id === id)),
  });

/** The row of a page; `numbers` as above. A page without a theme may have been written in the colours of another. */
export function pageRow(
  page: Page,
  numbers: ReadonlyMap<string, number>,
  seenIn?: ThemeRef,
  masterScale?: number,
): PrivateRow {
  const row: Record<string, unknown> = picked(page, [
    'id',
    'print',
    'theme',
    'units',
    'autoBase',
    'fitted',
    'scale',
    'layout',
    'fx',
    'user',
    'cells',
    'data',
    'dv',
    'fill',
    'alt',
    'masterEdit',
    'masterBack',
    'masterStencil',
  ]);
  Object.assign(row, { seenIn, masterScale });
  row.readingOrder = page.readingOrder?.flatMap(id => (numbers.has(id) ? String(numbers.get(id)) : []));
  if (Object.values(page.shapes).some(({ hidden }) => hidden)) row.hiddenLayer = page.layers.length;
  return rowOf(row);
}

/**
 * How cells are written. The first form, without a number, had line ends and spaces between lines in words of its own. Up
 * to the second, directions of connection points led out of their shapes.
 */
const FORM = 3;

/** The row of the document. */
export function docRow(doc: Doc): PrivateRow {
  const row: Record<string, unknown> = picked(doc, [
    'theme',
    'units',
    'template',
    'solutions',
    'stencils',
    'stencilNames',
    'headerFooter',
    'protect',
    'validation',
    'pidFormats',
    'fx',
    'user',
    'cells',
    'dataSets',
    'reports',
    'snippets',
    'macros',
    'dataGraphics',
    'styles',
  ]);
  row.props = picked(doc.props, ['language', 'hyperlinkBase', 'noPersonal']);
  row.recordsets = doc.recordsets.map(set => ({
    id: '',
    ...picked(set, ['key', 'refreshed', 'refresh', 'cols', 'sheet', 'gone']),
  }));
  row.masterIds = Object.keys(doc.masters);
  const edited = Object.values(doc.masters).flatMap(master => (master.edited ? master.id : []));
  if (edited.length > 0) row.editedMasters = edited;
  row.replies = repliesOf(doc);
  row.form = FORM;
  return rowOf(row);
}

/** Numbers of the comments that are replies, each with that of the comment answered: counted as they are written. */
function repliesOf(doc: Doc): [reply: number, comment: number][] {
  const replies: [number, number][] = [];
  let count = 0;
  for (const comment of doc.pages.flatMap(page => page.comments)) {
    const answered = count++;
    for (const _ of comment.replies) replies.push([count++, answered]);
  }
  return replies;
}

function picked<T extends object, K extends keyof T>(record: T, keys: readonly K[]): Partial<Pick<T, K>> {
  const part: Partial<Pick<T, K>> = {};
  for (const key of keys) if (record[key] !== undefined) part[key] = record[key];
  return part;
}

/** The record when it has a field with a value. */
const filled = <T extends object>(record: T): T | undefined =>
  Object.values(record).some(value => value !== undefined) ? record : undefined;

/** The fields as JSON. The longest are left out until the rest is short enough. */
function rowOf(fields: Record<string, unknown>): PrivateRow {
  const isEmpty = (value: unknown) =>
    value === undefined || (typeof value === 'object' && value !== null && Object.keys(value).length === 0);
  const texts = Object.entries(fields)
    .filter(([, value]) => !isEmpty(value))
    .map(([key, value]) => [key, `${JSON.stringify(key)}:${JSON.stringify(value)}`] as const);
  const leftOut = new Set<string>();
  let length = texts.reduce((sum, [, text]) => sum + text.length + 1, 1);
  for (const [key, text] of texts.toSorted(([, a], [, b]) => b.length - a.length)) {
    if (length <= ROW_LIMIT) break;
    leftOut.add(key);
    length -= text.length + 1;
  }
  const kept = texts.filter(([key]) => !leftOut.has(key)).map(([, text]) => text);
  return { ...(kept.length && { value: `{${kept.join()}}` }), leftOut: [...leftOut] };
}

/** What the row of a shape says, as far as it is sound. Shapes are named by their numbers in the file. */
export interface OwnShape
  extends Pick<Shape, 'master' | 'geom' | 'adj' | 'hidden' | 'alt' | 'arc' | 'gg' | 'quick' | 'style' | 'dg'>,
    Pick<
      Shape,
      | 'fx'
      | 'kind'
      | 'beh'
      | 'conn'
      | 'route'
      | 'callout'
      | 'glue2d'
      | 'controls'
      | 'image'
      | 'text'
      | 'textBlock'
      | 'dlink'
    > {
  /** Numbers of its layers, for a shape on the layer of hidden ones. */
  layers?: string[];
  keys?: Record<string, string>;
  /** Lines of its text that are values of its data, by their fields. */
  says?: Record<string, string>;
  smaller?: [written: number, own: number][];
  drawsText?: boolean;
  isExtra?: boolean;
  shown?: Trace;
  original?: string;
  source?: string;
  rel?: { begin?: Point; end?: Point };
}

/** What the row of a page says. */
export interface OwnPage extends Partial<Page> {
  /** The number of the layer of hidden shapes, which the drawing doesn't have. */
  hiddenLayer?: number;
  /** The theme that its shapes have their colours from, which the page doesn't have itself. */
  seenIn?: ThemeRef;
  /** How many times larger the thing is that a master shows. */
  masterScale?: number;
}

/** What the row of the document says. */
export interface OwnDoc extends Partial<Doc> {
  /** In their order. */
  masterIds?: string[];
  /** Built-in ones that the drawing has its own state of. */
  editedMasters?: string[];
  form?: number;
  replies?: [reply: number, comment: number][];
}

const trace = tuple<Trace>(number, number, number, number);
const ends = record<NonNullable<OwnShape['rel']>>({}, { begin: point, end: point });

const SHAPE_KINDS = new Map<string, Kind<unknown>>([
  ...shapeRecord.fields,
  ['shown', trace],
  ['keys', textTable],
  ['says', textTable],
  ['smaller', list(tuple<[number, number]>(number, number))],
  ['drawsText', flag],
  ['isExtra', flag],
  ['original', text],
  ['source', text],
  ['rel', ends],
]);
const GUIDE_KINDS = new Map<string, Kind<unknown>>(
  Object.entries({ id: text, point: flag, py: number, angle: number, pin: number, layers: list(number) }),
);
const PAGE_KINDS = new Map<string, Kind<unknown>>([
  ...pageRecord.fields,
  ['hiddenLayer', number],
  ['seenIn', pageRecord.fields.get('theme')!],
  ['masterScale', number],
]);
const DOC_KINDS = new Map<string, Kind<unknown>>([
  ...docRecord.fields,
  ['masterIds', list(text)],
  ['editedMasters', list(text)],
  ['form', number],
  ['replies', list(tuple<[number, number]>(number, number))],
]);

/** The fields of a row that are of their kind; nothing when there is no row. */
function readRow<T>(value: string | undefined, kinds: ReadonlyMap<string, Kind<unknown>>): T | undefined {
  if (!value) return undefined;
  let row: unknown;
  try {
    row = JSON.parse(value);
  } catch {
    return undefined;
  }
  if (!isRecord(row)) return undefined;
  const sound = Object.entries(row).flatMap(([key, field]) => {
    const found = kinds.get(key)?.(field, []);
    return found === undefined ? [] : [[key, found]];
  });
  return Object.fromEntries(sound) as T;
}

export const readShapeRow = (value: string | undefined) => readRow<OwnShape>(value, SHAPE_KINDS);
/** Layers are named by their numbers. */
export const readGuideRow = (value: string | undefined) =>
  readRow<Partial<Omit<Guide, 'layers'>> & { layers?: number[] }>(value, GUIDE_KINDS);
export const readPageRow = (value: string | undefined) => readRow<OwnPage>(value, PAGE_KINDS);
export const readDocRow = (value: string | undefined) => readRow<OwnDoc>(value, DOC_KINDS);
