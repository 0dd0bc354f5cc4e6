import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isEqual } from '../../core/equal.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isConnector } from '../../core/model/glued-lines.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { cutRules, endRules, writingRules } from '../../core/registries/rules.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isCoveredPoint, openingOf, unitNumberAt } from '../../generators/network/rack.ts';

/** Shows on the dark frame of a rack, on its devices and on paper. */
const CABLE = '#e07b39';

/** The devices in racks at the ends of a connector. */
const devicesOf = ({ shapes }: Page, { conn }: Shape): { device: Shape; rack: Shape }[] =>
  [conn?.begin, conn?.end].flatMap(end => {
    const device = shapes[end?.shape ?? ''];
    const rack = device?.sol?.rackU ? shapes[device.glue2d?.shape ?? ''] : undefined;
    return device && rack?.sol?.rack ? { device, rack } : [];
  });

/** Inches that the numbers take at most. */
const NUMBER = 0.12;
/** Inches that a cable leaves free on both sides where it comes in between the unit numbers. */
const ENTRY = 0.04;

// The unit numbers stand left of the opening. A cable within a rack keeps off them; one from elsewhere comes in straight over
// that of its device, for which it is cut.
writingRules.push((page, line) => {
  const found = devicesOf(page, line);
  const isWithin = found.length === 2 && found[0]!.rack === found[1]!.rack;
  return found.flatMap(({ device, rack }, i) => {
    const box = shapeBounds(page, rack);
    const left = (box.w - openingOf(box.w)) / 2;
    if (isWithin) return i === 0 ? { ...box, w: left } : [];
    const w = Math.min(left, NUMBER);
    const column = { ...box, x: box.x + left - w, w };
    const { y, h } = shapeBounds(page, device);
    const at = y + h / 2;
    return [
      { ...column, h: at - ENTRY - box.y },
      { ...column, y: at + ENTRY, h: box.y + box.h - at - ENTRY },
    ];
  });
});

cutRules.push((page, line) => devicesOf(page, line).flatMap(({ device, rack }) => unitNumberAt(rack, device.y) ?? []));

endRules.push((page, _, shape, point) => !isCoveredPoint(page, shape, point));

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
    if (!line || !isConnector(line) || !hasUsualColor(line) || devicesOf(base, line).length === 0) continue;
    if (was && devicesOf(before, was).length > 0) continue;
    const shape = page.shapes[id]!;
    shape.style = { ...line.style, line: { ...line.style?.line, color: CABLE } };
  }
});
