/*
 * Gathers the options of a PDF export and starts it on OK. The choices live in separate states
 * whose shape suits the controls, and are translated into the exporter's form only at the end.
 * What can be chosen depends on the store: the selection is offered while there is one, and page
 * numbers run over foreground pages. Loading the module registers the dialog.
 */
import { useState } from 'preact/hooks';
import { PAPER } from '../../core/model/paper.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { exportAs } from '../../exchange/export/export-as.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, GroupBox, RadioGroup } from '../../ui/form-controls.tsx';
import './export-options.css';
import { inOrder, PageRange } from './page-range.tsx';

/**
 * The choices as the dialog offers them; the selection has no counterpart of its own in the export
 * options.
 */
type Pages = 'all' | 'current' | 'range' | 'selection';

const INCLUDED = [
  ['background', 'Background pages'],
  ['props', 'Document properties (title, author, subject, keywords)'],
  ['links', 'Clickable hyperlinks'],
  ['bookmarks', 'A bookmark for each page'],
] as const;

function PdfOptionsDialog({ selection = false }: { selection?: boolean }) {
  const hasSelection = store.sel.length > 0;
  // Background pages aren't numbered, so this is both the highest page that can be entered and the
  // initial end of the range.
  const count = store.doc.pages.filter(isForeground).length;
  // A caller's wish for the selection counts only if something is selected; otherwise all pages
  // are preset.
  const [pages, setPages] = useState<Pages>(selection && hasSelection ? 'selection' : 'all');
  const [range, setRange] = useState({ from: 1, to: count });
  const [included, setIncluded] = useState({ background: true, props: true, links: true, bookmarks: true });
  const [gray, setGray] = useState(false);
  const [fit, setFit] = useState(false);
  const paper = store.docPage.print.paper;
  const ok = () => {
    // The background checkbox is taken out because the exporter wants its opposite, noBackground.
    // The other three pass under their own names.
    const { background, ...parts } = included;
    // A selection is sent as the current page with a copy of the selected ids. The bounds go along
    // only for a range, put in order: from 5 to 2 is sent as from 2 to 5. In the other cases false
    // is spread, which adds nothing.
    exportAs('pdf', {
      pdf: {
        ...(pages === 'selection' ? { pages: 'current', ids: [...store.sel] } : { pages }),
        ...(pages === 'range' && inOrder(range)),
        ...parts,
        noBackground: !background,
        gray,
        fit,
      },
    });
  };
  // All four are listed here, and the radio group drops the selection when there is none to
  // export.
  const choices = [
    ['all', 'All'],
    ['current', 'Current page'],
    ['range', 'Pages'],
    ['selection', 'Selection'],
  ] as const;
  return (
    <Dialog title="Options" width={420} okLabel="Export" onOk={ok}>
      <GroupBox title="Page range">
        <RadioGroup
          value={pages}
          options={choices.filter(([id]) => id !== 'selection' || hasSelection)}
          onChange={setPages}
        />
        {pages === 'range' && <PageRange {...range} count={count} onChange={setRange} />}
      </GroupBox>
      <GroupBox title="Include">
        <div class="stacked-choices">
          {INCLUDED.map(([key, label]) => (
            <Checkbox
              key={key}
              label={label}
              checked={included[key]}
              onChange={checked => setIncluded({ ...included, [key]: checked })}
            />
          ))}
        </div>
      </GroupBox>
      <GroupBox title="Paper">
        <RadioGroup
          value={fit}
          options={[
            [false, 'Each sheet as large as its page'],
            [true, Object.hasOwn(PAPER, paper) ? `Fit to one sheet (${paper})` : 'Fit to one sheet'],
          ]}
          onChange={setFit}
        />
      </GroupBox>
      <GroupBox title="Color">
        <Checkbox label="Black and white" checked={gray} onChange={setGray} />
      </GroupBox>
    </Dialog>
  );
}

registerDialog('pdfOptions', PdfOptionsDialog);
