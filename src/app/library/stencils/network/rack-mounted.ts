/*
 * Makes the masters of the rack stencil: enclosures, the equipment that goes into them and a
 * legend. Two helpers turn one short row of arguments into a full master, and the exported
 * function lists the rows. Both helpers work out the height as units times `RACK_UNIT`, so
 * equipment and enclosures stay in proportion, whatever that constant is.
 */
import { genGeom, makeDataField, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { frameColor, RACK_UNIT, RACK_WIDTH } from '../../../generators/network/rack.ts';
import { rackFace } from '../../../generators/network/rack-device.ts';
import { symbolLegend } from '../general/legends.ts';

/**
 * The height is the units plus a fixed 0.3, so 42 units give `42 * RACK_UNIT + 0.3`, while the
 * width stays 2.36. The same count feeds the geometry, the search words and the Rack Units field,
 * which takes it as a string. `cabinet` changes the frame color and the flag in `sol`, not the
 * size.
 */
const rackEnclosureMaster = (key: string, name: string, units: number, cabinet = false): Master =>
  makeMaster(`rack.${key}`, name, genGeom('rack'), 2.36, units * RACK_UNIT + 0.3, {
    kw: `rack cabinet enclosure ${units}u ${name.toLowerCase()}`,
    text: name,
    style: {
      fill: { type: 'solid', color: frameColor(cabinet) },
      char: { size: 8, color: '@dk1' },
      block: { vAlign: 'top' },
    },
    sol: { rack: { units, cabinet } },
    data: [
      makeDataField('Name', 'Name', 'string', name),
      makeDataField('Location', 'Location'),
      makeDataField('RackUnits', 'Rack Units', 'number', String(units)),
    ],
  });

/**
 * Matched against the kind, not the key, so 'blank' covers both blank1 and blank2. Only the text
 * on the shape is dropped; the master keeps its name.
 */
const WITHOUT_NAME = ['blank', 'cable'];
/**
 * These kinds get white letters. The fill comes from `rackFace`, so a kind's two colors are set in
 * different places and have to be changed together.
 */
const DARK = ['ups', 'storage'];

/**
 * Here the height has no 0.3 added: a 4U server is exactly as high as four 1U devices. `kind`
 * picks the drawing, fill and lettering, while `key` only forms the id, so server1, server2 and
 * server4 share one look.
 */
const rackDeviceMaster = (key: string, name: string, kind: string, units: number): Master =>
  makeMaster(`rack.${key}`, name, genGeom('rackDev', { kind }), RACK_WIDTH, units * RACK_UNIT, {
    kw: `rack mounted equipment ${name.toLowerCase()} ${units}u`,
    text: WITHOUT_NAME.includes(kind) ? '' : name,
    style: {
      fill: { type: 'solid', color: rackFace(kind) },
      char: { size: 4, color: DARK.includes(kind) ? '#ffffff' : '#262626' },
      para: { align: 'left' },
      block: { marginL: 0, marginR: 1.5, marginT: 0, marginB: 0 },
    },
    sol: { rackU: units },
    data: [
      makeDataField('Manufacturer', 'Manufacturer'),
      makeDataField('Model', 'Model'),
      makeDataField('AssetNumber', 'Asset Number'),
      makeDataField('SerialNumber', 'Serial Number'),
      makeDataField('Location', 'Location'),
      makeDataField('RackUnits', 'Rack Units', 'number', String(units)),
      makeDataField('IPAddress', 'IP Address'),
    ],
  });

/**
 * Nothing derives the unit count from the name, so 'UPS 3U' and its 3 must be kept in step by
 * hand.
 */
export const rackMountedEquipment = (): Master[] => [
  rackEnclosureMaster('rack42', 'Rack (42U)', 42),
  rackEnclosureMaster('rack24', 'Rack (24U)', 24),
  rackEnclosureMaster('rack12', 'Wall-mount Rack (12U)', 12),
  rackEnclosureMaster('cabinet42', 'Cabinet (42U)', 42, true),
  rackDeviceMaster('server1', 'Server 1U', 'server', 1),
  rackDeviceMaster('server2', 'Server 2U', 'server', 2),
  rackDeviceMaster('server4', 'Server 4U', 'server', 4),
  rackDeviceMaster('storage3', 'Storage Array 3U', 'storage', 3),
  rackDeviceMaster('switch1', 'Switch 1U', 'switch', 1),
  rackDeviceMaster('switch2', 'Switch 2U', 'switch', 2),
  rackDeviceMaster('router1', 'Router 1U', 'router', 1),
  rackDeviceMaster('router2', 'Router 2U', 'router', 2),
  rackDeviceMaster('firewall1', 'Firewall 1U', 'firewall', 1),
  rackDeviceMaster('patch1', 'Patch Panel 1U', 'patch', 1),
  rackDeviceMaster('kvm1', 'KVM Switch 1U', 'kvm', 1),
  rackDeviceMaster('monitor1', 'Monitor Drawer 1U', 'monitor', 1),
  rackDeviceMaster('ups2', 'UPS 2U', 'ups', 2),
  rackDeviceMaster('ups3', 'UPS 3U', 'ups', 3),
  rackDeviceMaster('pdu1', 'Power Strip (PDU) 1U', 'pdu', 1),
  rackDeviceMaster('tape4', 'Tape Library 4U', 'tape', 4),
  rackDeviceMaster('shelf1', 'Shelf 1U', 'shelf', 1),
  rackDeviceMaster('blank1', 'Blank Panel 1U', 'blank', 1),
  rackDeviceMaster('blank2', 'Blank Panel 2U', 'blank', 2),
  rackDeviceMaster('cable1', 'Cable Management 1U', 'cable', 1),
  symbolLegend('rack.legend', 'legend symbols count network rack key'),
];
