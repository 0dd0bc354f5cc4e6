/*
 * Assembles the UML stencil: classifiers, use case and activity symbols, and the relationships
 * between them. Boxes and symbols pass through shape, which sets the id and default search words,
 * and classifier adds class data on top of it. Relationships are line masters that differ in
 * arrows, dash pattern and route. Symbols too small to hold text take their label placement from
 * labelled.
 */
import {
  genGeom,
  type MasterOptions,
  makeLineMaster,
  makeMaster,
  pathGeom,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Geom, LineStyle, Master, QuickStyle, Style } from '../../../core/types/index.ts';
import type { UmlClass } from '../../../generators/business/uml-class.ts';
import { point, sidePoints } from '../master-parts.ts';

/**
 * The quick style of the plain symbols, kept in one place so that they look alike.
 */
const WHITE: QuickStyle = { c: 0, s: 1 };

/**
 * A kw in the options replaces the default instead of adding to it, so the Actor has to repeat
 * 'uml actor' before its further words.
 */
const shape = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`uml.${key}`, name, geom, w, h, { kw: `uml ${name.toLowerCase()}`, ...options });

/**
 * The members shown come from the uml data, not from a text option. Attributes and operations are
 * passed as empty arrays where there are none, as for Interface and Enumeration, and stereo is
 * left out for a plain class. The c argument varies the quick style.
 */
const classifier = (key: string, name: string, w: number, h: number, c: number, uml: UmlClass): Master =>
  shape(key, name, genGeom('umlClass'), w, h, {
    kw: `uml class ${name.toLowerCase()}`,
    sol: { uml },
    quick: { c, s: 1 },
    // Of its name while that is typed.
    style: { char: { size: 9, bold: true, color: '@dk1' } },
    beh: { oneLine: 'only' },
  });

/**
 * Routes turn at right angles unless told otherwise; the two messages ask for straight lines.
 */
const relationship = (key: string, name: string, line: LineStyle, route: 'rightAngle' | 'straight' = 'rightAngle') =>
  makeLineMaster(`uml.${key}`, name, 1, {
    kw: `uml connector relationship ${name.toLowerCase()}`,
    conn: { route, dynamic: true },
    style: { line },
  });

/** Where the text of a symbol stands that has no room for it, in fractions of its box. */
export const labelled = (textRect: [number, number, number, number], style: Style): MasterOptions => ({
  textRect,
  style: { ...style, char: { size: 9, color: '@dk1', ...style.char }, block: { vAlign: 'top', marginT: 2 } },
});

/** Below a small round symbol. */
export const BELOW: [number, number, number, number] = [-1.5, 1, 2.5, 2];

/**
 * Two half circles, from 0, 5 to 10, 5 and back, because a single arc cannot return to its
 * starting point.
 */
const CIRCLE = 'M0 5A5 5 0 1 1 10 5A5 5 0 1 1 0 5Z';

/**
 * Several fractions follow from the paths and have to change with them. The Actor's hands are at 8
 * of 20, so its side points sit at 0.4. The Component's lugs reach 4 of 12, so its text starts at
 * 0.33, and its left point lies on the body's edge at 2 of 12. Activation is only 0.15 wide, so
 * its text runs from 1.2 to 9 widths, about 0.18 to 1.35 inches, beside the bar. Labelled supplies
 * a whole style, so a style written after its spread would drop the label's size and placement.
 */
