import { pageScaleFactor, scalePageLengths } from '../../../core/model/page-scale.ts';
import { resolveTheme, themeOf } from '../../../core/theme/resolve.ts';
import type { Doc } from '../../../core/types/index.ts';
import { fieldContext } from '../../../render/field-context.ts';
import { documentPart } from './document-part.ts';
import { PageJob } from './page-job.ts';
import { pagePart } from './page-part.ts';
import { type MediaPart, Pictures } from './pictures.tsx';
import { renumberSheetRefs, visioShapeIds } from './shape-cells.ts';
import { calloutsByTarget } from './structure.ts';
import { StyleSheets } from './style-sheets.ts';

/** What drawings and stencils have in common: pages of shapes, and the document that they belong to. */
export interface WrittenDrawing {
  jobs: readonly PageJob[];
  /** The part of each page. */
  contents: readonly string[];
  pictures: readonly MediaPart[];
  /** Names the fonts that all other parts use. */
  documentPart: () => string;
  leftOut: ReadonlySet<string>;
}

export async function writtenDrawing(
  doc: Doc,
  { theme = false, fileName = '' }: { theme?: boolean; fileName?: string } = {},
): Promise<WrittenDrawing> {
  const fonts = new Set(['Calibri']);
  const leftOut = new Set<string>();
  const sheets = new StyleSheets(doc, { theme: resolveTheme(doc.theme), tied: theme }, fonts);
  const pictures = new Pictures(doc);
  await pictures.prepare(doc.pages);
  const jobs = doc.pages.map(paper => {
    const page = scalePageLengths(paper, 1 / pageScaleFactor(paper));
    const numbers = visioShapeIds(paper);
    const text = {
      palette: { theme: themeOf(doc, paper), tied: theme },
      fonts,
      renumbered: (formula: string) => renumberSheetRefs(formula, numbers),
      fieldsOf: fieldContext(doc, paper, fileName),
    };
    return new PageJob(doc, paper, page, numbers, calloutsByTarget(page), text, sheets, pictures, leftOut);
  });
  return {
    jobs,
    contents: jobs.map(pagePart),
    pictures: pictures.parts,
    documentPart: () =>
      documentPart(doc, sheets, fonts, row => {
        if (row.leftOut.length) leftOut.add('the drawing');
        return row.value;
      }),
    leftOut,
  };
}
