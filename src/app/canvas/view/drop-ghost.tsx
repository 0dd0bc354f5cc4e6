import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { store } from '../../core/store/store.ts';
import { ppi, toScreen } from '../../core/view/viewport.ts';
import { masterPreview } from '../../render/master-preview.tsx';
import { px } from '../../ui/px.ts';
import { overlay } from '../gesture/feedback.ts';

/** The length in inches of a line on its way from a stencil. */
const LINE = 1;

/** The master that is being dragged from a stencil, where it would drop. */
export function DropGhost() {
  const { ghost } = overlay;
  if (!ghost) return null;
  const { master, at, turn, mirror } = ghost;
  const { x, y } = toScreen(at);
  const { w, h } = sizeOnPage(master, store.docPage);
  const side = ppi() * (master.kind === 'line' ? LINE : Math.max(w, h));
  const scale = mirror && (mirror === 'flipX' ? '-1 1' : '1 -1');
  const place = { left: px(x - side / 2), top: px(y - side / 2), rotate: turn && `${-turn}deg`, scale };
  return (
    <div class="drop-ghost" style={place}>
      {masterPreview(store.renderDoc, store.theme, master, side, 0)}
    </div>
  );
}
