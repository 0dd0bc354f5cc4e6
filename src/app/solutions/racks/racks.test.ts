/*
 * Drives racks, devices, cables, labels and legends through the shared store and checks where they
 * end up. Tests drop shapes from built-in masters, change them with `store.exec` or with commands
 * given to `run`, and then read positions, glue and undo labels back from the store. The imports
 * without names are needed for what they register on loading. Most expected numbers follow from
 * one geometry: a unit is 0.175 in high and the first begins 0.15 in below the top edge, so a rack
 * of n units is 0.3 + 0.175n in high. Glue points count slots from 0 at the top, while unit
 * numbers count from 1 at the bottom.
 */
import { beforeEach, expect, test } from 'vitest';
import { findGlueTarget } from '../../canvas/snap/glue-target.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { withoutContents } from '../../core/pages/contents.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { reorderShapes } from '../../core/pages/order.ts';
import { flipShapes } from '../../core/pages/turn.ts';
import { store } from '../../core/store/store.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { RACK_UNIT } from '../../generators/network/rack.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { pageSvg } from '../../render/page-svg.tsx';
import { run } from '../../ui/commands.ts';
import '../../data/recordsets/copied-links.ts';
import '../../library/stencils/index.ts';
import '../../shell/edit/selection.ts';
import '../../shell/families/change-shape.ts';
import '../../data/recordsets/rows-to-shapes.ts';
import '../../data/graphics/data-graphic.tsx';
import './index.ts';

/**
 * Relies on `dropMaster` leaving the new shape selected: the id comes from the selection, so it
 * has to be read before anything else is dropped.
 */
const drop = (id: string, x: number, y: number): string => {
  dropMaster(builtinMaster(id)!, { x, y });
  return store.sel[0]!;
};
/**
 * Looks the shape up on every call, so an expectation after a step sees the page as that step left
 * it.
 */
const shape = (id: string) => store.docPage.shapes[id]!;
/**
 * Rounded to three decimals, so that sums such as 2.95 + 2 × 0.175 can be compared with plain
 * numbers in `toEqual`.
 */
const topOf = (id: string) => Number(shapeBounds(store.docPage, shape(id)).y.toFixed(3));

// The store is shared by all tests here; without a new document, shapes, recordsets and undo steps
// of one test would leak into the next.
beforeEach(() => {
  store.setDoc(drawing({}));
});

test('devices go into the slots of a rack, and along with it', () => {
  const rack = drop('rack.rack12', 4, 4);
  // Twelve units of 0.175 in begin at 2.95.
  const server = drop('rack.server2', 4.2, 3.4);
  // Its top is put at 5.0 - 0.175 = 4.825. The units end at 2.95 + 12 × 0.175 = 5.05, so a device
  // 0.35 high can begin no lower than 4.7, which is slot 10.
  const last = drop('rack.server2', 4.1, 5.0);
  expect([topOf(server), topOf(last), shape(last).glue2d]).toEqual([3.3, 4.7, { shape: rack, point: 10, from: 0 }]);
  expect(shape(server).x).toBeCloseTo(4);
  // Newest first. Snapping into a slot belongs to the drop: it adds no step that a user would have
  // to undo separately.
  expect(store.undoLabels()).toEqual(['Drop Server 2U', 'Drop Server 2U', 'Drop Wall-mount Rack (12U)']);
  // The rack alone is moved; both devices have to follow through their glue.
  store.exec('Move', (_, page) => moveShapes(page, [rack], 1, 1));
  expect([topOf(server), topOf(last), shape(last).x]).toEqual([4.3, 5.7, expect.closeTo(5)]);
  // Its middle lies on no rack, so it stays where it was dropped and gets no glue.
  const beside = drop('rack.server2', 1, 4);
  expect([shape(beside).x, shape(beside).glue2d]).toEqual([1, undefined]);
});

