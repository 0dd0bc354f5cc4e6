import { todayIso } from '../../../lib/days.ts';
import { readDayColumns, unreadDates } from '../../../lib/read-days.ts';
import { readNumber } from '../../../lib/read-number.ts';
import { rounded } from '../../../lib/round.ts';
import { headerAt } from '../../../lib/tables/header-row.ts';
import type { GanttColumn, GanttDef, GanttLink, GanttOptions, GanttTask, LinkType } from '../definition.ts';
import { elapsedDays, exactDur, firstDay, keepDays, parseDur, setTaskDur } from '../duration.ts';
import { makeLink } from '../links.ts';
import { defaultOpts } from '../new-chart.ts';
import { ganttDn, ganttIso } from '../work-days.ts';
import { importedChart } from './imported-chart.ts';
import { type PlanField, planColumns } from './plan-columns.ts';

const isBlank = (text: string | undefined) => !text?.trim();

/** The types of links in English, German and French. */
const TYPES: Readonly<Record<string, LinkType>> = {
  FS: 'FS',
  EA: 'FS',
  FD: 'FS',
  SS: 'SS',
  AA: 'SS',
  DD: 'SS',
  FF: 'FF',
  EE: 'FF',
  SF: 'SF',
  AE: 'SF',
  DF: 'SF',
};

const LINK = new RegExp(
  String.raw`^(.+?)\s*(${Object.keys(TYPES).join('|')})?\s*(?:([+-])\s*(\d[\d.,]*\s*\p{L}*\.?))?$`,
  'iu',
);

interface LinkText {
  from: number;
  type: LinkType;
  lag: number;
  /** The lag counts work days. */
  inWorkDays?: boolean;
}

/** Reads how a task names one that comes before it; `placeOf` finds that by its id. */
export function parseLinkText(text: string, placeOf: (id: string) => number | undefined): LinkText | undefined {
  const whole = text.trim();
  const known = placeOf(whole);
  // An id may itself look like one with a lag: "T-12".
  if (known !== undefined) return { from: known, type: 'FS', lag: 0 };
  const [, id, type = 'FS', sign, waits] = LINK.exec(whole) ?? [];
  const from = id === undefined ? undefined : placeOf(id);
  const elapsed = waits === undefined ? 0 : elapsedDays(waits);
  const lag = elapsed ?? exactDur({ ...defaultOpts(), durFmt: 'd' }, waits!);
  if (from === undefined || lag === null) return undefined;
  const days = rounded(sign === '-' ? -lag : lag, 2);
  return { from, type: TYPES[type.toUpperCase()]!, lag: days, ...(elapsed === null && { inWorkDays: true }) };
}

/** Reads a column of percentages: 0.5 is a half, and then so is 1 a whole. */
function percentages(cells: readonly string[]): number[] {
  const values = cells.map(readNumber);
  const isShare = (value: number, i: number) => !cells[i]!.includes('%') && value > 0 && value < 1;
  const areShares = values.some(isShare) && values.every((value, i) => !(value > 1) || cells[i]!.includes('%'));
  return values.map((value, i) => {
    if (Number.isNaN(value)) return 0;
    const text = cells[i]!;
    const isFraction = !text.includes('%') && value <= 1 && (areShares || /[.,]/.test(text));
    return isFraction ? value * 100 : value;
  });
}

/** When a task starts for which a table has no start: so long before its finish, on that day itself, or on an assumed one. */
function startWithout(opts: GanttOptions, assumed: string, finish: string | undefined, days: number | null): string {
  if (finish === undefined) return assumed;
  return days === null ? finish : ganttIso(firstDay(opts, ganttDn(finish), days));
}

/** The rows down to another header that begins like the first one: what follows are no tasks, but people or costs. */
function withoutOtherTables(header: readonly string[], rows: readonly (readonly string[])[]) {
  const isHeader = (row: readonly string[]) => [0, 1].every(i => !isBlank(row[i]) && row[i] === header[i]);
  const end = rows.findIndex(isHeader);
  return end < 0 ? rows : rows.slice(0, end);
}

/**
 * The chart of a table with a row that names its columns; null without a column for names, or without tasks. Messages for
 * the user are added to `notes`.
 */
