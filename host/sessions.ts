import type { DocSyncMessage, MirrorInit } from './bridge.ts';
import type { ShellWindow } from './shell/window.ts';

/** Which windows show one drawing together. */
export interface Sessions {
  /** Keeps what a new window starts with, and gives that window its number. */
  expect(window: ShellWindow, init: MirrorInit): void;
  /**
   * Takes a change to the drawing from a window. Gives the windows that are to get it; nothing when the window made it on a
   * state that another window's change has replaced meanwhile: it hears of that one, and makes its own again.
   */
  accept(window: ShellWindow, message: DocSyncMessage): ShellWindow[] | null;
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
  /** Takes a window for one that closes, as `peers` does; says whether all others leave their drawing to it. */
  inherits(window: ShellWindow): boolean;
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

interface Session {
  /** The state of the drawing that all windows have, or are about to get. */
  state: string;
  /** The last changes, for windows that are being opened. */
  recent: { message: DocSyncMessage; time: number }[];
}

/** Milliseconds that a drawing may take from the window that shows it to the host. */
const ON_ITS_WAY = 60_000;

/** Milliseconds that a window may take to close before the next one has its turn. */
const TURN = 5000;

/** `tell` hears how many windows share a drawing with this one, whenever that may have changed. */
export function sessions(tell: (window: ShellWindow, others: number) => void = () => {}): Sessions {
  const members = new Map<ShellWindow, Member>();
  const pending = new Map<ShellWindow, MirrorInit>();
  const drawings = new Map<string, Session>();

  const others = (window: ShellWindow) => {
    const session = members.get(window)?.session;
    return session ? [...members].filter(([other, member]) => other !== window && member.session === session) : [];
  };

  const tellAll = (session?: string) => {
    const all = [...members].filter(([, member]) => member.session === session);
    for (const [window] of all) tell(window, all.length - 1);
  };

  const leave = (window: ShellWindow) => {
    const session = members.get(window)?.session;
    members.delete(window);
    tellAll(session);
    const left = new Set([...members.values()].map(({ session }) => session));
    for (const session of drawings.keys()) if (!left.has(session)) drawings.delete(session);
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
      const recent = drawings.get(init.session)?.recent ?? [];
      const next = recent.findIndex(({ message }) => message.after === init.state);
      const missed = next < 0 ? [] : recent.slice(next).map(({ message }) => message);
      pending.set(window, { ...init, no, missed });
      members.set(window, { session: init.session, no });
      tellAll(init.session);
    },
    accept(window, message) {
      const session = members.get(window)?.session;
      if (!session || message.session !== session) return null;
      const drawing = drawings.get(session) ?? { state: message.after, recent: [] };
      if (drawing.state !== message.after) return null;
      const time = Date.now();
      const recent = [...drawing.recent.filter(one => time - one.time < ON_ITS_WAY), { message, time }];
      drawings.set(session, { state: message.state, recent });
      const waiting = others(window).map(([other]) => other);
      for (const other of waiting) pending.get(other)?.missed?.push(message);
      return waiting.filter(other => !pending.has(other));
    },
    take(window) {
      const init = pending.get(window) ?? null;
      if (!pending.delete(window)) leave(window);
      return init;
    },
    join(window, session) {
      const old = members.get(window);
      if (typeof session !== 'string') leave(window);
      else if (old?.session !== session) members.set(window, { session, no: 1 });
      // A new window hears nothing before it has joined.
      if (typeof session === 'string') tellAll(session);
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
    inherits: window => members.has(window) && peers(window) === 0,
    others: window => others(window).map(([other]) => other),
    closed(window) {
      members.get(window)?.endTurn?.();
      leave(window);
      pending.delete(window);
    },
  };
}
