/*
 * Answers the windows' print requests: HTML is made into a PDF, which is either returned or passed
 * on to a printer, and the printers can be listed.
 */
import type { PrintJobOptions, PrintResult } from './bridge.ts';
import type { Handle } from './requests.ts';
import type { PdfMaker } from './shell/pdf.ts';
import { listPrinters, printPdf } from './shell/printers.ts';

export function handlePrinting(handle: Handle, pdf: PdfMaker): void {
  handle('print:pdf', (_window, html: string, options?: PrintJobOptions | null) => {
    const { css, outline } = options ?? {};
    return pdf.make(html, { css, outline });
  });
  handle('print:print', async (_window, html: string, options?: PrintJobOptions | null): Promise<PrintResult> => {
    const { css, landscape } = options ?? {};
    try {
      return await printPdf(await pdf.make(html, { css, landscape }), options ?? {});
    } catch (error) {
      // A failure in making the PDF or in printing becomes a result here, whereas print:pdf passes
      // its error on.
      return { ok: false, err: (error as Error).message };
    }
  });
  handle('print:printers', () => listPrinters());
}
