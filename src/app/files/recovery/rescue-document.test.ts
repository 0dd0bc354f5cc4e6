/*
 * Damages a drawing of 1000 boxes in two forms and checks how much of it comes back. As text it
 * goes straight to rescueDocument; packed, it goes through salvageZip and loadOrvandel, while
 * inflateDamaged is tried by itself on other data. The tests share plan and its text, so one that
 * needs fewer shapes has to copy before it deletes.
 */
import { deflateSync } from 'fflate';
import { expect, onTestFinished, test, vi } from 'vitest';
import { isEqual } from '../../core/equal.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { bytesOfText } from '../../lib/zip.ts';
import { loadOrvandel, saveOrvandel } from '../package/native-package.ts';
import { inflateDamaged } from './inflate-damaged.ts';
import { rescueDocument } from './rescue-document.ts';
import { salvageZip } from './salvage.ts';

const SHAPES = 1000;
const names = Array.from({ length: SHAPES }, (_, i) => `s${i + 1}`);
/**
 * The names hold quotes and a brace that is not closed, such as Shape "3" {9, so counting braces
 * without regard to strings would miss the end of a record.
 */
const plan = drawing(
  Object.fromEntries(names.map((id, i) => [id, box(i % 40, i / 40, 1, 1, `Shape "${i}" {${i * i}`)])),
);
plan.masters['a.b'] = { id: 'a.b', name: 'A', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' } };
plan.props.title = 'Plan';
// What is left of packed data after a wrong bit hangs on every letter in it, so that none may change from run to run.
plan.id = 'doc1';
plan.pages[0]!.id = 'page1';
plan.props.created = '2026-01-01T00:00:00.000Z';
const text = JSON.stringify(plan);

test('a whole document is read as it is', () => {
  expect(rescueDocument(text)).toEqual({ doc: JSON.parse(text), lost: 0 });
  // An empty list of pages counts as nothing found, though the text is sound JSON.
  expect(rescueDocument('{"v":1,"pages":[]}')).toBeUndefined();
});

test('a damaged shape takes no other with it', () => {
  // The key with its brace is 8 characters long, so the cut falls 52 characters into the record of
  // s500. The record of s501 is found by its own start, wherever the damaged one seems to end.
  const at = text.indexOf('"s500":{') + 60;
  const { doc, lost } = rescueDocument(`${text.slice(0, at)}"}]${text.slice(at)}`)!;
  const [page] = doc.pages as (typeof plan)['pages'];
  expect(lost).toBe(1);
  expect(Object.keys(page!.shapes)).toEqual(names.filter(id => id !== 's500'));
  expect(doc).toMatchObject({ props: { title: 'Plan' }, masters: plan.masters, nextId: plan.nextId });
});

test('members of a group that is gone stand on the page', () => {
  // The quote missing behind x makes s1 unreadable. Its id stays in root, and s2, whose parent has
  // no record now, is added behind it.
  const page = '{"id":"p","name":"P","bg":false,"shapes":{"s1":{"id":"s1","kind":"group","x:1},';
  const member = '"s2":{"id":"s2","kind":"shape","parent":"s1","x":1}},"root":["s1"]';
  expect(rescueDocument(`{"pages":[${page}${member}`)!.doc.pages).toMatchObject([{ root: ['s1', 's2'] }]);
});

test('one wrong bit costs nothing as a rule, and several a few shapes', async () => {
  const small = { ...plan, pages: [{ ...plan.pages[0]!, shapes: { ...plan.pages[0]!.shapes } }] };
  for (const id of names.slice(200)) delete small.pages[0]!.shapes[id];
  const bytes = await saveOrvandel(small);
  const whole = loadOrvandel(bytes).doc;
  const recovered = (...places: number[]) => {
    const damaged = bytes.slice();
    for (const place of places) damaged[Math.floor(place * bytes.length)]! ^= 4;
    return loadOrvandel(salvageZip(damaged)!.bytes).doc;
  };
  // The search for a bit ends after some seconds, in which a busy machine doesn't come far.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  onTestFinished(() => clock.mockRestore());
  const found = [0.2, 0.3, 0.4, 0.5, 0.6, 0.7].map(place => recovered(place));
  // At least four of the six places must give back an equal document.
  expect(found.filter(doc => isEqual(doc, whole)).length).toBeGreaterThan(3);
  expect(Object.keys(recovered(0.7, 0.8, 0.9).pages[0]!.shapes).length).toBeGreaterThan(130);
});

test('damaged data is unpacked as far as it makes sense', () => {
  const text = bytesOfText(Array.from({ length: 20_000 }, (_, i) => `${i * i}`).join());
  for (const level of [0, 1, 9] as const) {
    const packed = deflateSync(text, { level });
    expect(inflateDamaged(packed, 1e9).subarray(0, text.length)).toEqual(text);
    packed[packed.length >> 1]! ^= 8;
    // Only the length is compared, as letters behind the wrong bit may differ.
    expect(inflateDamaged(packed, 1e9).length).toBeGreaterThan(0.9 * text.length);
  }
  expect(inflateDamaged(deflateSync(text), 1000)).toHaveLength(1000);
});
