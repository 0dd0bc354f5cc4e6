import { recalcHooks } from '../../core/registries/hooks.ts';
import { ladderWidth } from '../../generators/business/value-stream.ts';
import { resizeRight } from '../resize-down.ts';

/** The times of a value stream stand under their processes: a further step makes the ladder longer, and squeezes none. */
recalcHooks.add(({ before, base, page, changed }) => {
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    const [old, steps] = [was, now].map(shape => shape?.sol?.vsmTimeline?.steps?.length);
    if (!was || !now || old === undefined || steps === undefined || old === steps || was.w !== now.w) continue;
    resizeRight(page.shapes[id]!, ladderWidth(was, old, steps));
  }
});
