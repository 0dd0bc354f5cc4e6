/*
 * Draws the handles for editing points as SVG over the page. The edited shape comes from the store
 * but is looked up in the page that was passed in, and `vertexList` gives its corners and middles,
 * which are turned into screen places here. `handleIndex` packs path and segment into one number,
 * used as key and as the index on the handle.
 */
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { isDragging } from '../gesture/drag.ts';
import { SquareHandle } from '../overlay/handle.tsx';
import { editPointsTarget } from './target.ts';
import { handleIndex } from './vertex-index.ts';
import { type Vertex, vertexList } from './vertices.ts';

/** The corners of the edited shape, and the middles by which its segments bend. */
export function VertexHandles({ page }: { page: Page }) {
  const target = editPointsTarget();
  const shape = target && page.shapes[target.id];
  if (!shape) return null;
  const vertices = vertexList(store.renderDoc, page, shape);
  // The ends of a line have handles of their own.
  if (shape.kind === 'line') return vertices.slice(1, -1).map(vertex => <Corner key={vertex.seg} vertex={vertex} />);
  // The middles and corners of an outline go while a drag runs; a line has returned above and
  // keeps its points.
  if (isDragging()) return null;
  return vertices.map(vertex => {
    const index = handleIndex(vertex);
    const mid = vertex.mid && toScreen(vertex.mid);
    return (
      <g key={index}>
        {mid && <circle class="handle h-vmid" data-handle="vmid" data-index={index} cx={mid.x} cy={mid.y} r={3.5} />}
        {!vertex.noVertex && <Corner vertex={vertex} />}
      </g>
    );
  });
}

function Corner({ vertex }: { vertex: Vertex }) {
  // With nothing selected both are undefined, which equals no vertex, so no corner is marked.
  const { path, seg } = store.vertexSel ?? {};
  const isOn = path === vertex.path && seg === vertex.seg;
  return (
    <SquareHandle name="vtx" index={handleIndex(vertex)} at={toScreen(vertex.p)} class={isOn ? 'h-vtx on' : 'h-vtx'} />
  );
}
