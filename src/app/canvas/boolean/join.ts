import { store } from '../../core/store/store.ts';
import { topSel } from '../../ui/selection.ts';
import { worldBounds, worldPaths } from './outline.ts';
import { inBounds, opResultShape, replaceInRoot } from './result-shape.ts';

/** Makes one shape that holds all outlines and lines of the selection as they are. */
export function joinShapes(): void {
  const { doc, docPage } = store;
  const sources = topSel().flatMap(id => {
    const shape = docPage.shapes[id]!;
    const paths = worldPaths(doc, docPage, shape);
    return paths.length > 0 ? { shape, paths } : [];
  });
  const paths = sources.flatMap(source => source.paths);
  const bounds = worldBounds(paths);
  if (!bounds) return;
  const segs = inBounds(
    paths.flatMap(path => path.segs),
    bounds,
  );
  const fill = paths.some(({ closed }) => closed);
  store.exec('Join', (draft, page) => {
    const first = sources[0]!.shape;
    const { id } = opResultShape(draft, page, [{ segs, fill, stroke: true }], bounds, first, 'Sheet');
    replaceInRoot(
      page,
      sources.map(({ shape }) => shape.id),
      [id],
    );
    return [id];
  });
}
