import { isEqual } from '../../core/equal.ts';
import { store } from '../../core/store/store.ts';
import type { DataGraphic, DataGraphicItem } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { dataNumber, dataValue } from '../fields.ts';
import { colorRules, extent } from './color-rules.ts';
import { allOnFreeSide } from './free-side.ts';
import { renewLegends } from './legend.tsx';
import { iconsFor } from './meaning.ts';
import { ICON_SETS } from './styles.ts';
import { dgTargets, newGraphic, ofOneKind, shapesThatShow } from './targets.ts';

/** An item for a field as it is made first. */
export const newItem = (kind: DataGraphicItem['kind'], field: string): DataGraphicItem => ({
  id: newId('dgi'),
  kind,
  field,
  label: true,
  ...((kind === 'bar' || kind === 'icon') && { min: 0, max: 100 }),
  ...(kind === 'icon' && { style: 'flags' }),
});

/**
 * The items of a data graphic with a further one, where others of its kind are; as long as nobody has placed these, all of
 * them go to a free side of the shapes.
 */
export function withItem(graphic: DataGraphic, item: DataGraphicItem, ids: readonly string[]): DataGraphicItem[] {
  const { items, defaultPos } = graphic;
  if (defaultPos || (item.kind !== 'text' && item.kind !== 'bar')) return [...items, item];
  const others = items.filter(({ kind }) => kind === item.kind);
  const freePlaces = (column: readonly DataGraphicItem[]) =>
    allOnFreeSide(
      store.doc,
      store.docPage,
      ids,
      column.map(({ pos: _, room: __, ...rest }) => rest),
    );
  const [first] = others;
  const isPlaced = !isEqual(
    others.map(({ pos }) => pos),
    freePlaces(others).map(({ pos }) => pos),
  );
  if (first && isPlaced) {
    const { pos, room } = first;
    return [...items, { ...item, ...(pos && { pos: { ...pos } }), ...(room && { room }) }];
  }
  const placed = new Map(freePlaces([...others, item]).map(one => [one.id, one]));
  return [...items, item].map(one => placed.get(one.id) ?? one);
}

/** Shows a field on the shapes at once, scaled and coloured by the values of all that share the data graphic. */
export function quickDataGraphic(kind: DataGraphicItem['kind'], field: string): void {
  const shapes = dgTargets().filter(shape => dataValue(shape, field) !== undefined);
  if (shapes.length === 0) return;
  const { doc } = store;
  const used = [...new Set(shapes.map(({ dg }) => dg).filter(dg => dg && doc.dataGraphics[dg]))] as string[];
  // Without a selection every shape keeps the graphic that it has, and all of these show the field.
  const changed = store.sel.length > 0 ? used.filter(id => id === shapes[0]!.dg) : used;
  const shared = store.sel.length > 0 && changed[0] ? ofOneKind(doc.dataGraphics[changed[0]]!, shapes) : undefined;
  const graphics = shared
    ? [deepCopy(shared.graphic)]
    : changed.length > 0
      ? changed.map(id => deepCopy(doc.dataGraphics[id]!))
      : [newGraphic()];

  const sharing = new Set([...shapes, ...(shared?.shapes ?? changed.flatMap(id => shapesThatShow(doc, id)))]);
  const values = [...sharing].map(shape => dataValue(shape, field) ?? '');
  const distinct = [...new Set(values.filter(value => value.trim()))];
  const numbers = distinct.map(dataNumber).filter(Number.isFinite);
  const item = newItem(kind, field);
  if (kind === 'bar' || kind === 'icon') {
    const [lo, hi] = numbers.length > 0 ? extent(numbers) : [0, 100];
    item.min = Math.min(0, lo);
    item.max = hi === item.min ? item.min + 1 : hi;
  } else if (kind === 'color') item.rules = colorRules(values);
  // Words have an icon each, by what they mean.
  if (kind === 'icon' && numbers.length === 0)
    item.rules = iconsFor(distinct).flatMap((icon, i) =>
      icon < ICON_SETS.flags!.length ? { op: '=', a: distinct[i]!, icon, auto: true } : [],
    );

  store.exec('Data Graphic', (draft, page) => {
    for (const graphic of graphics) {
      graphic.items = graphic.items.filter(other => other.kind !== kind || other.field !== field);
      graphic.items = withItem(
        graphic,
        { ...deepCopy(item), id: newId('dgi') },
        shapes.map(({ id }) => id),
      );
      draft.dataGraphics[graphic.id] = graphic;
    }
    const keeps = store.sel.length > 0 ? [] : changed;
    const others = shared && shared.graphic.id !== changed[0] ? shared.shapes : [];
    for (const { id } of others) page.shapes[id]!.dg = graphics[0]!.id;
    for (const { id, dg } of shapes) if (!keeps.includes(dg!)) page.shapes[id]!.dg = graphics[0]!.id;
    renewLegends(draft);
  });
}
