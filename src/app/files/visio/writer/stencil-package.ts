import { newDoc, newPage, placeMaster } from '../../../core/model/create.ts';
import type { Doc, Master, Page, Shape } from '../../../core/types/index.ts';
import { CORE_PROPERTIES_REL, officeRelType, visioRelType } from '../../../lib/namespaces.ts';
import { contentTypesPart } from './content-types.ts';
import { NAMESPACES, VISIO_DECLARATION } from './namespaces.ts';
import type { PageJob } from './page-job.ts';
import { layerRows, privateRow } from './page-sheet.ts';
import { corePropertiesPart, extendedPropertiesPart } from './property-parts.ts';
import { relationshipsPart } from './relationships.ts';
import { attributes, Sheet } from './sheet.ts';
import type { WrittenPackage } from './write-package.ts';
import { writtenDrawing } from './written-drawing.ts';

/** The masters as the parts of a Visio stencil; pictures, styles and theme are those of the document. */
export async function stencilParts(masters: readonly Master[], source: Doc): Promise<WrittenPackage> {
  const doc = drawingOf(masters, source);
  const drawing = await writtenDrawing(doc);
  const parts: WrittenPackage['parts'] = {};
  for (const [k, { relationships }] of drawing.jobs.entries()) {
    parts[`visio/masters/master${k + 1}.xml`] = drawing.contents[k]!.replace(
      /<(\/?)PageContents\b/g,
      '<$1MasterContents',
    );
    if (relationships.length) parts[`visio/masters/_rels/master${k + 1}.xml.rels`] = relationshipsPart(relationships);
  }
  const time = Date.now();
  const list = masters.map((master, k) => masterXml(master, drawing.jobs[k]!, k, time));
  parts['visio/masters/masters.xml'] = `${VISIO_DECLARATION}<Masters ${NAMESPACES}>${list.join('')}</Masters>`;
  parts['visio/masters/_rels/masters.xml.rels'] = relationshipsPart(
    masters.map((_, k) => ({ id: `rId${k + 1}`, type: visioRelType('master'), target: `master${k + 1}.xml` })),
  );
  for (const { name, bytes } of drawing.pictures) parts[`visio/media/${name}`] = bytes;
  parts['visio/document.xml'] = drawing.documentPart();
  parts['visio/_rels/document.xml.rels'] = relationshipsPart([
    { id: 'rId1', type: visioRelType('masters'), target: 'masters/masters.xml' },
  ]);
  parts['docProps/core.xml'] = corePropertiesPart(doc);
  parts['docProps/app.xml'] = extendedPropertiesPart(doc, doc.pages);
  parts['_rels/.rels'] = relationshipsPart([
    { id: 'rId1', type: visioRelType('document'), target: 'visio/document.xml' },
    { id: 'rId2', type: CORE_PROPERTIES_REL, target: 'docProps/core.xml' },
    { id: 'rId3', type: officeRelType('extended-properties'), target: 'docProps/app.xml' },
  ]);
  parts['[Content_Types].xml'] = contentTypesPart(Object.keys(parts), 'stencil');
  return { parts, leftOut: [...drawing.leftOut] };
}

/** A drawing with each master on a page of its own. */
function drawingOf(masters: readonly Master[], { masters: known, assets, theme, styles }: Doc): Doc {
  const doc: Doc = { ...newDoc(), masters: { ...known }, assets: { ...assets }, theme, pages: [] };
  if (styles) doc.styles = styles;
  for (const [i, master] of masters.entries()) {
    doc.masters[master.id] = master;
    const isLine = master.kind === 'line';
    // One that runs straight ahead lies across its page.
    const isPlain = isLine && !master.begin && !master.end && !master.route && !master.shapes;
    const w = Math.max(isLine ? 0.5 : 0.05, master.w || 1);
    const h = isPlain ? 0.25 : Math.max(isLine ? 0.25 : 0.05, master.h || 0.75);
    const page = newPage(doc, master.name || `Master ${i + 1}`, { w, h, autoSize: false });
    doc.pages.push(page);
    const shape = placeMaster(doc, page, master, w / 2, h / 2, isPlain ? { w } : {});
    if (!page.root.includes(shape.id)) page.root.push(shape.id);
    if (isPlain) layAcross(page, shape);
  }
  return doc;
}

function layAcross({ w, h }: Page, shape: Shape): void {
  const [begin, end] = [
    { x: 0, y: h / 2 },
    { x: w, y: h / 2 },
  ];
  Object.assign(shape, { x: 0, y: h / 2, w, h: 0, begin, end, route: [begin, end] });
}

/** An id that no other master has. */
const guid = (number: number, time: number): string => {
  const hex = (value: number, digits: number) => value.toString(16).toUpperCase().padStart(digits, '0');
  return `{${hex(0x4c000000 + number, 8)}-0000-4000-8000-${hex(time % 1e12, 12)}}`;
};

function masterXml({ name, prompt = '' }: Master, job: PageJob, k: number, time: number): string {
  const values = attributes({
    ...{ ID: k + 2, NameU: name, IsCustomNameU: 1, Name: name, IsCustomName: 1, Prompt: prompt },
    ...{ IconSize: 1, AlignName: 2, MatchByName: 0, IconUpdate: 1 },
    ...{ UniqueID: guid(k, time), BaseID: guid(k + 500, time), PatternFlags: 0, Hidden: 0, MasterType: 2 },
  });
  const sheet = new Sheet();
  sheet
    .set('PageWidth', job.page.w)
    .set('PageHeight', job.page.h)
    .set('PageScale', 1, 'IN')
    .set('DrawingScale', 1, 'IN');
  // Only these say that some of the shapes are hidden.
  if (job.hidden.size) {
    layerRows(job, sheet);
    privateRow(job, sheet);
  }
  const links = attributes({ LineStyle: 0, FillStyle: 0, TextStyle: 0 });
  return `<Master${values}><PageSheet${links}>${sheet.xml}</PageSheet><Rel r:id='rId${k + 1}'/></Master>`;
}
