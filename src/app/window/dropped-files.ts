import { openPath } from '../files/commands/open.ts';
import { bridge } from '../lib/bridge.ts';

const holdsFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files');

async function open(file: File): Promise<void> {
  const path = (await bridge?.pathFor(file)) || (file as File & { path?: string }).path;
  if (path) await openPath(path);
}

/** Opens a file that is dropped anywhere on the window. */
export function acceptDroppedFiles(): void {
  addEventListener('dragover', event => {
    if (holdsFiles(event)) event.preventDefault();
  });
  addEventListener('drop', event => {
    const file = event.dataTransfer?.files[0];
    if (!file || event.defaultPrevented) return;
    event.preventDefault();
    open(file).catch(console.error);
  });
}
