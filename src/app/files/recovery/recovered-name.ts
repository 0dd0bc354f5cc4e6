import { stemOf } from '../../lib/file-name.ts';

/** What a recovered drawing is called until it is saved. */
export const recoveredName = (name: string): string => `${stemOf(name).replace(/ \(Recovered\)$/, '')} (Recovered)`;
