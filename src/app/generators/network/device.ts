/*
 * Draws network devices from servers to telephones and registers the generator `netDevice`. One
 * list of paths is handed from painter to painter, and each appends to it, so the order of the
 * calls is the order in which things lie on one another: body, details, lamps and finally the
 * sign. Kinds in `KINDS` draw everything themselves, while those in `FLAT` get a finished body and
 * add only what is on its front. Places on a front are fractions of it, so the details follow the
 * device's size.
 */
import { iconGeometry } from '../../core/catalogue/icon.ts';
import { parsePath, transformSegs } from '../../core/geometry/path.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../core/registries/generators.ts';
import type { Matrix, ResolvedPath } from '../../core/types/index.ts';
import { nameBelow, outlinePoints } from '../named.ts';
import {
  circle,
  type Front,
  NET_DARK,
  NET_LED_AMBER,
  NET_PALE,
  NET_SCREEN,
  netBody,
  netBox,
  netDriveBays,
  netFill,
  netLeds,
  netPortGrid,
  netStroke,
} from './equipment.ts';

const { rect, rrect, line } = PATH_KIT;

const METAL = '#8c929b';
const SHELF = '#c9cdd3';
const THREE = [0, 1, 2];

/**
 * A painter appends to `list` and returns nothing. `depth` has been worked out from the shorter
 * side of the device; a painter may use only a part of it for a flatter body, or ignore it.
 */
type Draw = (list: ResolvedPath[], w: number, h: number, depth: number) => void;

const box = (list: ResolvedPath[], w: number, h: number, depth: number): Front => netBox(list, 0, 0, w, h, depth);

const polygon = (...points: [x: number, y: number][]) => [...line(...points.map(([x, y]) => ({ x, y }))), [3] as [3]];

/** Appliances that lie flat in a rack or on a shelf; all but a few end with two lamps. */
const FLAT: Record<string, (list: ResolvedPath[], front: Front, h: number) => void> = {
  // Rows are 1.3 port heights apart. Here the first row covers 0.18 to 0.43 of the front's height
  // and the second 0.505 to 0.755. The grid ends at 0.75 of the width, which leaves room for the
  // two lamps at 0.82 and 0.88.
  switch: (list, f) => netPortGrid(list, f.at(0.05, 0.18), 0.7 * f.w, 2, 12, 0.25 * f.h),
  hub: (list, f) => netPortGrid(list, f.at(0.08, 0.35), 0.55 * f.w, 1, 8, 0.3 * f.h),
  repeater: (list, f) => netPortGrid(list, f.at(0.08, 0.35), 0.55 * f.w, 1, 2, 0.3 * f.h),
  bridge: (list, f) => netPortGrid(list, f.at(0.08, 0.35), 0.55 * f.w, 1, 2, 0.3 * f.h),
  patch: (list, f) => netPortGrid(list, f.at(0.04, 0.22), 0.92 * f.w, 2, 16, 0.22 * f.h),
  router: withAntenna,
  gateway: withAntenna,
  firewall: (list, f) => {
    list.push(netFill(f.part(0.05, 0.15, 0.65, 0.75), '#c96a55'));
    // The wall covers 0.05 to 0.7 of the width and three courses of 0.25 of the height, starting
    // at 0.15.
    const joints = THREE.flatMap(course => {
      const y = 0.15 + 0.25 * course;
      const heads = [0, 1, 2, 3, 4, 5].flatMap(j => {
        // The middle course is shifted by half a brick of 0.11, so its joints stand at 0.105,
        // 0.215 and so on to 0.655, between those of its neighbours.
        const x = 0.05 + 0.11 * j + (course % 2 ? 0.055 : 0);
        // In the unshifted courses the first joint would lie on the left edge of the wall, at
        // 0.05. The limit is a little higher so that rounding can't let it through.
        return x > 0.051 ? line(f.at(x, y), f.at(x, y + 0.25)) : [];
      });
      // The first course needs no line above it, because that is the edge of the wall.
      return course ? [...line(f.at(0.05, y), f.at(0.7, y)), ...heads] : heads;
    });
    list.push(netStroke(joints, '#f2f2f2', 0.75));
  },
  modem: (list, f) => netLeds(list, f.at(0.15, 0.5), 5, 0.07 * f.h, 0.12 * f.w),
  loadBalancer: (list, f) => {
    // One line comes in from the left and fans out from (0.3, 0.5) into three.
    const ways = [0.2, 0.8, 0.5].flatMap(y => line(f.at(0.3, 0.5), f.at(0.5, y)));
    list.push(netStroke([...line(f.at(0.1, 0.5), f.at(0.3, 0.5)), ...ways], NET_DARK, 1.25));
  },
  vpn: (list, f) => {
    const body = f.at(0.12, 0.42);
    list.push(
      netStroke(line(f.at(0.15, 0.42), f.at(0.15, 0.2), f.at(0.25, 0.2), f.at(0.25, 0.42)), NET_DARK, 1),
      netFill(rrect(body.x, body.y, 0.16 * f.w, 0.42 * f.h, 0.01), NET_LED_AMBER),
    );
  },
  pbx: (list, f) => {
    const keys = [0, 1].flatMap(d =>
      [0, 1, 2, 3, 4, 5].flatMap(c => f.part(0.06 + 0.08 * c, 0.2 + 0.35 * d, 0.06, 0.25)),
    );
    list.push(netFill(keys, '#ffffff'));
  },
  kvm: (list, f) => {
    list.push(netFill(f.part(0.06, 0.2, 0.3, 0.6), NET_SCREEN));
    netPortGrid(list, f.at(0.45, 0.35), 0.3 * f.w, 1, 4, 0.3 * f.h);
  },
  ups: (list, f) => {
    list.push(netFill(f.part(0.06, 0.2, 0.2, 0.5), '#9fd39c'));
    netDriveBays(list, f.at(0.35, 0.15), 0.5 * f.w, 0.7 * f.h, 3, true);
  },
};

