/*
 * Builds two property parts of a Visio package as XML strings. One holds the document's own
 * details and times, the other the page names and how many there are. Both functions take the
 * document's props, pass its texts through xmlText and leave optional elements out through one
 * shared helper, so an unset title or company adds nothing.
 */
import type { Doc, Page } from '../../../core/types/index.ts';
import {
  CORE_PROPERTIES_NS,
  DC_ELEMENTS_NS,
  DC_TERMS_NS,
  DCMI_TYPES_NS,
  EXTENDED_PROPERTIES_NS,
  PROPERTY_VARIANTS_NS,
  SCHEMA_INSTANCE_NS,
} from '../../../lib/namespaces.ts';
import { xmlText } from '../../../lib/xml.ts';
import { PACKAGE_DECLARATION } from './namespaces.ts';

/**
 * An empty string counts as unset, too. The name goes in as it is, so it has to be a valid tag.
 */
const element = (name: string, text: string | undefined) => (text ? `<${name}>${xmlText(text)}</${name}>` : '');

export function corePropertiesPart({ props }: Doc): string {
  // Keeps the 19 characters up to the seconds and puts back the Z that the cut takes off with the
  // milliseconds.
  const now = `${new Date().toISOString().slice(0, 19)}Z`;
  const time = (name: string, text: string) =>
    `<dcterms:${name} xsi:type='dcterms:W3CDTF'>${xmlText(text)}</dcterms:${name}>`;
  return (
    `${PACKAGE_DECLARATION}<cp:coreProperties xmlns:cp='${CORE_PROPERTIES_NS}' xmlns:dc='${DC_ELEMENTS_NS}' ` +
    `xmlns:dcterms='${DC_TERMS_NS}' xmlns:dcmitype='${DCMI_TYPES_NS}' xmlns:xsi='${SCHEMA_INSTANCE_NS}'>` +
    element('dc:title', props.title) +
    element('dc:subject', props.subject) +
    element('dc:creator', props.author) +
    element('cp:keywords', props.keywords) +
    element('dc:description', props.comments) +
    element('cp:category', props.category) +
    time('created', props.created || now) +
    time('modified', now) +
    `<dc:language>${xmlText(props.language || 'en-US')}</dc:language></cp:coreProperties>`
  );
}

export function extendedPropertiesPart({ props }: Doc, pages: readonly Page[]): string {
  // The names keep the order of the pages; both counts below come from the same array, so they
  // agree with this list.
  const names = pages.map(({ name }) => `<vt:lpstr>${xmlText(name)}</vt:lpstr>`);
  return (
    `${PACKAGE_DECLARATION}<Properties xmlns='${EXTENDED_PROPERTIES_NS}' xmlns:vt='${PROPERTY_VARIANTS_NS}'>` +
    '<Template></Template><Application>Microsoft Visio</Application><ScaleCrop>false</ScaleCrop>' +
    "<HeadingPairs><vt:vector size='2' baseType='variant'><vt:variant><vt:lpstr>Pages</vt:lpstr></vt:variant>" +
    `<vt:variant><vt:i4>${pages.length}</vt:i4></vt:variant></vt:vector></HeadingPairs>` +
    `<TitlesOfParts><vt:vector size='${pages.length}' baseType='lpstr'>${names.join('')}</vt:vector></TitlesOfParts>` +
    element('Manager', props.manager) +
    element('Company', props.company) +
    '<LinksUpToDate>false</LinksUpToDate><SharedDoc>false</SharedDoc><HyperlinksChanged>false</HyperlinksChanged>' +
    '<AppVersion>16.0000</AppVersion></Properties>'
  );
}
