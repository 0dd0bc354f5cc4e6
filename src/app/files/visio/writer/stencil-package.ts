/*
 * Collects the parts of a stencil in a map from path to content. A document without pages is made
 * to carry the masters, writtenDrawing turns it into XML and pictures, and the parts around it are
 * added after that, the list of content types last.
 */
import { newDoc } from '../../../core/model/create.ts';
import type { Doc, Master } from '../../../core/types/index.ts';
import { visioRelType } from '../../../lib/namespaces.ts';
import { contentTypesPart } from './content-types.ts';
import { addMasterParts } from './master-parts.ts';
import { corePropertiesPart, extendedPropertiesPart } from './property-parts.ts';
import { packageRelationships, relationshipsPart } from './relationships.ts';
import type { WrittenPackage } from './write-package.ts';
import { writtenDrawing } from './written-drawing.ts';

/** The masters as the parts of a Visio stencil; pictures, styles and theme are those of the document. */
export async function stencilParts(
  masters: readonly Master[],
  { masters: known, assets, theme, styles = [] }: Doc,
): Promise<WrittenPackage> {
  // All known masters stay in this document, though only those passed as the first argument are
  // handed over to be written. Whatever isn't taken over has the values of a new document.
  const doc: Doc = { ...newDoc(), masters: known, assets, theme, styles, pages: [] };
  const written = await writtenDrawing(doc, masters);
  const parts: WrittenPackage['parts'] = {};
  addMasterParts(parts, masters, written.masters);
  for (const { name, bytes } of written.pictures) parts[`visio/media/${name}`] = bytes;
  parts['visio/document.xml'] = written.documentPart();
  parts['visio/_rels/document.xml.rels'] = relationshipsPart([
    { id: 'rId1', type: visioRelType('masters'), target: 'masters/masters.xml' },
  ]);
  parts['docProps/core.xml'] = corePropertiesPart(doc);
  parts['docProps/app.xml'] = extendedPropertiesPart(doc, doc.pages);
  parts['_rels/.rels'] = packageRelationships();
  // Has to come after all other parts, as it is given the paths that are in the map at this
  // moment.
  parts['[Content_Types].xml'] = contentTypesPart(Object.keys(parts), 'stencil');
  // The caller gets a list of its own of what was left out.
  return { parts, leftOut: [...written.leftOut] };
}
