import { useRef } from 'preact/hooks';
import { PPI } from '../../core/view/units.ts';
import { DrawnPage, type PageView } from './drawn-page.tsx';

interface Props extends PageView {
  /** Of the ids of definitions: unlike that of any other page in the window. */
  prefix: string;
  /** The place of the page's top-left corner on the canvas, in pixels, and the zoom. */
  place: { x: number; y: number; zoom: number };
  /** The view is being scrolled or zoomed: the page moves as a picture. */
  isMoving: boolean;
}

/** The shapes of a page. Scrolling and zooming change one transform and draw nothing anew. */
export function PageShapes({ prefix, place: { x, y, zoom }, isMoving, ...view }: Props) {
  const drawn = useRef<DrawnPage | null>(null);
  drawn.current ??= new DrawnPage(prefix);
  drawn.current.update(view);
  const { still, moving } = drawn.current;
  return (
    <div
      class="sheet"
      style={{ transform: `matrix(${zoom},0,0,${zoom},${x},${y})`, willChange: isMoving ? 'transform' : undefined }}
    >
      <svg>{still}</svg>
      {moving.length > 0 && (
        <svg class="moving">
          <g transform={`scale(${PPI})`}>{moving}</g>
        </svg>
      )}
    </div>
  );
}
