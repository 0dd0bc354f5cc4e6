import { store } from '../core/store/store.ts';

/** What was said last, and how often something was. */
let last = { text: '', count: 0 };

export const lastSaid = (): Readonly<typeof last> => last;

/** Has screen readers say what a key did that shows only in the picture. */
export function say(text: string): void {
  last = { text, count: last.count + 1 };
  store.emit();
}
