import { store } from '../core/store/store.ts';
import { todayIso } from '../lib/days.ts';

const A_MINUTE = 60_000;

/** Draws the window again when a new day has begun. Asks every minute, since no timer counts while the machine sleeps. */
export function followDays(): void {
  let day = todayIso();
  setInterval(() => {
    if (day === todayIso()) return;
    day = todayIso();
    store.emit();
  }, A_MINUTE);
}
