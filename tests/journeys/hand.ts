import type { Page } from 'playwright-core';
import type { Doc } from '../../src/app/core/types/index.ts';

export type Place = readonly [x: number, y: number];

/** A hand on the mouse in a window that shows a page; places are page inches. */
export class Hand {
  constructor(private readonly page: Page) {}

  /** Window pixels. */
  async at([x, y]: Place): Promise<Place> {
    return this.page.evaluate(
      place => {
        const { left, top } = document.querySelector('[data-testid=canvas]')!.getBoundingClientRect();
        const at = __qv.view.toScreen(place);
        return [left + at.x, top + at.y] as const;
      },
      { x, y },
    );
  }

  async click(place: Place, button: 'left' | 'right' = 'left'): Promise<void> {
    await this.page.mouse.click(...(await this.at(place)), { button });
  }

  async doubleClick(place: Place): Promise<void> {
    await this.page.mouse.dblclick(...(await this.at(place)));
  }
}

/** Puts a drawing in place of the window's at zoom 1, its page's corner in the canvas's. */
export async function show(page: Page, doc: Doc): Promise<Hand> {
  await page.waitForFunction(() => '__qv' in globalThis);
  await page.evaluate(doc => {
    const { store, view } = __qv;
    store.setDoc(doc);
    store.backstage = null;
    view.zoomTo(1);
    store.set('scroll', { x: 0, y: 0 });
  }, doc);
  return new Hand(page);
}
