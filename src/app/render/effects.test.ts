import { expect, test } from 'vitest';
import { box, drawing } from '../core/testing/drawing.ts';
import type { Effects } from '../core/types/index.ts';
import { pageSvg } from './page-svg.tsx';

const drawn = (effects: Effects) => {
  const doc = drawing({ a: box(2, 2, 2, 1, { style: { effects } }) });
  return pageSvg(doc, doc.pages[0]!).svg;
};

test('each kind of bevel looks different from the others', () => {
  const kinds = 'circle relaxed cross cool angle soft convex slope divot riblet hard art'.split(' ');
  expect(new Set(kinds.map(kind => drawn({ bevel: { kind, size: 6 } }))).size).toBe(12);
});

test('a shadow inside falls within the outline, along the side that it is named for', () => {
  const svg = drawn({ shadow: { type: 'inner', dx: 3.6, dy: 0, blur: 4 } });
  expect(svg).toMatch(/<g clip-path="url\(#[^"]+-ic\)"[^>]*><path [^>]*transform="translate\(-0\.05 0\)"/);
});
