import { store } from '../../core/store/store.ts';
import { ppi, toScreen } from '../../core/view/viewport.ts';
import { masterPreview } from '../../render/master-preview.tsx';
import { px } from '../../ui/px.ts';
import { overlay } from '../tools/feedback.ts';

/** Inches of a line on its way from a stencil. */
const LINE = { w: 1, h: 0.3 };

/** The master that is being dragged from a stencil, where it would drop. */
export function DropGhost() {
  const { ghost } = overlay;
  if (!ghost) return null;
  const { master, at } = ghost;
  const { w, h } = master.kind === 'line' ? LINE : master;
  const { x, y } = toScreen(at);
  const [width, height] = [w * ppi(), h * ppi()];
  return (
    <div
      class="drop-ghost"
      style={{ left: px(x - width / 2), top: px(y - height / 2), width: px(width), height: px(height) }}
    >
      {masterPreview(store.renderDoc, store.theme, master, Math.max(width, height), 0)}
    </div>
  );
}
