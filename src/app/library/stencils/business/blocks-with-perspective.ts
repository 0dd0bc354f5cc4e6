/*
 * Makes the masters of solid-looking blocks and of the red point that their depth runs to. `block`
 * holds what the four blocks share, and the vanishing point is made apart, marked with `bpVanish`
 * and kept out of auto-connect.
 */
import { genGeom, makeDataField, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** A block that leads to the vanishing point of its page. */
    bp?: boolean;
    bpVanish?: boolean;
  }
}

/**
 * Depth stands here twice, as 0.2 in `sol` and as '20' percent in the data field, so change both
 * together.
 */
const block = (key: string, name: string, face: string, w: number, h: number, c: number): Master =>
  makeMaster(`bp.${key}`, name, genGeom('bpBlock', { face }), w, h, {
    quick: { c, s: 2 },
    sol: { bp: true, depth: 0.2 },
    data: [makeDataField('Depth', 'Depth (%)', 'number', '20')],
  });

const RED = '#c0392b';

export const blocksWithPerspective = (): Master[] => [
  block('block', 'Block', 'rect', 1.5, 1, 0),
  block('circle', 'Circle', 'ellipse', 1.2, 1.2, 1),
  block('wedge', 'Wedge', 'tri', 1.3, 1.1, 2),
  block('cross', 'Cross', 'cross', 1.3, 1.3, 3),
  makeMaster('bp.vanish', 'Vanishing Point', genGeom('bpVanish'), 0.3, 0.3, {
    style: { line: { color: RED, weight: 1 }, fill: { type: 'solid', color: RED } },
    beh: { noAutoConnect: true },
    sol: { bpVanish: true },
  }),
];
