/*
 * Draws the front of a device in a rack and registers the generator `rackDev`. Plate, face and
 * screw holes are common to all kinds; ports come from a table of counts and other details from a
 * table of functions, and a kind in neither table stays a plain face. Lengths are absolute except
 * where they are fractions of the face, the part between the ears. The name and the details share
 * that face: `NAME` is the border between them, used both by the details and by `nameBox`.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { ADAPTABLE, GENERATORS } from '../../core/registries/generators.ts';
import type { ColorRef, ResolvedPath, Segments, TextRect } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { circle, range } from './equipment.ts';
import { RACK_UNIT, rackFill, rackStroke } from './rack.ts';

const { rect, rrect, line, sides } = PATH_KIT;

/** The ears by which a device is screwed to the rails. */
const EAR = 0.07;

const FACES: Record<string, ColorRef> = { blank: '#a6a6a6', ups: '#3f3f3f', storage: '#4d4d4d' };

/** The front's fill as long as nobody chose another. */
export const rackFace = (kind: string): ColorRef => (Object.hasOwn(FACES, kind) ? FACES[kind]! : '#d9d9d9');

/** Where the details begin, as a fraction of the face: to their left there is room for the name. */
const NAME = 0.28;

interface Front {
  w: number;
  h: number;
  /** The width between the ears. */
  face: number;
  units: number;
}

const port = (segs: Segments): ResolvedPath => rackFill(segs, '#262626', '');
const panel = (segs: Segments, color: ColorRef = '#ffffff'): ResolvedPath => rackFill(segs, color, '#7f7f7f', 0.25);

/** Lamps near the bottom, every third one amber. */
function leds(x: number, count: number, h: number): ResolvedPath[] {
  // Lamps 2, 5, 8 and so on are amber. With fewer than three there are none, and no empty path is
  // added.
  const lamps = (isAmber: boolean) =>
    range(count)
      .filter(k => (k % 3 === 2) === isAmber)
      .flatMap(k => circle(x + 0.04 * k, h - 0.04, 0.012));
  const amber = lamps(true);
  return [rackFill(lamps(false), '#00b050', ''), ...(amber.length ? [rackFill(amber, '#ffc000', '')] : [])];
}

const PORTS: Record<string, number> = { patch: 24, switch: 24, kvm: 8, router: 4, firewall: 6 };

function ports(kind: string, { w, h, face, units }: Front): ResolvedPath[] {
  // Only a switch of a single unit has two rows, of twelve ports; a higher one has all 24 in one
  // row.
  const rows = kind === 'switch' && units === 1 ? 2 : 1;
  const columns = Math.ceil(PORTS[kind]! / rows);
  const start = EAR + NAME * face;
  // After every six ports there is a gap.
  const gap = 0.02;
  // The ports end before 0.98 of the face. On a face of 1.76, 24 ports have three gaps: (1.232 -
  // 0.06) / 24 is about 0.049. Twelve would get 0.101 and are held at 0.057, so that they don't
  // spread out.
  const pitch = Math.min(0.057, ((0.98 - NAME) * face - gap * Math.floor((columns - 1) / 6)) / columns);
  // On a very narrow face the gaps alone need more than the room there is, and the pitch turns
  // negative.
  const size = Math.max(0, 0.79 * pitch);
  const height = rows === 2 ? RACK_UNIT / 2 - 0.035 : size;
  const tops = rows === 2 ? [0.02, 0.02 + RACK_UNIT / 2 - 0.005] : [h / 2 - size / 2];
  const all = tops.flatMap(y =>
    range(columns).flatMap(j => rect(start + pitch * j + gap * Math.floor(j / 6), y, size, height)),
  );
  return [
    port(all),
    ...(kind === 'patch' ? [] : leds(EAR + 0.06, 3, h)),
    ...(kind === 'firewall' ? [panel(rect(w - EAR - 0.34, 0.03, 0.28, h - 0.06), '#c00000')] : []),
  ];
}

