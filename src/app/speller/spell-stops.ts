import { takesPart } from '../core/model/layers.ts';
import { paraText } from '../core/model/rich-text.ts';
import { allIdsInOrder } from '../core/model/tree.ts';
import { store } from '../core/store/store.ts';
import { checkPara } from './checked-texts.ts';
import type { WordPlace } from './corrections.ts';
import { mistakesIn, skipsSpelling } from './skipped.ts';

/** A word of the drawing to stop at, with the text of its paragraph. */
export interface SpellStop extends WordPlace {
  text: string;
}

/**
 * The misspelt and repeated words that can be seen in the whole drawing, from the current page on and round to the pages
 * before it; `isWhole` is false while some texts are still being checked.
 */
export function spellStops(): { stops: SpellStop[]; isWhole: boolean } {
  const { pages } = store.doc;
  const first = pages.findIndex(({ id }) => id === store.pageId);
  const stops: SpellStop[] = [];
  let isWhole = true;
  for (const page of [...pages.slice(first), ...pages.slice(0, first)]) {
    if (page.masterEdit && page.id !== store.pageId) continue;
    for (const id of new Set([...allIdsInOrder(page), ...Object.keys(page.shapes)])) {
      const shape = page.shapes[id]!;
      if (!shape.text || shape.beh?.hideText || skipsSpelling(shape) || !takesPart(page, shape)) continue;
      shape.text.paras.forEach((para, index) => {
        const { hits = [], isCurrent } = checkPara(para);
        isWhole &&= isCurrent;
        const mistakes = mistakesIn(shape, index, hits);
        if (mistakes.length === 0) return;
        const text = paraText(para);
        for (const hit of mistakes) stops.push({ ...hit, page: page.id, shape: id, para: index, text });
      });
    }
  }
  return { stops, isWhole };
}
