/*
 * Checks what reading makes of odd records: single shapes through shapeRecord, and whole drawings
 * through docRecord, where ids, line ends and the note to the user come in.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../model/create.ts';
import type { Doc, Shape } from '../types/index.ts';
import { docRecord } from './doc.ts';
import { lossNote } from './loss-note.ts';
import { shapeRecord } from './shape.ts';

/**
 * The odd fields are spread last, so they replace the sound ones or add to them.
 */
const shape = (odd: object) => ({ id: 's1', kind: 'shape', name: 'Box', x: 1, y: 2, w: 3, h: 4, ...odd });

/**
 * Takes a new list each time, so places from one case don't show up in the next.
 */
function read(value: unknown): [found: Shape | undefined, lost: string[]] {
  const lost: string[] = [];
  return [shapeRecord(value, lost), lost];
}

test('a sound shape is the same object', () => {
  const sound = shape({
    text: { paras: [{ runs: [{ t: 'A', s: { highlight: null } }] }] },
    geom: { t: 'path', paths: [{ segs: [[0, 0, 0], [2, 0, 0, 1, 1, 1, 0], [3]] }] },
    conns: [{ x: 0, y: 1, dir: null }],
    sol: { collapsed: true, ink: { pts: [[1, 2]] } },
    later: { unknown: 1 },
    tip: undefined,
  });
  expect(read(sound)).toEqual([sound, []]);
  // Being equal isn't enough: a value with nothing wrong in it must not be copied. The unknown
  // field later and the undefined tip must not cause a copy either.
  expect(read(sound)[0]).toBe(sound);
});

// Each row holds a name, the odd fields, what they should become and the places reported. A point
// that lacks y is reported as 'begin', since the record around it goes as a whole.
test.each<[string, object, object, string[]]>([
  ['a plain text is what it says', { text: 'Start' }, { text: { paras: [{ runs: [{ t: 'Start' }] }] } }, []],
  ['numbers and texts that stand for each other', { w: '2.5', tip: 7 }, { w: 2.5, tip: '7' }, []],
  [
    'a field of a wrong kind',
    { style: { fill: { color: [1], type: 'solid' } } },
    { style: { fill: { type: 'solid' } } },
    ['style.fill.color'],
  ],
  ['a place that is none', { x: Infinity, begin: { x: 1 } }, { x: 0 }, ['x', 'begin']],
  [
    'an item of a list',
    { route: [{ x: 0, y: 0 }, 5, { x: 1, y: 1 }] },
    {
      route: [
        { x: 0, y: 0 },
        { x: 1, y: 1 },
      ],
    },
    ['route.1'],
  ],
  ['a point that others count on', { conns: [{ x: 'a', y: 1 }] }, { conns: [{ x: 0.5, y: 1 }] }, ['conns.0.x']],
  ['an outline of no kind', { geom: { t: 'constructor' } }, {}, ['geom']],
  [
    'a curve that lacks numbers',
    { geom: { t: 'path', paths: [{ segs: [[2, 1]] }] } },
    { geom: { t: 'path', paths: [{ segs: [] }] } },
    ['geom.paths.0.segs.0'],
  ],
  ['what a diagram type keeps', { sol: { rows: [1, -Infinity] } }, { sol: { rows: [1] } }, ['sol.rows.1']],
  ['nothing', { tip: null }, {}, []],
])('%s', (_name, odd, sound, lost) => {
  expect(read(shape(odd))).toEqual([shape(sound), lost]);
});

// The box has its middle at 2, 2 and is 2 wide and 0 high, so the missing end falls at 2 + 1 = 3,
// 2, while the given begin stays.
test('a line that lacks an end runs across its box, so that it can be moved', () => {
  const doc = newDoc();
  const line = shape({ id: 's1', kind: 'line', x: 2, y: 2, w: 2, h: 0, begin: { x: 1, y: 2 } });
  const page = { ...doc.pages[0]!, shapes: { s1: line } };
  const found = docRecord(JSON.parse(JSON.stringify({ ...doc, pages: [page] })), []) as Doc;
  expect(found.pages[0]!.shapes.s1).toMatchObject({ begin: { x: 1, y: 2 }, end: { x: 3, y: 2 } });
});

// Three places are lost: the tip of s1, the shape s2 and the second page. The note names the first
// and counts 2 more. The wrong id of s1 and the empty s3 are mended without a report.
test('shapes know their own ids, and the user hears what was left out', () => {
  const doc = newDoc();
  const page = { ...doc.pages[0]!, shapes: { s1: shape({ id: 's2', tip: [] }), s2: 5, s3: {} } };
  const lost: string[] = [];
  const found = docRecord(JSON.parse(JSON.stringify({ ...doc, pages: [page, null] })), lost) as Doc;
  expect(Object.values(found.pages[0]!.shapes).map(({ id, kind }) => [id, kind])).toEqual([
    ['s1', 'shape'],
    ['s3', 'shape'],
  ]);
  expect(lossNote(found, lost)).toEqual([
    "Some of this drawing couldn't be read and was left out: a setting of the shape Box, and 2 more.",
  ]);
});
