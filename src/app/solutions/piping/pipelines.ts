import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { settledHooks } from '../../core/registries/hooks.ts';
import { joinedRules } from '../../core/registries/rules.ts';
import type { DataField, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, plain, update } from '../../core/update.ts';
import { readTag } from '../../generators/engineering/tag.ts';
import { componentsOf, fieldValue, pidKind, setTag, tagOf } from './tags.ts';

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
function isGiven(piece: Shape): boolean {
  const usual = builtinMaster(piece.master ?? '')?.data?.find(({ key }) => key === 'TagPrefix')?.value;
  const { area, letters, rest } = readTag(tagOf(piece)) ?? {};
  return usual !== undefined && letters === usual && !area && !rest;
}

/** What was entered for a piece besides its number. */
const enteredIn = (was: Shape, is: Shape): DataField[] =>
  was.data === is.data
    ? []
    : (is.data ?? []).filter(({ key, value }) => !OF_TAG.includes(key) && fieldValue(was, key) !== value.trim());

/**
 * Writes what was entered for pieces of pipelines on the others. A number that the drawing gave is replaced on all of them;
 * one that somebody chose changes where it is changed, so that a pipeline can be parted at a valve.
 */
export function shareData(before: Page, page: Page, edited: readonly string[]): void {
  for (const id of edited) {
    const was = before.shapes[id];
    if (!was || pidKind(was) !== 'line') continue;
    const is = plain(page.shapes[id]!);
    if (was.data === is.data || pidKind(is) !== 'line') continue;
    const entered = enteredIn(was, is);
    const isRenamed = tagOf(was) !== tagOf(is) && isGiven(was);
    if (entered.length === 0 && !isRenamed) continue;
    for (const piece of piecesOf(componentsOf(plain(page)), tagOf(was))) {
      // Several pieces may have been edited at once, each in its own way.
      if (piece.id === id || (edited.includes(piece.id) && before.shapes[piece.id]?.data !== piece.data)) continue;
      const other = page.shapes[piece.id]!;
      for (const field of entered) enter(other, field);
      if (!isRenamed) continue;
      setTag(other, tagOf(is));
      const prefix = is.data!.find(({ key }) => key === 'TagPrefix');
      if (prefix) enter(other, prefix);
    }
  }
}

/** Gives a component of a draft page the value of a field of another one. */
function enter(shape: Shape, field: DataField): void {
  const own = shape.data?.find(({ key }) => key === field.key);
  if (own) own.value = field.value;
  else shape.data = [...(shape.data ?? []), deepCopy(field)];
}

const pipesOn = idsOfKind(shape => pidKind(shape) === 'line');

// A pipeline goes on on other sheets.
settledHooks.add((before, after) => {
  if (after.pages.length < 2) return after;
  const edited = after.pages.flatMap(page => {
    const old = before.pages.find(({ id }) => id === page.id);
    if (!old || old === page) return [];
    return pipesOn(page).flatMap(id => {
      const [was, is] = [old.shapes[id], page.shapes[id]!];
      const fields = was && tagOf(was) === tagOf(is) ? enteredIn(was, is) : [];
      return fields.length > 0 && tagOf(is) !== '' ? [{ page: page.id, tag: tagOf(is), fields }] : [];
    });
  });
  if (edited.length === 0) return after;
  return update(after, doc => {
    for (const [i, page] of after.pages.entries()) {
      for (const { page: from, tag, fields } of edited) {
        if (from === page.id) continue;
        const pipes = pipesOn(page).map(id => page.shapes[id]!);
        for (const piece of piecesOf(pipes, tag)) {
          const others = fields.filter(({ key, value }) => fieldValue(piece, key) !== value.trim());
          for (const field of others) enter(doc.pages[i]!.shapes[piece.id]!, field);
        }
      }
    }
  });
});

// Two pieces with nothing between them any more are one, and nothing that was known of either is lost.
joinedRules.push((line, gone) => {
  if (pidKind(line) !== 'line' || pidKind(gone) !== 'line') return;
  // A number that somebody chose counts more than one that the drawing gave.
  const takesTag = isGiven(line) && tagOf(gone) !== '' && !isGiven(gone);
  for (const field of gone.data ?? []) {
    const isOfTag = OF_TAG.includes(field.key);
    const value = isOfTag ? field.value : allOf([fieldValue(line, field.key), field.value.trim()]);
    if (!isOfTag || takesTag) enter(line, { ...field, value });
  }
  if (plainTextOf(line) === '' && gone.text) line.text = deepCopy(gone.text);
});
