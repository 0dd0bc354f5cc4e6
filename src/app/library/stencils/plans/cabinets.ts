/*
 * Lists kitchen cabinets as seen from above, each with its width, depth and path data in one
 * measure. Base cabinets use the factory's usual style, while the wall cabinets ask for the dashed
 * one, which tells the two apart where they overlap on a plan.
 */
import type { Master } from '../../../core/types/index.ts';
import { outlineOnly, planCircle, planRect } from './figures.ts';
import { DASHED_CABINET_STYLE, planMasterFactory } from './recipes.ts';

const cabinet = planMasterFactory('cab', 'cabinet kitchen storage floor plan');

/**
 * Corner units are a single closed path with a notch, so the fill leaves the notch open: the 36 by
 * 36 one is cut out from 0 to 24 across and from 24 to 36 down.
 */
export const cabinets = (): Master[] => [
  cabinet('base', 'Base Cabinet', 24, 24, [planRect(0, 0, 24, 24), 'M0 2H24']),
  cabinet('base36', 'Base Cabinet, 36 in', 36, 24, [planRect(0, 0, 36, 24), 'M18 2V24']),
  cabinet('drawer', 'Drawer Base', 18, 24, [planRect(0, 0, 18, 24), 'M0 2H18M9 2V24']),
  cabinet('sinkBase', 'Sink Base', 36, 24, [planRect(0, 0, 36, 24), 'M0 2H36M3 5L33 21']),
  cabinet('corner', 'Corner Base Cabinet', 36, 36, ['M0 0H36V36H24V24H0Z']),
  cabinet('lazySusan', 'Lazy Susan', 36, 36, ['M0 0H36V36H24V24H0Z', outlineOnly(planCircle(18, 18, 9))]),
  cabinet('tall', 'Tall Cabinet', 24, 24, [planRect(0, 0, 24, 24), 'M0 0L24 24M24 0L0 24'], {
    kw: 'tall pantry cabinet',
  }),
  cabinet('wall', 'Wall Cabinet', 30, 12, [planRect(0, 0, 30, 12)], { style: DASHED_CABINET_STYLE }),
  cabinet('wallCorner', 'Wall Corner Cabinet', 24, 24, ['M0 0H24V24H12V12H0Z'], { style: DASHED_CABINET_STYLE }),
  cabinet('wallMicro', 'Microwave Cabinet', 30, 15, [planRect(0, 0, 30, 15), 'M0 0L30 15'], {
    style: DASHED_CABINET_STYLE,
  }),
  cabinet('islandCab', 'Island Cabinet', 48, 36, [planRect(0, 0, 48, 36), 'M24 0V36']),
  cabinet('vanity', 'Vanity Cabinet', 30, 21, [planRect(0, 0, 30, 21), 'M15 0V21']),
  cabinet('filler', 'Filler', 3, 24, [planRect(0, 0, 3, 24)]),
  cabinet('endPanel', 'End Panel', 1, 24, [planRect(0, 0, 1, 24)]),
];
