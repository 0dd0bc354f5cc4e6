import type { StarterBuild } from '../template.ts';

export const fishbone: StarterBuild = b => {
  b.text(5.5, 0.9, 'Cause and Effect', 24, 6, true);
  b.add('ce.diagram', 5.5, 4.4, undefined, { w: 9.6, h: 5.6 });
};

export const faultTree: StarterBuild = b => {
  const fails = b.add('fta.event', 5.5, 1.4, 'System fails');
  const or = b.add('fta.or', 5.5, 2.6);
  const power = b.add('fta.event', 3.5, 3.9, 'Power lost');
  const controller = b.add('fta.event', 7.5, 3.9, 'Controller fault');
  const and = b.add('fta.and', 3.5, 5.1);
  const mains = b.add('fta.basic', 2.7, 6.4, 'Mains');
  const backup = b.add('fta.basic', 4.3, 6.4, 'Backup');
  const software = b.add('fta.undeveloped', 7.5, 5.2, 'Software', { w: 1.3, h: 0.8 });
  const links = [
    [or, fails],
    [power, or],
    [controller, or],
    [and, power],
    [mains, and],
    [backup, and],
    [software, controller],
  ] as const;
  for (const [lower, upper] of links) b.connect(lower, upper, '', { aPoint: 0, bPoint: 1, route: 'rightAngle' });
};

const STATIONS = [
  ['Stamping', 'C/T = 1 sec\nC/O = 1 hr\nUptime = 85%\nShifts = 2'],
  ['Welding', 'C/T = 39 sec\nC/O = 10 min\nUptime = 100%\nShifts = 2'],
  ['Assembly', 'C/T = 62 sec\nC/O = 0\nUptime = 100%\nShifts = 2'],
] as const;

export const valueStream: StarterBuild = b => {
  b.add('vsm.supplier', 1.2, 1.2, 'Supplier');
  b.add('vsm.supplier', 9.8, 1.2, 'Customer');
  for (const [i, [name, figures]] of STATIONS.entries()) {
    const x = 2.4 + 3.1 * i;
    b.add('vsm.process', x, 4, name);
    b.add('vsm.data', x, 5.2, figures);
  }
  for (const x of [3.95, 7.05]) b.add('vsm.inventory', x, 4.1);
  b.add('vsm.timeline', 5.5, 6.9, undefined, { w: 9.5, h: 1 });
};

export const marketingDiagrams: StarterBuild = b => {
  b.text(5.5, 0.8, 'Marketing Diagrams', 24, 5, true);
  b.add('mk.pyramid', 2.1, 4.2);
  b.add('mk.venn3', 5.5, 4.2);
  b.add('mk.funnel', 8.9, 4.2);
};

export const sampleCharts: StarterBuild = b => {
  b.add('chart.column', 3, 4.25);
  b.add('chart.pie', 8, 4.25);
};
