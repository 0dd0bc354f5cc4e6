/*
 * Draws floor plans, a cubicle office, a site and a home, and offers the list placer that other
 * starters use as well. A plan adds its rooms first, from corner coordinates, and then hands one
 * list of doors, windows and furniture to the placer. Items are added in list order and later ones
 * lie in front, so the order within a list matters as much as the positions.
 */
import type { Point, Shape } from '../../../core/types/index.ts';
import type { AddOptions, StarterBuilder } from '../starter-builder.ts';
import type { Starter, StarterBuild } from '../template.ts';

/** Master, place, size and angle. */
export type Item = readonly [master: string, x: number, y: number, more?: AddOptions & { angle?: number }];

/** Places masters with the texts that they have. */
export function furnish(b: StarterBuilder, items: readonly Item[]): void {
  // The angle is taken out because it is set on the finished shape and is not an option of `add`.
  // An item without options falls back to an empty object and keeps its master's size.
  for (const [master, x, y, { angle, ...options } = {}] of items) {
    const shape = b.add(master, x, y, undefined, options);
    if (angle !== undefined) shape.angle = angle;
  }
}

/**
 * The second corner must lie to the right of and below the first, or the width or height comes out
 * negative.
 */
type Corners = readonly [x: number, y: number, toX: number, toY: number];

/** A room between two corners. Rooms come before what stands in them; `label` is where the name has room between that. */
export function room(b: StarterBuilder, name: string, [x, y, toX, toY]: Corners, label?: Point): Shape {
  // The corners become a centre and a size: 1.75, 2.25 to 6.25, 6.25 gives a room of 4.5 by 4
  // around 4, 4.25.
  const shape = b.add('fp.room', (x + toX) / 2, (y + toY) / 2, name, { w: toX - x, h: toY - y, data: { Name: name } });
  if (label) {
    const { w, h } = shape;
    // The label is the centre of a text box of 1.2 by 0.3, given as fractions of the room. For a
    // room 4 by 4 from 6.25, 2.25 with its label at 8.25, 2.75, x is (2 - 0.6) / 4 = 0.35 and y is
    // (0.5 - 0.15) / 4 = 0.0875.
    shape.textBlock = { x: (label.x - x - 0.6) / w, y: (label.y - y - 0.15) / h, w: 1.2 / w, h: 0.3 / h };
  }
  return shape;
}

/** Chairs along the two long sides of a table, which comes after them to lie over their seats. */
const chairsAt = (xs: readonly number[], top: number, bottom: number): Item[] =>
  xs.flatMap((x): Item[] => [
    ['fp.chair', x, top, { angle: 180 }],
    ['fp.chair', x, bottom],
  ]);

export const officeFloor: StarterBuild = b => {
  room(b, 'Office', [1.75, 2.25, 6.25, 6.25]);
  room(b, 'Meeting', [6.25, 2.25, 10.25, 6.25], { x: 8.25, y: 2.75 });
  // Windows sit on the line of the wall, at 2.25 here, but the centre of a door lies 0.375 inside
  // its room: 5.875 for the wall at 6.25. The other plans place doors by the same distance.
  furnish(b, [
    ['fp.door', 2.6, 5.875],
    ['fp.door', 7.25, 5.875],
    ['fp.window', 4, 2.25, { w: 1.2 }],
    ['fp.window', 8.25, 2.25, { w: 1.2 }],
    ['fp.lDesk', 2.65, 3.15],
    ['fp.chair', 2.95, 3.45],
    ['fp.bookcase', 5.4, 2.55],
    ['fp.plant', 5.75, 5.85],
    ['fp.sofa', 4.4, 5.75, { w: 1.5, h: 0.6, angle: 180 }],
    ...chairsAt([7.65, 8.25, 8.85], 3.55, 4.95),
    ['fp.conference', 8.25, 4.25, { w: 2.2, h: 0.9 }],
  ]);
};

