import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { DataRow } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rowHomes } from '../../data/recordsets/row-homes.ts';
import { standInRack } from './keep-in-rack.ts';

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

function deviceFor({ cells }: DataRow): string {
  const values = Object.values(cells).filter(value => value.length <= LONGEST_KIND);
  return DEVICES.find(([word]) => values.some(value => word.test(value)))?.[1] ?? 'server1';
}

/** Rows that are dropped on a rack become devices in its free units, from the pointer down. */
rowHomes.push((page, at) => {
  const rack = page.root
    .map(id => page.shapes[id]!)
    .findLast(shape => shape.sol?.rack && takesPart(page, shape) && pointInRect(shapeBounds(page, shape), at));
  if (!rack) return undefined;
  return {
    masterFor: (row, usual) => (usual.sol?.rackU ? usual : (builtinMaster(`rack.${deviceFor(row)}`) ?? usual)),
    place(doc, draft, shape) {
      const now = plain(draft);
      standInRack(doc, draft, now, now.shapes[shape.id]!, at.y);
    },
  };
});
