import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { DataRow, Master, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rowHomes } from '../../data/recordsets/row-homes.ts';
import { heightOfUnit } from '../../generators/network/rack.ts';
import { standInRack } from './keep-in-rack.ts';
import { namedPlace } from './named-place.ts';

/** What rows call devices, and the masters for these. */
const DEVICES: readonly (readonly [word: RegExp, master: string])[] = [
  [/\bfirewall\b/i, 'firewall1'],
  [/\bkvm\b/i, 'kvm1'],
  [/\bpatch\b/i, 'patch1'],
  [/\brouter\b/i, 'router1'],
  [/\bswitch\b/i, 'switch1'],
  [/\bups\b/i, 'ups2'],
  [/\bpdu\b/i, 'pdu1'],
  [/\btape\b/i, 'tape4'],
  [/\b(?:storage|nas|san)\b/i, 'storage3'],
];

/** Longer texts are remarks, which may name other devices. */
const LONGEST_KIND = 30;

/** Devices that are drawn in several heights. */
const HEIGHTS = [1, 2, 3, 4];

function deviceFor(row: DataRow): Master | undefined {
  const values = Object.values(row.cells).filter(value => value.length <= LONGEST_KIND);
  const usual = DEVICES.find(([word]) => values.some(value => word.test(value)))?.[1] ?? 'server1';
  const { units } = namedPlace(row);
  const asHigh = HEIGHTS.includes(units!) ? builtinMaster(`rack.${usual.replace(/\d$/, String(units))}`) : undefined;
  return asHigh ?? builtinMaster(`rack.${usual}`);
}

/** Makes a new device of a draft page as high as its row says. */
function setUnits(device: Shape, units: number | undefined): void {
  const old = device.sol?.rackU;
  if (!old || !units || units === old) return;
  device.h = (device.h / old) * units;
  device.sol!.rackU = units;
  const field = device.data?.find(({ key }) => key === 'RackUnits');
  if (field) field.value = String(units);
}

/** Rows that are dropped on a rack become devices in the units that they name, or in free ones from the pointer down. */
rowHomes.push((page, at) => {
  const rack = page.root
    .map(id => page.shapes[id]!)
    .findLast(shape => shape.sol?.rack && takesPart(page, shape) && pointInRect(shapeBounds(page, shape), at));
  if (!rack) return undefined;
  return {
    masterFor: (row, chosen) => (chosen?.sol?.rackU ? chosen : deviceFor(row)),
    place(doc, draft, shape, row) {
      const { unit, units } = namedPlace(row);
      setUnits(shape, units);
      const top = unit === undefined ? undefined : heightOfUnit(rack, unit + (shape.sol?.rackU ?? 1) - 1);
      const now = plain(draft);
      const device = now.shapes[shape.id]!;
      if (top === undefined) standInRack(doc, draft, now, device, at.y);
      else standInRack(doc, draft, now, { ...device, x: rack.x, y: top + device.h / 2 });
    },
  };
});
