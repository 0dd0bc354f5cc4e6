import { builtinMaster } from '../catalogue/catalogue.ts';
import { isEqual } from '../equal.ts';
import type { Asset, Doc, Master, Point, Shape } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';

const isPicture = ({ data }: Asset) => typeof data === 'string' && (!data || /^data:/i.test(data));

/** Whether a master of a document is a state of the one that a stencil has under an id. */
export const isStateOf = (id: string, stencils: string): boolean => id === stencils || id.startsWith(`${stencils}~`);

/** The id that a master's first state in a document has. */
export const firstState = (id: string): string => id.replace(/~\d+$/, '');

/** Whether two ids are those of states of one master. */
export const isSameMaster = (a: string, b: string): boolean => firstState(a) === firstState(b);

/** Files write lengths a little differently, in inches. */
const ROUNDING = 1e-6;

/** The record as every kind of file reads it: without what says the same as nothing. */
function asRead<T extends Partial<Pick<Shape, 'conns' | 'conn' | 'style' | 'textBlock'>>>(record: T): T {
  const { conns, conn, style, textBlock } = record;
  return {
    ...record,
    ...(Array.isArray(conns) && {
      conns: conns.map(({ dir, name: _, ...point }) => (dir ? { ...point, dir } : point)),
    }),
    ...(textBlock && { textBlock: { ...textBlock, reach: undefined } }),
    ...(conn && { conn: { ...conn, jumps: conn.jumps !== false } }),
    ...(style?.fill?.type === 'gradient' && { style: { ...style, fill: { ...style.fill, color: '', color2: '' } } }),
  };
}

/** The first shape of a master, wherever it was drawn; files call it like the master, which may have another name by now. */
function atOrigin<T extends Pick<Shape, 'name' | 'x' | 'y' | 'begin' | 'end' | 'route'>>(shape: T): T {
  const { x, y, begin, end, route } = shape;
  const moved = (point: Point): Point => ({ x: point.x - x, y: point.y - y });
  return {
    ...shape,
    name: '',
    x: 0,
    y: 0,
    ...(begin && { begin: moved(begin) }),
    ...(end && { end: moved(end) }),
    ...(route && { route: route.map(moved) }),
  };
}

const looks = new WeakMap<Master, object>();

/** What a master makes: not where it was drawn, nor what files and searches call it and its parts. */
function lookOf(master: Master): object {
  const known = looks.get(master);
  if (known) return known;
  const { id, keywords, prompt, stencil, masters, assets, shapes, ...own } = master;
  const members = shapes?.map(({ part, ...shape }, i) => asRead(i === 0 ? atOrigin(shape) : shape));
  const look = { ...asRead(own as Partial<Shape>), ...(members && { shapes: members }) };
  looks.set(master, look);
  return look;
}

/**
 * Gives a draft document its own copy of a master, when it has none yet, and what the shapes of that one need. Gives the
 * id that it has there: when a stencil of the user's was changed since, the shapes in the drawing keep the master that
 * they have, and the new one stands beside it.
 */
export function keepMaster(doc: Doc, given: Master): string {
  const master = namingNeeds(given, keepNeeds(doc, given));
  const { masters: _, assets: __, ...own } = master;
  const isBuiltIn = () => !master.edited && builtinMaster(master.id) !== undefined;
  for (let id = master.id, number = 2; ; id = `${master.id}~${number++}`) {
    if (!Object.hasOwn(doc.masters, id)) {
      doc.masters[id] = deepCopy({ ...own, id });
      return id;
    }
    const known = plain(doc.masters[id]!);
    if (known === master || isEqual(lookOf(known), lookOf(plain(master)), ROUNDING) || isBuiltIn()) return id;
  }
}

/** What is needed by the ids that it has in a document. */
export interface Needs {
  masters: ReadonlyMap<string, string>;
  pictures: ReadonlyMap<string, string>;
}

/** A master whose parts name their masters and pictures by the ids that these have in a document. */
function namingNeeds(master: Master, { masters, pictures }: Needs): Master {
  let isOther = false;
  const shapes = master.shapes?.map(shape => {
    const own = masters.get(shape.master ?? '') ?? shape.master;
    const asset = pictures.get(shape.image?.asset ?? '') ?? shape.image?.asset;
    if (own === shape.master && asset === shape.image?.asset) return shape;
    isOther = true;
    return { ...shape, ...(own && { master: own }), ...(asset && { image: { ...shape.image!, asset } }) };
  });
  return isOther ? { ...master, shapes: shapes! } : master;
}

/** Gives a draft document a picture that it lacks; gives the id that it has there: files give pictures new ids. */
function keepPicture(doc: Doc, id: string, asset: Asset): string {
  if (Object.hasOwn(doc.assets, id) || !isPicture(asset)) return id;
  const isSame = ({ data, source }: Asset) => data === asset.data && source === asset.source;
  const [same] = Object.entries(plain(doc.assets)).find(([, known]) => isSame(known)) ?? [];
  if (same === undefined) doc.assets[id] = deepCopy(asset);
  return same ?? id;
}

/** Gives a draft document the masters and pictures that it lacks. */
export function keepNeeds(doc: Doc, { masters = {}, assets = {} }: Pick<Master, 'masters' | 'assets'>): Needs {
  const pictures = Object.entries(assets).map(([id, asset]) => [id, keepPicture(doc, id, asset)] as const);
  const own = Object.entries(masters).map(([id, needed]) => [id, keepMaster(doc, { ...needed, id, assets })] as const);
  return { masters: new Map(own), pictures: new Map(pictures) };
}
