import { useEffect, useState } from 'preact/hooks';
import type { PrinterInfo } from '../../../../host/bridge.ts';
import { PAPER } from '../../core/model/paper.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { printedArea, printHtml } from '../../exchange/print/print-html.ts';
import { sheetLayout } from '../../exchange/print/sheets.ts';
import { bridge } from '../../lib/bridge.ts';
import { reasonOf } from '../../lib/reason.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { exportBounds } from '../../render/page-svg.tsx';
import { fontsFor } from '../../render/picture-fonts.ts';
import { enabled, run } from '../../ui/commands.ts';
import { DIALOGS } from '../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, Select } from '../../ui/form-controls.tsx';
import { Icon } from '../../ui/icon.tsx';
import { baseName } from '../../ui/selection.ts';
import { PrintPreview } from './print-preview.tsx';
import { firstSettings, type PrintSettings, pagesToPrint, paperSize, printOptions } from './print-settings.ts';

export function PrintPage() {
  const doc = useStoreValue(store => store.doc);
  const hasSelection = useStoreValue(store => store.sel.length > 0);
  const [settings, setSettings] = useState(() => firstSettings(store.docPage));
  const [printers, setPrinters] = useState<PrinterInfo[]>([]);
  const [printer, setPrinter] = useState('');
  const [printing, setPrinting] = useState(false);
  const pages = doc.pages.filter(isForeground);
  const [shown, setShown] = useState(() => Math.max(0, pages.indexOf(store.docPage)));
  useEffect(() => {
    bridge?.printers().then(
      list => {
        setPrinters(list);
        setPrinter(list.find(({ isDefault }) => isDefault)?.name ?? '');
      },
      () => undefined,
    );
  }, []);

  const set = (change: Partial<PrintSettings>) => setSettings({ ...settings, ...change });
  const page = pages[Math.min(shown, pages.length - 1)]!;
  const printed = exportBounds(doc, page, printedArea(printOptions(settings)));
  const { places } = sheetLayout(printed, paperSize(settings), settings);
  const print = async () => {
    setPrinting(true);
    await printDrawing(settings, printer);
    setPrinting(false);
  };

  return (
    <div class="print-columns">
      <div class="print-controls">
        <h1>Print</h1>
        <div class="print-start">
          <button type="button" class="button primary print-button" disabled={!bridge || printing} onClick={print}>
            <Icon name="print" size={20} /> Print
          </button>
          <label>
            Copies{' '}
            <NumberField value={settings.copies} min={1} max={99} width={64} onChange={copies => set({ copies })} />
          </label>
        </div>
        <FormRow label="Printer" wide>
          <Select
            value={printer}
            options={
              printers.length > 0
                ? printers.map(({ name, displayName }) => [name, displayName || name] as const)
                : [['', 'Default printer']]
            }
            onChange={setPrinter}
            width="100%"
          />
        </FormRow>
        <FormRow label="Pages" wide>
          <Select
            value={settings.pages}
            options={[
              ['all', 'Print All Pages'],
              ['current', 'Print Current Page'],
              ['selection', 'Print Selection'],
              ['view', 'Current View'],
              ['range', 'Custom Print (pages)'],
            ]}
            isOff={choice => choice === 'selection' && !hasSelection}
            onChange={pages => set({ pages })}
            width="100%"
          />
        </FormRow>
        {settings.pages === 'range' && (
          <label class="print-line">
            Pages{' '}
            <TextField
              value={settings.range}
              onChange={range => set({ range })}
              placeholder="e.g. 1-3, 5"
              width={140}
            />
          </label>
        )}
        <FormRow label="Orientation" wide>
          <Select
            value={settings.landscape}
            options={[
              [false, 'Portrait Orientation'],
              [true, 'Landscape Orientation'],
            ]}
            onChange={landscape => set({ landscape })}
            width="100%"
          />
        </FormRow>
        <FormRow label="Paper" wide>
          <Select
            value={settings.paper}
            options={Object.keys(PAPER).map(name => [name, name] as const)}
            onChange={paper => set({ paper })}
            width="100%"
          />
        </FormRow>
        <FormRow label="Scaling" wide>
          <Select
            value={settings.fit}
            options={[
              ['actual', 'Actual Size (tile across sheets)'],
              ['fit', 'Fit to One Sheet'],
              ['percent', 'Adjust to a Percentage'],
              ['sheets', 'Fit to Sheets Across and Down'],
            ]}
            onChange={fit => set({ fit })}
            width="100%"
          />
        </FormRow>
        <Scaling settings={settings} set={set} />
        <FormRow label="Color" wide>
          <Select
            value={settings.gray}
            options={[
              [false, 'Color'],
              [true, 'Black and White'],
            ]}
            onChange={gray => set({ gray })}
            width="100%"
          />
        </FormRow>
        <Checkbox
          label="No Background"
          checked={settings.noBackground}
          onChange={noBackground => set({ noBackground })}
        />
        <div class="print-links">
          <button
            type="button"
            class="text-link"
            disabled={!DIALOGS.headerFooter}
            onClick={() => store.openDialog('headerFooter')}
          >
            Header &amp; Footer...
          </button>
          <button
            type="button"
            class="text-link"
            disabled={!enabled('pageSetup')}
            onClick={() => run('pageSetup', 'print')}
          >
            Page Setup...
          </button>
        </div>
        <p class="muted">
          {places.length > 1 ? `This page prints on ${places.length} sheets.` : 'Each page prints on one sheet.'}
        </p>
      </div>
      <PrintPreview
        doc={doc}
        page={page}
        number={pages.indexOf(page) + 1}
        count={pages.length}
        sheets={places.length}
        settings={settings}
        onTurn={by => setShown(pages.indexOf(page) + by)}
      />
    </div>
  );
}

