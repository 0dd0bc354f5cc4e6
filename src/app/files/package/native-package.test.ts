/*
 * Writes drawings into packages and reads them back, to pin down what survives, what is repaired
 * and what is refused. Sound documents go through `saveOrvandel`; records that are old, odd or
 * hostile are zipped by hand, so that they reach the loader as they are. Most cases read with
 * `loadOrvandel`, and some hold the asynchronous `openOrvandel` to the same outcome.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../../core/model/create.ts';
import { box } from '../../core/testing/drawing.ts';
import type { Doc } from '../../core/types/index.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { bytesOfText, readZip, textOfBytes, writeZip } from '../../lib/zip.ts';
import { loadOrvandel, openOrvandel, saveOrvandel } from './native-package.ts';

/** A drawing of as many boxes. */
function boxes(count: number) {
  const doc = newDoc();
  const page = doc.pages[0]!;
  for (let i = 1; i <= count; i++) {
    page.shapes[`s${i}`] = box(i % 70, i / 70, 1, 1, `Grüße 你好 ${i}`)(`s${i}`, page);
    page.root.push(`s${i}`);
  }
  // The counter has to stand above the highest shape id, since loading raises a lower one and the
  // document would not come back equal: one box is s1, so 2.
  doc.nextId = count + 1;
  return doc;
}

const picture = (mime: string, ...bytes: number[]) => bytesToDataUrl(Uint8Array.from(bytes), mime);

test('a drawing with its pictures comes back as it was', async () => {
  const doc = boxes(1);
  doc.assets = {
    img1: { mime: 'image/png', data: picture('image/png', 1, 2, 3), name: 'one.png' },
    img2: { mime: 'image/svg+xml', data: picture('image/svg+xml', 4), source: picture('image/emf', 5, 6) },
    img3: { mime: 'image/x-icon', data: picture('image/x-icon', 7) },
    '../up': { mime: 'image/gif', data: picture('image/gif', 8), name: 'odd id' },
  };
  const bytes = saveOrvandel(doc, Uint8Array.of(9));
  // The names come from the asset ids and types: a type without a known extension gets "bin", a
  // source lies beside its picture as ".src", and an id with dots and a slash is escaped so that
  // it stays one name within media.
  expect(Object.keys(readZip(bytes))).toEqual([
    'media/img1.png',
    'media/img2.svg',
    'media/img2.src.emf',
    'media/img3.bin',
    'media/%2E%2E%2Fup.gif',
    'document.json',
    'thumbnail.png',
    'mimetype',
  ]);
  const loaded = loadOrvandel(bytes);
  expect(loaded.doc).toEqual(JSON.parse(JSON.stringify(doc)));
  expect(loaded.thumbnail).toEqual(Uint8Array.of(9));
  expect(await openOrvandel(bytes)).toEqual(loaded);
});

test('a picture whose address has a parameter keeps its bytes', () => {
  const doc = newDoc();
  // This address is percent-encoded text instead of Base64, so saving has to decode %3C and %3E to
  // get the bytes of the picture.
  doc.assets = { a: { mime: 'image/svg+xml', data: 'data:image/svg+xml;charset=utf-8,%3Csvg/%3E' } };
  expect(textOfBytes(readZip(saveOrvandel(doc))['media/a.svg']!)).toBe('<svg/>');
});

const packed = (record: unknown) => writeZip({ 'document.json': JSON.stringify(record) });

test('an old document gets what today’s have, and a counter above its shapes', () => {
  // Of these ids only s41 ends in a number, which lifts the counter from 7 to 42; sx counts for
  // nothing.
  const page = { id: 'p', name: 'Page-1', shapes: { s41: { id: 's41' }, sx: { id: 'sx' } }, root: ['s41', 'sx'] };
  const { doc } = loadOrvandel(
    packed({ id: 'd', nextId: 7, pages: [page], assets: { a: { data: 'media/gone.png' } } }),
  );
  expect(doc).toMatchObject({ nextId: 42, masters: {}, recordsets: [], theme: { id: 'orvandel', variant: 0 } });
  expect(doc.pages[0]).toMatchObject({ layers: [], guides: [], comments: [], layout: {} });
  // The package holds no such file, so the picture stays as an empty entry, with its type taken
  // from the ending of the path.
  expect(doc.assets.a).toEqual({ mime: 'image/png', data: '' });
});

