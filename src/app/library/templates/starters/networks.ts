/*
 * Builds network diagrams, two directory trees and an equipment rack. In the networks, devices are
 * placed first, often as a row at one height, and then cabled outward from one device to a list of
 * others, so a path through several devices takes several calls. The two directories share one
 * layout and differ only in their data. The rack works the other way round: its own connection
 * points decide where the devices go.
 */
import { connPoints } from '../../../core/style/geometry.ts';
import type { LineStyle, Shape } from '../../../core/types/index.ts';
import type { StarterBuilder } from '../starter-builder.ts';
import type { Starter, StarterBuild } from '../template.ts';
import { at, restyle, wire } from './joining.ts';

/** Cables from one device to others. */
function cables(b: StarterBuilder, from: Shape, to: readonly Shape[], label = '', style?: LineStyle): void {
  // The caller's style is spread last and so wins over the weight of 1.5. With { pattern: 2 } a
  // cable keeps that weight, takes the pattern and, through `restyle`, has no arrows.
  for (const device of to) {
    restyle(b.connect(from, device, label, { master: 'net.ethernet', route: 'straight' }), { weight: 1.5, ...style });
  }
}

/**
 * The height is missing on purpose: `row` gives one y to all its devices.
 */
type Device = readonly [master: string, name: string, x: number];

/**
 * Keeps the order of the list, so the result can be passed straight to `cables`.
 */
const row = (b: StarterBuilder, y: number, devices: readonly Device[]): Shape[] =>
  devices.map(([master, name, x]) => b.add(master, x, y, name));

export const officeNetwork: StarterBuild = b => {
  const internet = b.add('net.Cloud', 5.5, 1.1, 'Internet');
  const firewall = b.add('net.BrickWall', 5.5, 2.4, 'Firewall');
  const router = b.add('net.Router', 5.5, 3.6, 'Router');
  const core = b.add('net.switch', 5.5, 4.8, 'Core Switch');
  const wireless = b.add('net.Wifi', 9.3, 4.8, 'Wireless AP');
  const devices = row(b, 6.7, [
    ['net.Server', 'File Server', 1.7],
    ['net.Database', 'Database', 3.6],
    ['net.Monitor', 'Workstation', 5.5],
    ['net.Laptop', 'Laptop', 7.4],
    ['net.Printer', 'Printer', 9.3],
  ]);
  // Each call makes a star around its first device, so the line down to the core switch is made
  // link by link.
  cables(b, internet, [firewall]);
  cables(b, firewall, [router]);
  cables(b, router, [core]);
  // The access point is added to the row's devices here because it stands higher, at 4.8 beside
  // the switch, but hangs on the same switch.
  cables(b, core, [...devices, wireless]);
};

const homeNetwork: StarterBuild = b => {
  b.text(5.5, 0.5, 'Home Network', 20, 5, true);
  const internet = b.add('net.Globe', 5.5, 1.2, 'Internet');
  const router = b.add('net.Router', 5.5, 2.6, 'Router');
  const wireless = b.add('net.Wifi', 5.5, 4, 'Wi-Fi');
  const desktop = b.add('net.Monitor', 8.6, 2.6, 'Desktop PC');
  const devices = row(b, 5.8, [
    ['net.Laptop', 'Laptop', 1.8],
    ['net.Smartphone', 'Phone', 3.6],
    ['net.Tablet', 'Tablet', 5.5],
    ['net.Tv', 'TV', 7.4],
    ['net.Printer', 'Printer', 9.2],
  ]);
  cables(b, internet, [router]);
  cables(b, router, [wireless, desktop]);
  // The pattern is what the first tip explains as wireless, so the two must change together. The
  // router's own cables stay solid.
  cables(b, wireless, devices, '', { pattern: 2 });
  b.tip(3, 7.6, 'Dashed links are wireless. Home > Line changes a link to solid or dashed.', 3.6);
  b.tip(8, 7.6, 'Right-click a device > Data > Shape Data Window to note its IP address and model.', 3.6);
};

const twoOffices: StarterBuild = b => {
  b.text(5.5, 0.5, 'Head Office and Branch', 20, 6, true);
  const internet = b.add('net.Cloud', 5.5, 1.4, 'Internet');
  // The x of an office places only its firewall and switch. Its devices have page positions of
  // their own and must be moved along with it.
  const offices: readonly [x: number, name: string, devices: readonly Device[]][] = [
    [
      2.6,
      'Head Office Switch',
      [
        ['net.Server', 'Server', 1.2],
        ['net.Monitor', 'Desktop PC', 2.6],
        ['net.Printer', 'Printer', 4],
      ],
    ],
    [
      8.4,
      'Branch Switch',
      [
        ['net.Monitor', 'Desktop PC', 7.4],
        ['net.Laptop', 'Laptop', 9.4],
      ],
    ],
  ];
  for (const [x, name, devices] of offices) {
    const firewall = b.add('net.BrickWall', x, 2.8, 'Firewall');
    const center = b.add('net.switch', x, 4.2, name, { w: 1.3, h: 0.65 });
    cables(b, internet, [firewall], 'VPN');
    cables(b, firewall, [center]);
    // The row is made while the arguments are evaluated, so the devices exist before their cables.
    cables(b, center, row(b, 5.8, devices));
  }
  b.tip(5.5, 7.5, 'Put each office on its own layer (Home > Layers) to show or print one office at a time.', 4.6);
};

export const networks: readonly Starter[] = [
  { name: 'Home network', build: homeNetwork },
  { name: 'Two offices', build: twoOffices },
];

