import type { Connection } from './connection.ts';
import type { ServedFile } from './files.ts';

/** The editor's own address. Nothing listens there: this process answers every request. Browsers take it for safe. */
export const ORIGIN = 'http://orvandel.localhost';

/** A request that the browser holds until it is answered. */
export interface Paused {
  requestId: string;
  request: { url: string };
  resourceType: string;
}

/** Answers a request with a file, or says that there is none. */
export async function respond(
  connection: Connection,
  requestId: string,
  file: ServedFile | undefined,
  headers: Record<string, string>,
): Promise<void> {
  const all = { ...headers, 'Content-Type': file?.type ?? 'text/plain', 'Cache-Control': 'no-store' };
  await connection.send('Fetch.fulfillRequest', {
    requestId,
    responseCode: file ? 200 : 404,
    responseHeaders: Object.entries(all).map(([name, value]) => ({ name, value })),
    body: file?.body ?? '',
  });
}
