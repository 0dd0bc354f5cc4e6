/*
 * Checks how roads and walls are drawn on small plans. Shapes go into the first page of a new
 * document with the ids s1, s2 and so on; then either the marking of the first road is computed
 * directly, or the page is rendered to SVG text. Patterns read numbers and paths from that text,
 * so they depend on the order of its attributes.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../../core/model/create.ts';
import type { Doc, PageLayout, Shape } from '../../core/types/index.ts';
import { renderContext } from '../context.ts';
import { renderShapes } from '../render-shape.tsx';
import { svgText } from '../svg-text.ts';
import type { Road } from './road.ts';
import { roadGeometry, roadMarkPath } from './road-marking.ts';

function plan(shapes: Partial<Shape>[], layout: PageLayout = {}): Doc {
  const doc = newDoc();
  const page = doc.pages[0]!;
  Object.assign(page.layout, layout);
  shapes.forEach((shape, i) => {
    const id = `s${i + 1}`;
    page.shapes[id] = { id, kind: 'line', name: '', x: 0, y: 0, w: 0, h: 0, conn: { route: 'straight' }, ...shape };
    page.root.push(id);
  });
  return doc;
}
const between = (x0: number, y0: number, x1: number, y1: number): Partial<Shape> => ({
  begin: { x: x0, y: y0 },
  end: { x: x1, y: y1 },
});
const road = (from: Partial<Shape>, t = 0.4, kind: Road['kind'] = 'road') => ({ ...from, sol: { road: { kind, t } } });

/** The marking of the first road among the others, as stretches from x to x. */
function marking(...roads: Partial<Shape>[]): string[] {
  const page = plan(roads).pages[0]!;
  const all = page.root.map(id => roadGeometry(page, page.shapes[id]!)!);
  // The road itself is among the others and is left out by identity, so both arguments must come
  // from the same array. A piece such as 0 1L1.77 1 then becomes 0..1.77.
  return roadMarkPath(all[0]!, all)
    .split('M')
    .slice(1)
    .map(part => part.replace(/(\S+) \S+?L.*?(\S+) \S+$/, '$1..$2'));
}

test('the marking of a road leaves room where others meet it', () => {
  const street = road(between(0, 1, 4, 1), 0.2);
  expect(marking(street)).toEqual(['0..4']);
  // Half the width of the crossing road, 0.2, and 0.03 of room leave a gap of 0.23 on either side
  // of 2.
  expect(marking(street, road(between(2, 0, 2, 2)))).toEqual(['0..1.77', '2.23..4']);
  expect(marking(street, road(between(4, 0, 4, 2)))).toEqual(['0..3.77']);
  // A side road that begins on the street's centre line ends there instead of crossing, so the
  // marking runs on.
  expect(marking(street, road(between(2, 1, 2, 3)))).toEqual(['0..4']);
  // Both ends lie 0.2 from the crossing road, and their cuts, up to 0.43 and from -0.03, cover the
  // whole length of 0.4.
  expect(marking(road(between(0, 1, 0.4, 1)), road(between(0.2, 0, 0.2, 2)))).toEqual([]);
});

const svgOf = (doc: Doc) => svgText(renderShapes(renderContext(doc, doc.pages[0]!), doc.pages[0]!.root));
const wall = { ...between(0, 1, 4, 1), sol: { wall: { t: 0.2 } } };

test.each([
  [undefined, 2, 0],
  ['reference', 2, 1],
  ['single', 1, 0],
])('walls of style %s', (wallStyle, lines, dashed) => {
  const svg = svgOf(plan([wall], { wallStyle }));
  expect(svg.match(/stroke="#\w+"/g)).toHaveLength(lines + dashed);
  expect(svg.match(/dasharray/g)?.length ?? 0).toBe(dashed);
});

test('a door clears its wall, unless the wall is a single line or gone', () => {
  const door: Partial<Shape> = {
    kind: 'shape',
    x: 2,
    y: 1,
    w: 1,
    h: 1,
    sol: { inWall: { id: 's1', at: 2 }, wallY: 1 },
  };
  const cut = /<rect x="0" y="([\d.]+)" width="1"/;
  // The wall's upper edge lies at 1 - 0.1 = 0.9, and the cleared rectangle has to begin a little
  // above it.
  expect(Number(cut.exec(svgOf(plan([wall, door])))?.[1])).toBeCloseTo(0.888, 2);
  expect(svgOf(plan([wall, door], { wallStyle: 'single' }))).not.toMatch(cut);
  expect(svgOf(plan([{ ...wall, hidden: true }, door]))).not.toMatch(cut);
});

test('walls and roads in a turned group are joined where its members stand', () => {
  const doc = plan([wall, { ...wall, begin: { x: 4, y: 1 }, end: { x: 4, y: 3 } }, road(between(0, 3, 4, 3))]);
  const page = doc.pages[0]!;
  for (const id of page.root) page.shapes[id]!.parent = 'g';
  // The middle of the group's box is at x and y, and the angle turns counter-clockwise, so a
  // member's point (x, y) lands at (y + 2, 7 - x): the corner (4, 1) of the walls becomes (3, 3).
  page.shapes.g = { id: 'g', kind: 'group', name: '', x: 3, y: 5, w: 4, h: 2, angle: 90, children: page.root };
  page.root = ['g'];
  const svg = svgOf(doc);
  expect(svg.match(/class="(walls|roads)"/g)).toEqual(['class="walls"', 'class="roads"']);
  // From the page into the group, which turns them back: the first wall runs upwards from (3, 7).
  expect(svg).toContain('transform="matrix(0 1 -1 0 7 -2)"');
  expect(svg).toContain('d="M3 7L3 3L5 3"');
});

test('walls that continue each other are one stretch; where three meet, the straightest go on', () => {
  const at = (x0: number, y0: number, x1: number, y1: number) => ({ ...wall, ...between(x0, y0, x1, y1) });
  const stretches = (...walls: Partial<Shape>[]) =>
    [
      ...svgOf(plan(walls, { wallStyle: 'single' })).matchAll(
        / d="([^"]+)" fill="none" stroke-width="[^"]+" stroke-linejoin/g,
      ),
    ].map(m => m[1]);
  expect(stretches(at(0, 0, 4, 0), at(4, 3, 4, 0), at(4, 3, 0, 0))).toEqual(['M0 0L4 0L4 3Z']);
  expect(stretches(at(2, 0, 4, 0), at(0, 0, 2, 0))).toEqual(['M0 0L2 0L4 0']);
  expect(stretches(at(2, 0, 2, 2), at(0, 0, 2, 0), at(2, 0, 4, 0))).toEqual([expect.any(String), 'M0 0L2 0L4 0']);
  // The square end of the second would show on the far side of the first.
  const [first, second] = stretches(at(0, 1, 4, 1), at(2, 1, 4, 3));
  expect([first, Number(/^M(\S+)/.exec(second!)![1]) > 2]).toEqual(['M0 1L4 1', true]);
  // Walls of 0.2 and 0.4 stay apart although they continue each other.
  expect(stretches(at(0, 0, 2, 0), { ...at(2, 0, 4, 0), sol: { wall: { t: 0.4 } } })).toHaveLength(2);
});
