import { leftoverHooks } from '../../core/registries/hooks.ts';
import type { DataGraphicItem, DataGraphicRule, Doc } from '../../core/types/index.ts';
import { dataValue } from '../fields.ts';
import { areNextColors } from './color-rules.ts';
import { ruleMatches } from './rules.ts';
import { shapesThatShow } from './targets.ts';

/** Holds the place of all rules for single values, so that values to come have theirs, too. */
const NO_VALUE: DataGraphicRule = { op: '=', a: '', auto: true };

function withoutUnused(item: DataGraphicItem, values: () => readonly string[]): DataGraphicItem {
  const { rules = [] } = item;
  // Older versions didn't note which rules they had made.
  const isOld = !rules.some(({ auto }) => auto) && areNextColors(rules);
  const isAuto = ({ auto, a }: DataGraphicRule) => Boolean((auto || isOld) && a);
  if (!rules.some(isAuto)) return item;
  const said = new Set(values());
  const isUsed = (rule: DataGraphicRule) => !isAuto(rule) || said.has(rule.a!) || matchesSome(rule, said);
  const used = rules.filter(isUsed);
  return used.length === rules.length ? item : { ...item, rules: used.length > 0 ? used : [NO_VALUE] };
}

const matchesSome = (rule: DataGraphicRule, values: ReadonlySet<string>): boolean =>
  [...values].some(value => value && ruleMatches(rule, value));

/** Colours and icons that the program gave to values go with these; others would read there what was said once. */
leftoverHooks.add((doc: Doc) => {
  const graphics = Object.entries(doc.dataGraphics).map(([id, graphic]) => {
    const valuesOf = (field: string) => shapesThatShow(doc, id).map(shape => dataValue(shape, field) ?? '');
    const items = graphic.items.map(item => withoutUnused(item, () => valuesOf(item.field)));
    return [id, items.every((item, i) => item === graphic.items[i]) ? graphic : { ...graphic, items }] as const;
  });
  const isSame = graphics.every(([id, graphic]) => graphic === doc.dataGraphics[id]);
  return isSame ? doc : { ...doc, dataGraphics: Object.fromEntries(graphics) };
});