function Scaling({ settings, set }: { settings: PrintSettings; set: (change: Partial<PrintSettings>) => void }) {
  const { fit, percent, across, down, overlap } = settings;
  return (
    <>
      {fit === 'percent' && (
        <label class="print-line">
          Adjust to{' '}
          <NumberField
            value={percent}
            min={1}
            max={1000}
            width={64}
            suffix="%"
            onChange={percent => set({ percent })}
          />
        </label>
      )}
      {fit === 'sheets' && (
        <div class="print-line">
          Fit to{' '}
          <NumberField
            value={across}
            min={1}
            max={20}
            width={56}
            label="Sheets across"
            onChange={across => set({ across })}
          />{' '}
          across by{' '}
          <NumberField value={down} min={1} max={20} width={56} label="Sheets down" onChange={down => set({ down })} />{' '}
          down
        </div>
      )}
      {fit !== 'fit' && (
        <label class="print-line">
          Tile overlap{' '}
          <NumberField
            value={overlap}
            min={0}
            max={2}
            step={0.05}
            width={64}
            suffix="in."
            onChange={overlap => set({ overlap })}
          />
        </label>
      )}
    </>
  );
}

/** Sends the chosen pages to the host's printing and tells how that went, unless the user cancelled. */
async function printDrawing(settings: PrintSettings, printer: string): Promise<void> {
  try {
    const { html, css } = printHtml(store.doc, pagesToPrint(settings), printOptions(settings));
    const fonts = await fontsFor(html);
    const { copies, landscape, gray, paper } = settings;
    const title = baseName();
    const result = await bridge!.print(`<title>${xmlEscape(title)}</title>${fonts?.style ?? ''}${html}`, {
      css,
      title,
      printer,
      copies: Math.max(1, copies),
      landscape,
      pageSize: paper,
      color: !gray,
    });
    if (result.ok) store.showToast('Sent to the printer.');
    else if (result.err) store.showToast(`The drawing couldn't be printed: ${result.err}`, 'error');
  } catch (error) {
    store.showToast(`The drawing couldn't be printed: ${reasonOf(error)}`, 'error');
  }
}
