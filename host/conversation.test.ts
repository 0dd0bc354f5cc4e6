/*
 * Sends four messages into one stream, then feeds the bytes in small pieces to a second end that
 * listens.
 */
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { converse } from './conversation.ts';

test('messages arrive whole and in their order, however the way between cuts them', async () => {
  const [there, cut] = [new PassThrough(), new PassThrough()];
  const heard: [unknown, string?][] = [];
  converse<string, never>(cut, new PassThrough(), (message, content) => heard.push([message, content?.toString()]));
  const tell = converse<never, unknown>(new PassThrough(), there, () => {});
  tell('Grüße');
  tell({ id: 1 }, Buffer.from('content'));
  // Empty content isn't none: the head says 0 + 1 for it, so it is heard as ''.
  tell([], new Uint8Array());
  tell('last', Buffer.from('x'.repeat(50)));
  const all = there.read() as Buffer;
  // Seven bytes are fewer than a head's twelve, so each head arrives in pieces.
  for (let at = 0; at < all.length; at += 7) cut.write(all.subarray(at, at + 7));
  await expect.poll(() => heard).toHaveLength(4);
  expect(heard).toEqual([
    ['Grüße', undefined],
    [{ id: 1 }, 'content'],
    [[], ''],
    ['last', 'x'.repeat(50)],
  ]);
});
