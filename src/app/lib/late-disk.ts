import type { FileStat, MadeContent, MessageBoxOptions } from '../../../host/bridge.ts';
import { bridge } from './bridge.ts';
import { base } from './file-name.ts';
import { newId } from './ids.ts';

/** The user doesn't wait for a disk any longer. */
export class GivenUp extends Error {
  override message = "The disk doesn't answer.";
}

/** Milliseconds after which other files needn't wait for this one, and after which the user is told. */
const SLOW = 3000;
const LATE = 6000;

/** Bytes that a slow disk takes in a millisecond. */
const SLOWEST = 2000;

const pause = (milliseconds: number) => new Promise(done => setTimeout(done, milliseconds));

/** Shows a message while a task takes its time. Gives the button that was pressed, or nothing when the task has ended. */
export async function askMeanwhile(task: Promise<unknown>, options: MessageBoxOptions): Promise<number | undefined> {
  const name = newId('wait');
  let answer: number | undefined;
  let isEnded = false;
  const end = async () => {
    isEnded = true;
    // The message may only just be coming up.
    for (; answer === undefined; await pause(100)) await bridge?.closeMessage(name);
  };
  task.then(end, end);
  answer = (await bridge?.message({ ...options, name })) ?? 0;
  return isEnded ? undefined : answer;
}

export interface Waiting {
  /** How many bytes the disk has to take. */
  size?: number;
  /** What the user can do in place of waiting. */
  instead: string;
  /** The disk is slow: others needn't wait for it. */
  goOn?(): void;
  /** The user doesn't wait any longer. */
  giveUp?(): void;
}

/**
 * What the host says about a file. A network drive may never answer: the user is told, and can give up.
 */
export async function answered<T>(path: string, task: Promise<T>, waiting: Waiting): Promise<T> {
  const { size = 0, instead, goOn, giveUp } = waiting;
  let isSettled = false;
  const end = () => {
    isSettled = true;
  };
  const ended = task.then(end, end);
  await Promise.race([ended, pause(SLOW)]);
  if (!isSettled) goOn?.();
  for (let patience = LATE - SLOW + size / SLOWEST; !isSettled; patience *= 4) {
    await Promise.race([ended, pause(patience)]);
    if (isSettled) break;
    const answer = await askMeanwhile(ended, {
      type: 'warning',
      message: `The disk with ${base(path)} doesn't answer.`,
      detail: 'It may be a network drive that is out of reach, or one that was taken out.',
      buttons: [instead, 'Keep Waiting'],
      defaultId: 0,
      cancelId: 1,
    });
    if (answer !== 0) continue;
    giveUp?.();
    throw new GivenUp();
  }
  return task;
}

interface Writing extends Waiting {
  /** What the file was like that may be replaced. One that another program has written since stays. */
  seen?: FileStat;
}

/**
 * Writes a file, and does what follows once it is there. When the user gives up the file stays as it is: by the time that
 * its disk answers, others may have written it.
 */
export function writeAnswered(
  path: string,
  content: string | MadeContent,
  waiting: Writing,
  then = async () => {},
): Promise<void> {
  const name = newId('write');
  const giveUp = () => void bridge!.giveUpWrite(name);
  return answered(path, bridge!.writeFile(path, content, name, waiting.seen).then(then), { ...waiting, giveUp });
}
