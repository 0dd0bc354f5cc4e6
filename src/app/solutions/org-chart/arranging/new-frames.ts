import { pointInRect, rectsIntersect } from '../../../core/geometry/rect.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { setContainer } from '../../../core/pages/containers.ts';
import { dropHooks, settledHooks } from '../../../core/registries/hooks.ts';
import { store } from '../../../core/store/store.ts';
import type { Page } from '../../../core/types/index.ts';
import { update } from '../../../core/update.ts';
import { allReports, orgShapes } from '../positions.ts';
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

/** The people around whom a frame was dropped: the team of who is under its middle, else all who lie in it. */
function peopleUnder(page: Page, id: string): string[] {
  const frame = page.shapes[id]!;
  const box = shapeBounds(page, frame);
  const cards = orgShapes(page);
  const manager = cards.findLast(one => pointInRect(shapeBounds(page, page.shapes[one]!), frame));
  if (manager === undefined) return cards.filter(one => pointInRect(box, page.shapes[one]!));
  return [manager, ...allReports(page, manager).filter(one => !page.shapes[one]!.hidden)];
}

// A frame that is dropped on a team is put around it.
dropHooks.add((id, master) => {
  if (master.id !== 'org.teamFrame' || !store.docPage.shapes[id]) return;
  const now = store.docPage;
  const people = peopleUnder(now, id);
  if (people.length === 0) return;
  const around = new Set(people);
  const inner = framesOn(now).filter(frame => frame.id !== id && [...frame.people].every(one => around.has(one)));
  const held = new Set(inner.flatMap(frame => [...frame.people]));
  store.exec(
    master.name,
    (doc, page) => {
      const { cont, memberOf } = now.shapes[id]!;
      const cards = new Set(orgShapes(now));
      // People of other teams who lie in it have to go.
      for (const other of cont!.members)
        if (cards.has(other) && !around.has(other)) setContainer(page, other, memberOf);
      // What lies in frames within stays there.
      const outermost = inner.filter(frame => !inner.some(other => other.id === now.shapes[frame.id]!.memberOf));
      for (const member of [...people.filter(one => !held.has(one)), ...outermost.map(frame => frame.id)])
        setContainer(page, member, id);
      layoutOrgPage(doc, page);
    },
    { arranges: true },
  );
});
