/*
 * Checks which elements of an OPML document parseOutline turns into lines, and at what depth.
 */
import { expect, test } from 'vitest';
import { parseOutline } from './outline-text.ts';

test('an OPML outline is read with its titles, and nothing beside it', () => {
  // The empty `text` falls back to the title `c`; the blank outline gives no line.
  const opml = `<?xml version="1.0"?><opml version="2.0"><head><title>No</title></head><body>
    <outline text="a &amp; b"><outline text="" title="c"/><other><outline text="no"/></other><outline text=" "/></outline>
    <outline text="d"/></body></opml>`;
  expect(parseOutline(opml)).toEqual([
    { text: 'a & b', depth: 0 },
    { text: 'c', depth: 1 },
    { text: 'd', depth: 0 },
  ]);
});
