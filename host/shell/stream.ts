import { PIECE } from './parking.ts';

/** Reads what the browser holds under a handle to its end, in pieces. */
export async function readStream(
  send: <Result>(method: string, params: object) => Promise<Result>,
  handle: string,
): Promise<Buffer> {
  const parts: Buffer[] = [];
  try {
    for (let eof = false; !eof; ) {
      const part = await send<{ data: string; base64Encoded?: boolean; eof: boolean }>('IO.read', {
        handle,
        size: PIECE,
      });
      parts.push(Buffer.from(part.data, part.base64Encoded ? 'base64' : 'utf8'));
      eof = part.eof;
    }
  } finally {
    send('IO.close', { handle }).catch(() => {});
  }
  return Buffer.concat(parts);
}
