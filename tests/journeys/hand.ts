import type { Page } from 'playwright-core';
import type { Doc } from '../../src/app/core/types/index.ts';

type Place = readonly [x: number, y: number];

/** A hand on the mouse in a window that shows a page, once it does; places are page inches. */
export async function handOn(page: Page) {
  await page.waitForFunction(() => '__qv' in globalThis);
  /** Window pixels. */
  const onScreen = ([x, y]: Place): Promise<Place> =>
    page.evaluate(
      place => {
        const { left, top } = document.querySelector('[data-testid=canvas]')!.getBoundingClientRect();
        const at = __qv.view.toScreen(place);
        return [left + at.x, top + at.y] as const;
      },
      { x, y },
    );
  const moveTo = async (place: Place, steps = 1) => page.mouse.move(...(await onScreen(place)), { steps });
  return {
    moveTo,
    async click(place: Place, button: 'left' | 'right' = 'left') {
      await page.mouse.click(...(await onScreen(place)), { button });
    },
    async doubleClick(place: Place) {
      await page.mouse.dblclick(...(await onScreen(place)));
    },
    /** Drags from the first place to the last, by way of the others. */
    async drag(from: Place, ...way: Place[]) {
      await moveTo(from);
      await page.mouse.down();
      for (const place of way) await moveTo(place, 8);
      await page.mouse.up();
    },
  };
}

/** Puts a drawing in place of the window's at zoom 1, its page's corner in the canvas's. */
export async function show(page: Page, doc: Doc) {
  const hand = await handOn(page);
  await page.evaluate(doc => {
    const { store, view } = __qv;
    store.setDoc(doc);
    store.backstage = null;
    view.zoomTo(1);
    store.set('scroll', { x: 0, y: 0 });
  }, doc);
  return hand;
}
