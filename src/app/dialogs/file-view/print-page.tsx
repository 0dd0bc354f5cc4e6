/*
 * Lets the user choose how the drawing prints, previews it and sends it to a printer. The choices
 * sit in one `settings` object, from which each render derives the pages; the sheet plans and the
 * notes about cut or missing shapes follow from these. The preview gets one page with its plan,
 * while the Print button hands the same settings to `printDrawing`, which builds the HTML anew.
 * The printer is the exception: it is kept in the store's settings and outlasts the page.
 */
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import type { PrinterInfo } from '../../../../host/bridge.ts';
import { pageScaleFactor } from '../../core/model/page-scale.ts';
import { PAPER } from '../../core/model/paper.ts';
import { keepSettings } from '../../core/store/keep-settings.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Page } from '../../core/types/index.ts';
import { printWithBrowser } from '../../exchange/print/browser-dialog.ts';
import { besideNote, countBeside } from '../../exchange/print/drawn-areas.ts';
import { pageSheets } from '../../exchange/print/page-sheets.ts';
import { printHtml } from '../../exchange/print/print-html.ts';
import { addSheets, countOver, cutOffNote } from '../../exchange/print/whole-pages.ts';
import { bridge } from '../../lib/bridge.ts';
import { reasonOf } from '../../lib/reason.ts';
import { rounded } from '../../lib/round.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { withCutPictures } from '../../render/cut-pictures.ts';
import { fontsFor } from '../../render/picture-fonts.ts';
import { enabled, run } from '../../ui/commands.ts';
import { DIALOGS } from '../../ui/dialog-registry.ts';
import { asksForField } from '../../ui/field-problem.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, Select } from '../../ui/form-controls.tsx';
import { Icon } from '../../ui/icon.tsx';
import { PaperLength } from '../../ui/paper-length.tsx';
import { baseName } from '../../ui/selection.ts';
import { PrintPreview } from './print-preview.tsx';
import {
  firstSettings,
  LIMITS,
  type PrintSettings,
  pagesToPrint,
  printOptions,
  rangeProblem,
} from './print-settings.ts';

