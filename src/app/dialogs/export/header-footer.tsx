/*
 * Edits the texts, margins and font printed above and below each page. The draft is a partial
 * record that never keeps blank entries after an edit, so an empty record means that there is no
 * header or footer at all. A sample of the footer is worked out from the draft on each render, and
 * OK writes the draft to the document.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { HeaderFooter } from '../../core/types/index.ts';
import { headerText } from '../../exchange/print/header-text.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FontBox, FontSizeBox } from '../../ui/font-box.tsx';
import { FormRow, GroupBox } from '../../ui/form-controls.tsx';
import { PaperLength } from '../../ui/paper-length.tsx';
import './export-options.css';

/**
 * The keys name entries of the record. The texts stand in the order of PLACES, which is matched to
 * them by index.
 */
const ROWS = [
  { title: 'Header', texts: ['hl', 'hc', 'hr'], margin: 'hMargin' },
  { title: 'Footer', texts: ['fl', 'fc', 'fr'], margin: 'fMargin' },
] as const;

const PLACES = ['Left', 'Center', 'Right'] as const;

const CODES =
  '&p page number · &P page count · &n page name · &f file name · &e extension · &d date · &D long date · &t time · ' +
  '&T long time · && ampersand';

/** The entries that say something. */
const filled = (record: HeaderFooter): HeaderFooter =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined && value !== ''));

function HeaderFooterDialog() {
  const [record, setRecord] = useState<HeaderFooter>(store.doc.headerFooter ?? {});
  // Clearing a text drops its key, while a margin of 0 stays, since only undefined and the empty
  // string are filtered out.
  const set = (change: HeaderFooter) => setRecord(filled({ ...record, ...change }));
  // Made-up page numbers, 1 of 3, with the real page name. A document without a file name borrows
  // one, so that the codes for file and extension have something to show.
  const context = { page: 1, pages: 3, name: store.docPage.name, file: store.fileName || 'Drawing1.vsdx' };
  // Uses the footer row alone and skips its blank places, so that no separator stands beside an
  // empty part.
  const sample = ROWS[1].texts.flatMap(key => (record[key] ? [headerText(record[key], context)] : []));
  const ok = () => {
    store.execDoc('Header and Footer', doc => {
      // An empty record removes the property rather than leaving an empty object behind. The
      // defaults shown in the fields, such as 0.25 or Calibri, aren't in the record until they are
      // changed.
      if (Object.keys(record).length) doc.headerFooter = record;
      else delete doc.headerFooter;
    });
  };
  return (
    <Dialog title="Header and Footer" width={500} onOk={ok}>
      {ROWS.map(({ title, texts, margin }) => (
        <GroupBox key={title} title={title}>
          {texts.map((key, i) => (
            <FormRow key={key} label={PLACES[i]}>
              <TextField value={record[key] ?? ''} width={260} onChange={text => set({ [key]: text })} />
            </FormRow>
          ))}
          <FormRow label="Margin">
            <PaperLength
              value={record[margin] ?? 0.25}
              min={0}
              max={3}
              onChange={inches => set({ [margin]: inches })}
            />
          </FormRow>
        </GroupBox>
      ))}
      <FormRow label="Font">
        <FontBox value={record.font ?? 'Calibri'} onPick={font => set({ font })} />
      </FormRow>
      <FormRow label="Size">
        <FontSizeBox value={record.size ?? 10} min={4} max={72} onPick={size => set({ size })} />
      </FormRow>
      <p class="muted header-codes">{CODES}</p>
      <p>Sample footer: {sample.join('   |   ') || '(none)'}</p>
    </Dialog>
  );
}

registerDialog('headerFooter', HeaderFooterDialog);
