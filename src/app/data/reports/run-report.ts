import { isChartPart } from '../../core/model/chart-part.ts';
import { takesPart } from '../../core/model/layers.ts';
import { allIdsInOrder } from '../../core/model/tree.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import type { Doc, Page, ReportDef, Shape } from '../../core/types/index.ts';
import { atOnce } from '../../lib/pieces.ts';
import { captionOf, captionsOf, findField } from '../fields.ts';
import { areNames } from '../number-names.ts';
import { orderOf } from '../value-order.ts';
import { criterionMatches } from './criteria.ts';
import { ALL_DATA, fieldHeading, isDataName } from './definitions.ts';
import { CAPTIONS, type Total, total } from './totals.ts';
import { type Placed, type ReportValue, reportValue } from './value.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The group of a report's table. */
    report?: boolean;
  }
}

export interface ReportRow {
  kind: 'row' | 'group' | 'subtotal' | 'total';
  /** In their neutral form, which files keep. */
  cells: string[];
  /** As people read them, where that is something else. */
  shown?: string[];
  /** Which cells show a number. */
  numbers?: boolean[];
}

export interface Report {
  title: string;
  header: string[];
  rows: ReportRow[];
}

/** Marks of what stands on a page to tell about it; higher floors own some of them, so they are read by name. */
const TELLS_ABOUT_OTHERS = ['report', 'legend', 'bsLegend', 'symbolLegend', 'background', 'border', 'ink'];

/** Whether a shape is a table, a legend or the like, which no report lists. */
export const tellsAboutOthers = ({ sol }: Shape): boolean =>
  sol !== undefined && (TELLS_ABOUT_OTHERS.some(mark => mark in sol) || sol.pivotRole === 'legend');

/**
 * The shapes that a report may list, in the order of their pages; of a selection also what is in its groups, and the whole
 * page when only the table of an earlier report is selected. Background pages are decoration, unless the user is looking at
 * one.
 */
function candidates(doc: Doc, def: ReportDef, current: Page, selected: readonly string[]): Placed[] {
  const { criteria } = def;
  const isOnlyTable = selected.length > 0 && selected.every(id => tellsAboutOthers(current.shapes[id]!));
  const scope = def.scope === 'sel' && isOnlyTable ? 'page' : def.scope;
  const pages = scope === 'all' ? doc.pages.filter(page => isForeground(page) || page.id === current.id) : [current];
  const wanted = new Set(selected);
  return pages.flatMap(page => {
    const left = new Set<string>();
    const taken = new Set<string>();
    return allIdsInOrder(page).flatMap((id): Placed[] => {
      const shape = page.shapes[id]!;
      const { parent = '', kind } = shape;
      const joinsOrHolds = kind === 'line' || isChartPart(shape);
      if (left.has(parent) || tellsAboutOthers(shape)) {
        left.add(id);
        return [];
      }
      if (scope === 'sel' && !wanted.has(id) && !taken.has(parent)) return [];
      taken.add(id);
      if ((joinsOrHolds && criteria.length === 0) || !takesPart(page, shape)) return [];
      return [{ doc, page, shape }];
    });
  });
}

/**
 * What several shapes of a report stand for, by shape: they are kept the same, such as a person on an overview and in a
 * department, or each page shows the row of a table once. What is there more often on a page is a kind of thing, not one.
 */
function thingsOf(placed: readonly Placed[]): Map<Shape, string> {
  const things = new Map<Shape, string>();
  const seen = new Set<string>();
  const kinds = new Set<string>();
  for (const { page, shape } of placed) {
    const { sol, dlink } = shape;
    const thing = sol?.syncId ?? (dlink && JSON.stringify([dlink.rs, dlink.row]));
    if (thing === undefined) continue;
    things.set(shape, thing);
    const here = JSON.stringify([page.id, thing]);
    if (sol?.syncId === undefined && seen.has(here)) kinds.add(thing);
    seen.add(here);
  }
  for (const [shape, thing] of things) if (kinds.has(thing)) things.delete(shape);
  return things;
}

/** Lists each thing once: the first shape of it that has the most of the wanted fields. */
function eachOnce(placed: readonly Placed[], names: readonly string[]): Placed[] {
  const things = thingsOf(placed);
  const known = ({ shape }: Placed) => names.filter(name => findField(shape.data, name)).length;
  const best = new Map<string, Placed>();
  for (const one of placed) {
    const thing = things.get(one.shape);
    if (thing === undefined) continue;
    const other = best.get(thing);
    if (!other || known(one) > known(other)) best.set(thing, one);
  }
  return placed.filter(one => (best.get(things.get(one.shape) ?? '') ?? one) === one);
}

/** How the values of a column follow each other, by their places: lengths and angles whatever their units. */
const orderIn = (values: readonly ReportValue[]): ((a: number, b: number) => number) =>
  values.every(({ text, number }) => text && !Number.isNaN(number)) && !areNames(values.map(({ text }) => text))
    ? (a, b) => values[a]!.number - values[b]!.number
    : atOnce(orderOf(values.map(({ text }) => text)));

/** The rows of a report that go together, each with the values of its columns. */
interface Line {
  placed: Placed;
  values: ReportValue[];
}

function totalsRow(def: ReportDef, columns: readonly string[], lines: readonly Line[], isLast: boolean): ReportRow {
  const found = columns.map((column, at): Total => {
    const totals = def.totals
      .filter(({ field }) => field === column)
      .map(({ fn }) => {
        const values = lines.map(line => line.values[at]!);
        return { caption: CAPTIONS[fn], ...total(fn, values, def) };
      });
    const text = at > 0 ? '' : isLast ? 'Total' : 'Subtotal';
    if (totals.length === 0) return { text, shown: text };
    const written = (key: 'text' | 'shown') => totals.map(one => `${one.caption}: ${one[key]}`).join('; ');
    return { text: written('text'), shown: written('shown') };
  });
  return {
    kind: isLast ? 'total' : 'subtotal',
    cells: found.map(({ text }) => text),
    shown: found.map(({ shown }) => shown),
  };
}

