import { isEqual } from '../../equal.ts';
import { takesPart } from '../../model/layers.ts';
import { hasText } from '../../model/rich-text.ts';
import { masterOf } from '../../style/master.ts';
import type { Doc, Page, Point, Shape } from '../../types/index.ts';

/** How far from its line the master of a connector puts the text, as messages have theirs above them. */
export function usualOffset(doc: Doc, line: Shape): Point | undefined {
  const { textPos = 0.5, textOffset } = (line.conn!.textOffset && masterOf(doc, line)?.conn) || {};
  return textPos === 0.5 && isEqual(textOffset, line.conn!.textOffset) ? textOffset : undefined;
}

/** Whether the user has put a connector's text in its place. */
function isPlaced(doc: Doc, line: Shape): boolean {
  const { textPos = 0.5, textOffset, textFree } = line.conn!;
  return !textFree && (textPos !== 0.5 || (textOffset !== undefined && !usualOffset(doc, line)));
}

/** Whether a connector has a text that moves along it to where it can be read. */
export const isTextFree = (doc: Doc, page: Page, line: Shape): boolean =>
  line.conn?.dynamic === true && hasText(line) && !line.parent && !isPlaced(doc, line) && takesPart(page, line);
