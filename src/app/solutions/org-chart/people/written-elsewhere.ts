import { recalcAfterEdit } from '../../../core/recalc/recalc.ts';
import { docLoadHooks } from '../../../core/registries/hooks.ts';
import type { RichText, Shape } from '../../../core/types/index.ts';
import { update } from '../../../core/update.ts';
import { fieldsText, linesOf, shownFields } from '../fields.ts';
import { isOrgShape } from '../positions.ts';

/** The text that a card had before another program put other words in place of some of its fields. */
function textBefore(card: Shape, shown: readonly string[]): RichText | undefined {
  const text = fieldsText(card, shown);
  const [was, now] = [linesOf({ ...card, text }), linesOf(card)];
  if (!text || was.length !== now.length) return undefined;
  const written = now.filter((line, i) => line !== was[i]);
  // A card may show other fields than the chart says, or in another order.
  const isKnown = (line: string) => !line || card.data!.some(({ value }) => value.trim() === line);
  return written.length > 0 && !written.some(isKnown) ? text : undefined;
}

/** What another program wrote on the cards of a file counts as typed on them here: lists and comparisons have it, too. */
docLoadHooks.add(doc => {
  const before = update(doc, draft => {
    doc.pages.forEach((page, at) => {
      for (const card of Object.values(page.shapes)) {
        const text = isOrgShape(card) && textBefore(card, shownFields(page));
        if (text) draft.pages[at]!.shapes[card.id]!.text = text;
      }
    });
  });
  return before === doc ? undefined : recalcAfterEdit(before, doc);
});
