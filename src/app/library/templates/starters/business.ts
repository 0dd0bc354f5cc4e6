/*
 * Draws business diagrams on a `StarterBuilder`. Some starters only place ready-made masters side
 * by side, while the fault tree and the value stream add separate shapes, keep them in variables
 * and then join them. Joins come last because they need the finished shapes. They are made by
 * `connect`, with numbered connection points, or by `wire`, with named sides.
 */
import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuild } from '../template.ts';
import { at, wire } from './joining.ts';

export const fishbone: StarterBuild = b => {
  b.text(5.5, 0.9, 'Cause and Effect', 24, 6, true);
  b.add('ce.diagram', 5.5, 4.4, undefined, { w: 9.6, h: 5.6 });
};

/**
 * The top event fails if either branch below the OR gate does; the left branch needs both mains
 * and backup to fail, through the AND gate.
 */
export const faultTree: StarterBuild = b => {
  const fails = b.add('fta.event', 5.5, 1, 'System fails', { w: 1.8, h: 0.8 });
  const or = b.add('fta.or', 5.5, 2.4);
  const power = b.add('fta.event', 3, 4, 'Power lost', { w: 1.8, h: 0.8 });
  const controller = b.add('fta.event', 8, 4, 'Controller fault', { w: 1.8, h: 0.8 });
  const and = b.add('fta.and', 3, 5.4);
  const mains = b.add('fta.basic', 1.9, 7, 'Mains', { w: 0.9, h: 0.9 });
  const backup = b.add('fta.basic', 4.1, 7, 'Backup', { w: 0.9, h: 0.9 });
  const software = b.add('fta.undeveloped', 8, 5.7, 'Software', { w: 1.5, h: 0.9 });
  const links = [
    [or, fails],
    [power, or],
    [controller, or],
    [and, power],
    [mains, and],
    [backup, and],
    [software, controller],
  ] as const;
  // Each pair is lower shape first, because point 0 is taken on the lower one and point 1 on the
  // upper; a pair the other way round would be glued at the wrong ends.
  for (const [lower, upper] of links) b.connect(lower, upper, '', { aPoint: 0, bPoint: 1, route: 'rightAngle' });
};

/** Name, figures, days of waiting before it and seconds of work. */
const STATIONS = [
  ['Stamping', 'C/T = 1 sec\nC/O = 1 hr\nUptime = 85%\nShifts = 2', 5, 1],
  ['Welding', 'C/T = 39 sec\nC/O = 10 min\nUptime = 100%\nShifts = 2', 2.5, 39],
  ['Assembly', 'C/T = 62 sec\nC/O = 0\nUptime = 100%\nShifts = 2', 1.5, 62],
] as const;

/**
 * The pitch is a third of 7.7 for the three stations, so another station needs another divisor.
 * Station i has its stock at `left + (i + 0.25) * pitch` and its work half a pitch further on:
 * 1.39 and 2.675 for the first.
 */
export const valueStream: StarterBuild = b => {
  // Stock and work stand above their times.
  const [left, pitch] = [0.75, 7.7 / 3];
  const supplier = b.add('vsm.supplier', left + pitch / 4, 1.3, 'Supplier');
  // At 1.75 pitches, about x = 5.24, this stands straight above the work of the second station.
  const control = b.add('vsm.process', left + 1.75 * pitch, 1.3, 'Production Control', { w: 1.6, h: 0.8 });
  const customer = b.add('vsm.supplier', 9.6, 1.3, 'Customer');
  const stations = STATIONS.map(([name, figures], i) => {
    const x = left + (i + 0.25) * pitch;
    const stock = b.add('vsm.inventory', x, 3.9);
    b.add('vsm.push', x, 4.5, undefined, { w: 1.2, h: 0.3 });
    const work = b.add('vsm.process', x + pitch / 2, 4.3, name);
    b.add('vsm.data', x + pitch / 2, 5.6, figures);
    return { stock, work };
  });
  const ladder = b.add('vsm.timeline', 5.5, 7.2, undefined, { w: 9.5, h: 1 });
  const steps = STATIONS.map(([, , wait, proc]) => ({ wait, proc }));
  // The ladder gets its steps from the same table as the stations, so the two agree: waits of 5,
  // 2.5 and 1.5 days, work of 1, 39 and 62 seconds.
  ladder.sol = { ...ladder.sol, vsmTimeline: { steps, waitUnit: 'days', procUnit: 'sec' } };
  // The load of a truck is in the middle of its way.
  const [delivery, shipment] = [supplier, customer].map(({ x }) => b.add('vsm.truck', x + 0.209, 2.6, '')) as [
    Shape,
    Shape,
  ];
  const way = 'conn.dynamic';
  wire(b, at(supplier, 'bottom'), at(delivery, 'top'), way);
  const unloaded = b.connect(delivery, stations[0]!.stock, '', { route: 'straight', bPoint: 0 });
  // `connect` takes only numbered points, so a place given as fractions of the truck's width and
  // height is set on the finished connector.
  unloaded.conn!.begin = { shape: delivery.id, rel: { x: 0.31, y: 0.75 } };
  wire(b, at(stations.at(-1)!.work, 'right'), at(shipment, 'bottom'), way);
  wire(b, at(shipment, 'top'), at(customer, 'bottom'), way);
  // Orders run from customer to control to supplier, against the flow of goods.
  wire(b, at(customer, 'left'), at(control, 'right'), 'vsm.electronic');
  wire(b, at(control, 'left'), at(supplier, 'right'), 'vsm.electronic');
  for (const { work } of stations) b.connect(control, work, '', { master: 'vsm.manual', aPoint: 2, bPoint: 0 });
};

/**
 * The drawings are 3.2 wide and 3.4 apart, which leaves gaps of 0.2.
 */
export const marketingDiagrams: StarterBuild = b => {
  b.text(5.5, 0.8, 'Marketing Diagrams', 24, 5, true);
  b.add('mk.pyramid', 2.1, 4.4, undefined, { w: 3.2, h: 2.77 });
  b.add('mk.venn3', 5.5, 4.4, undefined, { w: 3.2, h: 2.99 });
  b.add('mk.funnel', 8.9, 4.4, undefined, { w: 3.2, h: 2.77 });
};

export const sampleCharts: StarterBuild = b => {
  b.add('chart.column', 3, 4.25, undefined, { w: 4.6, h: 4.2 });
  b.add('chart.pie', 8.1, 4.25, undefined, { w: 4.8, h: 4.2 });
};
