import type { Doc } from '../types/index.ts';

/** Tells the user what had to be left out of a drawing, if anything; `lost` are places in it. */
export function lossNote(doc: Doc, lost: readonly string[]): string[] {
  if (lost.length === 0) return [];
  const more = lost.length > 1 ? `, and ${lost.length - 1} more` : '';
  return [`Some of this drawing couldn't be read and was left out: ${placeName(doc, lost[0]!)}${more}.`];
}

function placeName(doc: Doc, place: string): string {
  const inShape = /^pages\.(\d+)\.shapes\.([^.]+)\.?(.*)/.exec(place);
  if (!inShape) return place;
  const [, number, id, part] = inShape;
  const name = doc.pages[Number(number)]?.shapes[id!]?.name || id!;
  return part ? `"${part}" of the shape ${name}` : `the shape ${name}`;
}
