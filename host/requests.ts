import type { ShellWindow } from './shell/window.ts';

/** Answers the requests of one channel. It gets what the page sent, and the window that it sent it from. */
type Handler = (window: ShellWindow, ...values: never[]) => unknown;

export type Handle = (channel: string, handler: Handler) => void;

/** The table of all that pages can ask for; each area of the host puts its own requests there. */
export function requestTable() {
  const handlers = new Map<string, Handler>();
  return {
    handle: ((channel, handler) => handlers.set(channel, handler)) as Handle,
    /** A failure reaches the page with its message. */
    async answer(window: ShellWindow, channel: string, values: unknown[]): Promise<unknown> {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`The host has no ${channel}.`);
      return handler(window, ...(values as never[]));
    },
  };
}
