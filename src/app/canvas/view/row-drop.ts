import { store } from '../../core/store/store.ts';
import { toPage } from '../../core/view/viewport.ts';
import { isRecord, textsOf } from '../../lib/untrusted.ts';
import { run } from '../../ui/commands.ts';
import { type DraggedRows, draggedRows, ROWS } from '../../ui/dragged-rows.ts';
import { selectTarget } from '../tools/select-target.ts';
import { canvasPoint } from './canvas-point.ts';
import { hitAt } from './hit.ts';
import { takesRow } from './row-target.ts';

/** The shape at the pointer that a dragged row would be linked to. */
function targetOf(event: DragEvent & { currentTarget: HTMLElement }, { rs, rows }: DraggedRows): string | undefined {
  const { doc, docPage } = store;
  const recordset = doc.recordsets.find(({ id }) => id === rs);
  const row = rows.length === 1 ? recordset?.rows.find(({ id }) => id === rows[0]) : undefined;
  const { sid } = hitAt(
    document.elementFromPoint(event.clientX, event.clientY),
    canvasPoint(event.currentTarget, event),
  );
  const target = sid && selectTarget(sid);
  const shapes = [sid, target].map(id => docPage.shapes[id ?? '']);
  if (!recordset || !row) return undefined;
  return shapes.every(shape => shape && takesRow(doc, docPage, shape, recordset, row)) ? target : undefined;
}

/** Takes rows of external data: one on a shape is linked to it, others become shapes. */
export const rowDropHandlers = {
  onDragOver(event: DragEvent & { currentTarget: HTMLElement }): void {
    if (!event.dataTransfer?.types.includes(ROWS)) return;
    event.preventDefault();
    const dragged = draggedRows();
    // The pointer shows whether the row is linked to what is there, or becomes a shape.
    event.dataTransfer.dropEffect = dragged && !targetOf(event, dragged) ? 'copy' : 'link';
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
    const shape = targetOf(event, { rs: String(rs), rows });
    if (shape) run('linkRow', { rs, row: rows[0], shape });
    else {
      const at = toPage(canvasPoint(event.currentTarget, event));
      run('rowsToShapes', { rs, rows, master: store.quickMaster ?? undefined, at });
    }
  },
};
