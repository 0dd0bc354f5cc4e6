/*
 * Gathers the parts of a Visio package by path, and writes the list of pages and the window
 * settings itself. The drawing is written first, because its page jobs hold the shape numbers and
 * relationships that later parts need. Links from the document to its parts are collected on the
 * way and written when all are known. The content types come last, as they are made from the paths
 * of all other parts.
 */
import { resolveTheme } from '../../../core/theme/resolve.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { officeRelType, visioRelType } from '../../../lib/namespaces.ts';
import { isBuiltIn } from '../private-rows.ts';
import { commentsPart } from './comments-part.ts';
import { contentTypesPart } from './content-types.ts';
import { addMasterParts } from './master-parts.ts';
import { NAMESPACES, VISIO_DECLARATION } from './namespaces.ts';
import type { PageJob } from './page-job.ts';
import { pageSheetXml } from './page-sheet.ts';
import { corePropertiesPart, extendedPropertiesPart } from './property-parts.ts';
import { recordsetParts } from './recordset-parts.ts';
import { packageRelationships, type Relationship, relationshipsPart } from './relationships.ts';
import { attributes } from './sheet.ts';
import { themePart } from './theme-part.ts';
import { writtenDrawing } from './written-drawing.ts';

export interface WriteOptions {
  /**
   * Changes only the content types; the other parts are the same for both.
   */
  kind?: 'drawing' | 'template';
  /** Writes the theme, and ties colours to it. */
  theme?: boolean;
  /** What fields show that name the drawing's file. */
  fileName?: string;
}

/**
 * Still separate parts, not packed into one file. The paths keep the order in which they were
 * added.
 */
export interface WrittenPackage {
  /** By path, in their order. */
  parts: Record<string, string | Uint8Array<ArrayBuffer>>;
  /** Names of shapes and pages that didn't find room for all that they hold. */
  leftOut: string[];
}

/** The drawing as the parts of a Visio package. */
export async function packageParts(
  doc: Doc,
  { kind = 'drawing', theme = false, fileName = '' }: WriteOptions = {},
): Promise<WrittenPackage> {
  // Built-in masters aren't written. The same filtered list goes to writtenDrawing and
  // addMasterParts, so that each master and its written page have the same index.
  const masters = Object.values(doc.masters).filter(master => !isBuiltIn(master));
  const drawing = await writtenDrawing(doc, masters, { theme, fileName });
  const jobs = drawing.pages.map(({ job }) => job);
  const pages = jobs.map(({ page }) => page);
  // Numbers of shapes, page by page in the order of `pages`. Comments and records use them to name
  // the same shapes as the page contents do.
  const numbers = jobs.map(job => job.numbers);
  const parts: WrittenPackage['parts'] = {};
  // Files count from one, `k` from zero: the first page is page1.xml, and its relationships carry
  // the same number.
  for (const [k, { job, contents }] of drawing.pages.entries()) {
    parts[`visio/pages/page${k + 1}.xml`] = contents;
    if (job.relationships.length) {
      parts[`visio/pages/_rels/page${k + 1}.xml.rels`] = relationshipsPart(job.relationships);
    }
  }
  parts['visio/pages/pages.xml'] = pageList(doc, jobs);
  // The ids here must match those that pageList writes: the page with ID 0 refers to rId1, which
  // leads to page1.xml.
  parts['visio/pages/_rels/pages.xml.rels'] = relationshipsPart(
    pages.map((_, k) => ({ id: `rId${k + 1}`, type: visioRelType('page'), target: `page${k + 1}.xml` })),
  );
  for (const { name, bytes } of drawing.pictures) parts[`visio/media/${name}`] = bytes;

  const links: Relationship[] = [];
  // Targets are relative to the folder of document.xml, so 'pages/pages.xml' means
  // visio/pages/pages.xml.
  const link = (id: string, type: string, target: string) => links.push({ id, type, target });
  const comments = commentsPart(pages, numbers);
  if (comments) parts['visio/comments.xml'] = comments;
  // Called only after the pages and masters are written, since it names the fonts that they
  // collected. It can also add to `leftOut`.
  parts['visio/document.xml'] = drawing.documentPart();
  const data = recordsetParts(doc, pages, numbers);
  // Without data there is neither a part nor a link. Connections are optional even when there are
  // tables, and have a link of their own.
  if (data) {
    parts['visio/data/recordsets.xml'] = data.list;
    parts['visio/data/_rels/recordsets.xml.rels'] = relationshipsPart(data.relationships);
    for (const [i, table] of data.tables.entries()) parts[`visio/data/recordset${i + 1}.xml`] = table;
    link('rIdData', visioRelType('recordsets'), 'data/recordsets.xml');
    if (data.connections) {
      parts['visio/data/connections.xml'] = data.connections;
      link('rIdSources', visioRelType('connections'), 'data/connections.xml');
    }
  }
  if (masters.length) {
    addMasterParts(parts, masters, drawing.masters);
    link('rIdMasters', visioRelType('masters'), 'masters/masters.xml');
  }
  link('rId1', visioRelType('pages'), 'pages/pages.xml');
  link('rId2', visioRelType('windows'), 'windows.xml');
  if (theme) link('rIdTheme', officeRelType('theme'), 'theme/theme1.xml');
  if (comments) link('rIdCm1', visioRelType('comments'), 'comments.xml');
  // Has to follow the last call of `link`, or the document would not lead to a part added later.
  parts['visio/_rels/document.xml.rels'] = relationshipsPart(links);
  parts['visio/windows.xml'] = windowsPart(pages);
  parts['docProps/core.xml'] = corePropertiesPart(doc);
  parts['docProps/app.xml'] = extendedPropertiesPart(doc, pages);
  parts['_rels/.rels'] = packageRelationships();
  if (theme) parts['visio/theme/theme1.xml'] = themePart(resolveTheme(doc.theme));
  // Lists the paths known by now, so a part added below this line would be missing from it.
  parts['[Content_Types].xml'] = contentTypesPart(Object.keys(parts), kind);
  // Copied at the end, when documentPart has had its chance to add a name.
  return { parts, leftOut: [...drawing.leftOut] };
}

