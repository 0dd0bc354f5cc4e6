/** Words for states that are well, that want attention, and that are bad: the order of green, yellow and red. */
const STATES: readonly string[] = [
  'ok|okay|good|online|up|active|running|healthy|available|normal|on|yes|done|complete|completed|passed|approved|ready|on track|in betrieb|aktiv|verfügbar|erledigt|ja',
  'maintenance|warning|warn|degraded|pending|standby|stand-by|waiting|planned|in progress|on hold|delayed|at risk|unstable|wartung|in wartung|warnung|geplant|in arbeit',
  'offline|down|inactive|failed|failure|fault|faulty|error|critical|bad|broken|unavailable|off|no|blocked|overdue|rejected|defect|inaktiv|ausgefallen|gestört|defekt|fehler|kritisch|nein',
];
const LEVELS = new Map(STATES.flatMap((words, level) => words.split('|').map(word => [word, level] as const)));

/** How a word rates what it is said of: 0 is well, 1 wants attention, 2 is bad. Nothing for words that don't rate. */
export const levelOf = (value: string): number | undefined => LEVELS.get(value.trim().toLowerCase());

/** Icons for words, by their places in a set that begins with green, yellow and red; words that rate nothing get others. */
export function iconsFor(values: readonly string[], taken: readonly number[] = []): number[] {
  const levels = values.map(levelOf);
  // A single such word, as in "Up" and "Left", says nothing about the others.
  const areRated = taken.length > 0 || levels.filter(level => level !== undefined).length > 1;
  let next = Math.max(areRated ? 2 : -1, ...taken);
  return levels.map(level => (areRated ? level : undefined) ?? ++next);
}