const DETAILS: Record<string, (front: Front) => ResolvedPath[]> = {
  server: ({ w, h, face, units }) => {
    // One bay for each 0.12 of three fifths of the face, from 4 to 12: a face of 1.76 gives 8.8,
    // so 9.
    const bays = Math.min(12, Math.max(4, Math.round((0.6 * face) / 0.12)));
    const pitch = Math.min(0.1, (0.7 * face) / bays);
    const all = range(Math.min(units, 3)).flatMap(unit =>
      range(bays).flatMap(j =>
        rect(EAR + NAME * face + pitch * j, 0.025 + unit * RACK_UNIT, 0.85 * pitch, RACK_UNIT - 0.05),
      ),
    );
    return [panel(all, '#f2f2f2'), ...leds(w - EAR - 0.22, 4, h)];
  },
  storage: ({ face, units }) => {
    const width = (0.98 - NAME) * face;
    // The count is rounded first and the pitch taken from it, so the bays fill the room exactly:
    // 1.232 / 0.13 gives 9 bays.
    const bays = Math.max(6, Math.round(width / 0.13));
    const pitch = width / bays;
    const all = range(units).flatMap(unit =>
      range(bays).flatMap(j =>
        rect(EAR + NAME * face + j * pitch, 0.02 + unit * RACK_UNIT, pitch - 0.015, RACK_UNIT - 0.04),
      ),
    );
    return [panel(all, '#bfbfbf')];
  },
  ups: ({ w, h, face }) => {
    // Vents are 0.04 apart and stay above h - 0.03. A height of 0.35 gives 6.75, so 7 vents, the
    // last at 0.29. The small subtraction keeps a rounding error from adding one more.
    const vents = range(Math.max(0, Math.ceil((h - 0.08) / 0.04 - 1e-6))).map(k => 0.05 + 0.04 * k);
    const [from, to] = [EAR + 0.4 * face, w - EAR - 0.08];
    return [
      panel(rect(EAR + 0.08, 0.04, 0.3, Math.min(0.12, h - 0.08)), '#9dc3e6'),
      rackStroke(
        vents.flatMap(y => line({ x: from, y }, { x: to, y })),
        '#7f7f7f',
      ),
      ...leds(EAR + 0.1, 2, h),
    ];
  },
  monitor: ({ h, face }) => [panel(rect(EAR + NAME * face, 0.03, 0.66 * face, h - 0.06), '#262626')],
  shelf: ({ w, h }) => [
    rackStroke(line({ x: EAR + 0.03, y: h - 0.03 }, { x: w - EAR - 0.03, y: h - 0.03 }), '#404040', 1),
  ],
  cable: ({ h, face }) => [
    rackStroke(
      range(5).flatMap(j => rrect(EAR + face * (0.1 + 0.2 * j) - 0.06, 0.02, 0.12, h - 0.04, 0.05)),
      '#404040',
      0.75,
    ),
  ],
  pdu: ({ h, face }) => [
    panel(
      range(10).flatMap(j => rrect(EAR + face * (NAME + 0.07 * j), h / 2 - 0.035, 0.07, 0.07, 0.015)),
      '#404040',
    ),
  ],
  tape: ({ w, h, face }) => [
    panel(rect(EAR + 0.06, 0.05, 0.35 * face, h - 0.1), '#bfbfbf'),
    panel(rect(w - EAR - 0.4 * face, 0.05, 0.34 * face, 0.08), '#9dc3e6'),
  ],
};

function nameBox(kind: string, { h, face }: Front): TextRect {
  const left = EAR + 0.05;
  // Below the display.
  if (kind === 'ups') return textRect(left, Math.min(0.16, h / 3), EAR + 0.38 * face, h - 0.05);
  // Without details the name may use nearly the whole face; a shelf has just a line near its
  // bottom. Otherwise it ends 0.01 before the details begin.
  const isFree = !Object.hasOwn(PORTS, kind) && (!Object.hasOwn(DETAILS, kind) || kind === 'shelf');
  return textRect(left, 0, EAR + face * (isFree ? 0.95 : NAME) - 0.01, h);
}

ADAPTABLE.add('rackDev');
GENERATORS.rackDev = (_shape, w, h, { kind = 'server' }) => {
  const name = String(kind);
  const face = Math.max(0, w - 2 * EAR);
  const color = rackFace(name);
  const front: Front = { w, h, face, units: Math.max(1, Math.round(h / RACK_UNIT)) };
  // A pair of holes in the middle of each unit, as long as that middle lies on the device: two
  // units give rows at 0.5 and 1.5 units, and half a unit gives none.
  const rows = range(Math.max(0, Math.ceil(h / RACK_UNIT - 0.5 - 1e-6))).map(k => (k + 0.5) * RACK_UNIT);
  const holes = rows.flatMap(y => [...circle(EAR / 2, y, 0.012), ...circle(w - EAR / 2, y, 0.012)]);
  const paths = [
    rackFill(rect(0, 0, w, h), '#8c8c8c'),
    { ...rackFill(rect(EAR, 0, face, h), color), usual: { fill: color } },
    rackFill(holes, '#404040', ''),
    ...(Object.hasOwn(PORTS, name) ? ports(name, front) : []),
    ...(Object.hasOwn(DETAILS, name) ? DETAILS[name]!(front) : []),
  ];
  const cxn = [{ x: 0, y: 0, kind: 'out' as const }, ...sides];
  // Parts that came out without segments, such as the holes of a very low device, are left out.
  return drawing(
    paths.filter(({ segs }) => segs.length > 0),
    nameBox(name, front),
    cxn,
  );
};
