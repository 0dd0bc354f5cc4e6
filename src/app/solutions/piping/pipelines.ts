import { plainTextOf } from '../../core/model/rich-text.ts';
import { joinedRules } from '../../core/registries/rules.ts';
import { masterOf } from '../../core/style/master.ts';
import type { DataField, Doc, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { componentsOf, fieldValue, formatOf, makeTag, pidKind, setTag, tagOf, tagParts } from './tags.ts';

/*
 * Valves part a pipeline into pieces with one tag. What is said of one piece is true of all.
 */

/** The keys by which a tag is made; each piece has them with its tag. */
const OF_TAG = ['Tag', 'TagPrefix'];

/** Values that differ, each once. */
export const allOf = (values: readonly string[]): string =>
  values
    .filter((value, i) => value && !values.some((other, at) => (at < i || other !== value) && names(other, value)))
    .join(', ');

/** Whether a text that may name several values has this one among them. */
const names = (all: string, value: string): boolean => `, ${all}, `.includes(`, ${value}, `);

/** The pieces of a pipeline among some components. */
export const piecesOf = (shapes: readonly Shape[], tag: string): Shape[] =>
  tag === ''
    ? []
    : shapes.filter(shape => pidKind(shape) === 'line' && tagOf(shape).toLowerCase() === tag.toLowerCase());

/** Whether a piece has a number as the drawing gives them, with the letters of its master. */
function isGiven(doc: Doc, piece: Shape): boolean {
  const format = formatOf(doc, 'line');
  const usual = masterOf(doc, piece)?.data?.find(({ key }) => key === 'TagPrefix')?.value;
  const parts = tagParts(piece, format);
  return parts !== undefined && usual !== undefined && tagOf(piece) === makeTag(usual, parts.number, format);
}

/**
 * Writes what was entered for pieces of pipelines on the others. A number that the drawing gave is replaced on all of them;
 * one that somebody chose changes where it is changed, so that a pipeline can be parted at a valve.
 */
export function shareData(doc: Doc, before: Page, page: Page, edited: readonly string[]): void {
  for (const id of edited) {
    const was = before.shapes[id];
    if (!was || pidKind(was) !== 'line') continue;
    const is = plain(page.shapes[id]!);
    if (was.data === is.data || pidKind(is) !== 'line') continue;
    const isOther = ({ key, value }: DataField) => !OF_TAG.includes(key) && fieldValue(was, key) !== value.trim();
    const entered = (is.data ?? []).filter(isOther);
    const isRenamed = tagOf(was) !== tagOf(is) && isGiven(plain(doc), was);
    if (entered.length === 0 && !isRenamed) continue;
    for (const piece of piecesOf(componentsOf(plain(page)), tagOf(was))) {
      // Several pieces may have been edited at once, each in its own way.
      if (piece.id === id || (edited.includes(piece.id) && before.shapes[piece.id]?.data !== piece.data)) continue;
      const other = page.shapes[piece.id]!;
      for (const field of entered) enter(other, field);
      if (!isRenamed) continue;
      setTag(other, tagOf(is));
      enter(other, { ...is.data!.find(({ key }) => key === 'TagPrefix')!, key: 'TagPrefix' });
    }
  }
}

/** Gives a component of a draft page the value of a field of another one. */
function enter(shape: Shape, field: DataField): void {
  const own = shape.data?.find(({ key }) => key === field.key);
  if (own) own.value = field.value;
  else shape.data = [...(shape.data ?? []), deepCopy(field)];
}

// Two pieces with nothing between them any more are one, and nothing that was known of either is lost.
joinedRules.push((line, gone) => {
  if (pidKind(line) !== 'line' || pidKind(gone) !== 'line') return;
  for (const field of gone.data ?? []) {
    if (!OF_TAG.includes(field.key))
      enter(line, { ...field, value: allOf([fieldValue(line, field.key), field.value.trim()]) });
  }
  if (plainTextOf(line) === '' && gone.text) line.text = deepCopy(gone.text);
});
