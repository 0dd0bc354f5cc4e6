/** The master for the type of a step. */
export function masterForType(type: string): string {
  const text = type.toLowerCase();
  const has = (...words: string[]) => words.some(word => text.includes(word));
  if (has('decision')) return 'flow.decision';
  if (has('start', 'end', 'terminator')) return 'flow.startEnd';
  if (has('subprocess', 'sub-process', 'predefined')) return 'flow.subprocess';
  if (has('document')) return 'flow.document';
  if (has('data')) return 'flow.data';
  return has('external') ? 'flow.startEnd' : 'flow.process';
}

/** The master that a new step gets; databases have one of their own. */
export const newStepMaster = (type: string): string =>
  type.toLowerCase().includes('database') ? 'flow.database' : masterForType(type);

/** Whether a shape of a master can stand for a type as it is. */
export const fitsType = (master: string | undefined, type: string): boolean =>
  master === masterForType(type) || master === newStepMaster(type);

/** What the type of a shape is called in a table. */
export function typeOfMaster(master = ''): string {
  const has = (...words: string[]) => words.some(word => master.toLowerCase().includes(word));
  if (has('decision')) return 'Decision';
  if (has('startend', 'terminator')) return 'Start';
  if (has('document')) return 'Document';
  if (has('data')) return 'Data';
  return has('subprocess') ? 'Subprocess' : 'Process';
}
