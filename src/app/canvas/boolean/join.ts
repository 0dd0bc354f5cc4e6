/*
 * Joins the selection without any polygon operation, so overlapping outlines stay as they were
 * drawn. The first source that has an outline survives in becomeOne and takes on the segments of
 * all.
 */
import { store } from '../../core/store/store.ts';
import { topSel } from '../../ui/selection.ts';
import { worldPaths } from './outline.ts';
import { becomeOne } from './result-shape.ts';
import { tellNeeds } from './tell-needs.ts';

/** Makes one shape that holds all outlines and lines of the selection as they are. */
export function joinShapes(): void {
  const { doc, docPage } = store;
  const sources = topSel().flatMap(id => {
    const shape = docPage.shapes[id]!;
    const paths = worldPaths(doc, docPage, shape);
    return paths.length > 0 ? { shape, paths } : [];
  });
  // Shapes count here, not paths: a group with several outlines is still one source.
  if (sources.length < 2) {
    tellNeeds('Join', 'two shapes');
    return;
  }
  const paths = sources.flatMap(source => source.paths);
  const segs = paths.flatMap(path => path.segs);
  const fill = paths.some(({ closed }) => closed);
  store.exec('Join', (draft, page) => [
    becomeOne(
      draft,
      page,
      sources.map(({ shape }) => shape),
      [{ segs, fill, stroke: true }],
    ),
  ]);
}
