/*
 * Makes the parts of a fishbone diagram: a complete diagram with sample causes, and loose pieces
 * to build one by hand. The complete one is drawn by a generator from the record in `sol`. The
 * loose pieces are fixed paths, whose text boxes and connection points are fractions worked out
 * from the path coordinates.
 */
import { genGeom, makeLineMaster, makeMaster, pathGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { point } from '../master-parts.ts';

/**
 * A straight line that is not dynamic. Primary and secondary causes differ just in length and
 * weight.
 */
const cause = (key: string, name: string, length: number, weight: number): Master =>
  makeLineMaster(`ce.${key}`, name, length, {
    kw: `fishbone ${name.toLowerCase()}`,
    text: 'Cause',
    conn: { route: 'straight', dynamic: false },
    style: { fill: { type: 'none' }, line: { color: '@dk1', weight } },
  });

/**
 * Keep paths and fractions in step. The head of Effect starts at x 72 of 100, so its text starts
 * at 0.72, and its middle, 86, gives the points at 0.86. In Category 1 the box is 14 of 50 high,
 * hence 0.28, and the bone ends at x 58 of 60, hence 0.967. Category 2 is the same upside down.
 */
export const causeAndEffectShapes = (): Master[] => [
  makeMaster('ce.diagram', 'Fishbone Diagram', genGeom('fishbone'), 9, 5, {
    kw: 'fishbone ishikawa cause effect root cause analysis',
    style: { line: { color: '@dk1', weight: 0.75 }, fill: { type: 'solid', color: '@lt1' }, char: { color: '@dk1' } },
    sol: {
      fishbone: {
        effect: 'Effect',
        categories: [
          { name: 'People', causes: ['Training', 'Staffing'] },
          { name: 'Methods', causes: ['Procedure', 'Handoffs'] },
          { name: 'Machines', causes: ['Maintenance'] },
          { name: 'Materials', causes: ['Supplier', 'Quality'] },
          { name: 'Measurement', causes: ['Accuracy'] },
          { name: 'Environment', causes: ['Noise', 'Lighting'] },
        ],
      },
    },
  }),
  makeMaster('ce.effect', 'Effect', pathGeom(100, 30, 'M0 15H72', 'M72 2H100V28H72Z'), 4, 0.9, {
    kw: 'fishbone effect spine head problem',
    text: 'Effect',
    textRect: [0.72, 0.07, 1, 0.93],
    conns: [point(0.86, 0.067, 'up'), point(1, 0.5, 'right'), point(0.86, 0.933, 'down'), point(0, 0.5, 'left')],
  }),
  makeMaster('ce.category1', 'Category 1', pathGeom(60, 50, 'M0 0H60V14H0Z', 'M30 14L58 50'), 1.4, 1.2, {
    kw: 'fishbone category bone',
    text: 'Category',
    textRect: [0, 0, 1, 0.28],
    conns: [point(0.5, 0, 'up'), point(1, 0.14, 'right'), point(0.967, 1, 'down'), point(0, 0.14, 'left')],
  }),
  makeMaster('ce.category2', 'Category 2', pathGeom(60, 50, 'M0 36H60V50H0Z', 'M30 36L58 0'), 1.4, 1.2, {
    kw: 'fishbone category bone',
    text: 'Category',
    textRect: [0, 0.72, 1, 1],
    conns: [point(0.967, 0, 'up'), point(1, 0.86, 'right'), point(0.5, 1, 'down'), point(0, 0.86, 'left')],
  }),
  cause('primary', 'Primary Cause', 1.25, 1),
  cause('secondary', 'Secondary Cause', 0.9, 0.75),
];
