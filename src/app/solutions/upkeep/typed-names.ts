import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Shape } from '../../core/types/index.ts';
import { FRAME_CELLS } from '../../generators/engineering/control-frame.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** What is typed on a tolerance frame stands in its cells, one for each word where no "|" parts them. */
function fillFrame(frame: Shape): void {
  const typed = plainTextOf(frame).trim();
  const cells = typed.includes('|') ? typed : typed.split(/\s+/).join('|');
  const field = frame.data?.find(({ key }) => key === FRAME_CELLS);
  if (cells && field) field.value = cells;
  if (cells) frame.sol!.fcf = cells;
  delete frame.text;
}

/** What is typed on a class or a database table becomes its name. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of changed) {
    const { sol, text } = base.shapes[id] ?? {};
    if (sol?.fcf && text && text !== before?.shapes[id]?.text) fillFrame(page.shapes[id]!);
    const key = sol?.uml ? 'uml' : 'table';
    const old = before?.shapes[id];
    if (!isRecord(sol?.[key]) || !old || !text || text === old.text) continue;
    const shape = page.shapes[id]!;
    const name = plainTextOf({ text }).split(/\s+/).filter(Boolean).join(' ');
    if (name) shape.sol![key]!.name = name;
    delete shape.text;
  }
});
