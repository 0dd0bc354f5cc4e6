import { store } from '../core/store/store.ts';
import { typedNumber } from '../lib/typed-number.ts';

/** The dialog or File view that a field stands in, under which the drawing can't be reached. */
export const viewAround = (field: Element): HTMLElement | null => field.closest<HTMLElement>('.dialog, .file-view');

/** Notes why the text of a field can't be taken, or that it can. */
export function setProblem(field: HTMLInputElement, problem = ''): void {
  if (field.validationMessage === problem) return;
  field.setCustomValidity(problem);
  field.removeAttribute('aria-invalid');
}

/**
 * For a field that is left with a text that can't be taken: in a dialog or the File view the text stays, marked, and OK will
 * ask for it. Elsewhere nothing asks later: the reason is told, and the field shows its value again.
 */
export function keepsProblem(field: HTMLInputElement, problem: string): boolean {
  const stays = viewAround(field) !== null;
  setProblem(field, stays ? problem : '');
  if (!stays) store.showToast(problem, 'error');
  return stays;
}

/** Goes to the first field of a view whose text can't be taken, and says why; false when there is none. */
export function asksForField(view: ParentNode): boolean {
  const field = view.querySelector<HTMLInputElement>('input:invalid');
  if (!field) return false;
  field.setAttribute('aria-invalid', 'true');
  field.focus();
  field.select();
  store.showToast(field.validationMessage, 'error');
  return true;
}

export interface Limits {
  min?: number;
  max?: number;
  /** The value is more than this, however little. */
  above?: number;
  /** It counts something: no fractions. */
  whole?: boolean;
}

/** Why a typed value isn't taken that lies outside of a field's limits; `kind` is "number" or "length". */
export function outsideLimits(value: number, limits: Limits, kind: string, show: (value: number) => string = String) {
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY, above } = limits;
  if (above !== undefined && value <= above) return `Enter a ${kind} above ${above}.`;
  if (value >= min && value <= max) return undefined;
  const least = Number.isFinite(max) ? `from ${show(min)} to ${show(max)}` : `of at least ${show(min)}`;
  // Units may end with a point.
  return `Enter a ${kind} ${Number.isFinite(min) ? least : `of at most ${show(max)}`}`.replace(/\.?$/, '.');
}

/** Why a typed text isn't taken that is no value of its kind. */
export function unreadable(typed: string, kind: string): string {
  const one = /^[aeiou]/.test(kind) ? `an ${kind}` : `a ${kind}`;
  return typed.trim() ? `"${typed.trim()}" can't be read as ${one}.` : `Enter ${one}.`;
}

/** Why a typed text isn't taken as a number within limits, if so. */
export function numberProblem(typed: string, limits: Limits): string | undefined {
  const number = typedNumber(typed);
  const kind = limits.whole ? 'whole number' : 'number';
  const isRead = number !== null && (!limits.whole || Number.isInteger(number));
  return isRead ? outsideLimits(number, limits, kind) : unreadable(typed, kind);
}