test('devices take the nearest free units, dropped or moved, and a copied rack has its own', () => {
  const rack = drop('rack.rack12', 4, 4);
  const first = drop('rack.server2', 4, 3.4);
  // Its top is put at 3.325, nearest to slot 2, but the first device covers 3.3 to 3.65. Of the
  // free slots, the one at 3.65 is 0.325 away and the one at 2.95 is 0.375 away, so it goes down.
  const second = drop('rack.server2', 4, 3.5);
  expect([topOf(first), topOf(second)]).toEqual([3.3, 3.65]);
  // Moves the first device by a distance from where it stands now, so the second call starts from
  // the result of the first.
  const move = (by: number) => store.exec('Move', (_, page) => moveShapes(page, [first], 0, by));
  // Onto the other device, then onto the lower edge of the rack.
  move(0.34);
  expect([topOf(first), topOf(second)]).toEqual([3.3, 3.65]);
  // The top comes to 4.9, from where the device would reach below the units. Its middle, at 5.075,
  // is still above the rack's lower edge at 5.2, so it goes up to the last slot that fits instead
  // of leaving the rack.
  move(1.6);
  expect([topOf(first), shape(first).glue2d!.point]).toEqual([4.7, 10]);

  // Filled inside the step, since `store.exec` is not used for a return value here.
  let made: string[] = [];
  store.exec('Copy', (doc, page) => {
    made = copyShapes(doc, store.docPage, page, [rack], 0.25, 0.25);
  });
  // Copying the rack alone makes three shapes, as its two devices come along. `withoutContents`
  // takes those out again and leaves the new rack.
  expect([made.length, withoutContents(store.docPage, made)]).toEqual([3, [made[0]]]);
  const copies = Object.values(store.docPage.shapes).filter(({ sol }) => sol?.rackU);
  // The originals come first in the order of the page's shapes. The copies must be glued to the
  // new rack, or moving the old one would drag them along.
  expect(copies.map(({ glue2d }) => glue2d?.shape === rack)).toEqual([true, true, false, false]);
  expect(new Set(copies.map(({ glue2d }) => glue2d?.shape)).size).toBe(2);
  // Adding x and y checks both directions in one number: a shift of 0.25 each way makes 0.5.
  const [a, b, c, d] = copies.map(({ x, y }) => x + y) as [number, number, number, number];
  expect([c - a, d - b]).toEqual([expect.closeTo(0.5), expect.closeTo(0.5)]);
});

test('a device that moves to a newer rack can be seen there', () => {
  drop('rack.rack12', 3, 4);
  const server = drop('rack.server2', 3, 3.4);
  const rack = drop('rack.rack12', 7, 4);
  // Before the move the order from back to front is old rack, server, new rack. Without a change
  // of order the server would vanish behind the new rack, so it has to come after it in `root`.
  store.exec('Move', (_, page) => moveShapes(page, [server], 4, 0));
  expect([shape(server).glue2d?.shape, store.docPage.root.slice(1)]).toEqual([rack, [rack, server]]);
  // Sending a device to the back must stop in front of its own rack, for the same reason.
  store.exec('Send to Back', (_, page) => reorderShapes(page, [server], 'back'));
  expect(store.docPage.root.slice(1)).toEqual([rack, server]);
});

test('a device that is flipped stays in its units, and still belongs to its rack', () => {
  const rack = drop('rack.rack12', 4, 4);
  const server = drop('rack.server2', 4, 3.4);
  // Flipped both ways, since either one could turn the device away from its slot or loosen its
  // glue.
  store.exec('Flip', (_, page) => flipShapes(page, [server], true));
  store.exec('Flip', (_, page) => flipShapes(page, [server], false));
  expect([topOf(server), shape(server).x]).toEqual([3.3, expect.closeTo(4)]);
  // 0.7 is four units, so the device goes from 3.3 exactly to the slot at 4.
  store.exec('Move', (_, page) => moveShapes(page, [server], 0, 0.7));
  // Changes the rack's x directly instead of calling `moveShapes`: the device has to follow
  // whatever way its rack was moved.
  store.exec('Place', (_, page) => {
    page.shapes[rack]!.x += 1;
  });
  expect([topOf(server), shape(server).x]).toEqual([4, expect.closeTo(5)]);
});

test('a device that finds no room in a rack stands beside it', () => {
  const rack = drop('rack.rack12', 4, 4);
  // All are dropped on the same point, so each after the first has to look for the nearest unit
  // that is still free, until the twelve are full.
  for (let i = 0; i < 12; i++) drop('rack.server1', 4, 4);
  expect(Object.values(store.docPage.shapes).filter(({ glue2d }) => glue2d?.shape === rack)).toHaveLength(12);
  // Both would stand at the same height beside the rack. The second meets the first there and is
  // pushed down to its lower edge.
  const boxes = [drop('rack.server1', 4, 4), drop('rack.server1', 4, 4)].map(id => {
    expect(shape(id).glue2d).toBeUndefined();
    return shapeBounds(store.docPage, shape(id));
  });
  const edge = shapeBounds(store.docPage, shape(rack));
  // The gap of 0.25 is the same as `ASIDE` in mount.ts; the two have to change together.
  expect(boxes.map(({ x }) => x)).toEqual(Array(2).fill(expect.closeTo(edge.x + edge.w + 0.25)));
  expect(boxes[1]!.y).toBeCloseTo(boxes[0]!.y + boxes[0]!.h);
});

