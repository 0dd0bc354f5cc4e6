import { rectsIntersect } from '../../../core/geometry/rect.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { settledHooks } from '../../../core/registries/hooks.ts';
import type { Page } from '../../../core/types/index.ts';
import { update } from '../../../core/update.ts';
import { orgShapes } from '../positions.ts';
import { type Frame, framesOn } from './frames.ts';
import { layoutOrgPage } from './layout.ts';

/** Whether a frame covers people or frames of a plain page that aren't in it. */
function coversOthers(page: Page, { id, people }: Frame): boolean {
  const box = shapeBounds(page, page.shapes[id]!);
  const cards = orgShapes(page).filter(one => !people.has(one));
  const frames = framesOn(page).flatMap(other => ([...other.people].some(one => people.has(one)) ? [] : other.id));
  return [...cards, ...frames].some(other => rectsIntersect(shapeBounds(page, page.shapes[other]!), box));
}

// A chart makes room for a new frame.
settledHooks.add((before, after) => {
  const crowded = after.pages.filter(page => {
    const was = before.pages.find(({ id }) => id === page.id);
    if (!was || was.shapes === page.shapes || framesOn(page).length === 0) return false;
    const old = new Set(framesOn(was).map(({ id }) => id));
    return framesOn(page).some(frame => frame.isWhole && !old.has(frame.id) && coversOthers(page, frame));
  });
  if (crowded.length === 0) return after;
  const ids = crowded.map(({ id }) => id);
  return update(after, doc => {
    for (const page of doc.pages) if (ids.includes(page.id)) layoutOrgPage(doc, page);
  });
});