function pageList(doc: Doc, jobs: readonly PageJob[]): string {
  const list = jobs.map((job, ID) => {
    const { name, bg, backPage, w, h } = job.page;
    // The place in `doc.pages` is also the ID of the page, as the jobs keep that order. The first
    // page has 0, so the test below is for `>= 0` and not for truth; -1 means no page behind.
    const behind = doc.pages.findIndex(page => page.id === backPage);
    const values = attributes({
      ID,
      NameU: name,
      Name: name,
      ...(bg && { Background: 1 }),
      ...(behind >= 0 && { BackPage: behind }),
      ...{ ViewScale: -1, ViewCenterX: w / 2, ViewCenterY: h / 2 },
    });
    const sheet = `<PageSheet LineStyle='0' FillStyle='0' TextStyle='0'>${pageSheetXml(job)}</PageSheet>`;
    return `<Page${values}>${sheet}<Rel r:id='rId${ID + 1}'/></Page>`;
  });
  return `${VISIO_DECLARATION}<Pages ${NAMESPACES}>${list.join('')}</Pages>`;
}

const WINDOW_SETTINGS =
  '<ShowRulers>1</ShowRulers><ShowGrid>1</ShowGrid><ShowPageBreaks>0</ShowPageBreaks><ShowGuides>1</ShowGuides>' +
  '<ShowConnectionPoints>1</ShowConnectionPoints><GlueSettings>9</GlueSettings><SnapSettings>295</SnapSettings>' +
  '<SnapExtensions>34</SnapExtensions><SnapAngles/><DynamicGridEnabled>1</DynamicGridEnabled>' +
  '<TabSplitterPos>0.5</TabSplitterPos>';

/**
 * Opens the drawing at its first page that isn't a background. When all are backgrounds the search
 * gives -1, which becomes 0, the first page.
 */
function windowsPart(pages: readonly Page[]): string {
  const first = Math.max(
    0,
    pages.findIndex(({ bg }) => !bg),
  );
  // Needs at least one page, whose middle becomes the centre of the view: 11 by 8 inches gives 5.5
  // and 4.
  const { w, h } = pages[first]!;
  const place = attributes({
    ...{ ID: 0, WindowType: 'Drawing', WindowState: 1073741824, WindowLeft: -8, WindowTop: -31 },
    ...{ WindowWidth: 1296, WindowHeight: 839, ContainerType: 'Page', Page: first },
    ...{ ViewScale: -1, ViewCenterX: w / 2, ViewCenterY: h / 2 },
  });
  const size = attributes({ ClientWidth: 1280, ClientHeight: 800 });
  return `${VISIO_DECLARATION}<Windows${size} ${NAMESPACES}><Window${place}>${WINDOW_SETTINGS}</Window></Windows>`;
}
