import type { FileStat } from '../../../host/bridge.ts';
import { bridge } from './bridge.ts';
import { answered, writeAnswered } from './late-disk.ts';

const waiting = { instead: 'Cancel' };

/** What the host says about a file that the user has named: whoever waits in vain for its disk is told, and can give up. */
export const fromDisk = <T>(path: string, task: Promise<T>): Promise<T> => answered(path, task, waiting);

export const readUserFile = (path: string): Promise<Uint8Array> => fromDisk(path, bridge!.readFile(path));

/** Text is written as UTF-8. With `seen` the file stays when another program has written it since it was like that. */
export const writeUserFile = (path: string, data: string | Uint8Array, seen?: FileStat | null): Promise<void> =>
  writeAnswered(path, data, { ...waiting, size: data.length, ...(seen && { seen }) });
