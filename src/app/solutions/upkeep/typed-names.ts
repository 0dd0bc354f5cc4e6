/*
 * Turns text newly put on an existing shape with a class or table record into one line, stores
 * that as the record's name, and deletes the text from the shape even when it is blank.
 */
import { plainTextOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** What is typed on a class or a database table becomes its name. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of changed) {
    const { sol, text } = base.shapes[id] ?? {};
    const key = sol?.uml ? 'uml' : 'table';
    const old = before?.shapes[id];
    if (!isRecord(sol?.[key]) || !old || !text || text === old.text) continue;
    const shape = page.shapes[id]!;
    // Line breaks count as spaces: "Order" above "lines" gives "Order lines".
    const name = plainTextOf({ text }).split(/\s+/).filter(Boolean).join(' ');
    if (name) shape.sol![key]!.name = name;
    delete shape.text;
  }
});
