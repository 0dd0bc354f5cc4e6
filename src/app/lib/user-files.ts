import { bridge } from './bridge.ts';
import { answered } from './late-disk.ts';

/** What the host says about a file that the user has named: whoever waits in vain for its disk is told, and can give up. */
export const fromDisk = <T>(path: string, task: Promise<T>, size?: number): Promise<T> =>
  answered(path, task, { instead: 'Cancel', ...(size && { size }) });

export const readUserFile = (path: string): Promise<Uint8Array> => fromDisk(path, bridge!.readFile(path));

/** Text is written as UTF-8. */
export const writeUserFile = (path: string, data: string | Uint8Array): Promise<unknown> =>
  fromDisk(path, bridge!.writeFile(path, data), data.length);
