import { descendants } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Shape } from '../../core/types/index.ts';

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
