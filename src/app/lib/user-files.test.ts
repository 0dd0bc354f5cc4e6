/*
 * Puts a bridge whose disk never answers in place of the host and moves a fake clock, so that the
 * waiting ends without real delay.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { setBridge } from './bridge.ts';
import { readUserFile, writeUserFile } from './user-files.ts';

test('whoever waits in vain for a disk is told, and can give up', async () => {
  vi.useFakeTimers();
  const message = vi.fn(async () => 0);
  const never = vi.fn(() => new Promise<never>(() => {}));
  const giveUpWrite = vi.fn(async () => {});
  const restore = setBridge({ readFile: never, writeFile: never, giveUpWrite, message });
  onTestFinished(() => {
    restore();
    vi.useRealTimers();
  });
  // The expectation is attached before the clock moves; otherwise the promise would reject with
  // nobody handling it.
  const givenUp = expect(readUserFile('/far/steps.xlsx')).rejects.toThrow("The disk doesn't answer.");
  await vi.advanceTimersByTimeAsync(7000);
  await givenUp;
  expect(message).toHaveBeenCalledWith(
    expect.objectContaining({ message: "The disk with steps.xlsx doesn't answer." }),
  );

  // The host must not write it later.
  const cancelled = expect(writeUserFile('/far/plan.svg', '<svg/>')).rejects.toThrow("The disk doesn't answer.");
  await vi.advanceTimersByTimeAsync(7000);
  await cancelled;
  expect(never).toHaveBeenLastCalledWith('/far/plan.svg', '<svg/>', expect.any(String), undefined);
  // The first call of the shared mock was the read, so the second is the write; its third argument
  // must be what giveUpWrite gets.
  expect(giveUpWrite.mock.calls).toEqual([[(never.mock.calls as unknown[][])[1]![2]]]);
});