const studioApartment: StarterBuild = b => {
  b.text(4.5, 1.1, 'Studio Apartment', 18, 5, true);
  room(b, 'Studio', [1.5, 2, 7.5, 6.5]);
  // Lies in the upper right corner of the studio and shares two of its walls. It has to come
  // second, or the larger room would cover it.
  room(b, 'Bath', [5.5, 2, 7.5, 4], { x: 6.25, y: 3 });
  furnish(b, [
    ['fp.door', 2.8, 6.125],
    ['fp.door', 6.1, 3.625],
    ['fp.window', 2.8, 2, { w: 1.2 }],
    ['fp.window', 4.3, 2, { w: 1.2 }],
    ['fp.bed', 2.3, 3.2],
    ['home.nightstand', 3.25, 2.45],
    ['home.sofa', 4.2, 6, { angle: 180 }],
    ['home.coffee', 4.2, 5.2],
    ['home.roundDining', 5.75, 5.3],
    ['appl.fridge', 7.05, 4.48, { angle: -90 }],
    ['bath.kitchenSink', 7.135, 5.22, { angle: -90 }],
    ['appl.range', 7.095, 5.93, { angle: -90 }],
    ['bath.toilet', 5.85, 2.4],
    ['bath.shower', 7.05, 2.55],
    ['bath.pedestal', 7.15, 3.5],
  ]);
  b.tip(2.4, 7.45, 'Drag a side of a room to resize it; walls that meet join by themselves.', 3.6);
  b.tip(6.6, 7.45, 'Doors and windows dropped onto a wall set themselves into it and move with it.', 3.6);
};

const officeSuite: StarterBuild = b => {
  b.text(5.5, 1, 'Office Suite', 18, 5, true);
  // The five rooms fill one rectangle from 1, 1.75 to 10, 7.25 without gaps. Neighbours repeat the
  // same coordinates, so a wall moved in one room must be moved in the next too.
  room(b, 'Office 1', [1, 1.75, 3.5, 4.25], { x: 2.25, y: 2.05 });
  room(b, 'Office 2', [3.5, 1.75, 6, 4.25], { x: 4.75, y: 2.05 });
  room(b, 'Meeting', [6, 1.75, 10, 4.25], { x: 6.6, y: 2.1 });
  room(b, 'Reception', [1, 4.25, 6, 7.25]);
  room(b, 'Kitchenette', [6, 4.25, 10, 7.25], { x: 7.4, y: 4.9 });
  // Doors, windows and desks that repeat are mapped from their x alone. The offices are 2.5 apart,
  // and so are their desks, at 2 and 4.5. Each chair comes before its desk, which then lies over
  // the seat.
  furnish(b, [
    ...[2.25, 4.75, 6.75].map((x): Item => ['fp.door', x, 3.875]),
    ...[3.5, 6.75].map((x): Item => ['fp.door', x, 6.875]),
    ...[2.25, 4.75, 8].map((x): Item => ['fp.window', x, 1.75, { w: 1.2 }]),
    ...[2, 4.5].flatMap((x): Item[] => [
      ['fp.chair', x, 3.05],
      ['fp.desk', x, 2.55],
    ]),
    ...chairsAt([7.4, 8, 8.6], 2.3, 3.7),
    ['fp.conference', 8, 3, { w: 2.2, h: 0.9 }],
    ['fp.chair', 3.5, 4.6, { angle: 180 }],
    ['fp.desk', 3.5, 5.1, { angle: 180 }],
    ['fp.sofa', 4.6, 6.6, { w: 1.5, h: 0.6, angle: 180 }],
    ['fp.plant', 5.6, 4.7],
    ['fp.fridge', 9.55, 4.75],
    ['fp.sink', 8.9, 4.65],
    ['fp.table', 8.4, 6, { w: 1.2, h: 0.8 }],
  ]);
  b.tip(5.5, 7.85, 'Plan > Display Options sets the units of dimensions and areas, and how walls are drawn.', 4.6);
};

export const floorPlans: readonly Starter[] = [
  { name: 'Studio apartment', build: studioApartment },
  { name: 'Office suite', build: officeSuite },
];

