import { useEffect, useMemo, useState } from 'preact/hooks';
import { shownData } from '../../core/cells/stored.ts';
import type { DataRow, Recordset } from '../../core/types/index.ts';
import { atOnce, inTurns, type Pieces } from '../../lib/pieces.ts';
import { type Column, cellField, columnsOf } from '../recordsets/recordset.ts';
import { orderOf } from '../value-order.ts';
import { sortedInPieces } from './sort.ts';

export interface Sort {
  column: string;
  down: boolean;
}

/** The rows in which a shown column has the text, in the order of a column. */
function* shownRows(recordset: Recordset, filter: string, sort: Sort | undefined): Pieces<DataRow[]> {
  const wanted = filter.toLowerCase();
  const columns = columnsOf(recordset).filter(({ hidden }) => !hidden);
  // As it is kept, or as it reads here: "22.5" or "22,5".
  const says = (row: DataRow, column: Column) =>
    row.cells[column.name] &&
    (row.cells[column.name]!.toLowerCase().includes(wanted) ||
      shownData(cellField(recordset, column, row))
        .toLowerCase()
        .includes(wanted));
  let rows: DataRow[] = recordset.rows;
  if (wanted) {
    rows = [];
    for (const [at, row] of recordset.rows.entries()) {
      if (columns.some(column => says(row, column))) rows.push(row);
      if (at % 500 === 0) yield;
    }
  }
  if (!sort) return rows;

  const way = sort.down ? -1 : 1;
  const texts = rows.map(row => row.cells[sort.column] ?? '');
  const compare = yield* orderOf(texts);
  const order = yield* sortedInPieces(
    rows.map((_, at) => at),
    (a, b) => way * compare(a, b),
  );
  return order.map(at => rows[at]!);
}

/** So many rows are filtered and sorted before the next frame. */
const SOON = 2000;

/** The rows to show. Those of a long table come a moment later; till then the ones before stay. */
export function useShownRows(recordset: Recordset, filter: string, sort: Sort | undefined): readonly DataRow[] {
  const isLong = recordset.rows.length > SOON && (filter !== '' || sort !== undefined);
  const [late, setLate] = useState<{ of: Recordset; rows: readonly DataRow[] }>({
    of: recordset,
    rows: recordset.rows,
  });
  const soon = useMemo(
    () => (isLong ? undefined : atOnce(shownRows(recordset, filter, sort))),
    [recordset, filter, sort, isLong],
  );
  useEffect(() => {
    if (!isLong) return;
    let isWanted = true;
    inTurns(shownRows(recordset, filter, sort)).then(rows => isWanted && setLate({ of: recordset, rows }));
    return () => {
      isWanted = false;
    };
  }, [recordset, filter, sort, isLong]);
  return soon ?? (late.of === recordset ? late.rows : recordset.rows);
}
