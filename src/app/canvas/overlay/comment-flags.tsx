import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';

/** A speech bubble at the top right corner of every shape with an open comment. */
export function CommentFlags({ page }: { page: Page }) {
  const open = page.comments.filter(({ shape, done }) => !done && shape && page.shapes[shape]);
  return (
    <>
      {open.map(({ id, shape }) => {
        const { x, y, w } = shapeBounds(page, page.shapes[shape!]!);
        const corner = toScreen({ x: x + w, y });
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