export function PrintPage() {
  const doc = useStoreValue(store => store.doc);
  const hasSelection = useStoreValue(store => store.sel.length > 0);
  // Read from the current page on the first render only; later changes in Page Setup arrive
  // through the effects below.
  const [settings, setSettings] = useState(() => firstSettings(store.docPage));
  /** Null where the browser's dialog asks for the printer and the copies; missing until the system has told. */
  const [printers, setPrinters] = useState<PrinterInfo[] | null>();
  // Asked for once, and `print` awaits the same promise, so a quick click waits for the answer. A
  // failed request or a missing bridge gives an empty list, which is not the same as null: null
  // leads to the browser's dialog.
  const listed = useMemo(() => bridge?.printers().catch(() => []) ?? Promise.resolve([]), []);
  const chosen = useStoreValue(store => store.settings.printer);
  const [printing, setPrinting] = useState(false);
  const pages = pagesToPrint(settings);
  // A current page that is not among the printed ones, such as a background, gives -1, so the
  // preview starts at the first page.
  const [shown, setShown] = useState(() => Math.max(0, pages.indexOf(store.docPage)));
  useEffect(() => void listed.then(setPrinters), [listed]);

  // Merges into the latest settings, not those of this render, so that the three effects below can
  // run in one pass without undoing each other's change.
  const set = (change: Partial<PrintSettings>) => setSettings(now => ({ ...now, ...change }));
  // Page Setup can be opened from here: what is changed there holds here, too.
  const { landscape, paper, fit } = firstSettings(useStoreValue(store => store.docPage));
  // Each value has an effect of its own, so that a change in Page Setup carries over just what
  // changed. Turning the paper there leaves a paper size or a percentage chosen here as it was.
  useEffect(() => set({ landscape }), [landscape]);
  useEffect(() => set({ paper }), [paper]);
  useEffect(() => set({ fit }), [fit]);
  // Fewer pages may be left than when the user last turned: with `shown` 4 and two pages, `at`
  // becomes 1. The list is not empty, because `pagesToPrint` falls back to other pages, so the
  // page at this index exists.
  const at = Math.min(shown, pages.length - 1);
  const page = pages[at]!;
  // Holds one plan per page in the order of `pages`, so `at` picks the page, its plan and its
  // sheet count alike. Planning is repeated when the drawing or a setting changes, not when the
  // preview is turned.
  const printed = useMemo(() => pages.map(page => pageSheets(doc, page, printOptions(settings))), [doc, settings]);
  const sheets = printed.map(({ places }) => places.length);
  const cut = printed.reduce((sum, page) => sum + page.cut, 0);
  // With a selection or a view, leaving shapes out is what the user asked for, so shapes beside or
  // over the edge are not counted.
  const isWhole = settings.pages !== 'selection' && settings.pages !== 'view';
  const beside = useMemo(
    () => (isWhole ? pages.reduce((sum, page) => sum + countBeside(doc, page), 0) : 0),
    [doc, settings],
  );
  const over = isWhole ? countOver(pages) : 0;
  // A range that names no page makes `pagesToPrint` give all pages. The notes would then speak of
  // pages nobody asked for, so they are hidden while the field shows its problem.
  const isUnclear = settings.pages === 'range' && rangeProblem(settings.range) !== undefined;
  const controls = useRef<HTMLDivElement>(null);
  const print = async () => {
    // The button is merely marked as disabled while printing and can still be clicked, so the
    // second click is stopped here. A field with a problem stops the printing as well.
    if (printing || asksForField(controls.current!)) return;
    setPrinting(true);
    const known = await listed;
    // Null passes through to choose the browser's dialog; a list becomes a name, or an empty
    // string when no printer matches. `printDrawing` catches its own failures, so the button is
    // freed afterwards.
    await printDrawing(settings, known && printerOf(known, store.settings.printer));
    setPrinting(false);
  };

  // Copies and printer also show while the list is still awaited, since undefined is not null.
  // Turning starts from `at` and not from `shown`, so the first click counts from the page in
  // sight even after the list has shrunk.
  return (
    <div class="print-columns">
      <div ref={controls} class="print-controls">
        <h1>Print</h1>
        <div class="print-start">
          <button
            type="button"
            class="button primary print-button"
            disabled={!bridge}
            aria-disabled={printing || undefined}
            onClick={print}
          >
            <Icon name="print" size={20} /> Print
          </button>
          {printers !== null && (
            <label>
              Copies <Amount name="copies" width={64} settings={settings} set={set} />
            </label>
          )}
        </div>
        {printers !== null && (
          <FormRow label="Printer" wide>
            <Select
              value={printerOf(printers, chosen)}
              options={
                printers?.length
                  ? printers.map(({ name, displayName }) => [name, displayName || name] as const)
                  : [['', printers ? 'Default printer' : 'Looking for printers...']]
              }
              onChange={printer => keepSettings({ printer }).catch(console.error)}
              width="100%"
            />
          </FormRow>
        )}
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
              problem={rangeProblem(settings.range)}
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
        {!isUnclear && <p class="muted">{[sheetNote(sheets), ...otherScale(page, printed[at]!.scale)].join(' ')}</p>}
        {!isUnclear && cut > 0 && (
          <p class="muted">
            {cut === 1 ? '1 shape is' : `${cut} shapes are`} cut between two sheets.{' '}
            <button type="button" class="text-link" onClick={() => set({ fit: 'fit' })}>
              Fit to One Sheet
            </button>
          </p>
        )}
        {!isUnclear && over > 0 && (
          <p class="muted">
            {cutOffNote(over)}{' '}
            <button type="button" class="text-link" onClick={() => addSheets(pages)}>
              Add Sheets
            </button>
          </p>
        )}
        {!isUnclear && beside > 0 && <p class="muted">{besideNote(beside, 'is not printed', 'are not printed')}</p>}
      </div>
      <PrintPreview
        doc={doc}
        page={page}
        number={at + 1}
        count={pages.length}
        sheets={sheets[at]!}
        paper={printed[at]!.paper}
        settings={settings}
        onTurn={by => setShown(at + by)}
      />
    </div>
  );
}

/** The name of the printer that was chosen last, while there is one of that name, else of the system's own. */
const printerOf = (printers: readonly PrinterInfo[] | null = [], chosen = ''): string =>
  (printers?.find(({ name }) => name === chosen) ?? printers?.find(({ isDefault }) => isDefault))?.name ?? '';

/** Says on how many sheets the pages print that have so many each. */
function sheetNote(sheets: readonly number[]): string {
  const all = sheets.reduce((sum, count) => sum + count, 0);
  // Counts of 1, 1 and 1 add up to the number of pages and give the first text. Counts of 1 and 2
  // give "These 2 pages print on 3 sheets.", a single 4 gives "This page prints on 4 sheets."
  if (all === sheets.length) return 'Each page prints on one sheet.';
  return sheets.length > 1
    ? `These ${sheets.length} pages print on ${all} sheets.`
    : `This page prints on ${all} sheets.`;
}

