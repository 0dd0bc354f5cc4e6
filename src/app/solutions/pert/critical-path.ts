export interface Link {
  id: string;
  from: string;
  to: string;
}

export interface Task {
  id: string;
  duration: number;
}

/** Early and late start and finish of a task. */
export interface Times {
  es: number;
  ef: number;
  ls: number;
  lf: number;
}

export interface Plan {
  length: number;
  times: ReadonlyMap<string, Times>;
  /** The links between tasks that leave no time to spare. */
  critical: ReadonlySet<string>;
}

/** The tasks so that each stands behind all that it waits for; nothing when they wait for each other. */
function inSequence(tasks: readonly Task[], links: readonly Link[]): Task[] | undefined {
  const waits = new Map(tasks.map(({ id }) => [id, 0]));
  for (const { to } of links) waits.set(to, waits.get(to)! + 1);
  const byId = new Map(tasks.map(task => [task.id, task]));
  const order = tasks.filter(({ id }) => waits.get(id) === 0);
  // What is added while the loop runs is visited too.
  for (const { id } of order) {
    for (const { from, to } of links) {
      if (from !== id) continue;
      waits.set(to, waits.get(to)! - 1);
      if (waits.get(to) === 0) order.push(byId.get(to)!);
    }
  }
  return order.length === tasks.length ? order : undefined;
}

/** Works out when tasks can and must be done. Links name tasks of the list, two different ones each. */
export function criticalPath(tasks: readonly Task[], links: readonly Link[]): Plan | undefined {
  const order = inSequence(tasks, links);
  if (!order) return undefined;
  const times = new Map<string, Times>();
  const of = (id: string) => times.get(id)!;
  for (const { id, duration } of order) {
    const es = Math.max(0, ...links.filter(({ to }) => to === id).map(({ from }) => of(from).ef));
    times.set(id, { es, ef: es + duration, ls: 0, lf: 0 });
  }
  const length = Math.max(0, ...[...times.values()].map(({ ef }) => ef));
  for (const { id, duration } of order.toReversed()) {
    const lf = Math.min(length, ...links.filter(({ from }) => from === id).map(({ to }) => of(to).ls));
    Object.assign(of(id), { lf, ls: lf - duration });
  }
  const isTight = (id: string) => Math.abs(of(id).ls - of(id).es) < 1e-9;
  const critical = links.filter(
    ({ from, to }) => isTight(from) && isTight(to) && Math.abs(of(from).ef - of(to).es) < 1e-9,
  );
  return { length, times, critical: new Set(critical.map(({ id }) => id)) };
}