/**
 * The ports of 'patch' reach to 0.96 of the front's width and the bays of 'ups' to nearly 0.85, so
 * the two lamps, which start at 0.82, would land on them.
 */
const WITHOUT_LEDS = new Set(['patch', 'ups', 'pbx']);

/**
 * This has to stay a function declaration: `FLAT` refers to it while the module loads, before this
 * place is reached, and a `const` would throw there. The antenna starts on the upper edge of the
 * front and rises by half the device's height.
 */
function withAntenna(list: ResolvedPath[], f: Front, h: number): void {
  netPortGrid(list, f.at(0.05, 0.35), 0.35 * f.w, 1, 4, 0.3 * f.h);
  list.push(netStroke(line(f.at(0.85, 0), { x: f.x + 0.88 * f.w, y: f.y - 0.5 * h }), NET_DARK, 1.5));
}

/**
 * These are looked up before `FLAT`, so a name that stood in both would be drawn from here. They
 * get no lamps from the generator and have to add their own.
 */
const KINDS: Record<string, Draw> = {
  tower(list, w, h, s) {
    const f = box(list, w, h, s);
    netDriveBays(list, f.at(0.12, 0.08), 0.76 * f.w, 0.35 * f.h, 3);
    const button = f.at(0.5, 0.6);
    list.push(netFill(circle(button.x, button.y, 0.07 * f.w), NET_DARK));
    netLeds(list, f.at(0.3, 0.75), 3, 0.03 * f.w, 0.2 * f.w);
    list.push(
      netStroke(
        [0.85, 0.9].flatMap(y => line(f.at(0.1, y), f.at(0.9, y))),
        METAL,
      ),
    );
  },
  rack(list, w, h, s) {
    const f = box(list, w, h, 0.6 * s);
    netDriveBays(list, f.at(0.05, 0.15), 0.55 * f.w, 0.7 * f.h, 4, true);
    netLeds(list, f.at(0.72, 0.5), 3, 0.07 * f.h, 0.07 * f.w);
    list.push(netFill(f.part(0.92, 0.2, 0.04, 0.6), '#9aa0a8'));
  },
  mainframe(list, w, h, s) {
    const f = box(list, w, h, s);
    const third = f.w / 3;
    // Each third of the front loses 0.03 of the width on both sides, which leaves gaps of 0.06
    // between the cabinets.
    const cabinet = (d: number) => rect(f.x + d * third + 0.03 * f.w, f.y + 0.04 * f.h, third - 0.06 * f.w, 0.92 * f.h);
    list.push(netFill(THREE.flatMap(cabinet), SHELF));
    for (const d of THREE) netLeds(list, f.at(d / 3 + 0.1, 0.1), 3, 0.015 * f.w, 0.05 * f.w);
    list.push(netFill(f.part(0.36, 0.3, 0.27, 0.2), NET_SCREEN));
  },
  blade(list, w, h, s) {
    const f = box(list, w, h, s);
    netDriveBays(list, f.at(0.05, 0.06), 0.9 * f.w, 0.8 * f.h, 8, true);
    // Eight lamps, one below each blade: their step of 0.112 nearly equals the pitch of the bays,
    // 0.9 / 8 = 0.1125.
    netLeds(list, f.at(0.1, 0.93), 8, 0.012 * f.w, 0.112 * f.w);
  },
  storage(list, w, h, s) {
    const f = box(list, w, h, s);
    for (const d of [0, 1, 2, 3]) netDriveBays(list, f.at(0.06, 0.06 + 0.22 * d), 0.88 * f.w, 0.18 * f.h, 6, true);
  },
  nas(list, w, h, s) {
    const f = box(list, w, h, s);
    netDriveBays(list, f.at(0.1, 0.1), 0.8 * f.w, 0.62 * f.h, 4, true);
    netLeds(list, f.at(0.2, 0.85), 4, 0.025 * f.w, 0.2 * f.w);
  },
  tape(list, w, h, s) {
    const f = box(list, w, h, s);
    list.push(netFill(f.part(0.1, 0.1, 0.8, 0.35), NET_SCREEN));
    netDriveBays(list, f.at(0.1, 0.55), 0.8 * f.w, 0.35 * f.h, 3);
  },
  wap(list, w, h) {
    // The antennas are added first so that the housing covers their feet, which reach down to 0.6
    // of the height while the housing begins at 0.55.
    list.push(
      netStroke(
        [
          ...line({ x: 0.25 * w, y: 0.6 * h }, { x: 0.18 * w, y: 0.05 * h }),
          ...line({ x: 0.75 * w, y: 0.6 * h }, { x: 0.82 * w, y: 0.05 * h }),
        ],
        NET_DARK,
        1.5,
      ),
      netBody(
        polygon([0.1 * w, 0.75 * h], [0.9 * w, 0.75 * h], [0.8 * w, 0.55 * h], [0.2 * w, 0.55 * h]),
        NET_PALE,
        'lighter',
      ),
      netBody(rect(0.1 * w, 0.75 * h, 0.8 * w, 0.12 * h)),
    );
    // There is no `Front` here, so the lamps are placed in the whole box: 0.81 is the middle of
    // the strip from 0.75 to 0.87.
    netLeds(list, { x: 0.35 * w, y: 0.81 * h }, 3, 0.025 * h, 0.15 * w);
  },
  monitor(list, w, h) {
    // Only the casing is a `netBody` and takes the fill that somebody gives the device. The stand
    // and the screen keep their colours.
    list.push(
      netFill(rect(0.44 * w, 0.72 * h, 0.12 * w, 0.18 * h), METAL),
      netFill(rrect(0.25 * w, 0.88 * h, 0.5 * w, 0.08 * h, 0.02), METAL),
      netBody(rrect(0, 0, w, 0.72 * h, 0.03), NET_DARK),
      netFill(rect(0.05 * w, 0.05 * h, 0.9 * w, 0.6 * h), NET_SCREEN),
    );
  },
  laptop(list, w, h) {
    list.push(
      netBody(rrect(0.1 * w, 0, 0.8 * w, 0.68 * h, 0.03), NET_DARK),
      netFill(rect(0.14 * w, 0.05 * h, 0.72 * w, 0.58 * h), NET_SCREEN),
      netBody(polygon([0.08 * w, 0.7 * h], [0.92 * w, 0.7 * h], [w, 0.92 * h], [0, 0.92 * h])),
      netStroke(line({ x: 0.42 * w, y: 0.86 * h }, { x: 0.58 * w, y: 0.86 * h }), NET_DARK),
    );
  },
  tablet(list, w, h) {
    list.push(
      netBody(rrect(0, 0, w, h, 0.08 * Math.min(w, h)), NET_DARK),
      netFill(rect(0.08 * w, 0.06 * h, 0.84 * w, 0.84 * h), NET_SCREEN),
      netFill(circle(w / 2, 0.95 * h, 0.03 * w), METAL, false),
    );
  },
  phone(list, w, h) {
    list.push(
      netBody(rrect(0, 0, w, h, 0.15 * Math.min(w, h)), NET_DARK),
      netFill(rect(0.08 * w, 0.08 * h, 0.84 * w, 0.82 * h), NET_SCREEN),
    );
  },
  printer(list, w, h, s) {
    // The body leaves the upper fifth free for the sheet of paper, which is added afterwards and
    // overlaps the body down to 0.32 of the height.
    const f = netBox(list, 0, 0.2 * h, w, 0.8 * h, s);
    list.push(
      netFill(polygon([0.2 * w, 0.32 * h], [0.3 * w, 0], [0.75 * w, 0], [0.65 * w, 0.32 * h]), '#ffffff'),
      netFill(f.part(0.15, 0.6, 0.7, 0.15), '#ffffff'),
    );
    netLeds(list, f.at(0.8, 0.25), 2, 0.02 * f.w, 0.07 * f.w);
  },
  scanner(list, w, h, s) {
    netBox(list, 0, 0.35 * h, w, 0.65 * h, 0.6 * s);
    // Both short edges of the raised lid go right by `back` and up by `front`, which makes it a
    // parallelogram. They scale with the depth of the body, so a change to the factor 0.6 above
    // belongs here too.
    const [front, back] = [0.36 * s, 0.6 * s];
    list.push(netFill(polygon([0, 0.35 * h + front], [back, 0.35 * h], [0.9 * w, 0], [0.9 * w - back, front]), SHELF));
  },
  projector(list, w, h, s) {
    const f = netBox(list, 0, 0.25 * h, w, 0.75 * h, s);
    const lens = f.at(0.25, 0.5);
    list.push(
      netFill(circle(lens.x, lens.y, 0.3 * f.h), NET_DARK),
      netFill(circle(lens.x, lens.y, 0.18 * f.h), NET_SCREEN),
    );
  },
  ipPhone(list, w, h, s) {
    const f = netBox(list, 0, 0.3 * h, w, 0.7 * h, 0.5 * s);
    // Nine keys in one path. The last one ends at 0.87 of the width and 0.9 of the height, inside
    // the front.
    const keys = THREE.flatMap(d => THREE.flatMap(c => f.part(0.47 + 0.15 * c, 0.5 + 0.15 * d, 0.1, 0.1)));
    list.push(
      netFill(rrect(0.05 * w, 0, 0.25 * w, 0.75 * h, 0.04), NET_DARK),
      netFill(f.part(0.45, 0.1, 0.45, 0.3), NET_SCREEN),
      netFill(keys, '#ffffff'),
    );
  },
  camera(list, w, h) {
    list.push(
      netFill(rect(0.35 * w, 0.6 * h, 0.1 * w, 0.3 * h), METAL),
      netFill(rect(0.2 * w, 0.9 * h, 0.4 * w, 0.06 * h), METAL),
      netFill(polygon([0.8 * w, 0.3 * h], [w, 0.2 * h], [w, 0.6 * h], [0.8 * w, 0.5 * h]), NET_DARK),
      netBody(rrect(0.1 * w, 0.2 * h, 0.7 * w, 0.4 * h, 0.03)),
    );
  },
  rackCab(list, w, h, s) {
    const f = netBox(list, 0, 0, w, h, 0.7 * s, '#5d636b');
    // Every other shelf, so that a single path per colour is enough: 0 gives the places 0, 2 and
    // 4, and 1 gives 1, 3 and 5. The lowest ends at 0.92 of the height.
    const shelves = (odd: number) => [0, 2, 4].flatMap(d => f.part(0.1, 0.06 + 0.15 * (d + odd), 0.8, 0.11));
    list.push(netFill(shelves(0), '#b3b8c0'), netFill(shelves(1), SHELF));
    netLeds(list, f.at(0.75, 0.11), 1, 0.02 * f.w, 0);
  },
  openRack(list, w, h) {
    const devices = (odd: number) =>
      [0, 2, 4].flatMap(d => rect(0.1 * w, (0.1 + 0.13 * (d + odd)) * h, 0.8 * w, 0.1 * h));
    list.push(
      netBody([...rect(0.04 * w, 0, 0.1 * w, 0.95 * h), ...rect(0.86 * w, 0, 0.1 * w, 0.95 * h)], '#5d636b'),
      netBody([...rect(0.04 * w, 0, 0.92 * w, 0.03 * h), ...rect(0, 0.95 * h, w, 0.05 * h)], '#5d636b'),
      netFill(devices(0), '#b3b8c0'),
      netFill(devices(1), SHELF),
    );
    netLeds(list, { x: 0.7 * w, y: 0.15 * h }, 3, 0.02 * w, 0.07 * w);
  },
  pdu(list, w, h, s) {
    const f = box(list, w, h, s);
    // The sockets can't touch: the rows are 0.12 of the height apart and a socket is at most 0.1
    // of it across; the columns are 0.4 of the width apart and a socket takes at most 0.2.
    const r = 0.1 * Math.min(f.w, 0.5 * f.h);
    const sockets = [0, 1, 2, 3, 4, 5].flatMap(row => [0.3, 0.7].map(x => f.at(x, 0.3 + 0.12 * row)));
    list.push(
      netFill(f.part(0.15, 0.06, 0.7, 0.12), NET_SCREEN),
      netFill(
        sockets.flatMap(({ x, y }) => circle(x, y, r)),
        NET_DARK,
      ),
    );
  },
  crac(list, w, h, s) {
    const f = box(list, w, h, 0.7 * s);
    // At most 0.36 of the front's height across, while the centres of the fans are 0.42 apart.
    const r = 0.18 * Math.min(f.w, f.h);
    const fans = [0.3, 0.72].map(y => f.at(0.5, y));
    list.push(
      netFill(
        fans.flatMap(({ x, y }) => circle(x, y, r)),
        SHELF,
      ),
      netStroke(
        fans.flatMap(({ x, y }) => [
          ...line({ x: x - r, y }, { x: x + r, y }),
          ...line({ x, y: y - r }, { x, y: y + r }),
        ]),
        NET_DARK,
        0.75,
      ),
    );
  },
};

