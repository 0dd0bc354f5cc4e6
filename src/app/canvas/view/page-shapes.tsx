import { useRef } from 'preact/hooks';
import { PPI } from '../../core/view/units.ts';
import { DrawnPage } from './drawn-page.tsx';
import type { PageView } from './item.ts';

interface Props extends PageView {
  /** Of the ids of definitions: unlike that of any other page in the window. */
  prefix: string;
}

/** The shapes of a page, in pixels of zoom 1 from its corner. */
export function PageShapes({ prefix, ...view }: Props) {
  const drawn = useRef<DrawnPage | null>(null);
  drawn.current ??= new DrawnPage(prefix);
  drawn.current.update(view);
  const { still, moving, shift } = drawn.current;
  return (
    <>
      <svg style={{ transform: `translate(${shift.x * PPI}px, ${shift.y * PPI}px)` }}>{still}</svg>
      {moving.length > 0 && (
        <svg class="moving">
          <g transform={`scale(${PPI})`}>{moving}</g>
        </svg>
      )}
    </>
  );
}
