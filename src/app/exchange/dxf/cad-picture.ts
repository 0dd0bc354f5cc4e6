import { activeLayers } from '../../core/model/active-layers.ts';
import { newDoc } from '../../core/model/create.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import type { Asset, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isHexColor } from '../../lib/color.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../../lib/data-url.ts';
import { newId } from '../../lib/ids.ts';
import { inchesIn } from '../../lib/length-units.ts';
import { bytesOfText, textOfBytes } from '../../lib/zip.ts';
import { dxfSvg } from './dxf-svg.ts';
import { dxfText } from './dxf-text.ts';
import type { LayerChoice } from './layer-view.ts';
import type { DxfModel } from './model.ts';
import { parseDxf } from './parse-dxf.ts';
import { fitRatio, pageRatio, scaleFor } from './units.ts';

/** How a picture shows the CAD drawing that it was made from. */
export interface CadSettings {
  /** Name of the file. */
  file: string;
  /** The unit in which the file's numbers are read. */
  unit: string;
  /** Real inches for each page inch. */
  ratio: number;
  /** What the user has chosen for layers, by their names. */
  layers?: Record<string, LayerChoice>;
  lockSize?: boolean;
  lockDelete?: boolean;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    cad?: CadSettings;
  }
}

/** The settings of a shape that shows a CAD drawing; nothing for any other. What is damaged in them is left out. */
export function cadOf({ kind, sol }: Shape): CadSettings | undefined {
  const cad = sol?.cad;
  if (kind !== 'image' || typeof cad !== 'object' || !cad) return undefined;
  const { file, unit, ratio, layers, lockSize, lockDelete } = cad;
  const chosen = Object.entries(Object(layers) as Record<string, Partial<LayerChoice> | null>).map(
    ([name, choice]): [string, LayerChoice] => {
      const color = String(choice?.color);
      return [name, { on: choice?.on !== false, ...(isHexColor(color) && { color }) }];
    },
  );
  return {
    file: String(file ?? ''),
    unit: String(unit),
    ratio: ratio > 0 && Number.isFinite(ratio) ? ratio : 1,
    ...(chosen.length > 0 && { layers: Object.fromEntries(chosen) }),
    ...(lockSize && { lockSize: true }),
    ...(lockDelete && { lockDelete: true }),
  };
}

// Parsed drawings

/** Parsed drawings by the data address of their file, the oldest first. */
const parsed = new Map<string, DxfModel>();
const MOST_KEPT = 6;

export interface CadFile {
  model: DxfModel;
  /** The file as a data address. */
  source: string;
  name: string;
}

/** Reads a DXF file. Throws with a message for the user. */
export function readCad(bytes: Uint8Array, name: string): CadFile {
  const model = parseDxf(dxfText(bytes));
  const source = bytesToDataUrl(bytes, 'application/dxf');
  keep(source, model);
  return { model, source, name };
}

function keep(source: string, model: DxfModel): void {
  if (parsed.size >= MOST_KEPT) parsed.delete(parsed.keys().next().value!);
  parsed.set(source, model);
}

const sourceOf = ({ assets }: Doc, { image }: Shape): string | undefined =>
  image && Object.hasOwn(assets, image.asset) ? assets[image.asset]!.source : undefined;

/** The size of the file that must be parsed before `cadDrawing` can answer; 0 when it can at once. */
export function sizeToParse(doc: Doc, shape: Shape): number {
  const source = sourceOf(doc, shape);
  return source === undefined || parsed.has(source) ? 0 : source.length * 0.75;
}

/** The CAD drawing that a picture was made from; nothing when its file is missing or damaged. */
export function cadDrawing(doc: Doc, shape: Shape): DxfModel | undefined {
  const source = sourceOf(doc, shape);
  if (source === undefined) return undefined;
  const known = parsed.get(source);
  if (known) return known;
  try {
    const model = parseDxf(dxfText(dataUrlToBytes(source)!.bytes));
    keep(source, model);
    return model;
  } catch (error) {
    console.warn('the file of a CAD drawing', error);
    return undefined;
  }
}

// Pictures

/** What a CAD drawing measures in reality, in inches. */
export function realSize({ ext: { x0, y0, x1, y1 } }: DxfModel, unit: string): { w: number; h: number } {
  const inches = inchesIn(unit);
  return { w: (x1 - x0) * inches, h: (y1 - y0) * inches };
}

/** The least width and height of a picture in page inches. */
export const LEAST_SIZE = 0.05;

