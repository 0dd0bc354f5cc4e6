/*
 * Works out how a shape is drawn in its own box: paths, text rectangle, handles and connection
 * points, the last as fractions of the box. A request first looks for a kept result; failing that,
 * the geometry is drawn by its type and then adjusted by what the master and the shape say about
 * text and connections. Results are shared between callers, and those of presets between shapes
 * too, so later steps copy a drawn result before changing it.
 */
import { todayIso } from '../../lib/days.ts';
import { rounded } from '../../lib/round.ts';
import { scaleMatrix } from '../geometry/matrix.ts';
import { parsePath, transformSegs } from '../geometry/path.ts';
import { controlPlace } from '../model/control-place.ts';
import { runGenerator } from '../presets/generator.ts';
import { type PresetGeometry, presetGeometry } from '../presets/geometry.ts';
import { makePath, rectSegs, SIDE_CONNECTIONS } from '../presets/path-kit.ts';
import type { PresetFill } from '../presets/shape.ts';
import type {
  Doc,
  Geom,
  IconGeom,
  Master,
  Matrix,
  PathGeom,
  PresetGeom,
  ResolvedGeom,
  Shape,
  Tone,
} from '../types/index.ts';
import { plain } from '../update.ts';
import { aroundName } from './around-name.ts';
import { geomOf, masterOf } from './master.ts';
import { isSettled } from './settled.ts';

/**
 * A result with the inputs it was drawn from. Master and geom are compared by identity, so a
 * change to other fields, such as adj or textBlock, shows only through a new shape record.
 */
interface Kept {
  geometry: ResolvedGeom;
  master: Master | undefined;
  geom: Geom | undefined;
  w: number;
  h: number;
  /** The day on which it was drawn: procedures may show today. */
  day: string | undefined;
}

const kept = new WeakMap<Shape, Kept>();

/** The geometry in the shape's own box; kept by record, so never change it. */
export function shapeGeometry(doc: Doc, shape: Shape): ResolvedGeom {
  // Inside a running edit the draft is traced to its plain record, so an untouched shape finds
  // what was kept before the edit.
  const record = plain(shape);
  const master = masterOf(doc, record);
  const { geom, w, h } = record;
  const last = kept.get(record);
  // The size and the reference are compared for the sake of drawings that are built in place.
  if (
    last &&
    last.master === master &&
    last.geom === geom &&
    last.w === w &&
    last.h === h &&
    (last.day === undefined || last.day === todayIso())
  ) {
    return last.geometry;
  }
  const resolved = geomOf(doc, record, master);
  // Only generated geometry carries a day; other shapes outlive midnight without being redrawn.
  const day = resolved.t === 'gen' ? todayIso() : undefined;
  const geometry = resolve(record, resolved, master);
  // A record made by the running edit can still change deep inside, where none of the compared
  // fields would show it, so its result is not kept.
  if (isSettled(doc, record)) kept.set(record, { geometry, master, geom, w, h, day });
  return geometry;
}

/** Inches beside a name below a shape that a long word may take up. */
const ROOM_BELOW = 0.5;

/**
 * The order counts: the master's text rectangle comes first, the shape's own block replaces it,
 * upright text turns the outcome, and connections come last because aroundName is handed the
 * settled text.
 */
function resolve(shape: Shape, geom: Geom, master: Master | undefined): ResolvedGeom {
  const { w, h, textBlock: block } = shape;
  const drawn = draw(shape, geom, master);
  const rect = master?.textRect;
  const conns = shape.conns ?? master?.conns;
  const isReadable = shape.beh?.upright && master?.scale && !block;
  if (!rect && !block && !conns && !isReadable) {
    const cxn = aroundName(drawn, shape, master);
    return cxn === drawn.cxn ? drawn : { ...drawn, cxn };
  }
  const geometry = { ...drawn };
  // The preset's room and paper entries go with its own text rectangle, which is replaced below.
  // They are deleted from the copy, so the shared preset result keeps them.
  if ((Array.isArray(rect) || block) && geom.t === 'preset') {
    delete geometry.textRoom;
    delete geometry.onPaper;
  }
  if (Array.isArray(rect)) {
    const text = { l: rect[0] * w, t: rect[1] * h, r: rect[2] * w, b: rect[3] * h };
    geometry.text = text;
    // Nothing bounds a name that stands below.
    if (rect[1] >= 1 && !block) geometry.textRoom = { l: text.l - ROOM_BELOW, r: text.r + ROOM_BELOW };
  }
  if (block) {
    // A block gives a corner and a size where textRect gives two corners: x 0.5 and w 0.5 on a
    // width of 2 run from 1 to 2.
    geometry.text = { l: block.x * w, t: block.y * h, r: (block.x + block.w) * w, b: (block.y + block.h) * h };
    const { l, r } = geometry.text;
    if (block.reach) geometry.textRoom = { l: l - block.reach.l * w, r: r + block.reach.r * w };
  }
  if (isReadable) Object.assign(geometry, uprightOn(shape, geometry));
  if (conns === 'none') geometry.cxn = [];
  else if (conns === 'sides') geometry.cxn = SIDE_CONNECTIONS;
  else if (Array.isArray(conns)) geometry.cxn = conns;
  // Pins stay where they are; what has a point on each side, such as an outlet, is joined anywhere.
  const hasPins = Array.isArray(conns) && (conns === shape.conns || conns.length !== SIDE_CONNECTIONS.length);
  // A list from the shape itself counts as pins, one from the master only if its length differs
  // from that of the side points.
  if (!hasPins) geometry.cxn = aroundName(geometry, shape, master);
  return geometry;
}

/**
 * What stands on a thing that is seen from above reads across it however it is turned, and its words may reach beyond it:
 * people's names are longer than their chairs.
 */
