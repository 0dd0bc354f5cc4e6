/*
 * Turns a list of blocks into the bytes of a Word document. `makeDocx` has `blockXml` translate
 * the blocks in order, and pictures met on the way are entered in tables of relations and media
 * that it shares through a callback. The joined body, the styles, the relations and the pictures
 * then go to `writeOfficePackage`. Texts are escaped where they enter the XML, so callers pass
 * them plain.
 */
import { DRAWINGML_NS, DRAWINGML_PICTURE_NS, RELS_NS, WORD_DRAWING_NS, WORD_NS } from '../../lib/namespaces.ts';
import { xmlEscape, xmlText } from '../../lib/xml.ts';
import { DOCX_STYLES } from './docx-styles.ts';
import { EMU, type OfficePart, type Relation, relationsPart, writeOfficePackage } from './office-package.ts';

/**
 * A stretch of text with one look. Tabs and line breaks within it are turned into elements of
 * their own by `runXml`.
 */
export interface DocxRun {
  text: string;
  bold?: boolean;
  italic?: boolean;
}

/** What a Word document consists of, from top to bottom. Line feeds in its texts begin new lines. */
export type DocxBlock =
  | { type: 'title'; text: string }
  /** A heading; level 1 is the highest, 3 the lowest. */
  | { type: 'h'; level: number; text: string }
  | { type: 'p'; runs: readonly DocxRun[] }
  /** An item of a list; level 0 is the outermost, 8 the innermost. */
  | { type: 'bullet'; level: number; text: string }
  | { type: 'pageBreak' }
  /** With `header`, the first row heads the others. */
  | { type: 'table'; rows: readonly (readonly string[])[]; header?: boolean }
  /** A PNG picture with its size in inches; one that is too large for the page is made smaller. */
  | { type: 'img'; png: Uint8Array; wIn: number; hIn: number; name?: string };

/**
 * What the content types of the document and of its styles begin with; `makeDocx` adds the ending.
 */
const WORD_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml';

/** Twips between the margins of a page. */
const TEXT_WIDTH = 9360;
/** Inches that a picture takes up at most. */
const WIDEST = 6.5;
/**
 * Inches too. The page leaves 9 between its margins, so the highest picture still has room for a
 * line or so.
 */
const HIGHEST = 8;
/** Twips that each level of a list is indented by. */
const INDENT = 360;
/**
 * Levels beyond this are drawn at this one, which keeps the indent at 360 * 9 = 3240 twips or
 * less.
 */
const DEEPEST = 8;

/** The bytes of a Word document. */
export function makeDocx(title: string, blocks: readonly DocxBlock[]): Uint8Array {
  const media: Record<string, OfficePart> = {};
  // The styles come first, so the list already has one entry when the first picture arrives and
  // that picture gets number 1.
  const relations: Relation[] = [['rIdStyles', 'styles', 'styles.xml']];
  // The number ties three things together: the relation's id, the file's name and the `r:embed`
  // that `pictureXml` writes.
  const addPicture = (png: Uint8Array): number => {
    const number = relations.length;
    relations.push([`rIdImg${number}`, 'image', `media/image${number}.png`]);
    media[`word/media/image${number}.png`] = png;
    return number;
  };
  // This has to come before the package is put together, because translating the blocks is what
  // fills `relations` and `media`.
  const body = blocks.map(block => blockXml(block, addPicture)).join('');
  return writeOfficePackage(title, 'word/document.xml', {
    'word/document.xml': {
      type: `${WORD_TYPE}.document.main+xml`,
      xml:
        `<w:document xmlns:w="${WORD_NS}" xmlns:r="${RELS_NS}" xmlns:wp="${WORD_DRAWING_NS}" xmlns:a="${DRAWINGML_NS}"` +
        ` xmlns:pic="${DRAWINGML_PICTURE_NS}"><w:body>${body}${SECTION}</w:body></w:document>`,
    },
    'word/styles.xml': { type: `${WORD_TYPE}.styles+xml`, xml: DOCX_STYLES },
    'word/_rels/document.xml.rels': relationsPart(relations),
    ...media,
  });
}

/** An outline as a Word document: headings for its two upper levels, lists for what is below. */
export const outlineDocx = (title: string, items: readonly { text: string; depth: number }[]): Uint8Array =>
  makeDocx(title, [
    { type: 'title', text: title },
    ...items.map(
      ({ text, depth }): DocxBlock =>
        depth < 2 ? { type: 'h', level: depth + 1, text } : { type: 'bullet', level: depth - 2, text },
    ),
  ]);

/**
 * US Letter with margins of an inch: 12240 - 2 * 1440 gives the 9360 twips of `TEXT_WIDTH`. Word
 * wants these properties last in the body.
 */
const SECTION =
  '<w:sectPr><w:pgSz w:w="12240" w:h="15840"/>' +
  '<w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440" w:header="720" w:footer="720" w:gutter="0"/></w:sectPr>';

/**
 * Rounds as well, since levels end up in names of styles and in indents. NaN becomes `low`.
 */
