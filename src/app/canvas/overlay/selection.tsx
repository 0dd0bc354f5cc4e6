import { useMemo } from 'preact/hooks';
import { pathNum } from '../../core/geometry/path.ts';
import { pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { cornerPoints } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';

const pathData = (points: readonly Point[], isClosed: boolean): string =>
  points.map(({ x, y }, i) => `${i ? 'L' : 'M'}${pathNum(x * PPI)} ${pathNum(y * PPI)}`).join('') +
  (isClosed ? 'Z' : '');

/** The outlines of the selected shapes near the window, joined by how they look: thousands are as quick as one. */
function selectionPaths(page: Page, ids: readonly string[], near: Rect): Record<string, string> {
  const paths: Record<string, string> = {};
  const primary = ids.find(id => page.shapes[id]);
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const corners = cornerPoints(page, shape);
    if (!rectsIntersect(pointsBounds(corners), near, 1)) continue;
    const isLine = shape.kind === 'line';
    const kind = isLine ? 'sel-line' : ids.length === 1 ? 'sel-box' : id === primary ? 'sel-primary' : 'sel-member';
    paths[kind] = (paths[kind] ?? '') + pathData(corners, !isLine);
  }
  return paths;
}

/** In page coordinates at zoom 1; the strokes keep their width on the screen. */
export function SelectionOutlines({ page, ids, near }: { page: Page; ids: readonly string[]; near: Rect }) {
  const paths = useMemo(() => selectionPaths(page, ids, near), [page.shapes, ids, near]);
  return (
    <svg class="selection" aria-hidden="true" style={{ '--pixel': 1 / store.zoom }}>
      {Object.entries(paths).map(([kind, d]) => (
        <path key={kind} class={kind} d={d} />
      ))}
    </svg>
  );
}
