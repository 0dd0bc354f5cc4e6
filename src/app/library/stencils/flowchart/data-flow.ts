/*
 * Builds the data flow diagram masters: five shapes that share one set of keywords, and a curved
 * connector with an end arrow. Shapes come from either a preset or a generated geometry, and the
 * two kinds of store differ by the gs flag.
 */
import { genGeom, makeLineMaster, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

const kw = 'data flow dfd';

/**
 * A textRect holds left, top, right and bottom edges as fractions of the shape, so [0.15, 0, 1, 1]
 * on a 1.5 wide store starts the text 0.225 in.
 */
export const dataFlowShapes = (): Master[] => [
  makeMaster('dfd.process', 'Process', presetGeom('ellipse'), 1, 1, { kw: `${kw} bubble` }),
  makeMaster('dfd.processGS', 'Process (Gane-Sarson)', genGeom('ganeProcess'), 1, 1.1, {
    kw,
    textRect: [0, 0.25, 1, 1],
  }),
  makeMaster('dfd.entity', 'External entity', presetGeom('rect'), 1.2, 0.7, {
    kw: `${kw} interactor`,
    quick: { c: 0, s: 2 },
  }),
  makeMaster('dfd.store', 'Data store', genGeom('dataStore'), 1.5, 0.45, {
    kw,
    quick: { c: 0, s: 1 },
    textRect: [0.15, 0, 1, 1],
  }),
  makeMaster('dfd.storeGS', 'Data store (Gane-Sarson)', genGeom('dataStore', { gs: true }), 1.5, 0.45, {
    kw,
    quick: { c: 0, s: 1 },
    textRect: [0.2, 0, 1, 1],
  }),
  makeLineMaster('dfd.flow', 'Data flow', 1, {
    kw: `${kw} connector`,
    conn: { route: 'curved', dynamic: true },
    style: { line: { endArrow: 4 } },
  }),
];
