/*
 * Answers the information functions of formulas from the shape, page and document records and from
 * the names slot. A switch computes most answers; the remaining names are looked up in a table of
 * document properties, and a name in neither gives undefined. Nothing is written or kept between
 * calls, but a missing time is read from the clock, so repeated calls can differ.
 */
import { stemOf } from '../../lib/file-name.ts';
import { dateSerial } from '../formula/dates.ts';
import type { CellValue } from '../formula/types.ts';
import { numValue, textValue } from '../formula/value.ts';
import { plainTextOf } from '../model/rich-text.ts';
import { sheetName, sheetNumber } from '../model/sheet.ts';
import { isForeground } from '../pages/page-list.ts';
import { slots } from '../slots.ts';
import { masterOf } from '../style/geometry.ts';
import type { Doc, DocProps, Page, Shape } from '../types/index.ts';

/**
 * A new kind needs an entry here, since the lookup has no fallback.
 */
const SHAPE_TYPES = { group: 2, line: 1, image: 4, shape: 3, guide: 3 } as const;

const PROPERTIES: Readonly<Record<string, keyof DocProps>> = {
  creator: 'author',
  title: 'title',
  subject: 'subject',
  manager: 'manager',
  company: 'company',
  category: 'category',
  keywords: 'keywords',
  description: 'comments',
};

/** What the information functions tell about the shape, the page and the document; nothing for another name. */
export function formulaFact(
  doc: Doc,
  page: Page,
  s: Shape | undefined,
  name: string,
  argument?: string,
): CellValue | undefined {
  // Names are compared exactly, so they must arrive in lower case.
  switch (name) {
    case 'text':
      return textValue(plainTextOf(s));
    case 'id':
      return numValue(s ? sheetNumber(s) : 0);
    case 'name':
      return textValue(s ? s.name || sheetName(s) : page.name);
    case 'mastername':
      return textValue((s && masterOf(doc, s)?.name) ?? '');
    case 'type':
      return numValue(s ? SHAPE_TYPES[s.kind] : 0);
    case 'pagename':
      return textValue(page.name);
    case 'pagenumber':
      // The third counted page has index 2 and gives 3; a page that isn't counted has index -1,
      // which becomes 0 and then 1.
      return numValue(countedPages(doc).findIndex(({ id }) => id === page.id) + 1 || 1);
    case 'pagecount':
      return numValue(countedPages(doc).length);
    case 'docname':
      return textValue(documentName(doc, argument === '1'));
    case 'language':
      return textValue(doc.props.language || 'en-US');
    case 'hyperlinkbase':
      return textValue('');
    case 'username':
      // With noPersonal set, the slot isn't even asked.
      return textValue((!doc.props.noPersonal && slots.names?.().user) || '');
    case 'doccreation':
      return timeValue(doc.props.created);
    case 'doclastsave':
    case 'doclastedit':
    case 'doclastprint':
      return timeValue(doc.props.modified);
  }
  // Without the own-key check, a name such as "constructor" would find an inherited member.
  const property = Object.hasOwn(PROPERTIES, name) ? PROPERTIES[name] : undefined;
  return property && textValue(String(doc.props[property] ?? ''));
}

const countedPages = (doc: Doc): Page[] => doc.pages.filter(isForeground);

function documentName(doc: Doc, bare: boolean): string {
  const file = slots.names?.().file ?? '';
  return bare ? stemOf(file) : file || doc.props.title || 'Drawing1';
}

/**
 * A missing or unreadable time becomes the current one, so the result is a date in either case.
 */
function timeValue(time: string | undefined): CellValue {
  const date = new Date(time ?? '');
  return numValue(dateSerial(Number.isNaN(date.getTime()) ? new Date() : date), 'date');
}