test('racks and devices get as high as their shape data say, and what no longer fits finds another place', () => {
  const rack = drop('rack.rack12', 4, 4);
  const server = drop('rack.server1', 4, 3.1);
  const last = drop('rack.server2', 4, 5.0);
  const boxes = () => [rack, server, last].map(id => [topOf(id), Number(shape(id).h.toFixed(3))]);
  // Edits the shape data as a user would; the height, the name and the places of devices have to
  // follow from that one value within the same step.
  const type = (id: string, units: string) =>
    store.exec('Shape Data', (_, page) => {
      page.shapes[id]!.data!.find(({ key }) => key === 'RackUnits')!.value = units;
    });
  // 24 units make 0.3 + 24 × 0.175 = 4.5. The rack grows downwards from its top edge, so the
  // devices keep their places.
  type(rack, '24');
  expect(boxes()).toEqual([
    [2.8, 4.5],
    [2.95, 0.175],
    [4.7, 0.35],
  ]);
  // The units now end at 2.95 + 6 × 0.175 = 4. The last device stood at 4.7 and moves up to 4 -
  // 0.35 = 3.65, the lowest slot that holds it.
  type(rack, '6');
  expect(boxes()).toEqual([
    [2.8, 1.35],
    [2.95, 0.175],
    [3.65, 0.35],
  ]);
  // Four units reach from 2.95 to 3.65, exactly to the top of the other device, so neither has to
  // move. Edges that touch do not count as covering.
  type(server, '4');
  expect(boxes()).toEqual([
    [2.8, 1.35],
    [2.95, 0.7],
    [3.65, 0.35],
  ]);
  expect([rack, server].map(id => plainTextOf(shape(id)))).toEqual(['Wall-mount Rack (6U)', 'Server 4U']);
  // Empty text, words, zero and huge numbers are no usable number of units, and the rack keeps the
  // height it had.
  for (const none of ['', 'many', '0', '1e9']) type(rack, none);
  expect(boxes()[0]).toEqual([2.8, 1.35]);
  // Full now: the one that needs more stands beside it.
  type(last, '3');
  // Four units and three are more than the six there are, so the device loses its glue and stands
  // to the right.
  expect([shape(last).glue2d, shape(last).x > 5.2]).toEqual([undefined, true]);
  // One undo takes back the new height together with the move out of the rack, as both belong to
  // one step.
  store.undo();
  expect(shape(last).glue2d!.shape).toBe(rack);
});

test('rows of a table become devices in the free units of a rack, from the pointer down', () => {
  const rack = drop('rack.rack12', 4, 4);
  // Half a unit is added to aim at the middle of a slot: 3.5 units down is the middle of slot 3.
  const there = drop('rack.server1', 4, 2.95 + 3.5 * RACK_UNIT);
  const cells = ['Switch', 'Firewall', 'Web'].map(Type => ({ Name: `ber-${Type}`, Type, Address: '10.1.1.7' }));
  const rows = cells.map((cells, i) => ({ id: `r${i}`, cells }));
  const table = { id: 't', name: 'T', source: '', columns: ['Name', 'Type', 'Address'], key: 'Name', refreshed: '' };
  store.execDoc('', doc => void doc.recordsets.push({ ...table, rows }));
  // The pointer is in slot 2. The first row takes it, slot 3 is occupied, and the other rows go on
  // with 4 and 5.
  run('rowsToShapes', { rs: 't', rows: rows.map(({ id }) => id), at: { x: 4, y: 2.95 + 2.5 * RACK_UNIT } });
  expect(shape(there).glue2d!.point).toBe(3);
  // "Web" names no known kind of device, so that row becomes a server. The order of the selection
  // is that of the rows.
  expect(store.selShapes.map(({ master, glue2d, dlink }) => [master, glue2d, dlink?.row])).toEqual([
    ['rack.switch1', { shape: rack, point: 2, from: 0 }, 'r0'],
    ['rack.firewall1', { shape: rack, point: 4, from: 0 }, 'r1'],
    ['rack.server1', { shape: rack, point: 5, from: 0 }, 'r2'],
  ]);
});

