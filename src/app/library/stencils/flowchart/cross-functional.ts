/*
 * Builds the four masters for cross-functional charts: a swimlane and a separator, each in a
 * horizontal and a vertical form. Their sol data marks each as a lane or a phase and gives its
 * direction as h or v. The option sets are merged by shallow spread, so a key written after the
 * spread replaces the shared one whole.
 */
import { genGeom, type MasterOptions, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';

/** What every lane that runs across the page has; its heading reads upwards. */
export const LANE: MasterOptions = {
  sol: { cff: 'lane', dir: 'h' },
  cont: { kind: 'swimlane', heading: 'left', headingSize: 0.4, margin: 0.1, autoResize: 'none' },
  quick: { c: 0, s: 0 },
  style: { block: { direction: 'vertical' } },
};

const LANE_WORDS = 'lane function pool band';

/**
 * The vertical separator adds a block style, so it spreads PHASE.style by hand; a bare style key
 * would drop the empty fill.
 */
const PHASE: MasterOptions = { kw: 'phase milestone', text: 'Phase', style: { fill: { type: 'none' } } };

/**
 * The vertical lane does not spread LANE, because its heading sits on top and its text must not be
 * turned by the block direction.
 */
export const crossFunctionalShapes = (): Master[] => [
  makeMaster('cff.swimlane', 'Swimlane', genGeom('swimlane'), 8, 1.5, { ...LANE, kw: LANE_WORDS, text: 'Function' }),
  makeMaster('cff.swimlaneV', 'Swimlane (vertical)', genGeom('swimlane', { vertical: true }), 1.75, 8, {
    kw: LANE_WORDS,
    text: 'Function',
    sol: { cff: 'lane', dir: 'v' },
    cont: { kind: 'swimlane', heading: 'top', headingSize: 0.4, margin: 0.1, autoResize: 'none' },
    quick: { c: 0, s: 0 },
  }),
  makeMaster('cff.separator', 'Separator', genGeom('separator'), 2, 6, { ...PHASE, sol: { cff: 'phase', dir: 'h' } }),
  makeMaster('cff.separatorV', 'Separator (vertical)', genGeom('separator', { vertical: true }), 6, 2, {
    ...PHASE,
    style: { ...PHASE.style, block: { direction: 'vertical' } },
    sol: { cff: 'phase', dir: 'v' },
  }),
];
