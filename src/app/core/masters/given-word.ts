import { plainTextOf } from '../model/rich-text.ts';
import { descendants } from '../model/tree.ts';
import { masterOf } from '../style/master.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { partOf, partsOf } from './parts.ts';
import { pageOfMaster } from './place-shapes.ts';

/** What a shape says as long as nobody has typed anything else; nothing for one that no master has made. */
function givenWord(doc: Doc, page: Page, shape: Shape): string | undefined {
  if (shape.part === undefined) return masterOf(doc, shape)?.text;
  let group: Shape | undefined = page.shapes[shape.parent ?? ''];
  while (group && !group.master) group = page.shapes[group.parent ?? ''];
  const master = group && masterOf(doc, group);
  const at = master ? partsOf(master).indexOf(partOf(page, group!.id, shape.id)) : -1;
  if (!master || at < 0) return undefined;
  if (!master.shapes?.length) return master.sub?.[at]?.text;
  const made = pageOfMaster(master);
  return plainTextOf(made.shapes[descendants(made, made.root[0]!)[at]!]!);
}

/** Whether a shape has the text that its master gave it, so that nobody can see whether it was typed. */
export function saysGivenWord(doc: Doc, page: Page, shape: Shape): boolean {
  const text = plainTextOf(shape);
  return text !== '' && text === givenWord(doc, page, shape);
}