test('a device in a rack that is called like another one has its data, whatever it was called before', () => {
  drop('rack.rack12', 4, 4);
  const rows = ['1', '2'].map(id => ({ id, cells: { Name: `srv-${id}`, Serial: `SN${id}` } }));
  const table = { id: 't', name: 'T', source: '', columns: ['Name', 'Serial'], key: 'Name', refreshed: '' };
  store.execDoc('', doc => void doc.recordsets.push({ ...table, rows }));
  run('rowsToShapes', { rs: 't', rows: ['1'], at: { x: 4, y: 4 } });
  const [id] = store.sel;
  // The first name still contains that of its row and keeps its data. The second is the name of
  // another row, whose data replaces the old.
  const serials = ['srv-1 (Backup)', 'srv-2'].map(name => {
    store.exec('', (_, page) => void Object.assign(page.shapes[id!]!, { text: textOf(name) }));
    return shape(id!).data!.find(({ key }) => key === 'Serial')!.value;
  });
  expect(serials).toEqual(['SN1', 'SN2']);
});

test('on each rack rows become what they say, in the units that they name, or what was chosen', () => {
  const rack = drop('rack.rack12', 4, 4);
  const cells = [
    { Name: 'web', Type: 'Server', 'Start U': '3', 'Height (U)': '2' },
    { Name: 'core', Type: 'Switch', 'Start U': 'U12', 'Height (U)': '1U' },
    { Name: 'power', Type: 'UPS', 'Start U': '1', 'Height (U)': '2' },
    { Name: 'big', Type: 'Firewall', 'Start U': '3', 'Height (U)': '3' },
    { Name: 'more', Type: 'Server', 'Start U': '', 'Height (U)': '44.45' },
  ];
  const rows = cells.map((cells, i) => ({ id: `r${i}`, cells }));
  const table = { id: 't', name: 'T', source: '', columns: Object.keys(cells[0]!), key: 'Name', refreshed: '' };
  store.execDoc('', doc => void doc.recordsets.push({ ...table, rows }));
  const place = (id: string) => {
    const { master, glue2d, sol } = shape(id);
    // Turns a slot counted from the top into the lowest unit counted from the bottom: slot 8 with
    // two units in a rack of twelve gives 12 - 8 - 2 + 1 = 3.
    return [master, 12 - glue2d!.point - sol!.rackU! + 1, sol!.rackU];
  };
  run('rowsToShapes', { rs: 't', rows: rows.map(({ id }) => id), at: { x: 4, y: 4 } });
  // The firewall asks for units 3 to 5, but the server has 3 and 4, so it moves up to 5 to 7. The
  // last row names no unit, and 44.45 is no height in units; below the pointer everything is taken
  // by then, so it goes up to the first free unit, 8.
  expect(store.sel.map(place)).toEqual([
    ['rack.server2', 3, 2],
    ['rack.switch1', 12, 1],
    ['rack.ups2', 1, 2],
    ['rack.firewall1', 5, 3],
    ['rack.server1', 8, 1],
  ]);
  expect(store.selShapes.every(({ glue2d }) => glue2d!.shape === rack)).toBe(true);
  drop('rack.rack12', 8, 4);
  // The same row may be dropped again: on the second rack unit 12 is free, whatever stands in the
  // first.
  run('rowsToShapes', { rs: 't', rows: ['r1'], at: { x: 8, y: 4 } });
  expect(place(store.sel[0]!)).toEqual(['rack.switch1', 12, 1]);
  // The chosen master wins over the row's type. Unit 12 now holds the switch, so the router takes
  // the nearest free one, 11.
  run('rowsToShapes', { rs: 't', rows: ['r1'], at: { x: 8, y: 4 }, master: 'rack.router1' });
  expect(place(store.sel[0]!)).toEqual(['rack.router1', 11, 1]);
});

