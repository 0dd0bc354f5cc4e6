import type { Page, Shape } from '../../core/types/index.ts';
import { frameLanes, frameSeparators, isVertical } from './chart.ts';

/** The names of the phases, above the first of the lanes that run across the page. */
export const PHASE_NAMES = 0.3;

/** What a lane lacks at its upper edge, or at its left one, for the names of the phases. */
export const namesOver = (page: Page, frame: Shape, lane: Shape | undefined = frameLanes(page, frame)[0]): number =>
  !isVertical(frame) && frameLanes(page, frame)[0]?.id === lane?.id && frameSeparators(page, frame).some(p => !p.hidden)
    ? PHASE_NAMES
    : 0;
