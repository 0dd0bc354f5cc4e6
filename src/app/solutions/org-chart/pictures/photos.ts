import { recalcHooks } from '../../../core/registries/hooks.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { nameOf } from '../fields.ts';
import { copiesOn } from '../pages/moving-people.ts';
import { isPersonal, numberField } from '../people/own-number.ts';
import { isOrgShape } from '../positions.ts';
import { normalizeName, pictureKeys } from './picture-names.ts';

/** What else isn't the same for two people. */
const OWN = /^(id|no|nr|number)\W*$|birth|born|hired|joined/i;

const wordsOf = (shape: Shape): string[] =>
  normalizeName(nameOf(shape))
    .split(' ')
    .filter(word => word.length > 1);

/** What the data of two states of a card say in the same field, where both say something. */
const pairsOf = (was: Shape, now: Shape) =>
  (was.data ?? []).flatMap(({ key, label, value }) => {
    const next = now.data?.find(field => field.key === key)?.value.trim();
    return value.trim() && next ? [{ name: label || key, was: value.trim(), is: next }] : [];
  });

/**
 * Whether a card stands for somebody else than before. A new name alone may come from a marriage; who has nothing of the old
 * one, or another number or birthday, is another person, unless the number that goes with people stays.
 */
export function isSomebodyElse(was: Shape, now: Shape): boolean {
  const pairs = pairsOf(was, now);
  const number = pairs.find(({ name }) => isPersonal(name));
  if (number) return number.was !== number.is;
  const old = wordsOf(was);
  const isAkin = nameOf(was) === nameOf(now) || wordsOf(now).some(word => old.includes(word));
  return !isAkin || pairs.some(({ name, was, is }) => OWN.test(name) && was !== is);
}

/** Whether a picture doesn't show the person for whom a card stands now. */
function isOthers({ assets, pages }: Doc, page: Page, was: Shape, now: Shape): boolean {
  const { asset } = now.image!;
  const file = normalizeName(assets[asset]?.name ?? '');
  const number = numberField({ pages }, page);
  // A vacancy may go on having the number of who was there.
  const isLeft = now.sol?.org === 'Vacancy' && was.sol?.org !== 'Vacancy';
  if (!isLeft && (pictureKeys(now, number).includes(file) || !isSomebodyElse(was, now))) return false;
  // Who types a name may only put it right.
  if (!isLeft && !now.dlink && !pictureKeys(was, number).includes(file)) return false;
  // A sign that several people have is nobody's photo.
  const isCopy = ({ id, sol }: Shape) => id === now.id || (sol?.syncId !== undefined && sol.syncId === now.sol?.syncId);
  return !pages.some(({ shapes }) => Object.values(shapes).some(one => one.image?.asset === asset && !isCopy(one)));
}

function removePhoto(shape: Shape): void {
  delete shape.image;
  if (shape.sol?.showPicture !== undefined) delete shape.sol.showPicture;
}

// A photo belongs to the person, not to the post: it doesn't stay for a successor.
recalcHooks.add(({ doc, before, page, changed, isGoingOn }) => {
  if (!before || isGoingOn) return;
  for (const id of changed) {
    const was = before.shapes[id];
    if (!was?.image || !isOrgShape(was)) continue;
    const now = plain(page.shapes[id]);
    // Another picture was chosen for the new person.
    if (now?.image?.asset !== was.image.asset) continue;
    if (nameOf(was) === nameOf(now) && was.dlink?.row === now.dlink?.row) continue;
    if (!isOthers(plain(doc), before, was, now)) continue;
    removePhoto(page.shapes[id]!);
    const { syncId } = now.sol ?? {};
    if (syncId === undefined) continue;
    for (const other of doc.pages) {
      if (other.id === page.id) continue;
      const there = plain(other);
      for (const copy of copiesOn(there)) {
        const { image, sol } = there.shapes[copy]!;
        if (sol!.syncId === syncId && image?.asset === was.image.asset) removePhoto(other.shapes[copy]!);
      }
    }
  }
}, 'last');