/** The size of a picture of a CAD drawing in page inches. */
export function cadPictureSize(model: DxfModel, { unit, ratio }: CadSettings): { w: number; h: number } {
  const { w, h } = realSize(model, unit);
  return { w: Math.max(LEAST_SIZE, w / ratio), h: Math.max(LEAST_SIZE, h / ratio) };
}

/**
 * How much wider and higher a drawing is than its stored picture has it: an older version of this program may have counted
 * other things to its extents.
 */
export function grownSince({ assets }: Doc, { image }: Shape, { ext }: DxfModel): { w: number; h: number } {
  const svg = image && textOfBytes(dataUrlToBytes(assets[image.asset]?.data ?? '')?.bytes.subarray(0, 400) ?? NO_BYTES);
  const [w = 0, h = 0] = (/ viewBox="\S+ \S+ (\S+) (\S+)"/.exec(svg ?? '') ?? []).slice(1).map(Number);
  const ratio = (now: number, then: number) => (then > 0 && Math.abs(now / then - 1) > 0.001 ? now / then : 1);
  return { w: ratio(ext.x1 - ext.x0, w), h: ratio(ext.y1 - ext.y0, h) };
}

const NO_BYTES = new Uint8Array();
const SVG = 'image/svg+xml';

/** Stores a picture of a CAD drawing in a draft document, with the file that it is made from; gives the asset's id. */
export function addCadAsset(doc: Doc, model: DxfModel, settings: CadSettings, source: string): string {
  const { file, unit, ratio, layers } = settings;
  const svg = dxfSvg(model, layers, ratio / inchesIn(unit));
  const asset: Asset = { mime: SVG, data: bytesToDataUrl(bytesOfText(svg), SVG), name: file, source };
  const id = newId('cad');
  doc.assets[id] = asset;
  return id;
}

/** The scale at which a CAD drawing comes onto a page: that of the page, or the first usual one at which it fits. */
function ratioOn(page: Page, model: DxfModel): number {
  const { w, h } = realSize(model, model.unit);
  const ratio = pageRatio(page);
  if (page.scale && w / ratio <= 1.5 * page.w && h / ratio <= 1.5 * page.h) return ratio;
  return fitRatio(w, h, 0.9 * page.w, 0.9 * page.h, model.metric);
}

/** Puts a CAD drawing on a draft page as a picture, in front of everything, its middle at a point. */
export function placeCad(
  doc: Doc,
  page: Page,
  model: DxfModel,
  source: string,
  name: string,
  at: Point,
  ratio = ratioOn(page, model),
): Shape {
  const cad: CadSettings = { file: name, unit: model.unit, ratio };
  const asset = addCadAsset(doc, model, cad, source);
  const id = nextShapeId(doc);
  const layers = activeLayers({ layers: plain(page.layers) });
  page.shapes[id] = {
    id,
    kind: 'image',
    name: 'CAD Drawing',
    ...at,
    ...cadPictureSize(model, cad),
    geom: { t: 'none' },
    image: { asset },
    sol: { cad },
    style: { fill: { type: 'none' }, line: { pattern: 0 } },
    alt: { title: `CAD drawing: ${name}` },
    ...(layers.length > 0 && { layers }),
  };
  page.root.push(id);
  return page.shapes[id]!;
}

/** Inches of the page that stay free beside a CAD drawing that is opened. */
const MARGINS = 1;

/** A new drawing that shows the CAD drawing in a DXF file, in its scale. Throws with a message for the user. */
export const cadAsDrawing = (bytes: Uint8Array, name: string): Doc => drawingOf(readCad(bytes, name));

/** The same for a file that was read already. */
export function drawingOf({ model, source, name }: CadFile): Doc {
  const { w, h } = realSize(model, model.unit);
  const doc = newDoc({ units: model.metric ? 'metric' : 'us', landscape: w >= h });
  const page = doc.pages[0]!;
  const ratio = fitRatio(w, h, page.w - MARGINS, page.h - MARGINS, model.metric);
  const scale = scaleFor(ratio, model.unit);
  if (scale) page.scale = scale;
  const picture = placeCad(doc, page, model, source, name, { x: page.w / 2, y: page.h / 2 }, ratio);
  const size = Math.max(picture.w, picture.h);
  // On the whole page it would be a speck that nobody finds.
  if (size < 1) page.view = { zoom: 5 / size, cx: picture.x, cy: picture.y };
  doc.props.title = name.replace(/\.dxf$/i, '');
  return doc;
}
