import { PIECE } from './parking.ts';

/** Reads what the browser holds under a handle to its end, in pieces. */
export async function* readStream(
  send: <Result>(method: string, params: object) => Promise<Result>,
  handle: string,
): AsyncGenerator<Buffer> {
  try {
    for (let eof = false; !eof; ) {
      const part = await send<{ data: string; base64Encoded?: boolean; eof: boolean }>('IO.read', {
        handle,
        size: PIECE,
      });
      yield Buffer.from(part.data, part.base64Encoded ? 'base64' : 'utf8');
      eof = part.eof;
    }
  } finally {
    send('IO.close', { handle }).catch(() => {});
  }
}

/** All pieces as one. */
export async function joined(pieces: AsyncIterable<Buffer>): Promise<Buffer> {
  const all: Buffer[] = [];
  for await (const piece of pieces) all.push(piece);
  return all.length === 1 ? all[0]! : Buffer.concat(all);
}
