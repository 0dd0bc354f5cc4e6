/*
 * Holds two stencils: enterprise architecture, made of captioned icons, and program structure,
 * made of boxes and lines. In the second, part builds the boxes and couple the lines, both under
 * the prog prefix. The defaults of part suit a plain box labelled with its name, and the list
 * overrides them where a symbol differs.
 */
import { type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, LineStyle, Master } from '../../../core/types/index.ts';
import { captionedIcons } from '../captioned-icon.ts';
import { flowLine, keywords, textBelow } from '../master-parts.ts';

/**
 * A row holds an icon, a caption and, where useful, further search words.
 */
export const enterpriseApplication = (): Master[] =>
  captionedIcons(
    { prefix: 'ent', words: 'enterprise application architecture software', size: 0.8, color: '@accent1' },
    [
      ['AppWindow', 'Client Application'],
      ['Globe', 'Web Client', 'browser'],
      ['Smartphone', 'Mobile Client'],
      ['Server', 'Application Server'],
      ['ServerCog', 'Service'],
      ['Database', 'Database'],
      ['HardDrive', 'Data Store'],
      ['MessagesSquare', 'Message Queue', 'broker bus'],
      ['Zap', 'Cache'],
      ['Workflow', 'Workflow Engine'],
      ['Plug', 'Interface', 'api adapter'],
      ['Puzzle', 'Component', 'module'],
      ['Building2', 'External System', 'third party'],
      ['Clock', 'Batch Job', 'scheduled'],
      ['BookUser', 'Directory', 'ldap'],
      ['ShieldCheck', 'Security Service', 'auth'],
      ['ChartLine', 'Reporting', 'analytics bi'],
      ['Cloud', 'Cloud Service'],
      ['ArrowLeftRight', 'Integration', 'esb etl'],
      ['Users', 'Users'],
    ],
  );

/**
 * Module and Main Program are both given this one geometry, built once when the module loads.
 */
const RECT = presetGeom('rect');

/**
 * Options come before the size, so a part with its own size but no options has to pass undefined,
 * as Loop does. They are spread last, which lets Conditional replace its name with '?'.
 */
const part = (key: string, name: string, geom: Geom, options?: MasterOptions, w = 1.3, h = 0.6): Master =>
  makeMaster(`prog.${key}`, name, geom, w, h, {
    kw: keywords('program structure software design jackson yourdon', name),
    text: name,
    quick: { c: 0, s: 1 },
    ...options,
  });

/**
 * Without a line style, as for Call, flowLine is left to its own default.
 */
const couple = (key: string, name: string, further: string, line?: LineStyle): Master =>
  flowLine(`prog.${key}`, name, keywords('program structure', name, further), line);

/**
 * Text rectangles are fractions that keep words clear of inner lines: Function has bars at 2 and
 * 22 of 24, hence 0.083 and 0.917. Where textBelow is spread, entries written after it win, so
 * Memory Object can widen its label to run from -0.2 to 1.2. The circle of Interface ends at 4.99
 * instead of 5, since an SVG arc that ends on its starting point is not drawn.
 */
export const programStructure = (): Master[] => [
  part('function', 'Function', pathGeom(24, 10, 'M0 0H24V10H0Z', 'M2 0V10M22 0V10'), {
    textRect: [0.083, 0, 0.917, 1],
  }),
  part('module', 'Module', RECT),
  part('main', 'Main Program', RECT, { style: { line: { weight: 2 } } }, 1.4, 0.65),
  part('library', 'Library Module', pathGeom(24, 10, 'M0 0H24V10H0Z', 'M3 0V10'), { textRect: [0.125, 0, 1, 1] }),
  part('data', 'Data Structure', pathGeom(24, 14, 'M0 0H24V14H0Z', 'M0 4H24'), { textRect: [0, 0.3, 1, 1] }, 1.3, 0.8),
  part('memory', 'Memory Object', pathGeom(24, 10, 'M0 0H24V10H0Z', 'M0 2.5H24M0 5H24M0 7.5H24'), {
    ...textBelow({ char: { color: '@dk1' } }),
    textRect: [-0.2, 1, 1.2, 1.6],
    text: '',
  }),
  part('conditional', 'Conditional', presetGeom('diamond'), { text: '?' }, 0.9, 0.7),
  part('loop', 'Loop', presetGeom('hexagon'), undefined, 1.1, 0.6),
  part(
    'recursion',
    'Recursion',
    presetGeom('circularArrow'),
    {
      ...textBelow({ char: { color: '@dk1' } }),
      text: '',
      conns: 'sides',
      // Almost once round.
      adj: { adj1: 9000, adj2: 1142319, adj3: 13200000, adj4: 17400000, adj5: 13000 },
    },
    0.7,
    0.7,
  ),
  part('offPage', 'Off-Page Reference', presetGeom('flowChartOffpageConnector'), { text: 'A' }, 0.5, 0.55),
  part(
    'interface',
    'Interface',
    pathGeom(10, 10, 'M5 0A5 5 0 1 1 4.99 0Z'),
    { ...textBelow({ char: { color: '@dk1' } }), text: '' },
    0.4,
    0.4,
  ),
  part('class', 'Object', presetGeom('roundRect')),
  couple('call', 'Call', 'call invocation'),
  couple('dataCouple', 'Data Couple', 'data couple parameter', { beginArrow: 20, beginArrowSize: 1 }),
  couple('controlCouple', 'Control Couple', 'control couple flag', { beginArrow: 10, beginArrowSize: 1 }),
  couple('return', 'Return', 'return value', { endArrow: 1, pattern: 2 }),
];
