import { textHeight } from '../../core/recalc/text-height.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { masterOf } from '../../core/style/geometry.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isTopic } from './topics.ts';

/** So little taller is as high as the text. */
const SLIGHT = 0.005;

/** Makes a topic of a draft page high enough for its text; one that had grown for its old text shrinks again. */
export function growTopic(doc: Doc, page: Page, id: string, old?: Shape): void {
  const now = plain(page.shapes[id]!);
  if (!now.text || now.beh?.textAutoHeight) return;
  const theme = themeOf(doc, page);
  const usual = masterOf(doc, now)?.h ?? now.h;
  const hadGrown = old?.text && old.h > usual && Math.abs(textHeight(doc, old, theme) - old.h) <= SLIGHT;
  const h = Math.max(hadGrown ? usual : now.h, textHeight(doc, now, theme));
  if (Math.abs(h - now.h) > SLIGHT) page.shapes[id]!.h = h;
}

recalcHooks.add(({ doc, before, page, changed, base }) => {
  for (const id of changed) {
    const now = base.shapes[id];
    if (!isTopic(now)) continue;
    const old = before?.shapes[id];
    const isSame = old && old.text === now!.text && old.geom === now!.geom && old.style === now!.style;
    if (!isSame) growTopic(doc, page, id, old);
  }
});
