import { rmSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';

/** Deletes an editor's folder. What its browser has started, such as the entry of icons, may write there a little longer. */
export async function removeFolder(folder: string): Promise<void> {
  for (let tries = 100; ; tries--) {
    try {
      rmSync(folder, { recursive: true, force: true });
      return;
    } catch (error) {
      if (tries === 0) throw error;
      await pause(100);
    }
  }
}
