/*
 * Checks which lines remain, and between which pins, after parts of a drawing are deleted. Each
 * case is written in short words: left turns them into a document, deletes the named shapes in an
 * edit and turns the remaining connections back into words of the same form. The cases cover parts
 * that leave a line whole, such as valves and contacts, steps that pass on what comes to them, and
 * loads or vessels whose lines go with them.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { ConnEnd } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import '../piping/valve-ends.ts';

/**
 * Ids with their masters; the order of the entries is the order of the parts from left to right.
 */
type Parts = Record<string, string>;
/** As "a.1 > b.0 pidl.major": the ends with their pins, and the master of the line. */
type Lines = readonly string[];

/**
 * "valve.0" is pin 0 of the valve, while "pump" alone is glued to the shape as a whole and gets no
 * point at all.
 */
const end = (words: string): ConnEnd => {
  const [shape = '', point] = words.split('.');
  return point === undefined ? { shape } : { shape, point: Number(point) };
};
/**
 * The reverse of end. Only undefined is filtered out, not every falsy value, or pin 0 would be
 * lost and "lamp.0" would read "lamp". A missing end stays undefined and shows up as that word in
 * the result, so a line left loose at one side fails the comparison.
 */
const words = (glue: ConnEnd | undefined) =>
  glue && [glue.shape, glue.point].filter(one => one !== undefined).join('.');

/** Parts side by side with their lines, and what joins them when some are deleted. */
function left(parts: Parts, lines: Lines, deleted: readonly string[]): string[] {
  // Middles are 2 apart and parts 0.8 wide, so that there is a gap of 1.2 for the lines between
  // neighbours.
  const makes = Object.entries(parts).map(([id, master], i) => [
    id,
    box(1 + 2 * i, 3, 0.8, 0.5, { master, geom: undefined, sol: builtinMaster(master)!.sol }),
  ]);
  // Splitting at blanks gives four words, of which the second, ">", is skipped. Lines get their
  // ids by position, l0, l1 and so on, which is how a case can delete a line as well as parts.
  const joints = lines.map((said, i) => {
    const [from = '', , to = '', master] = said.split(' ');
    return [`l${i}`, line(end(from), end(to), { master, sol: builtinMaster(master!)?.sol })];
  });
  const doc = drawing(Object.fromEntries([...makes, ...joints]));
  const { shapes } = edit(doc, (draft, page) => deleteShapes(page, deleted, { doc: draft }));
  // Shapes without connections give nothing, so an empty list means that no line is glued to
  // anything any more.
  return Object.values(shapes).flatMap(({ conn }) => (conn ? `${words(conn.begin)} > ${words(conn.end)}` : []));
}

const PIPE = 'pidl.major';
const WIRE = 'el.wire';

// Each row has its title, the parts, the lines, the ids to delete and the connections expected
// afterwards. With the contactor, pins 2 and 4 are one pole and 0 and 1 another: fuses.0 >
// contactor.2 and contactor.4 > motor.0 become fuses.0 > motor.0. With the single contact both
// wires begin at it, so the one that remains has to take the far end of the other as its begin:
// lamp.0 > fuse.1.
test.each<[string, Parts, Lines, string[], string[]]>([
  [
    'a control valve leaves its pipe whole, and its signal goes',
    { pump: 'pid.centPump', valve: 'pidv.control', vessel: 'pid.vessel', fic: 'pidi.sharedPanel' },
    [`pump > valve.0 ${PIPE}`, `valve.1 > vessel ${PIPE}`, 'fic > valve.2 pidl.electric'],
    ['valve'],
    ['pump > vessel'],
  ],
  [
    'so it does when all was drawn with plain connectors',
    { pump: 'pid.centPump', valve: 'pidv.control', vessel: 'pid.vessel', fic: 'pidi.sharedPanel' },
    ['pump > valve.0 conn.dynamic', 'valve.1 > vessel conn.dynamic', 'fic > valve.2 conn.dynamic'],
    ['valve'],
    ['pump > vessel'],
  ],
  [
    'neighbours leave the line whole, too, even if what joins them was chosen with them',
    { pump: 'pid.centPump', gate: 'pidv.gate', check: 'pidv.check', vessel: 'pid.vessel' },
    [`pump > gate.0 ${PIPE}`, `gate.1 > check.0 ${PIPE}`, `check.1 > vessel ${PIPE}`],
    ['l1', 'check', 'gate'],
    ['pump > vessel'],
  ],
  [
    'unlike pipes never become one',
    { boiler: 'plumb.expansionTank', valve: 'plumb.gate', tank: 'plumb.expansionTank' },
    ['boiler > valve.0 plumb.hot', 'valve.1 > tank plumb.cold'],
    ['valve'],
    [],
  ],
  [
    'what comes to a step from two sides goes on to the next one',
    { a: 'flow.process', b: 'flow.process', step: 'flow.process', next: 'flow.process' },
    ['a > step conn.dynamic', 'b > step bpmn.default', 'step > next conn.dynamic'],
    ['step'],
    ['a > next', 'b > next'],
  ],
  [
    'what comes to a vessel from two sides has no pipe to go on with',
    { a: 'pid.centPump', b: 'pid.centPump', vessel: 'pid.vessel', next: 'pid.column' },
    [`a > vessel ${PIPE}`, `b > vessel ${PIPE}`, `vessel > next ${PIPE}`],
    ['vessel'],
    [],
  ],
  [
    'a contact closes its line, whichever way its wires were drawn',
    { fuse: 'el.fuse', contact: 'sw.no', lamp: 'el.lamp' },
    [`contact.0 > fuse.1 ${WIRE}`, `contact.1 > lamp.0 ${WIRE}`],
    ['contact'],
    ['lamp.0 > fuse.1'],
  ],
  [
    'a contact beside a button leaves that as it is',
    { dot: 'el.junction', contact: 'sw.no', start: 'sw.pbNo', end: 'el.junction' },
    [`dot.0 > contact.0 ${WIRE}`, `contact.1 > end.0 ${WIRE}`, `dot.0 > start.0 ${WIRE}`, `start.1 > end.0 ${WIRE}`],
    ['contact'],
    ['dot.0 > start.0', 'start.1 > end.0'],
  ],
  [
    'each pole of a contactor is closed for itself',
    { fuses: 'ic.header', contactor: 'sw.contactor', motor: 'ic.header' },
    [
      `fuses.0 > contactor.2 ${WIRE}`,
      `fuses.1 > contactor.0 ${WIRE}`,
      `contactor.4 > motor.0 ${WIRE}`,
      `contactor.1 > motor.1 ${WIRE}`,
    ],
    ['contactor'],
    ['fuses.0 > motor.0', 'fuses.1 > motor.1'],
  ],
  ...['el.lamp', 'sw.coil', 'rot.motor', 'hvac.radiator', 'ndev.firewall', 'srv.web'].map(
    (load): [string, Parts, Lines, string[], string[]] => [
      `without a load or device nothing joins its neighbours: ${load}`,
      { before: 'sw.no', load, after: 'sw.nc' },
      [`before.1 > load ${WIRE}`, `load > after.0 ${WIRE}`],
      ['load'],
      [],
    ],
  ),
])('%s', (_, parts, lines, deleted, expected) => {
  expect(left(parts, lines, deleted)).toEqual(expected);
});