export const cubicles: StarterBuild = b => {
  room(b, 'Open Office', [0.75, 1.25, 10.25, 7.25], { x: 9, y: 2.9 });
  // Two rows of four: x is 1.75, 3.45, 5.15 and 6.85, y is 2.3 and 4.7.
  const places = [0, 1].flatMap(row => [0, 1, 2, 3].map(column => ({ x: 1.75 + 1.7 * column, y: 2.3 + 2.4 * row })));
  // Here the chair follows its cubicle, since it stands inside and would otherwise be covered.
  furnish(b, [
    ...places.flatMap(({ x, y }): Item[] => [
      ['fp.cubicle', x, y],
      ['fp.chair', x + 0.2, y + 0.2],
    ]),
    ...[2.6, 6, 8.9].map((x): Item => ['fp.window', x, 1.25, { w: 1.2 }]),
    ['fp.printer', 9.6, 1.75],
    ...chairsAt([8.7, 9.3], 3.9, 5.2),
    ['fp.conference', 9, 4.55, { w: 1.6, h: 0.8 }],
    ['fp.plant', 9.75, 6.75],
    ['fp.door', 8, 6.875],
  ]);
};

export const sitePlan: StarterBuild = b => {
  // The drive reaches down to 4.9 + 0.9 = 5.8 and the road begins at 6.9 - 1.2 = 5.7, so the road
  // hides the last 0.1 and no gap shows.
  furnish(b, [
    // Ways end at the road, and so lie behind it.
    ['park.drive', 8, 4.9, { w: 2.7, h: 1.8 }],
    ['park.sidewalk', 4, 4.9, { w: 1.8, h: 0.5, angle: 90 }],
    ['park.sidewalk', 6.075, 3.1, { w: 1.15, h: 0.5 }],
    ['site.road', 5.5, 6.9, { w: 10, h: 2.4 }],
    ['site.parking', 8, 3.1],
    ...[1.3, 2.6, 5.4].map((x): Item => ['site.tree', x, 4.9]),
    ['site.tree', 1.3, 3],
    ['site.north', 10.1, 1.4],
  ]);
  // Added on its own because `furnish` passes no text. Its edges, at y 4 and x 5.5, are where the
  // two sidewalks begin.
  b.add('site.building', 4, 3, 'Building', { w: 3, h: 2 });
};

export const homePlan: StarterBuild = b => {
  room(b, 'Living Room', [1, 1.25, 5.5, 4.75], { x: 1.8, y: 1.6 });
  room(b, 'Kitchen', [5.5, 1.25, 8.75, 4.75], { x: 6.3, y: 2.4 });
  room(b, 'Bedroom', [1, 4.75, 5.5, 7.75]);
  room(b, 'Bath', [5.5, 4.75, 7.5, 7.75], { x: 6.85, y: 6.2 });
  // The rug comes before the sofa and table that stand on it, and the counter before the sink and
  // dishwasher set into it: it spans 5.6 to 7.6, and they are at 6.25 and 7.05.
  furnish(b, [
    ['home.rug', 3.25, 3, { w: 2.2, h: 1.4 }],
    ['home.sofa', 3.25, 4.25, { angle: 180 }],
    ['home.coffee', 3.25, 3],
    ['home.armchair', 1.65, 2.6, { angle: 90 }],
    ['home.tvStand', 3.25, 1.55],
    ['home.plant', 5, 1.75],
    ['home.endTable', 2.1, 4.3],
    ['bath.counter', 6.6, 1.62, { w: 2 }],
    ['bath.kitchenSink', 6.25, 1.6],
    ['appl.range', 7.85, 1.6],
    ['appl.fridge', 8.25, 2.6, { angle: -90 }],
    ['appl.dishwasher', 7.05, 1.62],
    ['home.dining4', 7.4, 3.45],
    ['home.queen', 2.15, 5.75],
    ['home.nightstand', 1.3, 5],
    ['home.nightstand', 3, 5],
    ['home.dresser', 4.6, 7.4],
    ['home.wardrobe', 1.65, 7.4],
    ['bath.tub', 6.5, 7.33],
    ['bath.sink', 7.05, 5.1],
    ['bath.toilet', 5.9, 5.2],
    ['fp.door', 1.375, 3.7, { angle: -90 }],
    ['fp.door', 5.125, 3.4, { angle: 90 }],
    ['fp.door', 4.6, 4.375],
    ['fp.door', 5.875, 6.3, { angle: -90 }],
    ['fp.window', 3.25, 1.25, { w: 1.4 }],
    ['fp.window', 2.6, 7.75, { w: 1.4 }],
  ]);
};
