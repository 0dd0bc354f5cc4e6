/*
 * Turns tables of rows into masters for servers, network devices, computers and free-standing rack
 * equipment. The tables are bound to a prefix and search words when the module loads, but masters
 * are made only when an exported function is called. One generator, netDevice, draws them by
 * `kind`, and several rows share a kind at different sizes. An optional sign, looked up by the
 * full id, tells some of those apart.
 */
import { genGeom, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { NET_LIGHT, NET_LINE } from '../../../generators/network/equipment.ts';
import { keywords } from '../master-parts.ts';
import { equipmentData } from './equipment-data.ts';

/**
 * One style object for every row. The fill and line come from the generator's module, so the style
 * and the drawing code share the same constants.
 */
const STYLE: Style = {
  fill: { type: 'solid', color: NET_LIGHT },
  line: NET_LINE,
  char: { size: 9, color: '@dk1' },
  block: { vAlign: 'top', marginT: 2 },
};

/**
 * `further` is added to the table's search words and the name, whereas `allKeywords` replaces them
 * all. Being positional, the latter needs a filler before it, hence the empty strings in some
 * rows.
 */
type Row = [key: string, name: string, kind: string, w: number, h: number, further?: string, allKeywords?: string];

/** What tells alike devices apart, as icons on them. */
const SIGNS: Record<string, string> = {
  'srv.web': 'Globe',
  'srv.db': 'Database',
  'srv.file': 'Folder',
  'srv.mail': 'Mail',
  'srv.app': 'Settings',
  'srv.print': 'Printer',
  'srv.proxy': 'ArrowLeftRight',
  'ndev.bridge': 'Link',
  'ndev.gateway': 'Globe',
  'ndev.ids': 'Eye',
};

/**
 * Returns a function rather than a list, so each call makes new masters, each with its own
 * equipmentData list. The web server's search words become "server detailed network computer www
 * http web server".
 */
const equipment = (prefix: string, words: string, rows: Row[]) => (): Master[] =>
  rows.map(([key, name, kind, w, h, further, allKeywords]) => {
    // The sign is found by the whole id, so renaming a key or prefix loses the icon without an
    // error. `srv.web` gives kind tower with sign Globe; `pc.tower` has no entry, and the `sign`
    // property is then left out rather than set to undefined.
    const id = `${prefix}.${key}`;
    const sign = SIGNS[id];
    return makeMaster(id, name, genGeom('netDevice', { kind, ...(sign && { sign }) }), w, h, {
      kw: allKeywords ?? keywords(words, name, further),
      style: STYLE,
      data: equipmentData(),
    });
  });

/**
 * The first eight rows have the same kind and size. Seven of them get a sign, and the plain server
 * is the one without, so a new tower of this size needs an entry in SIGNS to look different.
 */
export const servers = equipment('srv', 'server detailed network computer', [
  ['server', 'Server', 'tower', 0.6, 1, 'tower'],
  ['web', 'Web Server', 'tower', 0.6, 1, 'www http'],
  ['db', 'Database Server', 'tower', 0.6, 1, 'sql data'],
  ['file', 'File Server', 'tower', 0.6, 1, 'share'],
  ['mail', 'Email Server', 'tower', 0.6, 1, 'exchange smtp'],
  ['app', 'Application Server', 'tower', 0.6, 1],
  ['print', 'Print Server', 'tower', 0.6, 1],
  ['proxy', 'Proxy Server', 'tower', 0.6, 1],
  ['rack1u', 'Rack Server', 'rack', 1.4, 0.28, '1u'],
  ['rack2u', 'Rack Server 2U', 'rack', 1.4, 0.45, '2u'],
  ['blade', 'Blade Server', 'blade', 1.3, 0.9, 'chassis'],
  ['mainframe', 'Mainframe', 'mainframe', 1.4, 1.2, 'host'],
  ['storage', 'Storage Array', 'storage', 1.1, 1.1, 'san disk array'],
  ['nas', 'NAS', 'nas', 0.7, 0.7, 'network attached storage'],
  ['tape', 'Tape Library', 'tape', 0.8, 1, 'backup'],
]);

/**
 * The last four rows reuse the kinds switch, router and firewall and bring complete search words,
 * so their names are not appended. Intrusion detection has a sign to set it off from the firewall;
 * the other three differ from their models in size alone.
 */
export const networkDevices = equipment('ndev', 'network device detailed', [
  ['switch', 'Switch', 'switch', 1.4, 0.3, 'ethernet lan'],
  ['router', 'Router', 'router', 1.2, 0.35, 'wan'],
  ['firewall', 'Firewall', 'firewall', 1.2, 0.4, 'security'],
  ['hub', 'Hub', 'hub', 1.1, 0.3],
  ['bridge', 'Bridge', 'bridge', 1, 0.3],
  ['repeater', 'Repeater', 'repeater', 0.9, 0.3],
  ['gateway', 'Gateway', 'gateway', 1.1, 0.35],
  ['modem', 'Modem', 'modem', 0.8, 0.28, 'dsl cable'],
  ['lb', 'Load Balancer', 'loadBalancer', 1.2, 0.35],
  ['vpn', 'VPN Gateway', 'vpn', 1.1, 0.35, 'tunnel'],
  ['pbx', 'PBX', 'pbx', 1.2, 0.35, 'phone exchange'],
  ['kvm', 'KVM Switch', 'kvm', 1.1, 0.3, 'keyboard video mouse'],
  ['patch', 'Patch Panel', 'patch', 1.4, 0.25, 'cabling'],
  ['ups', 'UPS', 'ups', 1, 0.4, 'power battery'],
  ['wap', 'Wireless Access Point', 'wap', 0.8, 0.6, 'wifi ap'],
  ['camera', 'IP Camera', 'camera', 0.7, 0.6, 'cctv security'],
  ['sw24', 'Workgroup Switch', 'switch', 1.1, 0.25, '', 'network switch workgroup small'],
  ['core', 'Core Switch', 'switch', 1.5, 0.45, '', 'network core switch multilayer'],
  ['edge', 'Edge Router', 'router', 1.2, 0.3, '', 'network edge router branch'],
  ['ids', 'Intrusion Detection', 'firewall', 1.1, 0.35, '', 'network ids ips intrusion security'],
]);

/**
 * Kinds are borrowed here too: the thin client is drawn as a small `nas`, and the workstation as a
 * larger `tower`.
 */
export const computers = equipment('pc', 'computer monitor detailed network desktop', [
  ['tower', 'PC', 'tower', 0.5, 0.85, 'desktop workstation'],
  ['monitor', 'Monitor', 'monitor', 0.9, 0.8, 'lcd screen display'],
  ['laptop', 'Laptop', 'laptop', 0.9, 0.65, 'notebook'],
  ['tablet', 'Tablet', 'tablet', 0.55, 0.75],
  ['phone', 'Smartphone', 'phone', 0.32, 0.6, 'mobile'],
  ['printer', 'Printer', 'printer', 0.8, 0.7],
  ['scanner', 'Scanner', 'scanner', 0.8, 0.5],
  ['projector', 'Projector', 'projector', 0.8, 0.45],
  ['ipPhone', 'IP Phone', 'ipPhone', 0.6, 0.5, 'voip telephone'],
  ['thin', 'Thin Client', 'nas', 0.4, 0.6, 'terminal'],
  ['allInOne', 'All-in-One PC', 'monitor', 1, 0.85],
  ['wide', 'Wide Monitor', 'monitor', 1.3, 0.75],
  ['workstation', 'Workstation', 'tower', 0.6, 1],
]);

/**
 * Kinds from the other tables return in cabinet proportions: `ups` is 1 by 0.4 as a device but 0.9
 * by 1.9 as a battery cabinet. A change to such a drawing must therefore suit both wide and tall
 * boxes. The prefix keeps keys such as `storage` and `tape` distinct from those of the servers.
 */
export const freeStandingRackEquipment = equipment('fsr', 'free-standing rack equipment data center', [
  ['cabinet', 'Rack Cabinet', 'rackCab', 0.9, 2, 'enclosure'],
  ['openRack', 'Open Frame Rack', 'openRack', 0.9, 2, 'two post'],
  ['ups', 'UPS Tower', 'ups', 0.6, 1.2, 'power'],
  ['storage', 'Storage Cabinet', 'storage', 0.9, 1.9],
  ['crac', 'Cooling Unit', 'crac', 1, 1.9, 'crac air conditioner hvac'],
  ['pdu', 'Power Distribution Unit', 'pdu', 0.5, 1.6, 'pdu'],
  ['tape', 'Tape Library Cabinet', 'tape', 0.9, 1.9],
  ['mainframe', 'Mainframe Cabinet', 'mainframe', 1.6, 1.9],
  ['console', 'Console Station', 'kvm', 1, 0.5],
  ['battery', 'Battery Cabinet', 'ups', 0.9, 1.9],
]);
