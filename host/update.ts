import type { UpdateNotice } from './bridge.ts';
import { VERSION, WEBSITE } from './product.ts';
import type { Settings } from './settings.ts';

/** Milliseconds between two checks. */
const UPDATE_CHECK_GAP = 20 * 3600_000;
const LONGEST_NOTES = 500;

/** Whether version a, such as "1.10.0", comes after version b. */
export function newer(a: string, b: string): boolean {
  const numbers = (version: string) => version.split('.').slice(0, 3).map(Number);
  const [left, right] = [numbers(a), numbers(b)];
  for (let i = 0; i < 3; i++) {
    const [mine, other] = [left[i] ?? 0, right[i] ?? 0];
    if (mine !== other && !Number.isNaN(mine) && !Number.isNaN(other)) return mine > other;
  }
  return false;
}

/** Looks for a newer version, now and then. Gives what to tell the user; failures are nobody's business. */
export async function checkForUpdate(
  settings: Settings,
  { fetch = globalThis.fetch, version = VERSION } = {},
): Promise<UpdateNotice | undefined> {
  const { data } = settings;
  // A time in the future comes from a clock that was wrong.
  const sinceLast = Date.now() - (data.lastUpdateCheck ?? 0);
  if (data.app?.updates === false || (sinceLast >= 0 && sinceLast < UPDATE_CHECK_GAP)) return undefined;
  try {
    const response = await fetch(`${WEBSITE}/update.json`, { headers: { 'User-Agent': `Orvandel/${version}` } });
    if (!response.ok) return undefined;
    const found = (await response.json()) as { version?: unknown; notes?: unknown };
    data.lastUpdateCheck = Date.now();
    settings.save();
    if (typeof found.version !== 'string' || !newer(found.version, version)) return undefined;
    return { version: found.version, notes: String(found.notes ?? '').slice(0, LONGEST_NOTES), store: false };
  } catch {
    return undefined;
  }
}
