import { recalcHooks } from '../../core/registries/hooks.ts';
import type { DataGraphicItem, DataGraphicRule, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, original } from '../../core/update.ts';
import { dataValue } from '../fields.ts';
import { colorRules, needBands } from './color-rules.ts';
import { renewLegends } from './legend.tsx';
import { colorsFor, iconsFor, levelOf } from './meaning.ts';
import { matchingRule } from './rules.ts';
import { ICON_SETS } from './styles.ts';

/** Whether an item has a colour or an icon for each value, and not for some kinds of values. */
const isByValue = ({ kind, rules }: DataGraphicItem) =>
  (kind === 'color' || kind === 'icon') && Boolean(rules?.length) && rules!.every(({ op }) => op === '=');

const lacksRule = (item: DataGraphicItem, shape: Shape): boolean => {
  const value = dataValue(shape, item.field)?.trim();
  return Boolean(value) && !matchingRule(item, value!);
};

/** The rule for a further value, with the next colour or icon; nothing when the set has no more icons. */
function nextRule({ kind, style = 'flags', rules = [] }: DataGraphicItem, a: string): DataGraphicRule | undefined {
  if (kind === 'icon') {
    const taken = rules.map(rule => rule.icon ?? 0);
    // Where the icons were given by meaning, a further word has its own, too.
    const isRated = rules.some(rule => rule.icon !== undefined && rule.icon === levelOf(rule.a ?? ''));
    const icon = isRated ? iconsFor([a], taken)[0]! : Math.max(...taken) + 1;
    return icon < (ICON_SETS[style]?.length ?? 0) ? { op: '=', a, icon, auto: true } : undefined;
  }
  return { op: '=', a, color: colorsFor([a], rules)[0]!, auto: true };
}

/** Whether every value that the shapes of a page had before has its rule: only then new ones are to have one, too. */
const hadAll = (before: Page, dg: string, item: DataGraphicItem) =>
  Object.values(before.shapes).every(shape => shape.dg !== dg || !lacksRule(item, shape));

/** What shapes that show a data graphic say in a field. */
const valuesOn = (pages: readonly Page[], dg: string, field: string): string[] =>
  pages.flatMap(({ shapes }) =>
    Object.values(shapes).flatMap(shape => (shape.dg === dg ? (dataValue(shape, field) ?? []) : [])),
  );

/** Values that appear later get the next colour or icon, and their line in the legend. */
recalcHooks.add(({ doc, before, changed, base }) => {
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
      const values = shapes.filter(shape => shape.dg === dg && lacksRule(item, shape));
      if (values.length === 0 || !hadAll(before, dg, item)) continue;
      const said = () => valuesOn([...original(doc).pages.filter(({ id }) => id !== base.id), base], dg, item.field);
      if (item.kind === 'color' && needBands(item.rules!, said())) {
        item.rules = colorRules(said());
        isRenewed = true;
        continue;
      }
      for (const shape of values) {
        const rule = lacksRule(item, shape) && nextRule(item, dataValue(shape, item.field) ?? '');
        if (!rule) continue;
        item.rules = [...(item.rules ?? []), rule];
        isRenewed = true;
      }
    }
    if (!isRenewed) continue;
    doc.dataGraphics[dg] = graphic;
    renewLegends(doc);
  }
});