const clamp = (value: number, low: number, high: number): number =>
  Math.min(high, Math.max(low, Math.round(value) || low));

/**
 * Both arguments are finished XML. Without properties the `w:pPr` element is left out.
 */
const paragraph = (properties: string, content: string): string =>
  `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${content}</w:p>`;

const styled = (style: string): string => `<w:pStyle w:val="${style}"/>`;

function runXml({ text, bold, italic }: DocxRun): string {
  const properties = `${bold ? '<w:b/>' : ''}${italic ? '<w:i/>' : ''}`;
  // The group in the pattern makes `split` keep the separators, at the odd places: "a\nb" gives
  // "a", "\n", "b". A CR with its LF counts as one break.
  const content = text.split(/(\r\n?|\n|\t)/).map((part, i) => {
    if (i % 2) return part === '\t' ? '<w:tab/>' : '<w:br/>';
    // Without `preserve`, Word would drop spaces at the ends of a part.
    return part && `<w:t xml:space="preserve">${xmlText(part)}</w:t>`;
  });
  return `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}${content.join('')}</w:r>`;
}

function blockXml(block: DocxBlock, addPicture: (png: Uint8Array) => number): string {
  switch (block.type) {
    case 'title':
      return paragraph(styled('Title'), runXml(block));
    case 'h':
      return paragraph(styled(`Heading${clamp(block.level, 1, 3)}`), runXml(block));
    case 'p':
      return paragraph('', block.runs.map(runXml).join(''));
    case 'bullet': {
      const level = clamp(block.level, 0, DEEPEST);
      const indent = `<w:ind w:left="${INDENT * (level + 1)}" w:hanging="${INDENT}"/>`;
      // Bullets are plain characters, so no numbering part is needed. The hanging indent puts the
      // mark 360 twips left of the text and the tab leads to the text: at level 1 they stand at
      // 360 and 720.
      return paragraph(indent, runXml({ text: `${level % 2 ? '◦' : '•'}\t${block.text}` }));
    }
    case 'pageBreak':
      return paragraph('', '<w:r><w:br w:type="page"/></w:r>');
    case 'table':
      return tableXml(block.rows, block.header ?? false);
    case 'img':
      return pictureXml(block, addPicture(block.png));
  }
}

function tableXml(rows: readonly (readonly string[])[], hasHeader: boolean): string {
  // The longest row sets the number of columns; a table without cells gives no XML.
  const columns = rows.reduce((most, row) => Math.max(most, row.length), 0);
  if (columns === 0) return '';
  // Rounded down so that the columns fit the text: 7 columns get 1337 twips, 9359 together.
  const width = Math.floor(TEXT_WIDTH / columns);
  const cell = (text: string, isHeader: boolean) => {
    const shade = isHeader ? '<w:shd w:val="clear" w:color="auto" w:fill="D9E2F3"/>' : '';
    // A cell must hold a paragraph even when its text is empty.
    const content = paragraph('', runXml({ text, bold: isHeader }));
    return `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/>${shade}</w:tcPr>${content}</w:tc>`;
  };
  // Rows that are too short are filled up with empty cells.
  const row = (texts: readonly string[], index: number) =>
    `<w:tr>${Array.from({ length: columns }, (_, i) => cell(texts[i] ?? '', hasHeader && index === 0)).join('')}</w:tr>`;
  // The empty paragraph at the end keeps a table that follows directly from being joined to this
  // one by Word.
  return (
    '<w:tbl><w:tblPr><w:tblStyle w:val="TableGrid"/><w:tblW w:w="0" w:type="auto"/><w:tblLook w:val="04A0"/></w:tblPr>' +
    `<w:tblGrid>${`<w:gridCol w:w="${width}"/>`.repeat(columns)}</w:tblGrid>${rows.map(row).join('')}</w:tbl><w:p/>`
  );
}

function pictureXml({ wIn, hIn, name }: Extract<DocxBlock, { type: 'img' }>, number: number): string {
  // Both sides shrink by the same factor and small pictures aren't enlarged: 13 by 8 inches gives
  // min(1, 0.5, 1), so 6.5 by 4. `EMU` then turns inches into the units of DrawingML, which must
  // be whole.
  const scale = Math.min(1, WIDEST / wIn, HIGHEST / hIn) * EMU;
  const size = `cx="${Math.round(wIn * scale)}" cy="${Math.round(hIn * scale)}"`;
  const label = `id="${number}" name="${xmlEscape(name || `Picture ${number}`)}"`;
  return paragraph(
    '',
    `<w:r><w:drawing><wp:inline distT="0" distB="0" distL="0" distR="0"><wp:extent ${size}/><wp:docPr ${label}/>` +
      `<a:graphic><a:graphicData uri="${DRAWINGML_PICTURE_NS}"><pic:pic>` +
      `<pic:nvPicPr><pic:cNvPr ${label}/><pic:cNvPicPr/></pic:nvPicPr>` +
      `<pic:blipFill><a:blip r:embed="rIdImg${number}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>` +
      `<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm>` +
      '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>',
  );
}