function uprightOn({ w, h, angle = 0 }: Shape, { text }: ResolvedGeom): Pick<ResolvedGeom, 'text' | 'textRoom'> {
  const { l, t, r, b } = text;
  const [x, y] = [(l + r) / 2, (t + b) / 2];
  // A text centred on or beyond the edge of the box keeps its place and only gains room at both
  // ends.
  if (x <= 0 || x >= w || y <= 0 || y >= h) return { text, textRoom: { l: l - ROOM_BELOW, r: r + ROOM_BELOW } };
  // Past 45 degrees the shape lies more across than along, so width and height of the text swap
  // about its centre: 2 by 1 at 90 degrees becomes 1 by 2, from 0.5 to 1.5 across.
  const isAcross = Math.abs(Math.sin((angle * Math.PI) / 180)) > Math.SQRT1_2;
  const [halfW, halfH] = isAcross ? [(b - t) / 2, (r - l) / 2] : [(r - l) / 2, (b - t) / 2];
  return {
    text: { l: x - halfW, t: y - halfH, r: x + halfW, b: y + halfH },
    textRoom: { l: x - halfW - ROOM_BELOW, r: x + halfW + ROOM_BELOW },
  };
}

function draw(shape: Shape, geom: Geom, master: Master | undefined): ResolvedGeom {
  const { w, h } = shape;
  switch (geom.t) {
    case 'preset':
      return drawPreset(geom, shape, master);
    case 'path':
      return drawPaths(geom, shape);
    case 'icon':
      return drawIcon(geom, w, h);
    case 'gen':
      return runGenerator(geom.g, shape, w, h, geom.p ?? {});
    default:
      return { paths: [], text: { l: 0, t: 0, r: w, b: h }, handles: [], cxn: [] };
  }
}

const TONES: Partial<Record<PresetFill | 'norm', Tone>> = {
  darken: 'darker',
  darkenLess: 'dark',
  lighten: 'lighter',
  lightenLess: 'light',
};

/** What shapes share that are drawn alike. */
const shared = new WeakMap<PresetGeometry, ResolvedGeom>();

function drawPreset({ p }: PresetGeom, { w, h, adj }: Shape, master: Master | undefined): ResolvedGeom {
  // Spread last, the shape's adjust values win over its master's; a name without a preset falls
  // back to a plain rectangle.
  const preset = presetGeometry(p, w, h, { ...master?.adj, ...adj });
  if (!preset) {
    const box = { l: 0, t: 0, r: w, b: h };
    return { paths: [makePath(rectSegs(0, 0, w, h))], text: box, handles: [], cxn: SIDE_CONNECTIONS };
  }
  let geometry = shared.get(preset);
  if (!geometry) {
    geometry = resolvePreset(preset, w, h);
    shared.set(preset, geometry);
  }
  return geometry;
}

function resolvePreset(preset: PresetGeometry, w: number, h: number): ResolvedGeom {
  // A box without width or height would divide by zero, so its sites sit in the middle. Rounding
  // turns the cosine of 90 degrees into a plain 0.
  const sites = preset.cxn.map(({ ang, x, y }) => ({
    x: w ? x / w : 0.5,
    y: h ? y / h : 0.5,
    dir: { x: rounded(Math.cos((ang * Math.PI) / 180), 3), y: rounded(Math.sin((ang * Math.PI) / 180), 3) },
  }));
  return {
    paths: preset.paths.map(({ segs, fill, stroke }) => ({
      segs,
      fill: fill !== 'none',
      stroke,
      tone: TONES[fill] ?? 'norm',
    })),
    text: preset.text,
    textRoom: preset.textRoom,
    onPaper: preset.onPaper,
    handles: preset.handles.map(({ pos }, i) => ({ pos, i })),
    cxn: sites.length ? sites : SIDE_CONNECTIONS,
  };
}

/** Behaviour codes from here on hide a control handle. */
const HIDDEN_CONTROL = 5;

function drawPaths({ paths }: PathGeom, shape: Shape): ResolvedGeom {
  const { w, h, controls = [] } = shape;
  const M = scaleMatrix(w, h);
  // Stored paths fill a unit box and are scaled to the shape. A path that is off stays in the list
  // unpainted, and handles keep the index of their control even when an earlier one is hidden.
  return {
    paths: paths.map(({ segs, fill, stroke, isOff, tone = 'norm', ...look }) => ({
      ...look,
      segs: transformSegs(segs, M),
      fill: fill !== false && !isOff,
      stroke: stroke !== false && !isOff,
      tone,
    })),
    text: { l: 0, t: 0, r: w, b: h },
    handles: controls.flatMap((control, i) =>
      Math.max(control.xCon ?? 0, control.yCon ?? 0) >= HIDDEN_CONTROL ? [] : { pos: controlPlace(shape, control), i },
    ),
    cxn: SIDE_CONNECTIONS,
  };
}

function drawIcon({ vb: [gridW, gridH], els, mode }: IconGeom, w: number, h: number): ResolvedGeom {
  // The smaller ratio keeps the icon's proportions, and the matrix splits the space left over
  // evenly between both sides.
  const scale = Math.min(w / gridW, h / gridH);
  const M: Matrix = [scale, 0, 0, scale, (w - gridW * scale) / 2, (h - gridH * scale) / 2];
  const filled = mode === 'fill';
  return {
    paths: els.map(({ d, fill, tone }) => ({
      segs: transformSegs(parsePath(d), M),
      fill: filled || !!fill,
      stroke: !filled,
      tone: tone ?? (filled ? 'norm' : 'line'),
    })),
    // The caption stands under the icon.
    text: { l: 0, t: h, r: w, b: h + 0.3 },
    handles: [],
    cxn: SIDE_CONNECTIONS,
  };
}