test('cables in a rack can be seen, beside its unit numbers, its devices and each other', () => {
  const rack = drop('rack.rack12', 4, 4);
  // Every second unit stays empty, so the devices do not touch.
  const devices = [0.5, 2.5, 4.5, 6.5, 8.5].map(unit => drop('rack.server1', 4, 2.95 + unit * RACK_UNIT));
  // Connects the first device with the fourth and the second with the fifth, so that the two
  // cables run past the same units and have to keep apart.
  const cables = [0, 1].map(i => {
    dropMaster(builtinMaster('conn.dynamic')!, { x: 8, y: 8 });
    const id = store.sel[0]!;
    store.exec('Connect', (_, page) => {
      Object.assign(page.shapes[id]!.conn!, { begin: { shape: devices[i]! }, end: { shape: devices[i + 3]! } });
    });
    return id;
  });
  const right = shape(devices[0]!).x + shape(devices[0]!).w / 2;
  const [a, b] = cables.map(id => shape(id).route!.map(({ x }) => x)) as [number[], number[]];
  // No point of either route may lie over a device; the small tolerance lets a route begin exactly
  // on the right edge.
  expect([...a, ...b].every(x => x > right - 1e-6)).toBe(true);
  // Compares how far out each cable runs: on a common line the two could not be told apart.
  expect(Math.abs(Math.max(...a) - Math.max(...b))).toBeGreaterThan(0.05);
  // Cables between devices get a colour of their own without one being chosen, while the rack's
  // line stays as it was.
  expect(cables.map(id => shape(id).style?.line?.color)).toEqual(['#e07b39', '#e07b39']);
  expect(shape(rack).style?.line?.color).toBeUndefined();
});

test('a cable from another rack comes in from there, and the number of its unit can be read', () => {
  const [first, second] = [3, 7].map(x => {
    drop('rack.rack12', x, 4);
    return [0.5, 6.5].map(unit => drop('rack.server1', x, 2.95 + unit * RACK_UNIT));
  });
  dropMaster(builtinMaster('conn.dynamic')!, { x: 5, y: 8 });
  const id = store.sel[0]!;
  store.exec('Connect', (_, page) => {
    Object.assign(page.shapes[id]!.conn!, { begin: { shape: first![0]! }, end: { shape: second![1]! } });
  });
  const device = shape(second![1]!);
  // The last two points of the route are the final turn and the end, so they describe the stretch
  // that runs into the device.
  const [turn, end] = shape(id).route!.slice(-2);
  expect(end).toEqual({ x: expect.closeTo(device.x - device.w / 2), y: expect.closeTo(device.y) });
  expect(turn!.x).toBeLessThan(end!.x - 0.15);
  // Takes the path as it is drawn, which may end before the route does. The `s` flag lets the
  // pattern run across line breaks.
  const way = /class="shp line".*? d="([^"]*)"/s.exec(pageSvg(store.doc, store.docPage).svg)![1]!;
  // The path ends with an x and a y, so the second number from the end is the x where the drawn
  // line stops.
  const drawn = Number(way.match(/-?[\d.]+/g)!.at(-2));
  expect(drawn).toBeGreaterThan(turn!.x);
  // The drawn line has to stop more than 0.08 short of the device, which keeps the unit number
  // clear, though the route itself goes on to the edge.
  expect(drawn).toBeLessThan(end!.x - 0.08);
});

test('cables between neighbours in a rack end at these, and what the devices show stands beside the rack', () => {
  const rack = drop('rack.rack12', 4, 4);
  // Three devices in adjacent units, with no gap through which a cable could reach an upper or
  // lower edge.
  const [first, second, third] = [4, 5, 6].map(unit => drop('rack.server1', 4, 2.95 + (unit + 0.5) * RACK_UNIT));
  store.exec('Show', (doc, page) => {
    const item = { id: 'i', kind: 'text' as const, field: 'IP' };
    doc.dataGraphics.g = { id: 'g', name: 'Addresses', items: [item] };
    for (const id of [first!, second!, third!]) {
      const data = [{ key: 'IP', label: 'IP', type: 'string' as const, value: '10.2.30.10' }];
      Object.assign(page.shapes[id]!, { dg: 'g', data });
    }
  });
  const ends = [second!, third!].map(end => {
    dropMaster(builtinMaster('conn.dynamic')!, { x: 8, y: 8 });
    const id = store.sel[0]!;
    store.exec('Connect', (_, page) => {
      Object.assign(page.shapes[id]!.conn!, { begin: { shape: first! }, end: { shape: end } });
    });
    const { x, y } = shape(id).route!.at(-1)!;
    // The distance from the device's middle: half its width across and nothing down means that the
    // cable ends at the middle of a side.
    return [Math.abs(x - shape(end).x), y - shape(end).y];
  });
  // Far out, the middle of a device is close to the edges that it has in common with its neighbours.
  const { x: middle, y: level } = shape(second!);
  const found = { points: true, shapes: true };
  // The reach of 0.15 is more than half a unit, 0.0875, so the shared edges are within it too.
  // Glue without a point shows that the device as a whole was still found.
  const target = findGlueTarget(store.doc, store.docPage, { x: middle, y: level }, 0.15, new Set(), found);
  expect(target!.glue).toEqual({ shape: second });
  const side = shape(first!).w / 2;
  expect(ends).toEqual([0, 1].map(() => [expect.closeTo(side), expect.closeTo(0)]));
  const { x, w } = shapeBounds(store.docPage, shape(rack));
  expect(extrasBounds(store.doc, store.docPage, shape(first!))!.x).toBeGreaterThan(x + w);
});