export function tasksFromTable(table: readonly (readonly string[])[], notes: string[] = []): GanttDef | null {
  const filled = table.filter(row => !row.every(isBlank));
  const [header = [], ...below] = filled.slice(headerAt(filled));
  const rows = withoutOtherTables(header, below);
  const { at, dayFirst } = planColumns(header, rows);
  if (at.name < 0) return null;
  const cell = (row: readonly string[], field: PlanField) => (at[field] < 0 ? '' : (row[at[field]] ?? '').trim());

  const used = new Set(Object.values(at));
  const own = header.flatMap((title, i) => (used.has(i) || isBlank(title) ? [] : { i, title: title.trim() }));
  const cols = own.map(({ i, title }, n): GanttColumn => {
    const isNumber = rows.every(row => isBlank(row[i]) || !Number.isNaN(readNumber(row[i]!)));
    return { key: `u${n + 1}`, title, w: 1, ...(isNumber && { type: 'num' }) };
  });

  const opts = defaultOpts();
  const named = rows.filter(row => cell(row, 'name') !== '');
  const dates = readDayColumns(
    named.flatMap(row => [cell(row, 'start'), cell(row, 'finish')]),
    dayFirst,
  );
  if (dates.unread > 0) notes.push(unreadDates(dates.unread));
  const percents = percentages(rows.map(row => cell(row, 'percent')));
  const tasks: GanttTask[] = [];
  const places = new Map<string, number>();
  const undated = new Set<number>();
  const partDay = new Set<number>();
  for (const [i, row] of rows.entries()) {
    const name = cell(row, 'name');
    if (!name) continue;
    const given = dates.read(cell(row, 'start'));
    const finish = dates.read(cell(row, 'finish'));
    const isMilestone = /^(1|yes|true|x|ja|oui)$/i.test(cell(row, 'milestone'));
    // Project tools mark estimated durations: "5 days?".
    const duration = cell(row, 'duration').replace(/\s*\?$/, '');
    const days = isMilestone ? 0 : parseDur(opts, duration);
    if ((exactDur(opts, duration) ?? 0) % 1 !== 0) partDay.add(i + 1);
    const start = given ?? startWithout(opts, tasks.at(-1)?.start ?? todayIso(), finish, days);
    const task: GanttTask = {
      id: i + 1,
      name,
      start,
      finish: finish && finish > start ? finish : start,
      pct: percents[i]!,
    };
    if (days === 0) Object.assign(task, { ms: true, finish: start });
    else if (!finish && days) setTaskDur(opts, task, days);
    else if (days && !partDay.has(task.id)) keepDays(opts, task, days);
    const level = Math.round(readNumber(cell(row, 'level'))) - 1;
    if (level > 0) task.level = level;
    if (cell(row, 'resources')) task.res = cell(row, 'resources');
    if (cell(row, 'notes')) task.notes = cell(row, 'notes');
    const texts = own.flatMap(({ i: column }, n) => (isBlank(row[column]) ? [] : [[`u${n + 1}`, row[column]!.trim()]]));
    if (texts.length > 0) task.u = Object.fromEntries(texts);
    tasks.push(task);
    if (!given && finish === undefined) undated.add(task.id);
    const id = cell(row, 'id');
    if (id && !places.has(id)) places.set(id, task.id);
  }
  if (tasks.length === 0) return null;

  const ids = new Set(tasks.map(({ id }) => id));
  const placeOf = (id: string) => places.get(id) ?? (places.size === 0 && ids.has(Number(id)) ? Number(id) : undefined);
  const links: GanttLink[] = [];
  let unread = 0;
  for (const task of tasks) {
    const named = cell(rows[task.id - 1]!, 'predecessors');
    // Beside semicolons a comma is a decimal sign.
    for (const text of named.split(named.includes(';') ? ';' : ',')) {
      if (isBlank(text)) continue;
      const link = parseLinkText(text, placeOf);
      if (!link) unread++;
      else if (link.from !== task.id) links.push(makeLink(link.from, task.id, link.type, link.lag, link.inWorkDays));
    }
  }
  if (unread > 0) notes.push(`${unread} ${unread === 1 ? 'predecessor' : 'predecessors'} couldn't be read.`);
  return importedChart(
    { tasks, links, undated, partDay, hasPlainLags: true, cols, has: { pct: at.percent >= 0, res: at.resources >= 0 } },
    notes,
  );
}
