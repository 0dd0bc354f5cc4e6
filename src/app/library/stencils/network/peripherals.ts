/*
 * Builds the general network stencil: line icons for devices and places, a hand-drawn switch, a
 * bus and a ring with draggable taps, and two link connectors. The icons go through iconMasters,
 * which derives id, search words and style from the icon's name and label. Bus and ring come from
 * generators and carry control handles that users drag onto devices. All but the two links hold
 * the equipment data fields.
 */
import { genGeom, makeLineMaster, makeMaster } from '../../../core/catalogue/master.ts';
import type { ControlHandle, IconGeom, Master, Style } from '../../../core/types/index.ts';
import { iconMasters } from '../icon-master.ts';
import { iconStyle } from '../master-parts.ts';
import { equipmentData } from './equipment-data.ts';

/**
 * equipmentData is passed uncalled, so that each icon gets its own list. The icon's name goes into
 * the id with its case kept, as in `net.ServerCog`, so choosing another icon also changes the id.
 */
const icon = iconMasters('net', 'network computer', equipmentData);

/**
 * Names count from 1 in the order given: the first place of the bus becomes Row_1 at x 0.4, y
 * 0.65. Reordering the places would hand a name to a different tap, so append new ones at the end.
 */
const taps = (...places: [x: number, y: number][]): ControlHandle[] =>
  places.map(([x, y], i) => ({ name: `Row_${i + 1}`, x, y, prompt: 'Drag onto a device to connect it' }));

/** Drawn like the icons beside it. */
const SWITCH: IconGeom = {
  t: 'icon',
  vb: [24, 12],
  els: [
    { d: 'M2 2H22A1 1 0 0 1 23 3V9A1 1 0 0 1 22 10H2A1 1 0 0 1 1 9V3A1 1 0 0 1 2 2Z' },
    { d: 'M5 6H6M9 6H10M13 6H14M17 6H19' },
  ],
  mode: 'stroke',
  sw: 1.5,
};

/**
 * Shared by the bus and the ring, which are filled bodies and not mere strokes; the two link
 * connectors set their own line styles.
 */
const CABLE: Style = { fill: { type: 'solid', color: '#7f8c9a' }, line: { color: '#404040', weight: 1 } };

/**
 * Tap positions are in the units of the master's size, not fractions. The bus is 0.3 high, so y
 * 0.65 and -0.35 both lie 0.35 outside it, alternately below and above. The ring's four lie 0.4
 * beyond the middle of each side of its 1.6 box. The switch keeps the 2 to 1 proportion of its 24
 * by 12 drawing.
 */
export const networkAndPeripherals = (): Master[] => [
  icon('Server', 'Server'),
  icon('ServerCog', 'Application Server', 'app'),
  icon('Database', 'Database Server', 'db sql'),
  icon('HardDrive', 'Storage', 'disk nas san'),
  icon('Router', 'Router'),
  makeMaster('net.switch', 'Switch', SWITCH, 1, 0.5, {
    kw: 'network switch hub ethernet',
    style: iconStyle('@var', 9),
    textRect: [0, 1, 1, 1.5],
    beh: { keepAspect: true },
    data: equipmentData(),
  }),
  icon('BrickWall', 'Firewall', 'security'),
  icon('Cloud', 'Cloud', 'internet'),
  icon('Globe', 'Internet', 'web www'),
  icon('Wifi', 'Wireless Access Point', 'wifi ap'),
  icon('RadioTower', 'Cell Tower', 'radio'),
  icon('Satellite', 'Satellite'),
  icon('Monitor', 'Desktop PC', 'computer workstation'),
  icon('Laptop', 'Laptop'),
  icon('Tablet', 'Tablet'),
  icon('Smartphone', 'Smartphone', 'mobile phone'),
  icon('Phone', 'IP Phone', 'telephone voip'),
  icon('Printer', 'Printer'),
  icon('Webcam', 'Camera', 'cctv'),
  icon('Tv', 'Display', 'projector screen'),
  icon('Keyboard', 'Keyboard'),
  icon('Usb', 'USB Device'),
  icon('Cpu', 'Hardware'),
  icon('Users', 'Users', 'people'),
  icon('User', 'User', 'person'),
  icon('Building2', 'Building', 'site office'),
  icon('Shield', 'Security', 'vpn'),
  icon('Lock', 'Encryption', 'secure'),
  icon('Network', 'Network', 'lan'),
  makeMaster('net.bus', 'Ethernet', genGeom('netBus'), 3, 0.3, {
    style: CABLE,
    sol: { netBus: true },
    data: equipmentData(),
    controls: taps([0.4, 0.65], [1.1, -0.35], [1.9, 0.65], [2.6, -0.35]),
  }),
  makeMaster('net.ring', 'Ring Network', genGeom('netRing'), 1.6, 1.6, {
    style: CABLE,
    sol: { netRing: true },
    data: equipmentData(),
    controls: taps([-0.4, 0.8], [0.8, 2], [2, 0.8], [0.8, -0.4]),
  }),
  makeLineMaster('net.ethernet', 'Ethernet Link', 1, {
    kw: 'network cable link ethernet',
    conn: { route: 'straight', dynamic: true },
    style: { line: { endArrow: 0, weight: 1.5 } },
  }),
  makeLineMaster('net.wireless', 'Wireless Link', 1, {
    kw: 'network wireless link',
    conn: { route: 'straight', dynamic: true },
    style: { line: { endArrow: 0, pattern: 2, weight: 1 } },
  }),
];
