import { isEqual } from '../../core/equal.ts';
import { pageOf } from '../../core/model/page-of.ts';
import { allowedEdit } from '../../core/pages/protection.ts';
import { whyNoChange } from '../../core/pages/touch.ts';
import { type Recipe, store } from '../../core/store/store.ts';
import type { ProtectionKey, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';

/** What protections of a shape keep as it is. */
const KEPT: readonly [ProtectionKey, readonly (keyof Shape)[]][] = [
  ['width', ['w']],
  ['height', ['h']],
  ['x', ['x', 'locX']],
  ['y', ['y', 'locY']],
  ['rotate', ['angle']],
  ['begin', ['begin']],
  ['end', ['end']],
];

/**
 * Why a formula of a shape that was brought into the drawing can't write a cell; nothing when it can. The protections of
 * a shape that acts on itself were made together with its actions.
 */
export function whyProtected(
  write: Recipe,
  pageId: string,
  { id = '', isItself }: { id: string | undefined; isItself: boolean },
): string | undefined {
  const doc = store.committedDoc;
  const page = pageOf(doc, pageId);
  const was = page.shapes[id];
  if (isItself) return was && whyNoChange(doc, page, was);
  const next = update(doc, draft => write(draft, pageOf(draft, pageId)));
  const now = pageOf(next, pageId).shapes[id];
  const isKept = KEPT.some(([key, fields]) => was?.prot?.[key] && fields.some(key => !isEqual(was[key], now?.[key])));
  return isKept || !isEqual(was?.prot, now?.prot) ? 'This shape is protected.' : allowedEdit(doc, next).why;
}
