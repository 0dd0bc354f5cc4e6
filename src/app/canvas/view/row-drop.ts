import { isScenery } from '../../core/model/scenery.ts';
import { store } from '../../core/store/store.ts';
import { toPage } from '../../core/view/viewport.ts';
import { isRecord, textsOf } from '../../lib/untrusted.ts';
import { run } from '../../ui/commands.ts';
import { selectTarget } from '../tools/select-target.ts';
import { canvasPoint } from './canvas-point.ts';
import { hitAt } from './hit.ts';

/** Rows of a table in the External Data window. */
const ROWS = 'application/x-orvandel-row';

/** What a row is linked to that is dropped on it: not what other things stand in or beside, such as rooms and doors. */
function takesRow(id: string | undefined): id is string {
  const shape = store.docPage.shapes[id ?? ''];
  if (!shape || shape.kind === 'line' || shape.cont || isScenery(shape)) return false;
  return !shape.sol?.space && !shape.sol?.wallRoom && !shape.sol?.opening;
}

/** Takes rows of external data: one on a shape is linked to it, others become shapes. */
export const rowDropHandlers = {
  onDragOver(event: DragEvent): void {
    if (!event.dataTransfer?.types.includes(ROWS)) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'link';
  },

  onDrop(event: DragEvent & { currentTarget: HTMLElement }): void {
    const payload = event.dataTransfer?.getData(ROWS);
    if (!payload) return;
    event.preventDefault();
    let dropped: unknown;
    try {
      dropped = JSON.parse(payload);
    } catch {
      return;
    }
    if (!isRecord(dropped)) return;
    const { rs } = dropped;
    const rows = textsOf(dropped.rows);
    const at = canvasPoint(event.currentTarget, event);
    const { sid } = hitAt(document.elementFromPoint(event.clientX, event.clientY), at);
    const target = sid && selectTarget(sid);
    if (takesRow(target) && takesRow(sid) && rows.length === 1) run('linkRow', { rs, row: rows[0], shape: target });
    else run('rowsToShapes', { rs, rows, master: store.quickMaster ?? undefined, at: toPage(at) });
  },
};
