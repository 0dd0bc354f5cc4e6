import { recalcHooks } from '../../core/registries/hooks.ts';
import type { DataGraphicItem, DataGraphicRule, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, original } from '../../core/update.ts';
import { dataValue } from '../fields.ts';
import { renewLegends } from './legend.tsx';
import { matchingRule } from './rules.ts';
import { VALUE_COLORS } from './styles.ts';

/** Whether an item has a colour for each value, and not for some kinds of values. */
const isByValue = ({ kind, rules }: DataGraphicItem) =>
  kind === 'color' && rules !== undefined && rules.length > 0 && rules.every(({ op }) => op === '=');

const lacksColor = (item: DataGraphicItem, shape: Shape): boolean => {
  const value = dataValue(shape, item.field)?.trim();
  return Boolean(value) && !matchingRule(item, value!);
};

const nextColor = (rules: readonly DataGraphicRule[]): string =>
  VALUE_COLORS.find(color => rules.every(rule => rule.color !== color)) ??
  VALUE_COLORS[rules.length % VALUE_COLORS.length]!;

/** Whether every value that the shapes of a page had before has its colour: only then new ones are to have one, too. */
const hadAll = (before: Page, dg: string, item: DataGraphicItem) =>
  Object.values(before.shapes).every(shape => shape.dg !== dg || !lacksColor(item, shape));

/** Values that appear later get the next colour, and their line in the legend. */
recalcHooks.add((doc, before, _page, changed, base) => {
  if (!before) return;
  const shapes = [...changed].flatMap(id => {
    const shape = base.shapes[id];
    return shape?.dg && shape.data !== before.shapes[id]?.data ? shape : [];
  });
  for (const dg of new Set(shapes.map(shape => shape.dg!))) {
    if (!original(doc).dataGraphics[dg]?.items.some(isByValue)) continue;
    const graphic = deepCopy(doc.dataGraphics[dg]!);
    let isRenewed = false;
    for (const item of graphic.items.filter(isByValue)) {
      const values = shapes.flatMap(shape => (shape.dg === dg && lacksColor(item, shape) ? shape : []));
      if (values.length === 0 || !hadAll(before, dg, item)) continue;
      for (const shape of values) {
        if (!lacksColor(item, shape)) continue;
        item.rules = [...item.rules!, { op: '=', a: dataValue(shape, item.field)!, color: nextColor(item.rules!) }];
        isRenewed = true;
      }
    }
    if (!isRenewed) continue;
    doc.dataGraphics[dg] = graphic;
    renewLegends(doc, graphic);
  }
});
