import { isEqual } from '../../core/equal.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { fitRules } from '../../core/registries/rules.ts';
import type { Shape, TextBlock } from '../../core/types/index.ts';
import { packageTab } from '../../generators/software/uml.ts';

const isPackage = (shape: Shape | undefined): boolean => shape?.master === 'uml.package' && shape.cont !== undefined;

/** What a package holds stands below its tab, which gets higher with it until its name has room there. */
fitRules.push((page, shape) => {
  const held = isPackage(shape) ? boundsOfIds(page, shape.cont!.members) : null;
  if (!held) return null;
  const body = held.h + 2 * (shape.cont!.margin ?? 0);
  const tab = packageTab(shape, (8 * body) / 7);
  return { ...held, y: held.y - tab, h: held.h + tab };
});

/** Where names stood in drawings of earlier days while packages held something: now these place them by themselves. */
const TAB: TextBlock = { x: 0, y: 0, w: 0.4, h: 0.125, reach: { l: 0, r: 0.6 } };

recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of changed) {
    const shape = base.shapes[id];
    if (!shape?.textBlock || !(isPackage(shape) || isPackage(before?.shapes[id]))) continue;
    if (isEqual(shape.textBlock, TAB)) delete page.shapes[id]!.textBlock;
  }
});
