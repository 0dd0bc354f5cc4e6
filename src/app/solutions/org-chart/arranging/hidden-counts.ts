import type { Page } from '../../../core/types/index.ts';
import { allReports, positionsOn } from '../positions.ts';

/** Lets each manager of a draft page whose team is hidden count all who are hidden below, at whatever level; `now` is the page. */
export function countHidden(page: Page, now: Page): void {
  for (const id of positionsOn(now)) {
    const { collapsed } = now.shapes[id]!.sol!;
    if (!collapsed) continue;
    const count = allReports(now, id).filter(report => now.shapes[report]!.hidden).length;
    if (count > 0 && count !== collapsed) page.shapes[id]!.sol!.collapsed = count;
  }
}
