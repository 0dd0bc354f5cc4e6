/*
 * Renders one shape with one path and reads the painted colours back from the SVG text. `drawn`
 * puts a generator into the shared registry for the length of a call, so that the path under test
 * goes through the same rendering as any other. The expected lists hold the fill first, then the
 * stroke.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../core/model/create.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { Layer, ResolvedPath, Shape, Style } from '../core/types/index.ts';
import { renderContext } from './context.ts';
import { renderShape } from './render-shape.tsx';
import { svgText } from './svg-text.ts';

const segs: ResolvedPath['segs'] = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [3]];
const part = { segs, fill: true, stroke: true, tone: 'norm' } as const;
const GREY: Style = { fill: { type: 'solid', color: '#cccccc' }, line: { pattern: 1, color: '#333333', weight: 0.5 } };

/** The fills and outlines of a path of its own colours, or of a mark, in a shape with a style. */
function drawn(path: Partial<ResolvedPath>, style: Style, layer?: Partial<Layer>): string[] {
  // The shape names this generator in `geom`, so it must be registered before `renderShape` runs;
  // it is removed once the text is made.
  GENERATORS.testDevice = (_shape, w, h) => ({
    paths: [{ ...part, ...path }],
    text: { l: 0, t: 0, r: w, b: h },
    handles: [],
    cxn: [],
  });
  const doc = newDoc();
  const shape: Shape = {
    id: 's1',
    kind: 'shape',
    name: '',
    x: 1,
    y: 1,
    w: 1,
    h: 1,
    style,
    geom: { t: 'gen', g: 'testDevice' },
  };
  const page = { ...doc.pages[0]!, shapes: { s1: shape }, root: ['s1'] };
  if (layer) {
    shape.layers = ['red'];
    page.layers = [{ id: 'red', name: 'Red', visible: true, ...layer } as Layer];
  }
  const svg = svgText(renderShape(renderContext(doc, page, { prefix: '' }), shape));
  delete GENERATORS.testDevice;
  return [...svg.matchAll(/ (?:fill|stroke)="(#\w+|none)"/g)].map(match => match[1]!);
}

/**
 * `usual` repeats the fill and line of `GREY`, so a shape in plain `GREY` counts as uncoloured and
 * the device keeps `#eeeeee` and `#444444`.
 */
const DEVICE = {
  color: '#eeeeee',
  strokeColor: '#444444',
  strokeW: 0.5,
  usual: { fill: '#cccccc', line: { color: '#333333', weight: 0.5 } },
};

// Fill and line are judged apart: `#c00000` differs from the usual `#cccccc`, so the path's fill
// gives way while its stroke stays `#444444`.
test.each([
  ['keeps its colours', {}, ['#eeeeee', '#444444']],
  ['takes the fill that it is given', { fill: { type: 'solid', color: '#c00000' } }, ['#c00000', '#444444']],
  ['may be left without a fill', { fill: { type: 'none' } }, ['none', '#444444']],
  ['takes the line that it is given', { line: { ...GREY.line, color: '#0000c0' } }, ['#eeeeee', '#0000c0']],
] as const)('a device %s', (_name, style, expected) => {
  expect(drawn(DEVICE, { ...GREY, ...style })).toEqual(expected);
});

test.each([
  ['white on a dark fill', '#203060', '#ffffff'],
  ['dark on a light one', '#f4f4f4', '#333333'],
])('marks are %s', (_name, color, ink) => {
  expect(drawn({ isMark: true, tone: 'white' }, { ...GREY, fill: { type: 'solid', color } })).toEqual([ink, ink]);
});

// The device's body takes a pale tint of the layer's red; the second path has no `usual` colours
// and is a detail, so it keeps its green.
test('a coloured layer colours the body of a device but not what is on it', () => {
  const red = { color: '#ff0000' };
  expect([drawn(DEVICE, GREY, red)[0], drawn({ color: '#00b050', isDetail: true }, GREY, red)[0]]).toEqual([
    '#ffb3b3',
    '#00b050',
  ]);
});
