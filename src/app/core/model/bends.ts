import type { Conn, ConnEnd, Shape } from '../types/index.ts';

const ENDS = ['begin', 'end'] as const;

/** An end that was held in its place for the bends beside it is free to go to any side of its shape again. */
const released = (end: ConnEnd): ConnEnd => (end.held ? { shape: end.shape } : end);

/** A connection without the bends that the user gave its line. */
export function withoutBends({ manual: _, ...conn }: Conn): Conn {
  for (const end of ENDS) if (conn[end]?.held) conn[end] = released(conn[end]);
  return conn;
}

/** Has a draft line forget the bends that the user gave it. */
export function forgetBends({ conn }: Shape): void {
  if (!conn?.manual) return;
  delete conn.manual;
  for (const end of ENDS) if (conn[end]?.held) conn[end] = released(conn[end]);
}
