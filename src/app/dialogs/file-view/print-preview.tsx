/*
 * Draws one page's first sheet into a frame, scaled to the room there is. A change of page or
 * settings queues a job with `afterFrame`, so the controls can respond before the HTML is built;
 * the finished document then goes into state and from there into the frame. The sheet's width is
 * watched separately, so resizing rescales the frame without building it again.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import type { Doc, Page } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { printHtml } from '../../exchange/print/print-html.ts';
import type { Size } from '../../exchange/print/sheets.ts';
import { fontsFor } from '../../render/picture-fonts.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { afterFrame } from './frame-queue.ts';
import { type PrintSettings, printOptions } from './print-settings.ts';

interface Props {
  doc: Doc;
  page: Page;
  /** The page's place among the pages that are printed, from 1. */
  number: number;
  count: number;
  /** So many sheets the page takes. */
  sheets: number;
  /**
   * In inches; multiplied by `PPI` it gives the frame's size in pixels.
   */
  paper: Size;
  settings: PrintSettings;
  onTurn: (by: 1 | -1) => void;
}

/** The first sheet of a page as the printer will show it, in a frame that runs no scripts. */
export function PrintPreview({ doc, page, number, count, sheets, paper, settings, onTurn }: Props) {
  const [content, setContent] = useState('');
  const sheet = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(560);
  const { w, h } = paper;

  // Taken apart so that the effect can depend on single values: changing the copies redraws
  // nothing. Paper and orientation count through `w` and `h`.
  const { pages, fit, percent, across, down, overlap, gray, noBackground } = settings;
  useEffect(() => {
    let wanted = true;
    const cancel = afterFrame(async () => {
      const { html, css } = printHtml(doc, [page], { ...printOptions(settings), firstSheetOnly: true });
      const fonts = await fontsFor(html);
      if (wanted)
        setContent(`<!doctype html><style>${css} html { overflow: hidden; }</style>${fonts?.style ?? ''}${html}`);
    });
    // Both are needed: `cancel` takes back a job that is still queued, `wanted` drops the result
    // of one that is already waiting for its fonts.
    return () => {
      wanted = false;
      cancel();
    };
  }, [doc, page, pages, fit, percent, across, down, overlap, gray, noBackground, w, h]);

  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => setWidth(sheet.current!.clientWidth));
    observer.observe(sheet.current!);
    return () => observer.disconnect();
  }, []);

  // On page 1 of 3, going back would give 0 and is off; on page 3, going on would give 4 and is
  // off.
  const turn = (by: 1 | -1, name: string, icon: string) => (
    <IconButton icon={icon} tip={name} disabled={number + by < 1 || number + by > count} onClick={() => onTurn(by)} />
  );
  // The frame keeps the paper's full size and is shrunk as a whole, so lines break as on paper:
  // 800 pixels shown in a sheet 400 wide give a scale of 0.5.
  return (
    <div class="print-preview">
      <div class="preview-room">
        <div ref={sheet} class="paper-sheet" style={{ '--ratio': w / h }}>
          {content && (
            // An empty frame that is still loading may lose the page that it is given meanwhile.
            <iframe
              title="Print preview"
              sandbox=""
              tabIndex={-1}
              srcdoc={content}
              style={{ width: `${w * PPI}px`, height: `${h * PPI}px`, scale: String(width / (w * PPI)) }}
            />
          )}
        </div>
      </div>
      {sheets > 1 && <p class="muted">Showing the first of {sheets} sheets.</p>}
      <div class="preview-pages">
        {turn(-1, 'Previous page', 'chevronLeft')}
        <span aria-live="polite">
          {number} of {count}
        </span>
        {turn(1, 'Next page', 'chevronRight')}
      </div>
    </div>
  );
}
