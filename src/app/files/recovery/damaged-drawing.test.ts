/*
 * Packs one seeded drawing, spoils its bytes in different ways and opens them through a stubbed
 * bridge. `fate` sorts the result of one file into four kinds and checks what the store and the
 * messages say for each; `fates` counts these kinds over many seeds. The stub hands out whatever
 * `file` holds at that moment, so `file` has to be set before each opening. Since the seeds are
 * fixed, a failing run can be repeated.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Bridge, MessageBoxOptions } from '../../../../host/bridge.ts';
import { newDoc } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Doc } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { readZip, textOfBytes, writeZip } from '../../lib/zip.ts';
import '../commands/index.ts';
import { openPath } from '../commands/open.ts';
import { saveOrvandel } from '../package/native-package.ts';
import { openRecovered } from './kept-copies.ts';

/** Numbers from 0 to 1, the same in each run. */
function random(seed: number): () => number {
  let state = seed;
  return () => {
    state += 0x6d2b79f5;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    // `^` gives a signed number, and `>>> 0` makes it 0 to 2 ** 32 - 1. So the result stays below
    // 1, and an index made from it stays inside the array.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

const noise = (size: number, next: () => number) => Uint8Array.from({ length: size }, () => 256 * next());

function sample(): Doc {
  const next = random(7);
  const shapes = Array.from({ length: 40 }, (_, i) => [`s${i + 1}`, box(i, 1, 1, 1, `Shape ${i} ${next()}`)] as const);
  const doc = drawing(Object.fromEntries(shapes));
  for (const id of ['img1', 'img2'])
    doc.assets[id] = { mime: 'image/png', data: bytesToDataUrl(noise(900, next), 'image/png'), name: id };
  return doc;
}

const saved = sample();
const whole = saveOrvandel(saved, noise(600, random(8)));

let file: Uint8Array;
let told: Partial<MessageBoxOptions>[];

beforeEach(() => {
  told = [];
  vi.spyOn(console, 'error').mockImplementation(() => {});
  setBridge({
    readFile: async () => file as Uint8Array<ArrayBuffer>,
    // `push` gives the new length, at least 1, so `&& 0` answers with the first button, such as
    // Recover.
    message: async options => told.push(options) && 0,
    addRecent: async () => [],
    recoverClear: async () => true,
  } satisfies Partial<Bridge>);
  store.setDoc(newDoc());
  store.toast = null;
});
afterEach(() => vi.restoreAllMocks());

/** What a drawing shows, without its id. */
const content = ({ id: _, ...doc }: Doc) => JSON.stringify(doc);
const loss = /left out|missing/;

/** Opens a damaged file as a user would who wants to recover it, and says what became of it. */
async function fate(bytes: Uint8Array): Promise<'opened' | 'recovered' | 'partly' | 'refused'> {
  file = bytes;
  told = [];
  store.toast = null;
  const before = store.doc;
  const opened = await openPath('/plan.orvandel');
  if (opened) {
    expect(content(store.doc)).toBe(content(saved));
    return 'opened';
  }
  expect(told.length).toBeGreaterThan(0);
  // Only identity tells a refusal: the drawing shown before, perhaps left by an earlier seed, has
  // to be the very same object.
  if (store.doc === before) {
    expect(told.at(-1)).toMatchObject({ type: 'error' });
    return 'refused';
  }
  expect(store).toMatchObject({ filePath: null, fileName: 'plan (Recovered)', dirty: true });
  // Losses have to be admitted in the toast; without such words the content must equal the saved
  // drawing in full.
  if (loss.test(store.toast!.text)) return 'partly';
  expect(content(store.doc)).toBe(content(saved));
  return 'recovered';
}

async function fates(count: number, damage: (next: () => number) => Uint8Array) {
  const found: Record<string, number> = {};
  for (let seed = 1; seed <= count; seed++) {
    const one = await fate(damage(random(seed)));
    found[one] = (found[one] ?? 0) + 1;
  }
  return found;
}

test('a bit that means nothing does no harm', async () => {
  const bytes = whole.slice();
  bytes[10]! ^= 1; // The time at which the first entry was written.
  expect(await fate(bytes)).toBe('opened');
});

test('a drawing whose text another program has spoiled is recovered without the shape', async () => {
  const files = readZip(whole);
  // NaN isn't JSON, so parsing fails although `writeZip` packs the text anew into a sound package.
  // The lazy match stops at the first x after s7 and leaves the other shapes alone.
  const text = textOfBytes(files['document.json']!).replace(/("s7":\{.*?"x":)[\d.]+/, '$1NaN');
  expect(await fate(writeZip({ ...files, 'document.json': text }))).toBe('partly');
  expect(told[0]).toMatchObject({ message: 'plan.orvandel is damaged.' });
  expect(store.docPage.root).toEqual(saved.pages[0]!.root.filter(id => id !== 's7'));
});

test('a drawing of which no shape is left is not said to be recovered', async () => {
  const files = readZip(whole);
  const text = textOfBytes(files['document.json']!);
  // The text ends before the first shape, so each page comes out empty and recovery ends in an
  // error.
  expect(await fate(writeZip({ ...files, 'document.json': text.slice(0, text.indexOf('"s1":')) }))).toBe('refused');
});

test('a drawing with changed bits is opened whole, or said to be damaged', async () => {
  const found = await fates(300, next => {
    const bytes = whole.slice();
    // One or two flips: 0.3 gives 1, 0.7 gives 2.
    for (let flips = Math.ceil(2 * next()); flips > 0; flips--) {
      const at = Math.floor(bytes.length * next());
      bytes[at]! ^= 1 << (8 * next());
    }
    return bytes;
  });
  // Some flips may hit bits without meaning, so 'opened' may occur as well, but these three must.
  expect(Object.keys(found).sort()).toEqual(expect.arrayContaining(['partly', 'recovered', 'refused']));
});

test('a drawing cut short is recovered as far as it goes', async () => {
  // Half of them lose only the last entries.
  const cut = (next: () => number) => (next() < 0.5 ? whole.length : 900) * next();
  const found = await fates(200, next => whole.subarray(0, whole.length - Math.ceil(cut(next))));
  // The list is exact here: a file that lacks its end must not pass as opened.
  expect(Object.keys(found).sort()).toEqual(['partly', 'recovered', 'refused']);
});

test('a damaged copy of unsaved work is recovered as other drawings are', async () => {
  // The last 30 bytes belong to the directory at the end of the ZIP, not to an entry's data, so
  // nothing of the drawing may be lost.
  file = whole.slice(0, -30);
  await openRecovered({ id: 'doc1', name: 'Plan.orvandel', path: '/copies/doc1.orvandel' });
  expect(told).toMatchObject([{ message: 'Plan.orvandel is damaged.' }]);
  // The name comes from the entry, not from doc1 in the path.
  expect(store).toMatchObject({ filePath: null, fileName: 'Plan (Recovered)', dirty: true });
  expect(content(store.doc)).toBe(content(saved));
});
