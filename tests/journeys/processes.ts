import { readdirSync, readFileSync } from 'node:fs';
import type { Editor } from './editor.ts';

const commandOf = (id: number): string => {
  try {
    return readFileSync(`/proc/${id}/cmdline`, 'utf8');
  } catch {
    return '';
  }
};

/** Ids of the processes that work with the editor's folder, on Linux. */
export const running = ({ folder }: Pick<Editor, 'folder'>): number[] =>
  readdirSync('/proc')
    .map(Number)
    .filter(id => id > 0 && commandOf(id).includes(folder));

/** The browser itself, of all its processes; undefined while none runs. */
export const browserOf = (editor: Editor): number | undefined =>
  running(editor).find(id => {
    const command = commandOf(id);
    return command.includes('--remote-debugging-pipe') && !command.includes('--type=');
  });

/** Ends the host as a crash does, and then all that it started. */
export async function killAll(editor: Editor): Promise<void> {
  const ended = new Promise(done => editor.host.once('exit', done));
  editor.host.kill('SIGKILL');
  await ended;
  for (let left = running(editor); left.length > 0; left = running(editor)) {
    for (const id of left) {
      try {
        process.kill(id, 'SIGKILL');
      } catch {
        // It has ended by itself.
      }
    }
    await new Promise(done => setTimeout(done, 20));
  }
}