export const umlClassAndUseCase = (): Master[] => [
  classifier('class', 'Class', 1.8, 1.2, 0, {
    name: 'Class',
    attrs: ['- id : int', '- name : string'],
    ops: ['+ save() : void'],
  }),
  classifier('interface', 'Interface', 1.8, 0.9, 2, {
    name: 'IService',
    stereo: 'interface',
    attrs: [],
    ops: ['+ run() : void'],
  }),
  classifier('enum', 'Enumeration', 1.6, 1, 3, {
    name: 'Color',
    stereo: 'enumeration',
    attrs: ['Red', 'Green', 'Blue'],
    ops: [],
  }),
  shape('package', 'Package', genGeom('umlPackage'), 2, 1.4, {
    text: 'Package',
    quick: WHITE,
    sol: { tab: 0.3 },
    cont: { kind: 'container', heading: 'none', margin: 0.2, autoResize: 'expand' },
  }),
  shape('note', 'Note', presetGeom('foldedCorner'), 1.5, 0.8, {
    kw: 'uml note comment',
    text: 'Note',
    quick: { c: 4, s: 0 },
    style: { para: { align: 'left' } },
  }),
  shape(
    'actor',
    'Actor',
    pathGeom(10, 20, 'M5 0A2.5 2.5 0 1 1 4.99 0Z', { d: 'M5 5V13M0 8H10M5 13L1 20M5 13L9 20', fill: false }),
    0.5,
    1,
    {
      kw: 'uml actor user role',
      text: 'Actor',
      textRect: [-1, 1, 2, 1.35],
      // At its hands, and below its name.
      conns: [point(0.5, 0, 'up'), point(1, 0.4, 'right'), point(0.5, 1.3, 'down'), point(0, 0.4, 'left')],
      style: { fill: { type: 'none' }, line: { color: '@dk1' }, block: { vAlign: 'top' } },
    },
  ),
  shape('useCase', 'Use Case', presetGeom('ellipse'), 1.8, 0.8, { text: 'Use Case', quick: WHITE }),
  shape('system', 'System Boundary', genGeom('container', { style: 1 }), 4, 5, {
    kw: 'uml system boundary subject container',
    text: 'System',
    cont: { kind: 'container', style: 1, heading: 'top', headingSize: 0.35, margin: 0.25, autoResize: 'expand' },
    style: { char: { color: '@dk1' } },
  }),
  shape('lifeline', 'Lifeline', genGeom('umlLifeline', { kind: 'plain' }), 1.3, 4, {
    kw: 'uml lifeline sequence object',
    text: ':Object',
    quick: WHITE,
  }),
  shape('activation', 'Activation', presetGeom('rect'), 0.15, 1, {
    quick: { c: 0, s: 0 },
    textRect: [1.2, 0, 9, 1],
    style: { char: { size: 9, color: '@dk1' }, para: { align: 'left' } },
  }),
  shape('initial', 'Initial Node', presetGeom('ellipse'), 0.3, 0.3, {
    kw: 'uml initial node start',
    ...labelled(BELOW, { fill: { type: 'solid', color: '@dk1' } }),
  }),
  shape(
    'final',
    'Final Node',
    pathGeom(10, 10, CIRCLE, { d: 'M2 5A3 3 0 1 1 8 5A3 3 0 1 1 2 5Z', tone: 'text' }),
    0.32,
    0.32,
    {
      kw: 'uml final node end',
      ...labelled(BELOW, { fill: { type: 'solid', color: '#ffffff' }, line: { color: '@dk1' } }),
    },
  ),
  shape('action', 'Action', presetGeom('roundRect'), 1.4, 0.6, {
    kw: 'uml action activity',
    text: 'Action',
    adj: { adj: 35000 },
    quick: WHITE,
  }),
  shape('decision', 'Decision/Merge', presetGeom('diamond'), 0.5, 0.5, { quick: WHITE, ...labelled(BELOW, {}) }),
  shape('fork', 'Fork/Join', presetGeom('rect'), 1.6, 0.08, {
    kw: 'uml fork join bar',
    ...labelled([0, 1, 1, 4], { fill: { type: 'solid', color: '@dk1' } }),
  }),
  shape('component', 'Component', pathGeom(12, 8, 'M2 0H12V8H2Z', 'M0 1.5H4V3H0Z', 'M0 5H4V6.5H0Z'), 1.8, 1.1, {
    text: 'Component',
    quick: WHITE,
    textRect: [0.33, 0, 1, 1],
    conns: sidePoints(1 / 6, 1),
  }),
  relationship('association', 'Association', { endArrow: 0 }),
  relationship('directed', 'Directed Association', { endArrow: 1 }),
  relationship('inheritance', 'Inheritance', { endArrow: 14, endArrowSize: 3 }),
  relationship('realization', 'Interface Realization', { endArrow: 14, pattern: 2, endArrowSize: 3 }),
  relationship('dependency', 'Dependency', { endArrow: 1, pattern: 2 }),
  relationship('aggregation', 'Aggregation', { beginArrow: 21, beginArrowSize: 3, endArrow: 0 }),
  relationship('composition', 'Composition', { beginArrow: 12, beginArrowSize: 3, endArrow: 0 }),
  relationship('message', 'Message', { endArrow: 4 }, 'straight'),
  relationship('reply', 'Reply Message', { endArrow: 1, pattern: 2 }, 'straight'),
];
