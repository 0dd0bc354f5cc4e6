import { textOf } from '../../core/model/rich-text.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isLane, isSeparator } from '../lanes/chart.ts';
import { nameOf } from './into-phase.ts';
import { type ColumnMap, phaseNames, type StepRow } from './process-link.ts';

/** The lanes or phases of a page. */
export const placesOf = ({ shapes }: Page, role: 'lane' | 'phase'): Shape[] =>
  Object.values(shapes).filter(role === 'lane' ? isLane : isSeparator);

/** What the lanes or phases that were renamed only in the diagram are called there, by the names that the table has. */
export function newNames(page: Page, role: 'lane' | 'phase'): ReadonlyMap<string, string> {
  const places = placesOf(page, role);
  const taken = new Set(places.map(nameOf));
  return new Map(
    places.flatMap(shape => {
      const old = shape.sol?.dvSaid?.[role];
      return old && !taken.has(old) ? [[old, nameOf(shape)]] : [];
    }),
  );
}

/** Notes on the lanes and phases of a draft page what its table calls them. */
export function noteNames(page: Page, map: ColumnMap, rows: readonly StepRow[]): void {
  for (const role of ['lane', 'phase'] as const) {
    const known = new Set(rows.map(row => row[map[role] ?? '']?.replace(/\s+/g, ' ')));
    for (const shape of placesOf(plain(page), role)) {
      const [name, old] = [nameOf(shape), shape.sol?.dvSaid?.[role]];
      if (known.has(name) && name !== old && !known.has(old)) {
        page.shapes[shape.id]!.sol = { ...shape.sol, dvSaid: { [role]: name } };
      }
    }
  }
}

/**
 * Lanes and phases of a draft page go on under the name that the table has for them now: one that no row has any more became
 * another one if all the rows that had it agree on that, and the chart has none of that name yet.
 */
export function followNames(
  page: Page,
  rows: readonly StepRow[],
  shapes: readonly (Shape | undefined)[],
  map: ColumnMap,
): void {
  for (const role of ['lane', 'phase'] as const) {
    const column = map[role];
    if (column === undefined) continue;
    const names = role === 'phase' ? phaseNames(rows, map) : rows.map(row => row[column]!.replace(/\s+/g, ' '));
    const named = new Set(names);
    const became = new Map<string, string[]>();
    for (const [i, shape] of shapes.entries()) {
      const old = shape?.sol?.dvSaid?.[role];
      if (old && !named.has(old)) became.set(old, [...(became.get(old) ?? []), names[i]!]);
    }
    const oldName = (place: Shape) => place.sol?.dvSaid?.[role] ?? nameOf(place);
    const newsOf = (place: Shape) => became.get(oldName(place)) ?? [];
    const places = placesOf(plain(page), role);
    const taken = new Set(places.map(nameOf));
    // Of several that became one, that with the most rows stays.
    for (const place of places.toSorted((a, b) => newsOf(b).length - newsOf(a).length)) {
      const [name, ...more] = new Set(newsOf(place));
      if (!name || more.length > 0 || taken.has(name)) continue;
      taken.add(name);
      page.shapes[place.id]!.text = textOf(name);
      // What was put elsewhere in the diagram stays there: of its own row nothing is new.
      for (const shape of shapes) {
        const said = shape?.sol?.dvSaid;
        if (said?.[role] !== oldName(place)) continue;
        page.shapes[shape!.id]!.sol!.dvSaid = { ...page.shapes[shape!.id]!.sol!.dvSaid, [role]: name };
      }
    }
  }
}
