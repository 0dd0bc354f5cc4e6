import { pointAtFraction } from '../../core/geometry/polyline.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';

/** The bounds of a line end at the shapes that it joins, and its text stands in its middle. */
const ON_LINE = 0.25;

function placeOf(page: Page, shape: Shape): Point {
  if (shape.kind === 'line') return pointAtFraction(pageRoutePoints(page, shape), ON_LINE).p;
  const { x, y, w } = shapeBounds(page, shape);
  return { x: x + w, y };
}

/** A speech bubble at the top right corner of every shape in sight with an open comment, and on lines. */
export function CommentFlags({ page }: { page: Page }) {
  const open = page.comments.filter(({ shape = '', done }) => {
    const target = page.shapes[shape];
    return !done && target && takesPart(page, target);
  });
  return (
    <>
      {open.map(({ id, shape }) => {
        const corner = toScreen(placeOf(page, page.shapes[shape!]!));
        return (
          <path
            key={id}
            class="comment-flag"
            data-own-pointer
            d={`M${corner.x + 2} ${corner.y - 16}h16v11h-9l-4 4v-4h-3z`}
            onPointerDown={() => {
              store.activeComment = id;
              store.setPane('comments', true);
            }}
          />
        );
      })}
    </>
  );
}