test('what devices show can only be taken for their own: on their front where another rack or device is near', () => {
  const racks = [2, 5].map(x => drop('rack.rack12', x, 4));
  const devices = [2, 5].flatMap(x => [4, 5].map(unit => drop('rack.server1', x, 2.95 + (unit + 0.5) * RACK_UNIT)));
  const show = (v: 'top' | 'below', h: 'farRight' | 'center') =>
    store.exec('Show', (doc, page) => {
      const items = ['State', 'Load'].map(field => ({ id: field, kind: 'text' as const, field, pos: { h, v } }));
      // One item for the top position and two for the one below, so that the second case also
      // needs more room.
      doc.dataGraphics.g = { id: 'g', name: 'State', items: items.slice(0, v === 'top' ? 1 : 2) };
      for (const id of devices) {
        const data = ['State', 'Load'].map(key => ({ key, label: key, type: 'string' as const, value: 'Warning' }));
        Object.assign(page.shapes[id]!, { dg: 'g', data });
      }
    });
  // Tells for each device whether what it shows lies within its own box, give or take 0.03.
  const onFront = () =>
    devices.map(id =>
      rectInside(extrasBounds(store.doc, store.docPage, shape(id))!, shapeBounds(store.docPage, shape(id)), 0.03),
    );
  show('top', 'farRight');
  // To the right of the left rack stands the other one, so its devices show their state on their
  // front. Those of the right rack have free space there.
  expect(onFront()).toEqual([true, true, false, false]);
  store.exec('Move', (_, page) => moveShapes(page, [racks[1]!], 3, 0));
  expect(onFront()).toEqual([false, false, false, false]);
  // Below a device in a rack is the place of the next one, so here all four use their front,
  // however far apart the racks are.
  show('below', 'center');
  expect(onFront()).toEqual([true, true, true, true]);
  store.undo();
  expect(onFront()).toEqual([false, false, false, false]);
});

test('a legend counts the symbols of its page, and grows downwards', () => {
  for (const x of [1, 2, 3]) drop('rack.switch1', x, 1);
  for (const x of [1, 2, 3]) drop('rack.patch1', x, 2);
  drop('rack.server1', 1, 3);
  drop('fp.column', 5, 5);
  const legend = drop('legend.symbols', 6, 3);
  const labels = () => shape(legend).sol!.rows!.map(({ label }) => label);
  // Higher counts come first and equal ones go by name: patch panels stand before switches
  // although they were dropped later. The column is not counted.
  expect(labels()).toEqual(['3 × Patch Panel 1U', '3 × Switch 1U', '1 × Server 1U']);
  // Three rows make 0.38 + 3 × 0.22 = 1.04. Filling the legend adds no undo step of its own.
  expect([shape(legend).h, topOf(legend), store.undoLabels()[0]]).toEqual([expect.closeTo(1.04), 2.4, 'Drop Legend']);
  // The symbols have their own colours, whatever those of the legend are.
  expect(pageSvg(store.doc, store.docPage, { area: 'selection', ids: [legend] }).svg).toContain('fill="#d9d9d9"');
  // Hidden shapes do not count, and a kind with none left loses its row.
  store.exec('Hide', (_, page) => {
    for (const id of Object.keys(page.shapes))
      if (page.shapes[id]!.master === 'rack.switch1') page.shapes[id]!.hidden = true;
  });
  expect(labels()).toEqual(['3 × Patch Panel 1U', '1 × Server 1U']);
});

