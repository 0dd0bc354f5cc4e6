import { isEqual } from '../../core/equal.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { fitRules } from '../../core/registries/rules.ts';
import type { Shape, TextBlock } from '../../core/types/index.ts';

/** The tab of a package, in fractions of its box. A long name may reach beyond it. */
const TAB: TextBlock = { x: 0, y: 0, w: 0.4, h: 0.125, reach: { l: 0, r: 0.6 } };

const isPackage = ({ master, cont }: Shape): boolean => master === 'uml.package' && cont !== undefined;

/** What a package holds stands below its tab, which gets higher with it. */
fitRules.push((page, shape) => {
  const held = isPackage(shape) ? boundsOfIds(page, shape.cont!.members) : null;
  if (!held) return null;
  const tab = ((held.h + 2 * (shape.cont!.margin ?? 0)) * TAB.h) / (1 - TAB.h);
  return { ...held, y: held.y - tab, h: held.h + tab };
});

const holdsSome = (shape: Shape | undefined): boolean =>
  shape !== undefined && isPackage(shape) && shape.cont!.members.length > 0;

/** The name of a package that shows what it holds stands in its tab, unless the user has put it somewhere else. */
recalcHooks.add(edit => {
  const { before, page, changed, base } = edit;
  for (const id of changed) {
    const was = before?.shapes[id];
    if (!base.shapes[id] || !(isPackage(base.shapes[id]) || holdsSome(was))) continue;
    const shape = edit.now().shapes[id]!;
    const [held, holds] = [holdsSome(was), holdsSome(shape)];
    if (!held && holds && !shape.textBlock) page.shapes[id]!.textBlock = { ...TAB, reach: { ...TAB.reach! } };
    else if (held && !holds && isEqual(shape.textBlock, TAB)) delete page.shapes[id]!.textBlock;
  }
});
