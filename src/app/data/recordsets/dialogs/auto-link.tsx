/*
 * Links the rows of a data source to shapes whose text or data field equals a chosen column. A
 * proposal from bestMatch fills in the column and field, and whatever the user picks takes
 * precedence over it. On OK the linking and the display of the linked shapes run inside one store
 * command, and a toast then tells how many shapes were linked or that none matched.
 */
import { useMemo, useState } from 'preact/hooks';
import { descendants } from '../../../core/model/tree.ts';
import { store } from '../../../core/store/store.ts';
import { counted } from '../../../lib/counted.ts';
import { atOnce } from '../../../lib/pieces.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { FormRow, RadioGroup, Select } from '../../../ui/form-controls.tsx';
import { showLinked } from '../../graphics/default-graphic.ts';
import { NameRow } from '../../name-row.tsx';
import { autoLinkShapes, bestMatch, byWhat, countLinked, SHAPE_TEXT } from '../auto-link.ts';
import { currentRecordset, recordsetById } from '../commands.ts';
import { noneMatched } from '../import-table.ts';
import { shapeFieldKeys } from '../shape-fields.ts';

/** Links rows to the shapes that say the same. */
function AutoLink() {
  const [rs, setRs] = useState(currentRecordset()?.id);
  const [scope, setScope] = useState<'sel' | 'page'>(store.sel.length > 0 ? 'sel' : 'page');
  // Column and field stay undefined until the user picks one, so that the proposal for the current
  // data source shows through. With no proposal, the column falls back to the source's key and the
  // field to the shape text.
  const [column, setColumn] = useState<string>();
  const [field, setField] = useState<string>();
  const recordset = recordsetById(rs);
  const proposed = useMemo(() => recordset && atOnce(bestMatch(store.docPage, recordset)), [recordset]);
  const match = {
    column: column ?? proposed?.column ?? recordset?.key ?? '',
    field: field ?? proposed?.field ?? SHAPE_TEXT,
  };
  const ok = () => {
    if (!recordset) return;
    let linked: string[] = [];
    store.exec('Automatically Link', (doc, page) => {
      // A selected group brings its contents along: selecting a group g that holds a and b gives
      // g, a and b. For the whole page this stays undefined, which sets no limit.
      const among = scope === 'sel' ? store.sel.flatMap(id => [id, ...descendants(store.docPage, id)]) : undefined;
      linked = autoLinkShapes(page, recordset, match, among);
      showLinked(doc, page, recordset, linked);
    });
    // Counted after the command, because the callback is what fills the list of linked shapes and
    // the count is read from the page as it is then.
    const count = countLinked(store.docPage, recordset.id, linked);
    const others = store.doc.recordsets.length > 1 ? ' Those that are linked to other data were left alone.' : '';
    store.showToast(
      count > 0 ? `Linked ${counted(count, 'shape')}${byWhat(match)}.` : `${noneMatched(recordset)}${others}`,
    );
  };
  const sources = store.doc.recordsets.map(({ id, name }) => [id, name] as const);
  const fields = [
    [SHAPE_TEXT, 'Shape Text'] as const,
    ...shapeFieldKeys(store.docPage).map(key => [key, key] as const),
  ];
  return (
    <Dialog title="Automatically Link" width={460} onOk={ok} noOk={!recordset}>
      <FormRow label="Data source">
        <Select
          value={rs}
          options={sources}
          onChange={id => {
            setRs(id);
            // Choices made for the previous source may name columns that the new one lacks, so
            // both are cleared and its own proposal applies.
            setColumn(undefined);
            setField(undefined);
          }}
          width="100%"
          testid="link-source"
        />
      </FormRow>
      <FormRow>
        <RadioGroup
          value={scope}
          options={[
            ['sel', 'Selected shapes'],
            ['page', 'All shapes on this page'],
          ]}
          onChange={setScope}
        />
      </FormRow>
      <NameRow
        label="Data column"
        names={recordset?.columns ?? []}
        value={match.column}
        onChange={setColumn}
        testid="link-column"
      />
      <FormRow label="equals shape field">
        <Select value={match.field} options={fields} onChange={setField} width="100%" testid="link-field" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('autoLink', AutoLink);