test('a legend at the foot of the page stays on it while there is room', () => {
  const legend = drop('rack.legend', store.docPage.w - 1.5, store.docPage.h - 0.8);
  const { w, h } = store.docPage;
  const kinds = ['server1', 'server2', 'switch1', 'switch2', 'router1', 'patch1', 'kvm1', 'ups2', 'pdu1', 'firewall1'];
  for (const [i, kind] of kinds.entries()) drop(`rack.${kind}`, 1.5, 1 + 0.5 * i);
  const box = shapeBounds(store.docPage, shape(legend));
  expect([store.docPage.w, store.docPage.h]).toEqual([w, h]);
  // Ten kinds make 0.38 + 10 × 0.22 = 2.58, far more than the 0.8 between the drop point and the
  // foot of the page, so the legend has to move up as it grows.
  expect([shape(legend).sol!.rows!.length, box.h]).toEqual([kinds.length, expect.closeTo(0.38 + 0.22 * kinds.length)]);
  expect(box.y + box.h).toBeLessThanOrEqual(h);
});

test('a legend that grows leaves the names of racks readable', () => {
  const { w, h } = store.docPage;
  const rack = drop('rack.rack12', w - 1.5, 3);
  // Puts the rack's lower edge 2.6 above the foot of the page. Its height is read from the shape,
  // so the distance holds for other racks too.
  store.exec('Move', (_, page) => moveShapes(page, [rack], 0, h - 2.6 - 3 - shape(rack).h / 2));
  const legend = drop('rack.legend', w - 1.5, h - 0.8);
  for (const [i, kind] of ['server1', 'server2', 'switch1', 'switch2', 'router1', 'patch1', 'kvm1', 'ups2'].entries())
    drop(`rack.${kind}`, 1.5, 1 + 0.5 * i);
  const name = textOnPage(store.doc, store.docPage, shape(rack))!;
  expect(rectsIntersect(shapeBounds(store.docPage, shape(legend)), name)).toBe(false);
});

test('a rack that becomes a smaller one keeps its devices in it; one that is put over devices holds them', () => {
  const rack = drop('rack.rack42', 4, 5);
  // The first unit begins 0.15 below the rack's top edge.
  const top = topOf(rack) + 0.15;
  const devices = [0, 1, 2, 20, 38].map(unit => drop('rack.server1', 4, top + (unit + 0.5) * RACK_UNIT));
  const units = () => devices.map(id => shape(id).glue2d?.point);
  const tops = () => devices.map(topOf);
  const were = tops();
  store.select([rack]);
  run('changeShape', 'rack.rack24');
  // The first four keep their slots. Slot 38 no longer exists, so that device takes the last of
  // the 24, which is slot 23 and unit 1.
  expect([units(), tops().slice(0, 4), shape(rack).h]).toEqual([
    [0, 1, 2, 20, 23],
    were.slice(0, 4),
    expect.closeTo(4.5),
  ]);
  expect(store.toast?.text).toBe('Moved for want of room: “Server 1U” to unit 1.');
  run('delete');
  // Deleting the rack leaves the devices on the page, without glue to a shape that is gone.
  expect(units()).toEqual(Array(5).fill(undefined));
  // Half of 24 units is 2.1, so the new rack's slots begin 0.02 below the old ones and each device
  // is nearest to its former slot. The rack goes behind them, or it would cover them.
  const other = drop('rack.rack24', 4.1, top + 2.12);
  expect([units(), store.docPage.root[0]]).toEqual([[0, 1, 2, 20, 23], other]);
});

test('a device that is changed into a higher one takes its units, or free ones', () => {
  drop('rack.rack12', 4, 4);
  const [first, second] = [drop('rack.server1', 4, 4), drop('rack.server1', 4, 4 + RACK_UNIT)];
  const { h } = shape(first);
  store.select([first]);
  run('changeShape', 'rack.server2');
  expect([shape(first).sol!.rackU, shape(first).h, plainTextOf(shape(first))]).toEqual([
    2,
    expect.closeTo(2 * h),
    'Server 2U',
  ]);
  // Which of the two has to give way is left open, so they are sorted before the gap is measured.
  const [upper, lower] = [first, second].sort((a, b) => topOf(a) - topOf(b)) as [string, string];
  // `topOf` rounds to three decimals, so the difference may be off by 0.001; hence the tolerance.
  expect(topOf(lower) - topOf(upper)).toBeGreaterThan(shape(upper).h - 0.002);
});
