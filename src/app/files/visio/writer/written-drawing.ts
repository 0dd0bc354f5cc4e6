import { placeMaster } from '../../../core/masters/place.ts';
import { newPage } from '../../../core/model/create.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { mapLinePoints, refitLine, shift } from '../../../core/model/line-points.ts';
import { pageScaleFactor, scalePageLengths } from '../../../core/model/page-scale.ts';
import { resolveTheme, themeOf } from '../../../core/theme/resolve.ts';
import type { Doc, Master, Page, Shape } from '../../../core/types/index.ts';
import { themeInFront } from '../../../render/back-pages.ts';
import { fieldContext } from '../../../render/field-context.ts';
import { documentPart } from './document-part.ts';
import { PageJob } from './page-job.ts';
import { pagePart } from './page-part.ts';
import { type MediaPart, Pictures } from './pictures.tsx';
import { renumberSheetRefs, visioShapeIds } from './shape-cells.ts';
import { calloutsByTarget } from './structure.ts';
import { StyleSheets } from './style-sheets.ts';

/** A page, or a master with the page that its shapes stand on. */
export interface WrittenPage {
  job: PageJob;
  /** The part with its shapes. */
  contents: string;
}

/** What drawings and stencils have in common. */
export interface WrittenDrawing {
  pages: readonly WrittenPage[];
  masters: readonly WrittenPage[];
  pictures: readonly MediaPart[];
  /** Names the fonts that all other parts use. */
  documentPart: () => string;
  leftOut: ReadonlySet<string>;
}

interface Options {
  theme?: boolean;
  fileName?: string;
}

/** Writes the pages of a document, and masters. */
export async function writtenDrawing(
  source: Doc,
  masters: readonly Master[],
  { theme = false, fileName = '' }: Options = {},
): Promise<WrittenDrawing> {
  const doc: Doc = { ...source, masters: { ...source.masters }, assets: { ...source.assets } };
  const masterPages = masters.map((master, i) => pageOf(doc, master, i));
  const fonts = new Set(['Calibri']);
  const leftOut = new Set<string>();
  const sheets = new StyleSheets(doc, { theme: resolveTheme(doc.theme), tied: theme }, fonts);
  const pictures = new Pictures(doc);
  await pictures.prepare([...doc.pages, ...masterPages]);
  const write = (paper: Page, hasMasters: boolean): WrittenPage => {
    const page = scalePageLengths(paper, 1 / pageScaleFactor(paper));
    const numbers = visioShapeIds(paper);
    // In the file a background page has its own look, whatever lies in front of it.
    const front = themeInFront(doc, paper);
    const fields = fieldContext(doc, paper, fileName);
    const text = {
      palette: { theme: front ? resolveTheme(front) : themeOf(doc, paper), tied: theme },
      fonts,
      renumbered: (formula: string) => renumberSheetRefs(formula, paper, numbers),
      // They tell lengths and areas as the drawing does, whose shapes are as large as on paper.
      fieldsOf: (shape: Shape) => fields(paper.shapes[shape.id] ?? shape),
    };
    const job = new PageJob(
      doc,
      paper,
      page,
      numbers,
      calloutsByTarget(page),
      text,
      sheets,
      pictures,
      leftOut,
      hasMasters,
    );
    return { job, contents: pagePart(job) };
  };
  return {
    pages: doc.pages.map(page => write(page, true)),
    masters: masterPages.map(page => write(page, false)),
    pictures: pictures.parts,
    documentPart: () =>
      documentPart(source, sheets, fonts, row => {
        if (row.leftOut.length) leftOut.add('the drawing');
        return row.value;
      }),
    leftOut,
  };
}

/** A page with the shapes of a master, which has its id. Lines lie in the middle of one of their own size. */
function pageOf(doc: Doc, master: Master, i: number): Page {
  doc.masters[master.id] = master;
  const [w, h] = [Math.max(0.05, master.w || 1), Math.max(0.05, master.h || 0.75)];
  const page = newPage(doc, master.name || `Master ${i + 1}`, { id: master.id, w, h, autoSize: false });
  const shape = placeMaster(doc, page, master, w / 2, h / 2);
  if (shape.kind === 'line') {
    const { x, y, ...size } = shapeBounds(page, shape);
    [page.w, page.h] = [Math.max(0.5, size.w), Math.max(0.25, size.h)];
    mapLinePoints(shape, shift((page.w - size.w) / 2 - x, (page.h - size.h) / 2 - y));
    refitLine(shape);
  }
  return page;
}
