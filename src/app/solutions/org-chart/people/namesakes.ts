/** What a table says of somebody beside the name and the manager, cell by cell. */
export type Sayings = readonly string[];

const LEADS =
  /\b(chief|head|heads|lead|leads|leader|leitung|leiter|leiterin|manager|director|president|supervisor|executive|principal|foreman|c[efiot]o|s?vp)\b/i;

const agree = (a: Sayings, b: Sayings, at: number): boolean => Boolean(a[at]) && a[at] === b[at];

/** What tells who of several people with one name is meant as a manager. */
export interface Evidence<T> {
  sayingsOf: (one: T) => Sayings;
  /** The cells in which most people say the same as their managers, such as the department. */
  shared: readonly number[];
  /** The cells that say what somebody does, all when none are known. */
  duties: readonly number[];
  /** Whether the table leaves the manager of some out: then it names nobody as the own one. */
  leavesOut: boolean;
}

/** Learns the cells that people share with their managers from those whose manager is the only one of that name. */
export function sharedCells(pairs: readonly (readonly [report: Sayings, manager: Sayings])[]): number[] {
  const width = Math.max(0, ...pairs.map(([report]) => report.length));
  return Array.from({ length: width }, (_, at) => at).filter(
    at => pairs.filter(([report, manager]) => agree(report, manager, at)).length * 2 >= pairs.length,
  );
}

/** The manager of somebody among people who are called the same: who shares the most with the report, and leads others. */
export function likeliestManager<T>(
  report: T,
  namesakes: readonly T[],
  { sayingsOf, shared, duties, leavesOut }: Evidence<T>,
): T {
  const leads = (one: T) => {
    const sayings = sayingsOf(one);
    return (duties.length > 0 ? duties.map(at => sayings[at] ?? '') : sayings).some(text => LEADS.test(text));
  };
  // Who names a manager of the own name works for a namesake, or has no manager.
  const others = namesakes.filter(one => one !== report);
  if (others.length < namesakes.length && (leads(report) || !(leavesOut || others.some(leads)))) return report;
  const likeness = (one: T) =>
    2 * shared.filter(at => agree(sayingsOf(report), sayingsOf(one), at)).length + Number(leads(one));
  const marks = others.map(likeness);
  return others[marks.indexOf(Math.max(...marks))]!;
}
