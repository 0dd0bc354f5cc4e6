/*
 * Draws floor plans of building services and a workshop on a `StarterBuilder`. Each starter
 * outlines its room or rooms and then places symbols in them; only the plumbing plan goes on to
 * connect some of these. Coordinates are page inches at the template's own scale. `withStarter`
 * rescales and centres the result afterwards, so the distances between shapes matter more than
 * their place on the page.
 */
import type { StarterBuild } from '../template.ts';
import { furnish, type Item, room } from './plans.ts';

/**
 * Gives one item for each place, in the same order and without options, so a symbol that needs a
 * size or an angle is written out as its own item.
 */
const each = (master: string, places: readonly (readonly [x: number, y: number])[]): Item[] =>
  places.map(([x, y]) => [master, x, y]);

/**
 * The two rooms share the wall at x = 4.75, so moving it means changing both outlines and the
 * outlet at x = 4.55 beside it.
 */
export const electricalPlan: StarterBuild = b => {
  room(b, 'Office', [0.75, 1.25, 4.75, 6.75]);
  room(b, 'Break Room', [4.75, 1.25, 7.75, 6.75]);
  furnish(b, [
    ...each('elec.duplex', [
      [0.95, 2.6],
      [0.95, 5.2],
      [3.6, 6.55],
      [4.55, 3.2],
      [5.6, 6.55],
      [7.55, 4],
    ]),
    ...each('elec.ceiling', [
      [1.75, 2.75],
      [3.75, 2.75],
      [1.75, 5],
      [3.75, 5],
    ]),
    ...each('elec.fluorescent', [
      [6.25, 2.75],
      [6.25, 5],
    ]),
    ['elec.switch', 1.85, 6.5],
    ['elec.switch3', 6.75, 6.5],
    ['elec.gfci', 6.8, 1.45],
    ['elec.data', 2.25, 1.45],
    ['elec.phone', 3.25, 1.45],
    ['elec.wifi', 1.75, 3.9],
    ['elec.smoke', 6.25, 3.3],
    ['elec.panel', 7.4, 1.42],
    ['fp.door', 2.65, 6.375],
    ['fp.door', 6.25, 6.375],
    ['legend.symbols', 9.4, 2.2],
  ]);
};

/**
 * The ducts are sized to touch. The corridor's, 5.8 wide about x = 5.45, starts at 2.55, where the
 * air handler ends. Its upper side is at y = 5.8 - 0.2 = 5.6. A branch is 3.325 long and turned by
 * 90 degrees, so it runs from y = 5.6 up to 2.275, the upper side of the room's duct at 2.4 -
 * 0.125. `left` is the left edge of each office.
 */
export const hvacPlan: StarterBuild = b => {
  room(b, 'Office 101', [1, 1.25, 5, 5.25]);
  room(b, 'Office 102', [5, 1.25, 9, 5.25]);
  room(b, 'Corridor', [1, 5.25, 9, 7.25]);
  furnish(b, [
    ['hvac.ductRect', 5.45, 5.8, { w: 5.8, h: 0.4 }],
    ['hvac.ahu', 2, 5.8, { w: 1.1, h: 0.75 }],
    ...[1, 5].flatMap((left): Item[] => [
      // From the corridor's duct to the upper side of the room's own, which ends at it.
      ['hvac.ductRect', left + 3.2, 3.9375, { w: 3.325, h: 0.3, angle: 90 }],
      ['hvac.ductRect', left + 2, 2.4, { w: 2.1, h: 0.25 }],
      ['hvac.supply', left + 0.95, 2.4],
      ['hvac.supply', left + 2.15, 2.4],
      ['hvac.return', left + 2, 4.4],
      ['hvac.thermostat', left + 0.3, 4.6],
    ]),
    ['hvac.exhaustFan', 8.4, 6.8],
  ]);
};

export const plumbingPlan: StarterBuild = b => {
  room(b, 'Bath', [1, 1.25, 4.5, 4.5]);
  room(b, 'Kitchen', [4.5, 1.25, 8.5, 7.5], { x: 7.25, y: 3.5 });
  room(b, 'Utility', [1, 4.5, 4.5, 7.5]);
  const toilet = b.add('bath.toilet', 1.5, 1.7);
  const basin = b.add('bath.sink', 2.6, 1.54);
  b.add('bath.tub', 3.75, 4.1);
  // This counter spans x = 5 to 7.5, and the kitchen sink at x = 6 is placed within it.
  b.add('bath.counter', 6.25, 1.62, undefined, { w: 2.5 });
  const sink = b.add('bath.kitchenSink', 6, 1.6);
  b.add('appl.dishwasher', 7.1, 1.62);
  const heater = b.add('appl.waterHeater', 1.55, 5.05);
  const meter = b.add('plumb.waterMeter', 1.25, 7.1);
  const washer = b.add('appl.washer', 2.55, 5.05);
  const tub = b.add('bath.laundryTub', 3.6, 5);
  b.add('plumb.floorDrain', 2.75, 6.4);
  b.add('plumb.cleanout', 4.1, 7.1);
  // Cold lines start at the meter and also feed the heater, from which the hot lines of the next
  // loop start. No points are given, so the pipes are glued to whole shapes.
  for (const fixture of [heater, toilet, tub]) b.connect(meter, fixture, '', { master: 'plumb.cold' });
  for (const fixture of [basin, sink, washer]) b.connect(heater, fixture, '', { master: 'plumb.hot' });
};

