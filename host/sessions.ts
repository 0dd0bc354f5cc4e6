import type { DocSyncMessage, MirrorInit } from './bridge.ts';
import type { ShellWindow } from './shell/window.ts';

/** Which windows show one drawing together. */
export interface Sessions {
  /** Keeps what a new window starts with, and gives that window its number. */
  expect(window: ShellWindow, init: MirrorInit): void;
  /** Brings what is kept for the window up to date; false when the window has it already. */
  renew(window: ShellWindow, message: () => DocSyncMessage): boolean;
  /** What was kept for the window, once. A page asks when it starts: one that gets nothing shows a drawing of its own. */
  take(window: ShellWindow): MirrorInit | null;
  join(window: ShellWindow, session: string | null): void;
  /**
   * The window is to close. Settles when its turn has come: of windows that close at once each first gets what was
   * still being typed in the one before.
   */
  closing(window: ShellWindow): Promise<void>;
  /**
   * How many other windows of the session stay open. A window that asks while it closes, and is told of others, closes
   * without a question: from then on it stays open for nobody.
   */
  peers(window: ShellWindow): number;
  /** Whether the window shares a drawing that all others leave to it. */
  isHeir(window: ShellWindow): boolean;
  /** Everyone else in the window's session. */
  others(window: ShellWindow): ShellWindow[];
  closed(window: ShellWindow): void;
}

interface Member {
  session: string;
  no: number;
  closing?: boolean;
  leaving?: boolean;
  /** Settles when the next window of the session may close, which `endTurn` brings about. */
  turn?: Promise<void>;
  endTurn?(): void;
}

/** Milliseconds that a window may take to close before the next one has its turn. */
const TURN = 5000;

export function sessions(): Sessions {
  const members = new Map<ShellWindow, Member>();
  const pending = new Map<ShellWindow, MirrorInit>();

  const others = (window: ShellWindow) => {
    const session = members.get(window)?.session;
    return session ? [...members].filter(([other, member]) => other !== window && member.session === session) : [];
  };

  const peers = (window: ShellWindow) => {
    const staying = others(window).filter(([, member]) => !member.leaving).length;
    const member = members.get(window);
    if (member?.closing) member.leaving = staying > 0;
    // It asks the user before it closes.
    if (staying === 0) member?.endTurn?.();
    return staying;
  };

  return {
    expect(window, init) {
      const taken = [...members.values()].filter(({ session }) => session === init.session).map(({ no }) => no);
      const no = Math.max(1, ...taken) + 1;
      pending.set(window, { ...init, no });
      members.set(window, { session: init.session, no });
    },
    renew(window, message) {
      const init = pending.get(window);
      if (!init) return false;
      const { doc, label: _label, ...file } = message();
      pending.set(window, { ...init, ...file, doc: doc ?? init.doc });
      return true;
    },
    take(window) {
      const init = pending.get(window) ?? null;
      if (!pending.delete(window)) members.delete(window);
      return init;
    },
    join(window, session) {
      const old = members.get(window);
      if (typeof session !== 'string') members.delete(window);
      else if (old?.session !== session) members.set(window, { session, no: 1 });
    },
    async closing(window) {
      const member = members.get(window);
      if (!member) return;
      member.closing = true;
      member.endTurn?.();
      const before = others(window).map(([, other]) => other.turn);
      member.turn = new Promise(done => {
        member.endTurn = done;
      });
      await Promise.all(before);
      setTimeout(member.endTurn!, TURN).unref();
    },
    peers,
    isHeir: window => members.has(window) && peers(window) === 0,
    others: window => others(window).map(([other]) => other),
    closed(window) {
      members.get(window)?.endTurn?.();
      members.delete(window);
      pending.delete(window);
    },
  };
}
