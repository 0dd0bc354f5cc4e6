import { altOf } from '../model/alt-text.ts';
import { plainTextOf } from '../model/rich-text.ts';
import type { Comment, Doc, Page, Shape } from '../types/index.ts';
import { masterOf } from './master.ts';
import { writtenItems } from './writing.ts';

/** Names are cut where nobody would listen any longer. */
const LONGEST = 80;

const inOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim();

/**
 * What tells a shape from others of its kind: its alternative text, else what is written on it, beside it or in it. Nothing
 * for a shape without words.
 */
export function ownWords(doc: Doc, page: Page, shape: Shape): string {
  const { children = [] } = shape;
  const alt = altOf(shape);
  const said = inOneLine(alt?.title || alt?.desc || plainTextOf(shape));
  if (said) return said.slice(0, LONGEST);
  const items = writtenItems(doc, shape);
  const title = items.find(({ isTitle }) => isTitle);
  // What stands behind the parts of a chart, such as the days above its bars, tells nothing of it.
  if (!title && items.length > 0 && children.length > 0) return '';
  const written = inOneLine((title ?? items[0])?.text ?? '');
  if (written) return written.slice(0, LONGEST);
  for (const id of children) {
    const member = page.shapes[id];
    const words = member && ownWords(doc, page, member);
    if (words) return words;
  }
  return '';
}

/** What kind of thing a shape is, without the number that tells it from its namesakes. */
function kindOf(doc: Doc, shape: Shape): string {
  if (shape.kind === 'line' && (!shape.master || shape.master === 'conn.dynamic')) return 'Connector';
  return masterOf(doc, shape)?.name || shape.name.replace(/\.\d+$/, '') || 'Shape';
}

/** The kind of a shape, and what it joins when it is a connector: "Connector from Order to Customer". */
export function spokenKind(doc: Doc, page: Page, shape: Shape): string {
  const kind = kindOf(doc, shape);
  const { begin, end } = shape.conn ?? {};
  const ends = [
    ['from', begin],
    ['to', end],
  ] as const;
  const joined = ends.flatMap(([word, glue]) => {
    const other = glue && page.shapes[glue.shape];
    return other ? `${word} ${ownWords(doc, page, other) || kindOf(doc, other)}` : [];
  });
  return [kind, ...joined].join(' ');
}

/** What somebody has said in a comment and in the answers to it. */
export const spokenComment = ({ author, text, replies, done }: Comment): string =>
  [{ author, text }, ...replies]
    .filter(said => said.text.trim())
    .map(said => `${done ? 'Resolved comment' : 'Comment'} by ${said.author}: ${inOneLine(said.text)}`)
    .join(', ');

/** The name by which people know a shape: what it says of itself, else its kind. */
export const spokenName = (doc: Doc, page: Page, shape: Shape): string =>
  ownWords(doc, page, shape) || spokenKind(doc, page, shape);
