/*
 * Checks the finished engineering masters by dropping them into new documents and measuring the
 * geometry that results. The bare imports run the generator and stencil modules for their side
 * effects before any test asks the catalogue for a master. The broad tests collect the ids of
 * masters that break a rule and expect an empty list, so a failure names the culprits.
 */
import { expect, test } from 'vitest';
import { allStencils, builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { flattenPath } from '../../../core/geometry/path.ts';
import { distanceToPolyline } from '../../../core/geometry/polyline.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { newDoc } from '../../../core/model/create.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { shapeGeometry } from '../../../core/style/geometry.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { Master } from '../../../core/types/index.ts';
import '../../../generators/index.ts';
import '../index.ts';
import { gridPoints } from './kit.ts';

/**
 * Connectors are left out because they have no box to measure, and so are the engineering
 * dimensions, which share the category.
 */
const symbols = () =>
  allStencils()
    .filter(stencil => stencil.category === 'Engineering' && stencil.id !== 'dimEng')
    .flatMap(({ masters }) => masters)
    .filter(({ kind }) => kind === 'shape');

/** What a master draws when it is dropped, in inches. */
function dropped(master: Master) {
  const doc = newDoc();
  const shape = placeMaster(doc, doc.pages[0]!, master, 4, 4, {});
  const { paths, cxn, text } = shapeGeometry(doc, shape);
  // Paths with neither stroke nor tone draw nothing. If they stayed in, a wire ending on an
  // invisible edge would pass.
  const seen = paths.filter(({ stroke, tone }) => stroke || tone !== 'none');
  // A closed figure gets its first point again at the end; otherwise its last edge would be
  // missing from the distances.
  const lines = seen.flatMap(({ segs }) =>
    flattenPath(segs, 0.001).map(({ pts, closed }) => (closed ? [...pts, pts[0]!] : pts)),
  );
  return { lines, cxn, text };
}

test('wires end on the lines of all symbols', () => {
  const apart = symbols().flatMap(master => {
    const { lines, cxn } = dropped(master);
    // Points without a direction, such as the centre of a junction, need not lie on a line. The
    // others are fractions of the box and become inches here.
    const ends = cxn.filter(({ dir }) => dir).map(({ x, y }) => ({ x: x * master.w, y: y * master.h }));
    // A symbol that draws no lines gives Infinity and is therefore reported if it has such ends.
    const gaps = ends.map(end => Math.min(...lines.map(line => distanceToPolyline(end, line))));
    return gaps.some(gap => gap > 0.005) ? [master.id] : [];
  });
  expect(apart).toEqual([]);
});

test('no wire runs through the text beside a symbol', () => {
  const crossed = symbols().flatMap(master => {
    const { text } = dropped(master);
    // Connection points that are not a plain list are not checked here.
    if (!Array.isArray(master.conns)) return [];
    const runs = master.conns.some(({ x, y, dir }) => {
      // A little outside of the symbol.
      const [atX, atY] = [x * master.w + 0.08 * (dir?.x ?? 0), y * master.h + 0.08 * (dir?.y ?? 0)];
      // Only a probe strictly within the text counts, so a wire may run along its edge.
      return dir && atX > text.l && atX < text.r && atY > text.t && atY < text.b;
    });
    return runs ? [master.id] : [];
  });
  expect(crossed).toEqual([]);
});

test('connection points are given in the units of the grid', () => {
  // Across a grid of 40 by 48, L12 gives 12 / 48 = 0.25 down the left edge, while L24@4 moves
  // inwards to 4 / 40 = 0.1.
  expect(gridPoints(40, 48, 'L12 R36 T10 B20 L24@4')).toEqual([
    { x: 0, y: 0.25, dir: { x: -1, y: 0 } },
    { x: 1, y: 0.75, dir: { x: 1, y: 0 } },
    { x: 0.25, y: 0, dir: { x: 0, y: -1 } },
    { x: 0.5, y: 1, dir: { x: 0, y: 1 } },
    { x: 0.1, y: 0.5, dir: { x: -1, y: 0 } },
  ]);
});

test('tagged components carry their data, signals none', () => {
  const master = (id: string) => builtinMaster(id) as Master;
  const values = (id: string) => Object.fromEntries((master(id).data ?? []).map(({ key, value }) => [key, value]));
  // toMatchObject lets the master carry further fields; the empty Range must still be present.
  expect(values('pidi.panel')).toMatchObject({ Tag: 'PIC-100', TagPrefix: 'PIC', LoopNumber: '100', Range: '' });
  expect([values('pidv.relief').TagPrefix, master('pidv.relief').sol]).toEqual(['PSV', { pidKind: 'valve' }]);
  expect([master('pidl.electric').data, master('pidl.electric').sol]).toEqual([undefined, undefined]);
});

test.each([
  ['pidv.controlMotor', 'M'],
  ['pidv.solenoidV', 'S'],
  ['pidv.trap', 'T'],
])('a tag typed on %s leaves its letter there and stands below', (id, letter) => {
  const doc = newDoc();
  const valve = placeMaster(doc, doc.pages[0]!, builtinMaster(id)!, 5, 5, { text: 'XV-7' });
  const { text, extra } = shapeGeometry(doc, valve);
  // The fixed letter is drawn as an extra item, while the typed tag starts at or below the lower
  // edge of the valve.
  expect([extra?.items?.map(item => item.text), text.t >= valve.h]).toEqual([[letter], true]);
});

test('each line that is typed on a drawn table has a row of its own', () => {
  const rowsOf = (id: string) => {
    const doc = newDoc();
    const table = placeMaster(doc, doc.pages[0]!, builtinMaster(id)!, 5, 5);
    const { char, para } = effectiveStyle(doc, table, themeOf(doc));
    const { t, b } = shapeGeometry(doc, table).text;
    // The height in inches times 72 gives points, and size times line spacing is the height of one
    // row in points, so the quotient is the number of rows.
    return ((b - t) * 72) / (char.size! * para.lineSpacing!);
  };
  const tables = ['tb.revision', 'tb.approval', 'legend.revision', 'ann.revTable', 'tb.parts'];
  // The quotients are floating point numbers, hence closeTo instead of equality.
  expect(tables.map(rowsOf)).toEqual([5, 5, 5, 5, 6].map(rows => expect.closeTo(rows)));
});

test.each(['tb.revision', 'tb.parts'])('what is typed into the columns of a wider %s stays in them', id => {
  const doc = newDoc();
  // The width of 7 inches is passed in to show that the tabs follow the size of the placed table,
  // not that of the master.
  const table = placeMaster(doc, doc.pages[0]!, builtinMaster(id)!, 5, 5, { w: 7 });
  const { para } = effectiveStyle(doc, table, themeOf(doc));
  const { text, extra } = shapeGeometry(doc, table);
  // Items at the left edge of the text belong to the first column, which needs no tab. An item 1.5
  // inches further right needs one at 108 points.
  const columns = extra!.items.filter(({ x }) => x > text.l + 0.01).map(({ x }) => expect.closeTo(72 * (x - text.l)));
  expect(para.tabs!.map(({ pos }) => pos)).toEqual(columns);
});
