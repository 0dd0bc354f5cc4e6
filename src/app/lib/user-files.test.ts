import { expect, onTestFinished, test, vi } from 'vitest';
import { setBridge } from './bridge.ts';
import { readUserFile } from './user-files.ts';

test('whoever waits in vain for a disk is told, and can give up', async () => {
  vi.useFakeTimers();
  const message = vi.fn(async () => 0);
  const restore = setBridge({ readFile: () => new Promise(() => {}), message });
  onTestFinished(() => {
    restore();
    vi.useRealTimers();
  });
  const givenUp = expect(readUserFile('/far/steps.xlsx')).rejects.toThrow("The disk doesn't answer.");
  await vi.advanceTimersByTimeAsync(7000);
  await givenUp;
  expect(message).toHaveBeenCalledWith(
    expect.objectContaining({ message: "The disk with steps.xlsx doesn't answer." }),
  );
});