/** Ceiling tiles are half an inch wide on paper. */
const column = (n: number) => 1.75 + 0.5 * n;

/**
 * Columns 0 to 15 have their middles at x = 1.75 to 9.25, so the tiles reach from 1.5 to 9.5 and
 * the walls stand 0.0625 outside them. Lights, sprinklers and vents take their x from `column` to
 * stay in the middle of a tile.
 */
export const ceilingPlan: StarterBuild = b => {
  b.text(5.5, 1.6, 'Open Office', 12, 3, true);
  // Its walls stand around the ceiling tiles.
  room(b, '', [1.4375, 1.9375, 9.5625, 6.0625]);
  furnish(b, [
    ['rcp.grid', 3.5, 4],
    ['rcp.grid', 7.5, 4],
    ...[2.5, 4.5].flatMap(y => [1, 5, 9, 13].map((n): Item => ['rcp.troffer24', column(n), y])),
    ...[3, 7, 11].map((n): Item => ['rcp.sprinkler', column(n), 3.5]),
    ['rcp.supply', column(3), 5.25],
    ['rcp.supply', column(11), 5.25],
    ['rcp.return', column(7), 5.25],
    ['rcp.smoke', column(15), 3.5],
    ['rcp.exitSign', 9, 2.35],
    ['rcp.access', column(0), 5.25],
  ]);
};

/**
 * Each door contact has the x of its door, 2.2 or 6.2, and must move along with it. Both doors are
 * at the wall y = 4.75 that the office shares with the upper rooms.
 */
export const securityPlan: StarterBuild = b => {
  room(b, 'Lobby', [0.75, 1.25, 4.25, 4.75]);
  room(b, 'Server Room', [4.25, 1.25, 7.75, 4.75]);
  room(b, 'Office', [0.75, 4.75, 7.75, 7.75]);
  furnish(b, [
    ...each('sec.dome', [
      [1.05, 1.55],
      [7.45, 1.55],
      [4.25, 7.45],
    ]),
    ['sec.ptz', 1.05, 7.45],
    ...each('sec.motion', [
      [3.9, 1.5],
      [7.45, 5.1],
    ]),
    ['sec.glassBreak', 2.5, 1.45],
    ['sec.cardReader', 5.55, 4.55],
    ['sec.keypad', 1.55, 4.55],
    ['sec.panel', 7.3, 7.5],
    ['sec.siren', 1.2, 5.1],
    ['sec.exitButton', 6.85, 4.55],
    ['sec.electricLock', 6.85, 4.95],
    ['fp.door', 2.2, 4.375],
    ['fp.door', 6.2, 4.375],
    ...each('sec.doorContact', [
      [2.2, 4.68],
      [6.2, 4.68],
    ]),
    ['legend.symbols', 9.4, 2.2],
  ]);
};

/**
 * The conveyor is 6 wide about x = 5, so it takes up x = 2 to 8 between the benches and the racks.
 */
export const machineShop: StarterBuild = b => {
  room(b, 'Machine Shop', [0.75, 1, 10.25, 7.75]);
  furnish(b, [
    ['shop.lathe', 2.3, 1.75],
    ['shop.mill', 4.6, 2],
    ['shop.drill', 6, 1.75],
    ['shop.cnc', 8.6, 2.1],
    ['shop.grinder', 6.9, 1.6],
    ['shop.workbench', 2, 3.8],
    ['shop.workbench', 3.9, 3.8],
    ['shop.toolChest', 5.5, 3.6],
    ['shop.saw', 7.2, 3.9],
    ['shop.welder', 9.6, 3.9],
    ['shop.conveyor', 5, 5.2, { w: 6 }],
    ['shop.rack', 2, 7.15],
    ['shop.rack', 4.2, 7.15],
    ['shop.pallet', 6, 7],
    ['shop.pallet', 7.2, 7],
    ['shop.forklift', 9.2, 6.4],
    ['shop.drum', 8.4, 7.3],
    ['shop.compressor', 9.85, 4.75],
  ]);
};
