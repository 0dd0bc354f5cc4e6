/*
 * Puts together one string of WordprocessingML: default text settings, then the Normal style, a
 * title, three headings and two table styles. The string is built once, when the module loads, out
 * of fixed values. The ids `Title`, `Heading1` to `Heading3` and `TableGrid` are what docx.ts
 * refers to, so a change of an id has to be made in both places.
 */
import { WORD_NS } from '../../lib/namespaces.ts';

/**
 * The name goes into the attributes as it is, so it must hold no quotes, ampersands or angle
 * brackets. East Asian text gets no font of its own here.
 */
const fonts = (name: string): string => `<w:rFonts w:ascii="${name}" w:hAnsi="${name}" w:cs="${name}"/>`;

/** Sizes of text are in half points, distances in twips. */
const heading = (
  id: string,
  name: string,
  {
    color,
    size,
    before,
    after,
    level,
  }: { color?: string; size: number; before: number; after: number; level?: number },
): string =>
  `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/><w:basedOn w:val="Normal"/>` +
  `<w:next w:val="Normal"/><w:qFormat/><w:pPr><w:keepNext/><w:spacing w:before="${before}" w:after="${after}"/>` +
  `${level === undefined ? '' : `<w:outlineLvl w:val="${level}"/>`}</w:pPr><w:rPr>${fonts('Calibri Light')}` +
  `${color ? `<w:color w:val="${color}"/>` : ''}<w:sz w:val="${size}"/></w:rPr></w:style>`;

/**
 * The side becomes the name of the element. Widths of borders count in eighths of a point, unlike
 * sizes of text, so 4 is a line of half a point.
 */
const border = (side: string): string => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="auto"/>`;

/** The styles part of every Word document. */
export const DOCX_STYLES =
  `<w:styles xmlns:w="${WORD_NS}"><w:docDefaults><w:rPrDefault><w:rPr>${fonts('Calibri')}<w:sz w:val="22"/>` +
  '<w:lang w:val="en-US"/></w:rPr></w:rPrDefault><w:pPrDefault><w:pPr><w:spacing w:after="120" w:line="259" w:lineRule="auto"/>' +
  '</w:pPr></w:pPrDefault></w:docDefaults>' +
  '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/></w:style>' +
  heading('Title', 'Title', { size: 52, before: 0, after: 240 }) +
  heading('Heading1', 'heading 1', { color: '2F5496', size: 32, before: 240, after: 80, level: 0 }) +
  heading('Heading2', 'heading 2', { color: '2F5496', size: 26, before: 200, after: 60, level: 1 }) +
  heading('Heading3', 'heading 3', { color: '1F3763', size: 24, before: 160, after: 40, level: 2 }) +
  '<w:style w:type="table" w:default="1" w:styleId="TableNormal"><w:name w:val="Normal Table"/><w:tblPr><w:tblInd w:w="0" w:type="dxa"/>' +
  '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/>' +
  '<w:right w:w="108" w:type="dxa"/></w:tblCellMar></w:tblPr></w:style>' +
  '<w:style w:type="table" w:styleId="TableGrid"><w:name w:val="Table Grid"/><w:basedOn w:val="TableNormal"/>' +
  '<w:pPr><w:spacing w:after="0" w:line="240" w:lineRule="auto"/></w:pPr>' +
  `<w:tblPr><w:tblBorders>${['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(border).join('')}</w:tblBorders>` +
  '</w:tblPr></w:style></w:styles>';
