import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { formatOf, looksLikeTag, pidKind, setTag, tagOf, takePrefix } from './tags.ts';

/** A text on a component of a draft page that reads as a tag becomes its tag; any other stays a text. */
export function takeTyped(doc: Doc, shape: Shape): void {
  const text = plainTextOf(shape).trim();
  const kind = pidKind(shape)!;
  if (text === tagOf(shape) || !looksLikeTag(text, formatOf(doc, kind), kind)) return;
  setTag(shape, text);
  takePrefix(shape, text);
  // The balloon of an instrument shows its tag by itself.
  if (kind === 'instrument') delete shape.text;
}