export const detailedNetwork: StarterBuild = b => {
  const internet = b.add('netsym.cloud', 5.5, 0.85, 'Internet');
  const firewall = b.add('ndev.firewall', 5.5, 2, 'Firewall');
  const core = b.add('ndev.core', 5.5, 3.1, 'Core switch');
  const servers = row(b, 5.1, [
    ['srv.web', 'Web', 1.3],
    ['srv.app', 'App', 2.3],
    ['srv.db', 'Database', 3.3],
  ]);
  const storage = b.add('srv.nas', 4.4, 5.3, 'Storage');
  const access = b.add('ndev.edge', 7.7, 4.5, 'Access switch');
  const wireless = b.add('ndev.wap', 9.9, 2.914, 'Wireless AP');
  const devices = row(b, 6.6, [
    ['pc.workstation', 'Workstation', 6.3],
    ['pc.laptop', 'Laptop', 7.5],
    ['pc.printer', 'Printer', 8.7],
    ['pc.ipPhone', 'IP phone', 9.9],
  ]);
  const tablet = b.add('pc.tablet', 9.9, 4.6, 'Tablet');
  cables(b, internet, [firewall]);
  cables(b, firewall, [core]);
  // Each from above, or a cable would run over the next server.
  for (const server of servers) restyle(wire(b, at(core, 'left'), at(server, 'top'), 'net.ethernet'), { weight: 1.5 });
  // Unlike the servers, these are connected without named points; storage stands apart from the
  // server row for its own cable.
  cables(b, core, [storage, access, wireless]);
  cables(b, access, devices);
  // Only the link to the tablet is dashed; the access point itself hangs on a solid cable from the
  // core switch.
  cables(b, wireless, [tablet], '', { pattern: 2 });
};

type Entry = readonly [master: string, name: string];

/** A directory with three units of two entries each. */
function directory(b: StarterBuilder, base: string, units: readonly (readonly [string, Entry, Entry])[]): void {
  const top = b.add('dir.domain', 5.5, 1.1, base);
  // The rest pattern takes the name off the front and leaves the two entries.
  for (const [i, [name, ...entries]] of units.entries()) {
    // Gives 2.4, 5.5 and 8.6, which puts the second unit right under the domain. The spacing is
    // made for three units; a fourth would land at 11.7.
    const x = 2.4 + 3.1 * i;
    const unit = b.add('dir.folder', x, 3, name);
    // All units hang from the bottom middle of the domain, so their lines part from one point.
    restyle(wire(b, at(top, 'bottom'), at(unit, 'top'), 'conn.dynamic'));
    for (const [n, [master, entry]] of entries.entries()) {
      // Entries stand 0.7 to either side of their unit: 1.7 and 3.1 under the first. A third would
      // fall at 4.5, close to the next unit's first at 4.8.
      restyle(b.connect(unit, b.add(master, x - 0.7 + 1.4 * n, 5, entry)));
    }
  }
}

export const activeDirectory: StarterBuild = b =>
  directory(b, 'example.com', [
    ['Sales', ['dir.user', 'Mara Lindt'], ['dir.users', 'Sales Team']],
    ['Engineering', ['dir.user', 'Tom Berger'], ['dir.monitor', 'ENG-PC-01']],
    ['Servers', ['dir.server', 'DC01'], ['dir.printer', 'Printer 2F']],
  ]);

/**
 * Each label holds only its own part of a distinguished name, to be read upwards: 'cn=staff'
 * stands for cn=staff,ou=Groups,dc=example,dc=com.
 */
export const ldapDirectory: StarterBuild = b =>
  directory(b, 'dc=example,dc=com', [
    ['ou=People', ['dir.contact', 'uid=mlindt'], ['dir.contact', 'uid=tberger']],
    ['ou=Groups', ['dir.users', 'cn=admins'], ['dir.users', 'cn=staff']],
    ['ou=Devices', ['dir.printer', 'cn=printer1'], ['dir.server', 'cn=files']],
  ]);

/** Devices by the unit of the rack in which they begin, counted from the top. */
const MOUNTED = [
  [1, 'patch1'],
  [2, 'switch1'],
  [3, 'cable1'],
  [4, 'switch1'],
  [6, 'firewall1'],
  [7, 'router1'],
  [10, 'server2'],
  [12, 'server2'],
  [14, 'server1'],
  [16, 'server4'],
  [21, 'storage3'],
  [25, 'kvm1'],
  [26, 'monitor1'],
  [28, 'blank2'],
  [36, 'pdu1'],
  [38, 'ups3'],
] as const;

export const rackDiagram: StarterBuild = b => {
  const rack = b.add('rack.rack42', 3, 4.05);
  // Read once, before any device is added. The index in this list is used as the unit number, so
  // the positions follow the rack if it is moved or resized.
  const units = connPoints(b.doc, b.page, rack);
  for (const [unit, name] of MOUNTED) {
    // Placed at 0, 0 for the moment, since its size is known only once it has been added.
    const device = b.add(`rack.${name}`, 0, 0);
    // A unit beyond the rack's points gives undefined, and taking it apart would throw.
    const { p, idx } = units[unit]!;
    // A shape's x and y are its centre, so adding half its size brings the upper left corner onto
    // the unit's point.
    device.x = p.x + device.w / 2;
    device.y = p.y + device.h / 2;
    // Records the tie to the same point that gave the position, so glue and place agree.
    device.glue2d = { shape: rack.id, point: idx, from: 0 };
  }
  b.text(7.6, 0.6, 'Rack Diagram', 18, 3, true);
  b.add('rack.legend', 7.6, 2);
};