/** What a device is for: a small sign at its lower right, on a disc that stands out a little. */
function addSign(list: ResolvedPath[], icon: string, w: number, h: number): void {
  const r = 0.24 * Math.min(w, h);
  // The disc passes the right edge by 0.2 of its radius and the lower edge by 0.1.
  const [cx, cy] = [w - 0.8 * r, h - 0.9 * r];
  const { els, vb } = iconGeometry(icon);
  // The icon becomes 1.2 radii wide, with the same factor for both axes so that it isn't
  // distorted. On a device of 1 by 1 the radius is 0.24, the disc's centre (0.808, 0.784) and the
  // icon 0.288 wide, starting at (0.664, 0.64).
  const scale = (1.2 * r) / vb[0];
  const M: Matrix = [scale, 0, 0, scale, cx - 0.6 * r, cy - 0.6 * r];
  list.push(
    { ...netFill(circle(cx, cy, r), '#2f6db5'), strokeColor: '#ffffff', strokeW: 0.75 },
    netStroke(
      els.flatMap(({ d }) => transformSegs(parsePath(d), M)),
      '#ffffff',
      0.7,
    ),
  );
}

/**
 * In the order top, right, bottom, left, as fractions of the whole box. The numbers repeat those
 * of the painters and must change with them: the lid of 'laptop' runs from 0.1 to 0.9 and is 0.68
 * high, hence its sides at 0.34.
 */
