import type { MirrorInit } from './bridge.ts';
import type { KeptCopies } from './recover.ts';
import type { Handle } from './requests.ts';
import type { Sessions } from './sessions.ts';
import type { ShellWindow } from './shell/window.ts';

/** Milliseconds that another window may take to hand over its drawing; a large one takes seconds. */
const PATIENCE = 30_000;

/**
 * Windows whose page has crashed get back what they showed: from another window of the same drawing, or else from the
 * copy that was kept of it. Gives what is to be called for such a window before its page is loaded again.
 */
export function comebacks(handle: Handle, shared: Sessions, copies: KeptCopies): (window: ShellWindow) => void {
  const waiting = new Map<ShellWindow, { given: Promise<void>; end(): void }>();

  handle('win:mirrorInit', async window => {
    await waiting.get(window)?.given;
    return shared.take(window);
  });
  handle('win:lend', (_lender, id: number, drawing: MirrorInit) => {
    for (const [window, { end }] of waiting) {
      if (window.id !== id) continue;
      shared.expect(window, drawing);
      end();
    }
  });

  return window => {
    const [lender] = shared.others(window);
    shared.closed(window);
    if (!lender) return copies.lost([window], window);
    let end = () => {};
    const given = new Promise<void>(done => {
      end = done;
    });
    const alone = () => {
      if (!waiting.has(window)) return;
      copies.lost([window], window);
      end();
    };
    const late = setTimeout(alone, PATIENCE);
    given.then(() => {
      clearTimeout(late);
      waiting.delete(window);
    });
    waiting.set(window, { given, end });
    lender.send('doc:lend', window.id).then(isHeard => isHeard || alone());
  };
}
