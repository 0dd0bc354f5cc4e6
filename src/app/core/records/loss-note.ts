import type { Doc } from '../types/index.ts';

/** What the fields of a shape are called when one of them is missing. */
const PARTS: Readonly<Record<string, string>> = {
  text: 'the text',
  style: 'a part of the formatting',
  geom: 'the outline',
  vgeom: 'the outline',
  conns: 'the connection points',
  data: 'the shape data',
  links: 'a hyperlink',
  image: 'the picture',
};

/** Tells the user what had to be left out of a drawing, if anything; `lost` are places in it. */
export function lossNote(doc: Doc, lost: readonly string[]): string[] {
  if (lost.length === 0) return [];
  const more = lost.length > 1 ? `, and ${lost.length - 1} more` : '';
  return [`Some of this drawing couldn't be read and was left out: ${placeName(doc, lost[0]!)}${more}.`];
}

function placeName(doc: Doc, place: string): string {
  const [list, number, table, id, part] = place.split('.');
  if (list !== 'pages') return `${list} of the drawing`;
  const page = doc.pages[Number(number)];
  if (table !== 'shapes' || !id) return `a setting of ${page?.name ?? 'a page'}`;
  const shape = page?.shapes[id]?.name || id;
  if (!part) return `the shape ${shape}`;
  return `${Object.hasOwn(PARTS, part) ? PARTS[part] : 'a setting'} of the shape ${shape}`;
}
