import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isEqual } from '../../core/equal.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { pointRules, writingRules } from '../../core/registries/rules.ts';
import { isConnector } from '../../core/routing/glued-lines.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isCoveredPoint, openingOf } from '../../generators/network/rack.ts';

/** Shows on the dark frame of a rack, on its devices and on paper. */
const CABLE = '#e07b39';

/** The racks in which the devices at the ends of a connector stand. */
function racksOf({ shapes }: Page, { conn }: Shape): Shape[] {
  const racks = [conn?.begin, conn?.end].flatMap(end => {
    const device = shapes[end?.shape ?? ''];
    const rack = device?.sol?.rackU ? shapes[device.glue2d?.shape ?? ''] : undefined;
    return rack?.sol?.rack ? rack : [];
  });
  return [...new Set(racks)];
}

// The unit numbers stand left of the opening.
writingRules.push((page, line) =>
  racksOf(page, line).map(rack => {
    const box = shapeBounds(page, rack);
    return { ...box, w: (box.w - openingOf(box.w)) / 2 };
  }),
);

pointRules.push((page, _, shape, point) => !isCoveredPoint(page, shape, point));

/** Whether nobody has chosen a colour for a line. */
function hasUsualColor({ style, master = '' }: Shape): boolean {
  const color = style?.line?.color;
  return color === undefined || isEqual(color, builtinMaster(master)?.style?.line?.color);
}

/** A cable that is plugged into a device in a rack gets a colour in which it can be seen there. */
recalcHooks.add(({ before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn) return;
  for (const id of changed) {
    const [was, line] = [before.shapes[id], base.shapes[id]];
    if (!line || !isConnector(line) || !hasUsualColor(line) || racksOf(base, line).length === 0) continue;
    if (was && racksOf(before, was).length > 0) continue;
    const shape = page.shapes[id]!;
    shape.style = { ...line.style, line: { ...line.style?.line, color: CABLE } };
  }
});
