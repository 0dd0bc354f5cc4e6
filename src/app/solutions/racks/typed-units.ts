import { shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Shape } from '../../core/types/index.ts';
import { FRAME, MOST_UNITS, rackUnits } from '../../generators/network/rack.ts';
import { resizeDown } from '../resize-down.ts';
import { standInRack } from './keep-in-rack.ts';
import { devicesIn } from './mount.ts';

/** The rack units that the shape data of a rack or device name; nothing when that is no number of units. */
function namedUnits({ data }: Shape): number | undefined {
  const units = Number(data?.find(({ key }) => key === 'RackUnits')?.value || Number.NaN);
  return Number.isInteger(units) && units >= 1 && units <= MOST_UNITS ? units : undefined;
}

/** Lets the names on a draft shape, such as "Rack (24U)", say how many units it has now. */
function rename({ text, data }: Shape, was: number, units: number): void {
  const renamed = (name: string) => name.replace(new RegExp(`\\b${was}U\\b`, 'g'), `${units}U`);
  for (const { runs } of text?.paras ?? []) {
    for (const run of runs) if (renamed(run.t) !== run.t) run.t = renamed(run.t);
  }
  const name = data?.find(({ key }) => key === 'Name');
  if (name && renamed(name.value) !== name.value) name.value = renamed(name.value);
}

/** Racks and devices get as high as their shape data say; devices that don't fit any more find another place. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (!before || isGoingOn) return;
  for (const id of [...changed]) {
    const [was, is] = [before.shapes[id], base.shapes[id]];
    if (!was || !is?.sol || was.data === is.data) continue;
    const { rack, rackU } = is.sol;
    const units = rack || rackU ? namedUnits(is) : undefined;
    if (units === undefined || units === namedUnits(was)) continue;

    const shape = page.shapes[id]!;
    // A device that became another one has the new units in both places.
    const old = rack ? rackUnits(is.sol) : (was.sol?.rackU ?? rackU!);
    rename(shape, old, units);
    const misfits: string[] = [];
    if (rack) {
      const unit = (is.h - 2 * FRAME) / old;
      shape.sol!.rack!.units = units;
      const isOther = was.master !== is.master;
      // One that became another rack has its size already, about its middle.
      if (isOther && !is.angle) shape.y = was.y + (is.h - was.h) / 2;
      resizeDown(shape, 2 * FRAME + units * unit);
      const isBelow = ({ y, h, glue2d, sol }: Shape) =>
        isOther ? y + h / 2 > was.y - was.h / 2 + FRAME + units * unit + 1e-6 : glue2d!.point + sol!.rackU! > units;
      const devices = devicesIn(base, id);
      // Its slots have other numbers then: those that stay where they are come first.
      if (isOther) misfits.push(...devices.filter(device => !isBelow(device)).map(device => device.id));
      misfits.push(...devices.filter(isBelow).map(device => device.id));
    } else {
      shape.sol!.rackU = units;
      resizeDown(shape, (is.h / old) * units);
      if (is.glue2d) misfits.push(id);
    }
    for (const misfit of misfits) {
      changed.add(misfit);
      const now = edit.now();
      const device = now.shapes[misfit]!;
      const home = now.shapes[device.glue2d!.shape];
      // Looked for from within the rack, also when that ends above it now.
      if (!home) continue;
      const { y, h } = shapeBounds(now, home);
      standInRack(doc, page, now, { ...device, y: Math.min(device.y, y + h - device.h / 2) });
    }
  }
});
