import { everyShape } from '../../core/model/found-on-page.ts';
import { dropHooks, recalcHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { styleOfText } from '../../core/style/text-style.ts';
import type { Shape } from '../../core/types/index.ts';
import { isFurniture } from './furniture.ts';

/** The size of letters that somebody gave a shape. */
const ownSize = ({ style, text }: Shape): number | undefined => styleOfText(text).char?.size ?? style?.char?.size;

/** The size that was chosen last. */
let latest: number | undefined;

recalcHooks.add(({ doc, before, changed, base, isGoingOn }) => {
  for (const id of before && !isGoingOn ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was || !now || (was.style === now.style && was.text === now.text)) continue;
    const size = ownSize(now);
    if (size !== undefined && size !== ownSize(was) && isFurniture(doc, now)) latest = size;
  }
});

/** The size of letters that was chosen for one piece of furniture is that of the next. */
dropHooks.add(id => {
  const { doc, docPage } = store;
  const shape = docPage.shapes[id];
  if (!shape || !isFurniture(doc, shape)) return;
  const sizes = everyShape(docPage.shapes).flatMap(other =>
    other !== shape && isFurniture(doc, other) ? (ownSize(other) ?? []) : [],
  );
  const size = latest !== undefined && sizes.includes(latest) ? latest : sizes.at(-1);
  if (size === undefined || size === ownSize(shape)) return;
  store.exec('Font Size', (_, page) => {
    const { style } = page.shapes[id]!;
    page.shapes[id]!.style = { ...style, char: { ...style?.char, size } };
  });
});
