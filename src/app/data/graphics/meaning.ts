import type { DataGraphicRule } from '../../core/types/index.ts';
import { shadeColor, tintColor } from '../../lib/color.ts';
import { AMBER, colorAt, GREEN, MOST_COLORS, RED, VALUE_COLORS } from './styles.ts';

/** Words for states that are well, that want attention, and that are bad: the order of green, yellow and red. */
const STATES: readonly string[] = [
  'ok|okay|good|online|up|active|running|healthy|available|normal|on|yes|done|complete|completed|passed|approved|ready|on track|in betrieb|aktiv|verfügbar|erledigt|ja',
  'maintenance|warning|warn|degraded|pending|standby|stand-by|waiting|planned|in progress|on hold|delayed|at risk|unstable|wartung|in wartung|warnung|geplant|in arbeit',
  'offline|down|inactive|failed|failure|fault|faulty|error|critical|bad|broken|unavailable|off|no|blocked|overdue|rejected|defect|inaktiv|ausgefallen|gestört|defekt|fehler|kritisch|nein',
];
const LEVELS = new Map(STATES.flatMap((words, level) => words.split('|').map(word => [word, level] as const)));

/** How a word rates what it is said of: 0 is well, 1 wants attention, 2 is bad. Nothing for words that don't rate. */
export const levelOf = (value: string): number | undefined => LEVELS.get(value.trim().toLowerCase());

/** How words rate what they are said of. A single such word, as in "Up" and "Left", says nothing about the others. */
function levelsOf(values: readonly string[], areRated = false): (number | undefined)[] {
  const levels = values.map(levelOf);
  return areRated || levels.filter(level => level !== undefined).length > 1 ? levels : levels.map(() => undefined);
}

/** Icons for words, by their places in a set that begins with green, yellow and red; words that rate nothing get others. */
export function iconsFor(values: readonly string[], taken: readonly number[] = []): number[] {
  const levels = levelsOf(values, taken.length > 0);
  const areRated = taken.length > 0 || levels.some(level => level !== undefined);
  let next = Math.max(areRated ? 2 : -1, ...taken);
  return levels.map(level => level ?? ++next);
}

const SIGNALS = [GREEN, AMBER, RED];
/** Places of the colours that nobody takes for one of these. */
const NEUTRAL = new Set([0, 4, 6, 7, 9, 10]);

/**
 * Colours for further values, each with one of its own. Words that rate have green, amber and red, so that no fault is
 * green, as long as the colours before them, in `old`, say so.
 */
export function colorsFor(values: readonly string[], old: readonly DataGraphicRule[] = []): string[] {
  const wereRated = old.some(({ a = '', color }) => color !== undefined && color === SIGNALS[levelOf(a) ?? -1]);
  const levels = old.length === 0 || wereRated ? levelsOf(values, wereRated) : [];
  const areRated = wereRated || levels.some(level => level !== undefined);
  const places = Array.from({ length: MOST_COLORS }, (_, place) => place);
  const others = places.filter(place => !areRated || NEUTRAL.has(place % VALUE_COLORS.length)).map(colorAt);
  const used = new Set(old.map(({ color }) => color));
  return values.map((_, i) => {
    const signal = SIGNALS[levels[i] ?? -1];
    const wanted = signal ? [signal, shadeColor(signal, 35), tintColor(signal, 45)] : [];
    const color = [...wanted, ...others].find(color => !used.has(color)) ?? colorAt(old.length + i);
    used.add(color);
    return color;
  });
}
