import { withFields } from '../../core/fields.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { wholeLength } from '../../core/pages/crop-picture.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { cadDrawing, cadOf, grownSince } from '../../exchange/dxf/cad-picture.ts';
import { dxfToShapes } from '../../exchange/dxf/dxf-to-shapes.ts';
import type { DxfModel } from '../../exchange/dxf/model.ts';
import { ask } from '../../ui/message.ts';
import { dropUnusedAsset } from './unused-asset.ts';

interface Options {
  /** The layers to convert; all that show when missing. */
  only?: readonly string[];
  /** Whether the picture goes, which it does when this is missing. */
  del?: boolean;
  /** Whether blocks become groups. */
  groups?: boolean;
}

/** Shapes that are made without a question. */
const MANY = 25_000;

/** The box of the whole drawing, of which the picture shows a part when it is cropped or was made long ago. */
function wholeBox(doc: Doc, picture: Shape, model: DxfModel, { x, y, w, h }: Rect): Rect {
  const { l, t, r, b } = picture.image?.crop ?? { l: 0, t: 0, r: 0, b: 0 };
  const [width, height] = [wholeLength(w, l, r), wholeLength(h, t, b)];
  const grown = grownSince(doc, picture, model);
  const [right, down] = [width * grown.w, height * grown.h];
  return { x: x - l * width - (right - width) / 2, y: y - t * height - (down - height) / 2, w: right, h: down };
}

/** Turns a CAD drawing on the current page into shapes, which take its place. */
export async function convertCad(id: string, { only, del = true, groups = true }: Options = {}): Promise<void> {
  const picture = store.docPage.shapes[id];
  const model = picture && cadOf(picture) && cadDrawing(store.doc, picture);
  if (!model) return;
  const wanted = only && new Set(only);
  const count = wanted ? model.prims.filter(({ layer }) => wanted.has(layer)).length : model.prims.length;
  if (count > MANY) {
    const detail = 'Drawings with this many shapes can be slow to work with. You could convert fewer layers instead.';
    if ((await ask(`Make ${count} shapes?`, detail, ['Convert', 'Cancel'])) !== 0) return;
  }

  let made = 0;
  let isThere = false;
  store.exec('Convert CAD Drawing', (doc, page) => {
    const shape = plain(page.shapes[id]);
    const cad = shape && cadOf(shape);
    if (!cad) return undefined;
    isThere = true;
    const { parent, x, y, w, h, locX, locY, angle, flipX, flipY, layers } = shape;
    const isTurned = Boolean(parent || angle || flipX || flipY);
    const box = wholeBox(plain(doc), shape, model, isTurned ? { x: 0, y: 0, w, h } : shapeBounds(plain(page), shape));
    const { shapes, ids } = dxfToShapes(doc, page, model, { box, layers: cad.layers, only, groups });
    made = ids.length;
    if (!made) return undefined;
    let outermost = ids;
    if (isTurned) {
      const group = nextShapeId(doc);
      for (const member of shapes) member.parent ??= group;
      const frame = { x, y, w, h, locX, locY, angle, flipX, flipY, layers, parent };
      shapes.push(withFields({ id: group, kind: 'group', name: 'CAD Drawing', x, y, w, h, children: ids }, frame));
      outermost = [group];
    }
    const siblings = plain(parent ? page.shapes[parent]!.children! : page.root);
    const at = siblings.indexOf(id) + 1;
    const order = [...siblings.slice(0, at), ...outermost, ...siblings.slice(at)];
    if (parent) page.shapes[parent]!.children = order;
    else page.root = order;
    // Before the new shapes come, since both look through all that is new on the page.
    if (del) {
      deleteShapes(page, [id], { connectors: false });
      dropUnusedAsset(doc, shape.image!.asset);
    }
    // Frozen, or the edit would go through all that they hold.
    for (const member of shapes) page.shapes[member.id] = Object.freeze(member);
    return outermost;
  });
  const stays = del && store.docPage.shapes[id] !== undefined;
  if (isThere) store.showToast(outcome(made, only, stays));
}

/** What to tell the user. `stays`: the CAD drawing is still there although it should have gone. */
function outcome(made: number, only: readonly string[] | undefined, stays: boolean): string {
  if (!made) {
    return `Nothing on those layers could be turned into shapes.${stays ? ' The CAD drawing is still there.' : ''}`;
  }
  const layers = new Set(only).size;
  const kept = stays ? ' The CAD drawing is protected from deletion and stays below them.' : '';
  return `Converted the CAD drawing into ${made} shape${made === 1 ? '' : 's'} on ${layers || 'its'} layer${layers === 1 ? '' : 's'}.${kept}`;
}
