import { descendants } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import type { DataGraphic, Doc, Page, Shape } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';

const hasData = ({ kind, data }: Shape) => kind !== 'line' && Boolean(data?.length);

/** The shapes of the page that can show data. */
const shapesWithData = (): Shape[] => Object.values(store.docPage.shapes).filter(hasData);

/** The selected shapes; a group without data of its own stands for what has some in it. */
export function selectedForData(): Shape[] {
  const { docPage, selShapes } = store;
  return selShapes.flatMap(shape => {
    if (!shape.children || shape.data?.length) return shape;
    const inside = descendants(docPage, shape.id).map(id => docPage.shapes[id]!);
    return inside.some(hasData) ? inside.filter(hasData) : shape;
  });
}

/** What a command for data graphics works on: the selected shapes, else all of the page that have data. */
export const dgTargets = (): Shape[] => (store.sel.length > 0 ? selectedForData() : shapesWithData());

/** Who gets a data graphic that was made or configured: the selected shapes, else those with data that show none. */
export const withoutGraphic = (): Shape[] =>
  store.sel.length > 0 ? selectedForData() : shapesWithData().filter(({ dg }) => !dg || !store.doc.dataGraphics[dg]);

/** All shapes of a drawing that show a data graphic. */
export const shapesThatShow = ({ pages }: Doc, id: string): Shape[] =>
  pages.flatMap(({ shapes }) => Object.values(shapes).filter(({ dg }) => dg === id));

/** A new data graphic without items. */
export const newGraphic = (): DataGraphic => ({
  id: newId('dg'),
  name: `Data Graphic ${Object.keys(store.doc.dataGraphics).length + 1}`,
  items: [],
});

/**
 * Takes a changed data graphic into a draft for some shapes of its page that show it: what others show, too, stays on them as
 * it was, and these get a data graphic of their own. Gives the one that they show then.
 */
export function changeFor(doc: Doc, page: Page, changed: DataGraphic, shapes: readonly Shape[]): DataGraphic {
  const chosen = new Set(shapes.map(({ id }) => id));
  const old = store.doc.dataGraphics[changed.id];
  const isShared = old && shapesThatShow(store.doc, old.id).some(({ id }) => !chosen.has(id));
  const { id, name } = newGraphic();
  const graphic = isShared ? { ...changed, id, name: changed.name === old.name ? name : changed.name } : changed;
  doc.dataGraphics[graphic.id] = graphic;
  if (isShared) for (const shape of shapes) if (shape.dg === old.id) page.shapes[shape.id]!.dg = id;
  return graphic;
}

/** Shapes that show the rows of one table are of one kind, such as all desks; else those of one master. */
const kindOf = ({ dlink, master }: Shape): string => (dlink ? `table ${dlink.rs}` : `master ${master ?? ''}`);

/**
 * What is to be changed where some shapes are to show something else: their data graphic, or a copy of it where shapes of
 * other kinds show it, too; and the shapes of the page that it is for.
 */
export function ofOneKind(graphic: DataGraphic, chosen: readonly Shape[]): { graphic: DataGraphic; shapes: Shape[] } {
  const kinds = new Set(chosen.map(kindOf));
  const showing = shapesThatShow(store.doc, graphic.id);
  const isAlike = (shape: Shape) => kinds.has(kindOf(shape));
  if (showing.every(isAlike)) return { graphic, shapes: showing };
  const { id, name } = newGraphic();
  const shapes = Object.values(store.docPage.shapes).filter(shape => shape.dg === graphic.id && isAlike(shape));
  return { graphic: { ...graphic, id, name }, shapes };
}
