import type { RefreshConflict } from '../../../core/store/state.ts';
import type { Page, Recordset } from '../../../core/types/index.ts';
import { rowsById } from '../../../data/recordsets/recordset.ts';
import type { Moved } from '../pages/between-pages.ts';
import { keyOfRow } from '../pages/moving-people.ts';
import { managerOf } from '../positions.ts';
import type { Named, PeopleTable } from './people-table.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /**
     * The card of the manager whom somebody had when the table began to name one who isn't on the page; empty for nobody. It
     * may be gone since: then it was no user who moved the person.
     */
    reportedTo?: string;
  }
}

/** Stands for the manager of those who have none. */
export const NOBODY = '';

/** Somebody on a page, by card and row; `isFresh` when only this refresh has drawn the card. */
interface Person {
  id: string;
  row: string;
  isFresh: boolean;
}

/** What becomes of somebody on a page once a table was read again. */
interface Step {
  /** The card of the new manager, or nobody; nothing when all stays as it is. */
  manager?: string;
  /** Why the chart doesn't follow the table. */
  conflict?: RefreshConflict;
  /** The card that the table names though somebody was moved by hand to another one, or nobody, also where it is elsewhere. */
  refused?: string;
  /** The manager was chosen among several who are called so. */
  namesakes?: RefreshConflict;
  /** Other pages have to follow, or can. */
  moved?: Moved;
  /** Whom the person goes on reporting to until the manager has a card. */
  waits?: string;
}

/**
 * Finds out to whom somebody on a plain page reports now. `drawn` holds the cards of all there by their rows, `everywhere` the
 * rows that any page shows.
 */
export function nextManager(
  now: Recordset,
  before: Page,
  { columns, managers }: PeopleTable,
  drawn: ReadonlyMap<string, string>,
  everywhere: ReadonlySet<string>,
  { id, row, isFresh }: Person,
): Step {
  const [was, is] = [managers!.was, managers!.is].map((named): Named => named.get(row) ?? { said: '' }) as [
    Named,
    Named,
  ];
  const shown = managerOf(before, id) ?? NOBODY;
  const shownRow = before.shapes[shown]?.dlink?.row;
  // Of namesakes the chart shows the right one, unless the table has changed its mind.
  const told = shownRow && was.namesakes?.includes(shownRow) ? shownRow : was.row;
  const wanted = is.row === was.row && told && is.namesakes?.includes(told) ? told : is.row;

  const { reportedTo } = before.shapes[id]?.sol ?? {};
  const isSame = wanted ? told === wanted : was.said === is.said;
  const nameOf = (person: string) => rowsById(now).get(person)?.cells[columns.name] ?? '';
  const about = { rs: now.id, source: now.name, key: nameOf(row), shape: id, page: before.id };
  const isUnsure = wanted && is.namesakes && !(isSame && was.namesakes);
  const step: Step = isUnsure ? { namesakes: { ...about, kind: 'namesakes', manager: nameOf(wanted) } } : {};
  const manager = wanted ? drawn.get(wanted) : is.said ? undefined : NOBODY;
  if (isSame && reportedTo === undefined && !isFresh)
    return manager === shown ? step : { ...step, refused: manager ?? NOBODY };

  // A manager who wasn't in the table may have come since.
  const isComing = !told && was.said === is.said;
  const had = reportedTo ?? (told ? drawn.get(told) : !was.said || isComing ? NOBODY : undefined);
  // The old manager may stand on another page, and only somebody else here.
  const isOther = had === undefined && told !== undefined && everywhere.has(told) && shown !== NOBODY;
  const isKnown = had !== undefined && (had === NOBODY || before.shapes[had] !== undefined);
  const isMovedByHand = !isFresh && (isOther || (isKnown && shown !== had));
  const moved = { page: before.id, shape: id, manager: keyOfRow(now.id, wanted ?? '') };
  if (manager === (isFresh ? NOBODY : shown)) return step;
  if (isMovedByHand && (manager !== undefined || everywhere.has(wanted ?? '')))
    return { conflict: { ...about, kind: 'moved' }, ...(manager !== undefined && { refused: manager }) };
  if (manager !== undefined) return { ...step, manager, ...(manager !== NOBODY && { moved }) };
  const isNowhere = wanted !== undefined && !everywhere.has(wanted);
  const conflict: RefreshConflict = { ...about, kind: 'manager', ...(isNowhere && { row: wanted }) };
  if (!wanted) return { conflict };
  return { conflict, waits: had ?? shown, ...(!isMovedByHand && { moved: { ...moved, conflict } }) };
}