/** The fields of shapes that no column has yet: that of "Phone" also has the "Telephone" of shapes without a "Phone". */
function furtherFields(shapes: readonly Shape[], known: readonly string[]): string[] {
  const names = [...known];
  for (const name of captionsOf(shapes)) {
    const isMissing = ({ data }: Shape) => {
      const field = data?.find(one => !one.hidden && captionOf(one) === name);
      return field !== undefined && !names.some(other => findField(data, other) === field);
    };
    if (shapes.some(isMissing)) names.push(name);
  }
  return names.slice(known.length);
}

/** Lists the shapes that a definition asks for; `selected` are the selected ones on the current page. */
export function runReport(doc: Doc, def: ReportDef, current: Page, selected: readonly string[] = []): Report {
  const props = def.props.length > 0 ? def.props : ['#text'];
  const mustHave = props.every(isDataName) ? props : undefined;
  const wanted = candidates(doc, def, current, selected).filter(
    placed =>
      def.criteria.every(criterion => criterionMatches(placed, criterion)) &&
      (!mustHave || mustHave.some(name => findField(placed.shape.data, name))),
  );
  const taken = eachOnce(wanted, [...props, ...def.totals.map(({ field }) => field)].filter(isDataName));

  const columns = props.flatMap(prop => {
    if (prop !== ALL_DATA) return prop;
    const shapes = taken.map(({ shape }) => shape);
    return furtherFields(shapes, props.filter(isDataName));
  });
  const keyed = taken.map(placed => ({
    line: { placed, values: columns.map(column => reportValue(placed, column, def)) },
    keys: def.sort.map(({ by }) => reportValue(placed, by, def)),
  }));
  const orders = def.sort.map(({ desc }, i) => {
    const order = orderIn(keyed.map(({ keys }) => keys[i]!));
    return desc ? (a: number, b: number) => order(b, a) : order;
  });
  const places = [...keyed.keys()].sort((a, b) => orders.reduce((found, order) => found || order(a, b), 0));
  const lines = places.map(at => keyed[at]!.line);

  const rowOf = ({ values }: Line): ReportRow => ({
    kind: 'row',
    cells: values.map(({ text }) => text),
    shown: values.map(({ text, shown = text }) => shown),
    numbers: values.map(({ text, number }) => text !== '' && !Number.isNaN(number)),
  });
  if (def.groupBy && def.totals.length > 0 && columns.length === 1 && columns[0] === def.groupBy)
    return countedReport(def, def.groupBy, lines);
  const rows = def.groupBy ? groupedRows(def, def.groupBy, columns, lines, rowOf) : lines.map(rowOf);
  if (def.totals.length > 0) rows.push(totalsRow(def, columns, lines, true));
  return { title: def.title || def.name, header: columns.map(fieldHeading), rows };
}

interface Group {
  value: ReportValue;
  lines: Line[];
}

function groupsOf(def: ReportDef, groupBy: string, lines: readonly Line[]): Group[] {
  const groups = new Map<string, Group>();
  for (const line of lines) {
    const value = reportValue(line.placed, groupBy, def);
    const group = groups.get(value.text);
    if (group) group.lines.push(line);
    else groups.set(value.text, { value, lines: [line] });
  }
  const found = [...groups.values()];
  const order = orderIn(found.map(({ value }) => value));
  return [...found.keys()].sort(order).map(at => found[at]!);
}

/** A report that lists nothing but what its groups are called says each in one row, with its totals beside it. */
function countedReport(def: ReportDef, groupBy: string, lines: readonly Line[]): Report {
  const totals = def.totals.filter(({ field }) => field === groupBy);
  const rowOf = (kind: ReportRow['kind'], name: ReportValue, lines: readonly Line[]): ReportRow => {
    const found = totals.map(({ fn }) =>
      total(
        fn,
        lines.map(({ values }) => values[0]!),
        def,
      ),
    );
    return {
      kind,
      cells: [name.text, ...found.map(({ text }) => text)],
      shown: [name.shown ?? name.text, ...found.map(({ shown }) => shown)],
      numbers: [false, ...found.map(() => true)],
    };
  };
  const named = (value: ReportValue) => (value.text ? value : { text: '(none)', number: Number.NaN });
  return {
    title: def.title || def.name,
    header: [fieldHeading(groupBy), ...totals.map(({ fn }) => CAPTIONS[fn])],
    rows: [
      ...groupsOf(def, groupBy, lines).map(group => rowOf('row', named(group.value), group.lines)),
      rowOf('total', { text: 'Total', number: Number.NaN }, lines),
    ],
  };
}

function groupedRows(
  def: ReportDef,
  groupBy: string,
  columns: readonly string[],
  lines: readonly Line[],
  rowOf: (line: Line) => ReportRow,
): ReportRow[] {
  // Rows that only say again what their group is called are counted, not listed.
  const isCounted = def.totals.length > 0 && columns.every(column => column === groupBy);
  return groupsOf(def, groupBy, lines).flatMap(({ value, lines }) => [
    {
      kind: 'group' as const,
      cells: [`${fieldHeading(groupBy)}: ${value.text || '(none)'}`],
      shown: [`${fieldHeading(groupBy)}: ${(value.shown ?? value.text) || '(none)'}`],
    },
    ...(isCounted ? [] : lines.map(rowOf)),
    ...(def.totals.length > 0 ? [totalsRow(def, columns, lines, false)] : []),
  ]);
}