test('parts that are something else than they should be take nothing else with them', () => {
  const page = { id: 'p', name: 'Page-1', shapes: [], root: 'x', layers: {} };
  const odd = { id: 7, nextId: 'x', props: 'abc', theme: null, units: {}, stencils: [5, 'basic'], solutions: 'uml' };
  // Each wrong part falls back by itself: the counter becomes 1, and the list of stencils loses
  // the 5 but keeps "basic".
  const { doc } = loadOrvandel(packed({ ...odd, pages: [page], assets: { a: null, b: { data: 5 } } }));
  expect(loadOrvandel(packed({ pages: [{ ...page, shapes: { s1: null } }] })).doc.pages[0]!.shapes).toEqual({});
  expect(doc).toMatchObject({ nextId: 1, props: {}, units: 'us', stencils: ['basic'], solutions: [], assets: {} });
  expect(doc.pages).toEqual([expect.objectContaining({ name: 'Page-1', shapes: {}, root: [], layers: [] })]);
});

test('shapes may be called as what every object has, and find each other', () => {
  const shape = (name: string) => ({ kind: 'shape', name, x: 1, y: 1, w: 1, h: 1 });
  const line = { kind: 'line', conn: { begin: { shape: 'constructor' }, end: { shape: 'valueOf' } } };
  // `Object.fromEntries` makes `__proto__` a property of its own, which JSON then writes; in an
  // object literal, that key would set the prototype instead.
  const shapes = Object.fromEntries([
    ['__proto__', shape('One')],
    ['constructor', shape('Two')],
    ['l', { ...shape('Line'), ...line }],
  ]);
  const page = { id: 'p', name: 'Page-1', shapes, root: ['__proto__', 'constructor', 'l'] };
  const { doc, warnings } = loadOrvandel(packed({ pages: [page] }));
  const { shapes: read, root } = doc.pages[0]!;
  expect([root.map(id => read[id]!.name), warnings]).toEqual([['One', 'Two', 'Line'], []]);
  const { begin, end } = read.l!.conn!;
  // No shape is called valueOf, so the lookup must find nothing; on an ordinary object it would
  // give the inherited function.
  expect([read[begin!.shape]?.name, read[end!.shape]]).toEqual(['Two', undefined]);
});

test('a document of blanks is refused before it fills the memory, and files that nobody names are not unpacked', async () => {
  const text = bytesOfText(JSON.stringify({ pages: [{}] }));
  // JSON allows spaces after its end, so these 40 MiB are still a valid document and only their
  // unpacked size can be the reason to refuse them.
  const blanks = new Uint8Array(40 << 20).fill(32);
  blanks.set(text);
  const bytes = writeZip({ 'document.json': blanks });
  expect(() => loadOrvandel(bytes)).toThrow('too large');
  await expect(openOrvandel(bytes)).rejects.toThrow('too large');
  // The last directory header in the package belongs to `other`, and its checksum starts 16 bytes
  // into it; document.json stays intact.
  const more = writeZip({ 'document.json': text, other: 'Nobody needs this.' });
  // The checksum of the other file is wrong: whoever reads it fails.
  more[textOfBytes(more, true).lastIndexOf('PK\x01\x02') + 16]! ^= 1;
  expect(loadOrvandel(more).doc.pages).toHaveLength(1);
});

test.each([
  ['a drawing from the future', packed({ format: 2, pages: [{}] }), 'newer version of Orvandel'],
  ['another kind of package', writeZip({ 'word/document.xml': '<x/>' }), 'document.json is missing'],
  ['a drawing without pages', packed({ pages: [] }), 'it has no pages'],
  ['a damaged file', bytesOfText('PK nonsense'), 'damaged or incomplete'],
])('%s is refused', (_name, bytes, message) => {
  expect(() => loadOrvandel(bytes)).toThrow(message);
});

test('groups that are nested deeper than a window can draw are refused in plain words', () => {
  const doc = newDoc();
  // Each group holds just the next one, which makes 20,000 levels where loading allows 500. The
  // shapes lie side by side in the record, so the JSON itself isn't nested deeply, and saving
  // succeeds before loading refuses.
  const shapes = Object.fromEntries(
    Array.from({ length: 20_000 }, (_, i) => [
      `s${i}`,
      { id: `s${i}`, kind: 'group', name: '', x: 1, y: 1, w: 1, h: 1, children: i < 19_999 ? [`s${i + 1}`] : [] },
    ]),
  );
  const deep = { ...doc, pages: [{ ...doc.pages[0]!, shapes, root: ['s0'] }] } as Doc;
  expect(() => loadOrvandel(saveOrvandel(deep))).toThrow('too many levels');
});
