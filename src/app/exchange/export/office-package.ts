import {
  CONTENT_TYPES_NS,
  CORE_PROPERTIES_NS,
  CORE_PROPERTIES_REL,
  DC_ELEMENTS_NS,
  DC_TERMS_NS,
  officeRelType,
  PACKAGE_RELS_NS,
  SCHEMA_INSTANCE_NS,
} from '../../lib/namespaces.ts';
import { xmlEscape, xmlText } from '../../lib/xml.ts';
import { writeZip } from '../../lib/zip.ts';

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const CORE_PART = 'docProps/core.xml';

/** EMU, the unit of Office drawings, in an inch. */
export const EMU = 914_400;

/** A part of an Office package: XML with its content type, or the bytes of a PNG picture. */
export type OfficePart = { type: string; xml: string } | Uint8Array;

/** Names a part that another one uses: the id, the kind such as "image", and its place as seen from there. */
export type Relation = readonly [id: string, kind: string, target: string];

/** The part that says what others mean by their `r:id`. */
export const relationsPart = (relations: readonly Relation[]): OfficePart => ({
  type: 'application/vnd.openxmlformats-package.relationships+xml',
  xml: `<Relationships xmlns="${PACKAGE_RELS_NS}">${relations
    .map(([id, kind, target]) => {
      const type = kind === 'core-properties' ? CORE_PROPERTIES_REL : officeRelType(kind);
      return `<Relationship Id="${id}" Type="${type}" Target="${xmlEscape(target)}"/>`;
    })
    .join('')}</Relationships>`,
});

/** Packs an Office document: its parts by path, of which `main` is the one to begin with. */
export function writeOfficePackage(title: string, main: string, parts: Record<string, OfficePart>): Uint8Array {
  const now = `${new Date().toISOString().slice(0, 19)}Z`;
  const time = (name: string) => `<dcterms:${name} xsi:type="dcterms:W3CDTF">${now}</dcterms:${name}>`;
  const all: Record<string, OfficePart> = {
    '_rels/.rels': relationsPart([
      ['rId1', 'officeDocument', main],
      ['rId2', 'core-properties', CORE_PART],
    ]),
    ...parts,
    [CORE_PART]: {
      type: 'application/vnd.openxmlformats-package.core-properties+xml',
      xml:
        `<cp:coreProperties xmlns:cp="${CORE_PROPERTIES_NS}" xmlns:dc="${DC_ELEMENTS_NS}"` +
        ` xmlns:dcterms="${DC_TERMS_NS}" xmlns:xsi="${SCHEMA_INSTANCE_NS}"><dc:title>${xmlText(title)}</dc:title>` +
        `<dc:creator>Orvandel</dc:creator>${time('created')}${time('modified')}</cp:coreProperties>`,
    },
  };
  const files: Record<string, Uint8Array | string> = { '[Content_Types].xml': DECLARATION + contentTypes(all) };
  for (const [path, part] of Object.entries(all))
    files[path] = part instanceof Uint8Array ? part : DECLARATION + part.xml;
  return writeZip(files, path => path.endsWith('.png'));
}

function contentTypes(parts: Record<string, OfficePart>): string {
  let overrides = '';
  for (const [path, part] of Object.entries(parts)) {
    if (part instanceof Uint8Array || path.endsWith('.rels')) continue;
    overrides += `<Override PartName="/${path}" ContentType="${part.type}"/>`;
  }
  return (
    `<Types xmlns="${CONTENT_TYPES_NS}">` +
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
    '<Default Extension="xml" ContentType="application/xml"/><Default Extension="png" ContentType="image/png"/>' +
    `${overrides}</Types>`
  );
}
