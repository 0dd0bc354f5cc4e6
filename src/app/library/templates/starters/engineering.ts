/*
 * Builds an assembly sheet and two process drawings. The sheet is a title block over the whole
 * page with a list of parts laid on it. In the process drawings each piece of equipment is added
 * with its tag as shape data, then the main pipe is joined in sequence, and lines that must meet a
 * given side of a shape are wired separately. Instrument lines come last, since they refer to
 * equipment already placed.
 */
import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuilder } from '../starter-builder.ts';
import type { StarterBuild } from '../template.ts';
import { at, boxPoint, chain, freeLine, restyle, wire } from './joining.ts';
import { furnish } from './plans.ts';

export const bracketAssembly: StarterBuild = b => {
  // The title block follows the paper and is stretched to the page size, centred on it. It is
  // added first so that the parts lie in front.
  const isMetric = b.page.print.paper === 'A4';
  const { w, h } = b.page;
  b.add(isMetric ? 'tb.a4' : 'tb.a', w / 2, h / 2, 'Bracket Assembly', { w, h });
  furnish(b, [
    ['part.hexBolt', 2.4, 1.7, { w: 2.4, h: 0.8 }],
    ['part.nutSide', 4.3, 1.7, { w: 0.4, h: 0.8 }],
    ['part.washer', 5.3, 1.7, { w: 0.8, h: 0.8 }],
    ['part.hexHead', 6.5, 1.7, { w: 0.8, h: 0.8 }],
    ['part.compression', 2.4, 3.4, { w: 2.4, h: 0.6 }],
    ['part.ballBearing', 5, 3.4, { w: 1.1, h: 1.1 }],
    ['part.gear', 6.6, 3.4, { w: 1.1, h: 1.1 }],
    ['weld.fillet', 2.3, 5.2],
    ['gdt.fcfPosition', 4.6, 4.8],
    ['gdt.datum', 6.6, 4.8],
    ['gdt.fcfFlatness', 4.6, 5.5],
    // On top of the title block.
    ['tb.parts', w - 2.3, h - 2.5],
  ]);
};

/** Equipment and valves show their tags as texts, and instruments by themselves. */
function tagged(b: StarterBuilder, master: string, x: number, y: number, tag: string, description = ''): Shape {
  // An undefined text leaves an instrument with what its master shows; the tag still reaches it
  // through the data below.
  const text = master.startsWith('pidi.') ? undefined : tag;
  // 'FT-100' gives the prefix 'FT' and the number '100'. A tag without a hyphen is all prefix,
  // with an empty number.
  const [prefix = '', number = ''] = tag.split('-');
  return b.add(master, x, y, text, {
    data: {
      Tag: tag,
      TagPrefix: prefix,
      ...(master.startsWith('pidi.') && { LoopNumber: number }),
      ...(description && { Description: description }),
    },
  });
}

export const feedSection: StarterBuild = b => {
  b.text(5.75, 0.7, 'Feed Section', 18, 5, true);
  const tank = tagged(b, 'pid.tank', 1.5, 3.6, 'TK-1', 'Feed tank');
  const gate = tagged(b, 'pidv.gate', 2.7, 5.2, 'XV-1');
  const pump = tagged(b, 'pid.centPump', 3.7, 5.2, 'P-1', 'Feed pump');
  const control = tagged(b, 'pidv.control', 5.4, 5.09, 'FV-100');
  const heater = tagged(b, 'pid.shellTube', 7.3, 5.2, 'E-1', 'Feed heater');
  const drum = tagged(b, 'pid.vessel', 9.5, 3.9, 'V-1', 'Surge drum');
  const flow = tagged(b, 'pidi.flow', 4.5, 4.2, 'FT-100');
  const flowControl = tagged(b, 'pidi.panel', 5.4, 2.9, 'FIC-100');
  const level = tagged(b, 'pidi.level', 10.4, 3.9, 'LT-101');
  const levelControl = tagged(b, 'pidi.panel', 8.3, 2.2, 'LIC-101');
  chain(b, [tank, gate, pump, control, heater], { master: 'pidl.major' });
  wire(b, at(heater, 'right'), at(drum, 'left'), 'pidl.major');
  // What the transmitters measure.
  restyle(wire(b, at(drum, 'right'), at(level, 'left'), 'conn.dynamic'));
  // Drops straight from the bottom middle of the instrument, at x 4.5, to the height of the pump,
  // 5.2, where the pipe between pump and valve runs.
  const tap = [boxPoint(flow, 0.5, 1), { x: flow.x, y: pump.y }];
  // A free line is glued to nothing, so its beginning is attached by hand. The fractions 0.5 and 1
  // repeat those of the tap's first point, which keeps the glue where the line is drawn.
  restyle(freeLine(b, 'conn.dynamic', tap)).conn!.begin = { shape: flow.id, rel: { x: 0.5, y: 1 } };
  // The signals form a cascade: LT-101 leads to LIC-101, that to FIC-100, which also takes FT-100
  // and leads on to the valve FV-100.
  wire(b, at(flow, 'top'), at(flowControl, 'left'), 'pidl.electric');
  wire(b, at(flowControl, 'bottom'), at(control, 'top'), 'pidl.electric');
  wire(b, at(level, 'top'), at(levelControl, 'right'), 'pidl.electric');
  wire(b, at(levelControl, 'bottom'), at(flowControl, 'right'), 'pidl.electric');
};

export const processFlow: StarterBuild = b => {
  b.text(5.75, 0.7, 'Process Flow Diagram', 18, 6, true);
  const tank = tagged(b, 'pid.tank', 1.3, 4.4, 'TK-101');
  const pump = tagged(b, 'pid.centPump', 2.8, 5.6, 'P-101');
  const heater = tagged(b, 'pid.shellTube', 4.6, 5.6, 'E-101');
  const reactor = tagged(b, 'pid.reactor', 6.4, 4, 'R-101');
  const column = tagged(b, 'pid.column', 8.6, 4, 'C-101');
  // The text shapes serve as ends for connectors, so the streams can start and finish at plain
  // words.
  const feed = b.text(1.3, 2.6, 'Feed', 10, 1);
  const distillate = b.text(10.2, 2, 'Distillate', 10, 1.2);
  const bottoms = b.text(10.2, 6.6, 'Bottoms', 10, 1.2);
  const stream = { master: 'pidl.major' };
  chain(b, [feed, tank, pump, heater], stream);
  wire(b, at(heater, 'right'), at(reactor, 'left'), stream.master);
  wire(b, at(reactor, 'right'), at(column, 'left'), stream.master);
  for (const product of [distillate, bottoms]) b.connect(column, product, '', stream);
};
