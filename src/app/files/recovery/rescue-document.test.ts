import { expect, test } from 'vitest';
import { box, drawing } from '../../core/testing/drawing.ts';
import { loadOrvandel, saveOrvandel } from '../package/native-package.ts';
import { rescueDocument } from './rescue-document.ts';
import { salvageZip } from './salvage.ts';

const SHAPES = 1000;
const names = Array.from({ length: SHAPES }, (_, i) => `s${i + 1}`);
const plan = drawing(
  Object.fromEntries(names.map((id, i) => [id, box(i % 40, i / 40, 1, 1, `Shape "${i}" {${i * i}`)])),
);
plan.masters['a.b'] = { id: 'a.b', name: 'A', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' } };
plan.props.title = 'Plan';
const text = JSON.stringify(plan);

test('a whole document is read as it is', () => {
  expect(rescueDocument(text)).toEqual({ doc: JSON.parse(text), lost: 0 });
  expect(rescueDocument('{"v":1,"pages":[]}')).toBeUndefined();
});

test('a damaged shape takes no other with it', () => {
  const at = text.indexOf('"s500":{') + 60;
  const { doc, lost } = rescueDocument(`${text.slice(0, at)}"}]${text.slice(at)}`)!;
  const [page] = doc.pages as (typeof plan)['pages'];
  expect(lost).toBe(1);
  expect(Object.keys(page!.shapes)).toEqual(names.filter(id => id !== 's500'));
  expect(doc).toMatchObject({ props: { title: 'Plan' }, masters: plan.masters, nextId: plan.nextId });
});

test('members of a group that is gone stand on the page', () => {
  const page = '{"id":"p","name":"P","bg":false,"shapes":{"s1":{"id":"s1","kind":"group","x:1},';
  const member = '"s2":{"id":"s2","kind":"shape","parent":"s1","x":1}},"root":["s1"]';
  expect(rescueDocument(`{"pages":[${page}${member}`)!.doc.pages).toMatchObject([{ root: ['s1', 's2'] }]);
});

test('one wrong bit costs a few shapes and not the drawing', async () => {
  const bytes = await saveOrvandel(plan);
  const damaged = bytes.slice();
  damaged[Math.floor(0.6 * bytes.length)]! ^= 4;
  const salvage = salvageZip(damaged)!;
  const { doc } = loadOrvandel(salvage.bytes);
  expect(salvage.altered).toEqual(['document.json']);
  expect(Object.keys(doc.pages[0]!.shapes).length).toBeGreaterThan(900);
});