const ENDS: Record<string, Parameters<typeof outlinePoints>> = {
  wap: [
    [0.5, 0.55],
    [0.9, 0.81],
    [0.5, 0.87],
    [0.1, 0.81],
  ],
  monitor: [
    [0.5, 0],
    [1, 0.36],
    [0.5, 0.96],
    [0, 0.36],
  ],
  laptop: [
    [0.5, 0],
    [0.9, 0.34],
    [0.5, 0.92],
    [0.1, 0.34],
  ],
  scanner: [
    [0.5, 0.18],
    [1, 0.6],
    [0.5, 1],
    [0, 0.65],
  ],
  projector: [
    [0.5, 0.25],
    [1, 0.6],
    [0.5, 1],
    [0, 0.65],
  ],
  ipPhone: [
    [0.5, 0.3],
    [1, 0.62],
    [0.5, 1],
    [0, 0.65],
  ],
  printer: [
    [0.5, 0],
    [1, 0.55],
    [0.5, 1],
    [0, 0.65],
  ],
  camera: [
    [0.45, 0.2],
    [1, 0.4],
    [0.4, 0.96],
    [0.1, 0.4],
  ],
};

ADAPTABLE.add('netDevice');
GENERATORS.netDevice = (_shape, w, h, { kind, sign }) => {
  const paths: ResolvedPath[] = [];
  const depth = 0.18 * Math.min(w, h);
  // A missing kind becomes the text 'undefined', which is in neither table and so ends as a plain
  // box.
  const name = String(kind);
  if (Object.hasOwn(KINDS, name)) KINDS[name]!(paths, w, h, depth);
  else if (Object.hasOwn(FLAT, name)) {
    const front = box(paths, w, h, 0.6 * depth);
    FLAT[name]!(paths, front, h);
    if (!WITHOUT_LEDS.has(name)) {
      // With two lamps both are green, as the amber one is the third. The radius shrinks on a
      // front lower than about 0.31.
      netLeds(paths, front.at(0.82, 0.5), 2, Math.min(0.025, 0.08 * front.h), 0.06 * front.w);
    }
  } else box(paths, w, h, depth);
  // The sign goes on last, because it must lie over the body and its details.
  if (sign) addSign(paths, String(sign), w, h);
  return nameBelow(paths, w, h, Object.hasOwn(ENDS, name) ? outlinePoints(...ENDS[name]!) : undefined);
};
