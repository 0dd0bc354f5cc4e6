import { plainTextOf } from '../../core/model/rich-text.ts';
import { allIdsInOrder } from '../../core/model/tree.ts';
import type { DataField, Doc, Page } from '../../core/types/index.ts';
import { captionOf, captionsOf, workbookNumber } from '../fields.ts';
import { isNameHere } from '../number-names.ts';

const writtenValue = ({ value }: DataField): string => String(value);

/** The value of a field as workbooks can calculate with it. */
export const workbookValue = (field: DataField): string =>
  field.type === 'number' || field.type === 'currency' ? workbookNumber(writtenValue(field)) : writtenValue(field);

/** The shapes of pages as a table, with a column for every field; by default only shapes that show data. */
export function shapeDataRows(
  doc: Doc,
  pages: readonly Page[],
  onlyWithData = true,
  textOfField = writtenValue,
): string[][] {
  const taken = pages.flatMap(page =>
    allIdsInOrder(page)
      .map(id => page.shapes[id]!)
      .filter(({ data }) => !onlyWithData || data?.some(({ hidden }) => !hidden))
      .map(shape => ({ page, shape })),
  );
  const columns = captionsOf(taken.map(({ shape }) => shape));
  const rows = taken.map(({ page, shape }) => {
    const values = new Map<string, string>();
    for (const field of shape.data ?? [])
      if (!values.has(captionOf(field))) values.set(captionOf(field), textOfField(field));
    return [
      page.name,
      shape.id.replace(/^s/, ''),
      shape.name,
      (shape.master && doc.masters[shape.master]?.name) || '',
      plainTextOf(shape).replace(/\s+/g, ' ').trim(),
      ...columns.map(column => values.get(column) ?? ''),
    ];
  });
  return [['Page', 'Shape ID', 'Name', 'Master', 'Text', ...columns], ...rows];
}

/** The columns of such a table whose texts only look like numbers. */
export function columnsOfNames(pages: readonly Page[], [header = [], ...rows]: readonly string[][]): number[] {
  const fields = pages.flatMap(({ shapes }) => Object.values(shapes).flatMap(({ data }) => data ?? []));
  const amounts = new Set(fields.filter(({ type }) => type !== 'string').map(captionOf));
  return header.flatMap((caption, i) => (!amounts.has(caption) && rows.some(row => isNameHere(row[i]!)) ? i : []));
}
