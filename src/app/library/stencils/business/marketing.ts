import { makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master, MasterPart, TextBlock } from '../../../core/types/index.ts';

/** A group of parts, whose places are fractions of its box. What is typed on it goes to the part that was clicked. */
const group = (key: string, name: string, w: number, h: number, sub: MasterPart[]): Master =>
  makeMaster(`mk.${key}`, name, { t: 'none' }, w, h, { sub, beh: { groupTextEdit: false } });

type More = Partial<MasterPart>;

const part = (geom: string | Geom, x: number, y: number, w: number, h: number, c: number, s: number, more?: More) => ({
  geom: typeof geom === 'string' ? presetGeom(geom) : geom,
  x,
  y,
  w,
  h,
  quick: { c, s },
  ...more,
});

/** The text stands in the part of the circle that no other one covers, in fractions of its box. */
const circleOfVenn = (
  text: string,
  c: number,
  x: number,
  y: number,
  w: number,
  h: number,
  textBlock: TextBlock,
): MasterPart =>
  part('ellipse', x, y, w, h, c, 2, {
    text,
    textBlock,
    style: { fill: { type: 'solid', color: `@accent${c}`, transparency: 0.35 } },
  });

/** A slice of a funnel, narrower at the bottom by `inset` hundredths on either side. */
const slice = (inset: number): Geom => pathGeom(100, 100, `M0 0H100L${100 - inset} 100H${inset}Z`);

/** A ring around what lies on it, with room for a text at its top. */
const ring = (size: number, s: number): MasterPart =>
  part(pathGeom(2, 2, 'M0 1A1 1 0 1 1 2 1A1 1 0 1 1 0 1Z'), 0.5, 0.5, size, size, 1, s, {
    style: { block: { vAlign: 'top', marginT: 8 } },
  });

const steps = (count: number) => Array.from({ length: count }, (_, i) => ({ i, text: `Step ${i + 1}` }));

export const marketing = (): Master[] => [
  group('venn2', 'Venn Diagram (2)', 3, 2, [
    circleOfVenn('A', 1, 0.36, 0.5, 0.62, 0.93, { x: 0.04, y: 0.15, w: 0.41, h: 0.7 }),
    circleOfVenn('B', 2, 0.64, 0.5, 0.62, 0.93, { x: 0.55, y: 0.15, w: 0.41, h: 0.7 }),
  ]),
  group('venn3', 'Venn Diagram (3)', 3, 2.8, [
    circleOfVenn('A', 1, 0.37, 0.36, 0.56, 0.6, { x: 0.06, y: 0.14, w: 0.42, h: 0.42 }),
    circleOfVenn('B', 2, 0.63, 0.36, 0.56, 0.6, { x: 0.52, y: 0.14, w: 0.42, h: 0.42 }),
    circleOfVenn('C', 3, 0.5, 0.64, 0.56, 0.6, { x: 0.14, y: 0.54, w: 0.72, h: 0.36 }),
  ]),
  group('pyramid', 'Pyramid', 3, 2.6, [
    part('triangle', 0.5, 0.175, 0.35, 0.35, 1, 3, { text: 'Top' }),
    part('trapezoid', 0.5, 0.51, 0.67, 0.32, 2, 3, { text: 'Middle', adj: { adj: 57692 } }),
    part('trapezoid', 0.5, 0.835, 1, 0.33, 3, 3, { text: 'Base', adj: { adj: 57692 } }),
  ]),
  group('funnel', 'Funnel', 3, 2.6, [
    part(slice(10), 0.5, 0.155, 1, 0.31, 1, 3, { text: 'Awareness' }),
    part(slice(12.8), 0.5, 0.485, 0.78, 0.31, 2, 3, { text: 'Interest' }),
    part(slice(22.2), 0.5, 0.83, 0.54, 0.34, 3, 3, { text: 'Decision' }),
  ]),
  group('cycle', 'Cycle', 3, 3, [
    // Behind the steps, once round from the first.
    part('circularArrow', 0.5, 0.5, 0.62, 0.62, 0, 1, {
      adj: { adj1: 6000, adj2: 1142319, adj3: 13700000, adj4: 17400000, adj5: 9000 },
    }),
    ...steps(4).map(({ i, text }) => {
      const angle = (i - 1) * (Math.PI / 2);
      return part('ellipse', 0.5 + 0.34 * Math.cos(angle), 0.5 + 0.34 * Math.sin(angle), 0.32, 0.32, i + 1, 3, {
        text,
      });
    }),
  ]),
  group('target', 'Target', 2.6, 2.6, [
    ring(1, 1),
    ring(0.7, 2),
    part('ellipse', 0.5, 0.5, 0.4, 0.4, 1, 4, { text: 'Goal' }),
  ]),
  group('swot', 'SWOT Analysis', 4, 3, [
    part('rect', 0.25, 0.25, 0.5, 0.5, 6, 2, { text: 'Strengths' }),
    part('rect', 0.75, 0.25, 0.5, 0.5, 2, 2, { text: 'Weaknesses' }),
    part('rect', 0.25, 0.75, 0.5, 0.5, 1, 2, { text: 'Opportunities' }),
    part('rect', 0.75, 0.75, 0.5, 0.5, 4, 2, { text: 'Threats' }),
  ]),
  group(
    'matrix',
    '2x2 Matrix',
    3,
    3,
    ['High / Low', 'High / High', 'Low / Low', 'Low / High'].map((text, i) =>
      part('roundRect', i % 2 ? 0.76 : 0.24, i < 2 ? 0.24 : 0.76, 0.48, 0.48, i + 1, 1, { text, adj: { adj: 8000 } }),
    ),
  ),
  group(
    'steps',
    'Steps',
    5,
    1,
    steps(4).map(({ i, text }) =>
      // Flat tips leave room for long words.
      part(i ? 'chevron' : 'homePlate', 0.137 + 0.242 * i, 0.5, 0.274, 1, i + 1, 3, {
        text,
        adj: { adj: 20000 },
        style: { char: { size: 11 }, block: { marginL: 1, marginR: 1 } },
      }),
    ),
  ),
  makeMaster('mk.callout', 'Quote Callout', presetGeom('wedgeRoundRectCallout'), 2, 1, {
    text: '“Quote”',
    quick: { c: 0, s: 1 },
  }),
  makeMaster('mk.price', 'Price Tag', pathGeom(10, 6, 'M0 0H7L10 3L7 6H0Z'), 1.4, 0.8, {
    text: '$99',
    quick: { c: 2, s: 3 },
  }),
];