/** Says that a plan doesn't print at the scale in which it is drawn, by which people measure on the paper. */
function otherScale(page: Page, scale: number): string[] {
  // A page factor of 0.01 means drawn at 1:100; printed at a scale of 0.5 that becomes 100 / 0.5,
  // so 1:200.
  const drawn = 1 / pageScaleFactor(page);
  const printed = drawn / scale;
  // Drawings at about full size get no note, nor do prints within half a percent of their scale.
  // The empty array lets the caller spread the result into its sentence.
  if (drawn < 1.5 || Math.abs(scale - 1) < 0.005) return [];
  // Below 10 one decimal is kept, as 1:2.5 rounded to a whole number would mislead someone who
  // measures.
  return [`Drawn at 1:${rounded(drawn, 0)}, the plan prints at 1:${rounded(printed, printed < 10 ? 1 : 0)}.`];
}

/** Inches. */
const MOST_OVERLAP = 2;

interface SettingsProps {
  settings: PrintSettings;
  set: (change: Partial<PrintSettings>) => void;
}

/**
 * `name` must have an entry in `LIMITS`, which gives the field its range. The other properties go
 * on to the number field as they are.
 */
interface AmountProps extends SettingsProps {
  name: keyof typeof LIMITS;
  width: number;
  suffix?: string;
  label?: string;
}

/**
 * The passed properties are spread first, so they can't replace the value and limits set here.
 * Percent alone takes fractions; copies and sheet counts are whole.
 */
function Amount({ settings, set, name, ...field }: AmountProps) {
  const [min, max] = LIMITS[name];
  return (
    <NumberField
      {...field}
      value={settings[name]}
      min={min}
      max={max}
      whole={name !== 'percent'}
      onChange={value => set({ [name]: value })}
    />
  );
}

/**
 * Shows the fields that matter for the chosen scaling: "actual" has just the overlap, "percent"
 * and "sheets" have their amounts as well. Fitting to one sheet leaves no tiles to overlap, so
 * nothing shows.
 */
function Scaling(props: SettingsProps) {
  const { settings, set } = props;
  const { fit, overlap } = settings;
  return (
    <>
      {fit === 'percent' && (
        <label class="print-line">
          Adjust to <Amount {...props} name="percent" width={64} suffix="%" />
        </label>
      )}
      {fit === 'sheets' && (
        <div class="print-line">
          Fit to <Amount {...props} name="across" width={56} label="Sheets across" /> across by{' '}
          <Amount {...props} name="down" width={56} label="Sheets down" /> down
        </div>
      )}
      {fit !== 'fit' && (
        <label class="print-line">
          Tile overlap <PaperLength value={overlap} min={0} max={MOST_OVERLAP} onChange={overlap => set({ overlap })} />
        </label>
      )}
    </>
  );
}

/**
 * Prints the chosen pages and tells how that went, unless the user cancelled. Without a printer the browser's own dialog
 * prints them, which tells nobody.
 */
async function printDrawing(settings: PrintSettings, printer: string | null): Promise<void> {
  try {
    // What is printed may become a file.
    const { doc, pages } = await withCutPictures(store.doc, pagesToPrint(settings));
    // Uses the document and pages that came back from the cutting, not those of the store, which
    // still hold the whole pictures.
    const { html, css } = printHtml(doc, pages, printOptions(settings));
    // The fonts depend on the finished HTML, so this has to follow `printHtml`.
    const fonts = await fontsFor(html);
    const { copies, landscape, gray, paper } = settings;
    const title = baseName();
    // The title is escaped because a drawing's name may hold characters such as & or <. When no
    // fonts come back, their style is left out.
    const whole = `<title>${xmlEscape(title)}</title>${fonts?.style ?? ''}${html}`;
    // The `await` keeps a failure of the browser's printing inside this `try`; a bare `return`
    // would let it pass the `catch`.
    if (printer === null) return await printWithBrowser(whole, css);
    // The bridge is there at this point, because the Print button is off without one.
    const result = await bridge!.print(whole, {
      css,
      title,
      printer,
      copies,
      landscape,
      pageSize: paper,
      color: !gray,
    });
    // A result that is neither ok nor carries an error is a cancelled print and stays silent.
    if (result.ok) store.showToast('Sent to the printer.');
    else if (result.err) store.showToast(`The drawing couldn't be printed: ${result.err}`, 'error');
  } catch (error) {
    store.showToast(`The drawing couldn't be printed: ${reasonOf(error)}`, 'error');
  }
}
