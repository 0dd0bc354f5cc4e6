import { addDays } from '../../../lib/days.ts';
import { readDayColumns, unreadDates } from '../../../lib/read-days.ts';
import type { GanttTask } from '../../gantt/definition.ts';
import { planColumns } from '../../gantt/exchange/plan-columns.ts';

/** What a table or a project has for a timeline. */
export interface TimelineItem {
  text: string;
  start: string;
  /** Missing for a milestone. */
  end?: string;
  /** How deep it lies in the outline of a project. */
  level?: number;
  isSummary?: boolean;
}

export interface TimelineItems {
  items: TimelineItem[];
  /** The period that a table asks for. */
  period?: { start: string; end: string };
}

/** Reads a table whose first row names its columns; `notes` gets what the user should know. */
export function timelineItemsFromRows(rows: readonly (readonly string[])[], notes: string[] = []): TimelineItems {
  const [header = [], ...body] = rows;
  const { at, dayFirst } = planColumns(header, body);
  const { start: first, finish: last } = at;
  const type = header.findIndex(title => /^(type|kind)$/i.test(title.trim()));
  const text = at.name >= 0 ? at.name : at.notes;
  const found: TimelineItems = { items: [] };
  if (first < 0) return found;

  const dates = readDayColumns(
    body.flatMap(row => [row[first] ?? '', row[last] ?? '']),
    dayFirst,
  );
  if (dates.unread > 0) notes.push(unreadDates(dates.unread));
  for (const row of body) {
    const start = dates.read(row[first] ?? '');
    if (!start) continue;
    const end = dates.read(row[last] ?? '');
    const isLater = end !== undefined && end > start;
    const kind = row[type]?.trim().toLowerCase();
    if (kind === 'timeline') {
      found.period = { start, end: isLater ? end : addDays(start, 90) };
      continue;
    }
    const isInterval = kind === 'interval' || (kind !== 'milestone' && isLater);
    const name = row[text]?.trim() || (isInterval ? 'Interval' : 'Milestone');
    found.items.push({ text: name, start, ...(isInterval && { end: isLater ? end : start }) });
  }
  return found;
}

/** The tasks of a project down to a level of its outline, and all milestones. */
export function timelineItemsFromTasks(tasks: readonly GanttTask[], levels: number): TimelineItems {
  const kept = tasks.filter(({ level = 0, ms }) => level < levels || ms);
  const items = kept.map(({ name, start, finish, ms, level = 0 }, i): TimelineItem => {
    const isSummary = (kept[i + 1]?.level ?? 0) > level;
    return { text: name, start, level, ...(!ms && { end: finish, ...(isSummary && { isSummary }) }) };
  });
  return { items };
}
