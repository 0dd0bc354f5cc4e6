import { multiplyMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { addLayer } from '../../core/model/layers.ts';
import { mappedPoints, shift } from '../../core/model/line-points.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { LEAST_SIZE } from './cad-picture.ts';
import { whiteToBlack } from './colors.ts';
import { type LayerChoices, layerView } from './layer-view.ts';
import type { DxfInsert, DxfModel } from './model.ts';
import { pathShape, textShape } from './prim-shapes.ts';

export interface ConvertOptions {
  /** What the drawing fills, in the coordinates of the new shapes. */
  box: Rect;
  layers?: LayerChoices;
  /** The layers that are converted, whether they show or not; all that show when missing. */
  only?: readonly string[];
  /** Whether blocks become groups, which they do when this is missing. */
  groups?: boolean;
}

/** A shape that stands for itself, or all that came out of one insertion. */
interface Place {
  members: Shape[];
  insert?: DxfInsert;
}

/** Shapes that are not on a page yet. */
export interface MadeShapes {
  shapes: Shape[];
  /** The ids of the outermost, back to front. */
  ids: string[];
}

/** Makes shapes of a CAD drawing for a draft page, on layers with the names of its own, which the page gets. */
export function dxfToShapes(doc: Doc, page: Page, model: DxfModel, options: ConvertOptions): MadeShapes {
  const { box, layers, only, groups = true } = options;
  const { x0, y0, x1, y1 } = model.ext;
  const scale = box.w / Math.max(x1 - x0, 1e-12);
  // The height of a very flat picture is no measure.
  const upwards = box.h > LEAST_SIZE ? box.h / Math.max(y1 - y0, 1e-12) : scale;
  const M = multiplyMatrix([scale, 0, 0, -upwards, box.x, box.y], translateMatrix(-x0, -y1));
  const view = layerView(model, layers);
  const wanted = only && new Set(only);
  const pageLayer = layersOf(page);
  const places: Place[] = [];
  const ofInsert = new Map<number, Place>();
  for (const prim of model.prims) {
    const choice = view.get(prim.layer);
    if (wanted ? !wanted.has(prim.layer) : choice && !choice.on) continue;
    const color = whiteToBlack(choice?.color ?? prim.color);
    const made = prim.text ? textShape(prim.text, M, upwards, color) : pathShape(prim, M, color);
    if (!made) continue;
    const shape: Shape = { id: nextShapeId(doc), ...made, layers: [pageLayer(prim.layer)] };
    const insert = groups ? prim.ins : undefined;
    const known = insert === undefined ? undefined : ofInsert.get(insert);
    if (known) known.members.push(shape);
    else {
      const place: Place = { members: [shape], ...(insert !== undefined && { insert: model.inserts[insert] }) };
      places.push(place);
      if (insert !== undefined) ofInsert.set(insert, place);
    }
  }

  const made: Shape[] = [];
  const ids = places.map(({ members, insert }) => {
    const [only] = members;
    if (members.length === 1 || !insert) {
      made.push(only!);
      return only!.id;
    }
    const id = nextShapeId(doc);
    const { shapes, ...group } = groupOf(page, members);
    for (const member of shapes) made.push({ ...member, parent: id });
    const name = insert.name.startsWith('*') || !insert.name ? 'Block' : insert.name;
    made.push({ id, kind: 'group', name, ...group, layers: [pageLayer(insert.layer)] });
    return id;
  });
  return { shapes: made, ids };
}

/** The box of a group around shapes, and those in its coordinates. */
function groupOf(page: Page, members: readonly Shape[]) {
  const box = members.reduce<Rect | null>((all, shape) => unionRect(all, shapeBounds(page, shape)), null)!;
  return {
    x: box.x + box.w / 2,
    y: box.y + box.h / 2,
    w: Math.max(0.001, box.w),
    h: Math.max(0.001, box.h),
    children: members.map(({ id }) => id),
    shapes: members.map(
      (shape): Shape => ({
        ...shape,
        ...mappedPoints(shape, shift(-box.x, -box.y)),
        x: shape.x - box.x,
        y: shape.y - box.y,
      }),
    ),
  };
}

/** Finds the layers of a draft page by their names in any letters, and adds those that are missing. */
function layersOf(page: Page): (name: string) => string {
  const ids = new Map<string, string>();
  for (const { name, id } of plain(page.layers).toReversed()) ids.set(name.toLowerCase(), id);
  return name => {
    const key = name.toLowerCase();
    const id = ids.get(key) ?? addLayer(page, name).id;
    ids.set(key, id);
    return id;
  };
}
