/*
 * Needs a real DOMParser: empty text, crossed tags, a second root and an unknown entity must each
 * throw.
 */
import { expect, test } from 'vitest';
import { parseXml } from './xml.ts';

test('a document that is not well formed is refused wherever the fault is', () => {
  expect(parseXml('<a><b>1</b></a>').documentElement.textContent).toBe('1');
  for (const text of ['', '<a><b></a>', '<a/><b/>', '<a>&nope;</a>'])
    expect(() => parseXml(text)).toThrow(/can't be read/);
});
