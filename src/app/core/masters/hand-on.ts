import { connectorsOf } from '../model/glued-lines.ts';
import type { Doc, Master, Page, Shape } from '../types/index.ts';
import { lookWith } from './follow-master.ts';
import { merged } from './merged.ts';

/** What a simple shape shows of its outline. */
const OUTLINE = ['geom', 'adj', 'image', 'conns'] as const;

/** A simple shape, before its master became a group. */
interface Simple {
  before: Page;
  own: Shape;
  /** What the old master gave it. */
  was: Shape | undefined;
  old: Master | undefined;
}

/**
 * A simple shape of a draft page that becomes a group hands its look on to the member that is what it was, its heir; its text
 * and data stay on the group, unless the new master, which makes it as `given`, writes on the member.
 */
export function handOn(
  doc: Doc,
  page: Page,
  { before, own, was, old }: Simple,
  shape: Shape,
  heir: Shape,
  given: Shape,
): void {
  for (const key of [...OUTLINE, 'style', 'styleRefs', 'quick'] as const) {
    const value = merged(own[key], was?.[key], heir[key]);
    if (value !== undefined) Object.assign(heir, { [key]: value });
  }
  for (const key of OUTLINE) delete shape[key];
  if (own.text && heir.text && !given.text) {
    if (own.ownText) Object.assign(heir, { text: own.text, ownText: true });
    else heir.text = merged(own.text, was?.text, heir.text) as NonNullable<Shape['text']>;
    delete shape.text;
    delete shape.ownText;
  }
  // Lines end at what is seen, not at the box around it.
  for (const line of connectorsOf(before, new Set([own.id]))) {
    const { begin, end } = page.shapes[line]!.conn!;
    for (const glue of [begin, end]) if (glue?.shape === own.id) glue.shape = heir.id;
  }
  if (!own.style) return;
  const { fill, char, para, block } = own.style;
  // Letters that could be read on the user's own fill.
  const ink = fill && !char?.color && { color: lookWith(doc, page, old, own).char.color! };
  shape.style = {
    ...((char || ink) && { char: { ...char, ...ink } }),
    ...(para && { para }),
    ...(block && { block }),
  };
}
