/*
 * Gathers the snapping and glue functions into one object; most pass through unchanged, while two
 * are wrapped to take positional arguments and return plainer results.
 */
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { findGlue, fixedGlue } from './glue.ts';
import { glueToGuides } from './guide-glue.ts';
import { followGuides, guideLine, guidePoint, liveGuides } from './guides.ts';
import { snapBox } from './snap-box.ts';
import { snapFull } from './snap-point.ts';
import { layerAllows, type Purpose, snapTargets } from './targets.ts';

/** Snapping and glue under their names, for scripts. */
export const snap = {
  findGlue,
  fixedGlue,
  followGuides,
  glueToGuides,
  guideLine,
  guidePoint,
  layerAllows,
  liveGuides,
  snapBox,
  snapFull,
  // Of the full result only the point `p` is kept.
  snapPoint: (
    page: Page,
    p: Point,
    grid = true,
    exclude?: ReadonlySet<string>,
    from?: Point,
    skipGuide?: string,
  ): Point => snapFull(page, p, { grid, exclude, from, skipGuide }).p,
  // Drops the bounds; a missing `purpose` counts as 'snap'.
  snapTargets: (page: Page, rect: Rect, exclude: ReadonlySet<string> = new Set(), purpose?: Purpose): Shape[] =>
    snapTargets(page, rect, exclude, purpose).map(({ shape }) => shape),
};
