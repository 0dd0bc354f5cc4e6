/*
 * Puts the counts of skipped entities into a sentence for the user, merging types that go by the
 * same words, and adds a warning when the drawing was cut.
 */
import type { DxfModel } from './model.ts';

/** What kinds of entities are called, one and several. Others are "other objects". */
const NAMES: Readonly<Record<string, readonly [one: string, several: string]>> = {
  '3DSOLID': ['3-D solid', '3-D solids'],
  BODY: ['3-D solid', '3-D solids'],
  DIMENSION: ['dimension', 'dimensions'],
  HATCH: ['damaged hatch', 'damaged hatches'],
  IMAGE: ['picture', 'pictures'],
  INSERT: ['missing block', 'missing blocks'],
  MESH: ['3-D surface', '3-D surfaces'],
  MLINE: ['multiline', 'multilines'],
  MULTILEADER: ['leader with text', 'leaders with text'],
  OLE2FRAME: ['embedded object', 'embedded objects'],
  OLEFRAME: ['embedded object', 'embedded objects'],
  REGION: ['region', 'regions'],
  SHAPE: ['symbol of a font', 'symbols of a font'],
  SURFACE: ['3-D surface', '3-D surfaces'],
  TABLE: ['table', 'tables'],
  TOLERANCE: ['tolerance frame', 'tolerance frames'],
  XREF: ['drawing in another file', 'drawings in other files'],
};
const OTHER = ['other object', 'other objects'] as const;

/** Tells the user what of a CAD drawing isn't shown; nothing when all of it is. */
export function leftOutNote({ skipped, cut }: Pick<DxfModel, 'skipped' | 'cut'>): string | undefined {
  const counts = new Map<readonly [string, string], number>();
  for (const [type, count] of Object.entries(skipped)) {
    // Comparing the end lets longer type names match, too: ACAD_TABLE counts as a table.
    const own = Object.entries(NAMES).find(([name]) => type.endsWith(name))?.[1];
    // A Map tells array keys apart by identity, so the pair already in use is looked up by its
    // words: 2 MESH and 1 SURFACE give "3 3-D surfaces".
    const names = [...counts.keys()].find(([one]) => one === own?.[0]) ?? own ?? OTHER;
    counts.set(names, (counts.get(names) ?? 0) + count);
  }
  const parts = [...counts].map(([[one, several], count]) => `${count} ${count === 1 ? one : several}`);
  const last = parts.pop();
  // Three parts read "a, b and c", a single one stands alone. Without any, `last` is undefined and
  // the sentence is dropped below.
  const list = parts.length ? `${parts.join(', ')} and ${last}` : last;
  const notes = [
    cut && 'This CAD drawing is too large to be shown whole: the last part of it is missing.',
    list && `Orvandel can't show ${list} of this CAD drawing.`,
  ].filter(Boolean);
  return notes.length ? notes.join(' ') : undefined;
}
