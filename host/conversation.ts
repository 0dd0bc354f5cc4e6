import type { Readable, Writable } from 'node:stream';

/** Bytes before each message: how long its text is, and by one more than it has how long its content. */
const HEAD = 12;

/**
 * Speaks with another process until that ends: hears its messages, and gives what sends some. A message travels as JSON,
 * and with it may go bytes, however many.
 */
export function converse<Heard, Said>(from: Readable, to: Writable, hear: (message: Heard, content?: Buffer) => void) {
  const chunks = from[Symbol.asyncIterator]();
  let rest = Buffer.alloc(0);
  const take = async (length: number) => {
    const taken = Buffer.allocUnsafe(length);
    for (let at = 0; at < length; ) {
      if (rest.length === 0) {
        const { value, done } = await chunks.next();
        if (done) throw new Error('The other process has ended.');
        rest = value;
      }
      const copied = rest.copy(taken, at);
      at += copied;
      rest = rest.subarray(copied);
    }
    return taken;
  };
  const listen = async () => {
    for (;;) {
      const head = await take(HEAD);
      const text = await take(head.readUInt32LE(0));
      const size = head.readDoubleLE(4);
      hear(JSON.parse(String(text)), size > 0 ? await take(size - 1) : undefined);
    }
  };
  listen().catch(() => {});
  to.on('error', () => {});

  return (message: Said, content?: Uint8Array): void => {
    const text = Buffer.from(JSON.stringify(message));
    const head = Buffer.alloc(HEAD);
    head.writeUInt32LE(text.length, 0);
    head.writeDoubleLE(content ? content.length + 1 : 0, 4);
    to.write(Buffer.concat([head, text]));
    if (content) to.write(content);
  };
}
