/*
 * Builds the masters for drawing annotations: marks with text, line types, and generated items
 * such as the scale bar and the revision table. Two helpers add the ann. prefix, keywords and a
 * base style, and the entries override these where they differ. Marks replace the base style as a
 * whole, while lines merge theirs field by field. Circles, rules and pointers are drawn as paths,
 * and text areas and connection points are worked out from the same path boxes.
 */
import {
  genGeom,
  type MasterOptions,
  makeDataField,
  makeLineMaster,
  makeMaster,
  pathGeom,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Geom, LineStyle, Master, Style } from '../../../core/types/index.ts';
import { BAR_LENGTH } from '../../../generators/scale-bar.ts';
import { point, textBelow } from '../master-parts.ts';
import { revisionText } from '../table-text.ts';

/**
 * The common base for marks, unfilled marks and annotation lines, so a change of colour or weight
 * here reaches all three.
 */
const DARK_LINE: LineStyle = { color: '@dk1', weight: 0.75 };

/**
 * An entry that passes its own style loses this one entirely. Those that want to keep part of it
 * spread it first, as the note and the revision table do.
 */
const MARK_STYLE: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: DARK_LINE,
  char: { size: 9, color: '@dk1' },
};

/** The style of small or left-aligned texts beside their mark. */
const LABEL_STYLE: Style = { ...MARK_STYLE, char: { size: 8, color: '@dk1' }, para: { align: 'left' } };

/**
 * Has no char entry, so the centerline mark adds its own text size and colour before passing it on
 * to textBelow.
 */
const UNFILLED: Style = { fill: { type: 'none' }, line: DARK_LINE };

/**
 * The options come last, so a kw in them replaces the built keyword string, including the words
 * annotation, drawing, note and mark. That is why many entries repeat the word annotation in their
 * own list. Without a kw, the Revision Triangle gets "annotation drawing note mark revision
 * triangle".
 */
const mark = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`ann.${key}`, name, geom, w, h, {
    kw: `annotation drawing note mark ${name.toLowerCase()}`,
    style: MARK_STYLE,
    ...options,
  });

const line = (key: string, name: string, style: LineStyle): Master =>
  makeLineMaster(`ann.${key}`, name, 2, {
    kw: `annotation line ${name.toLowerCase()}`,
    conn: { route: 'straight', dynamic: false },
    style: { line: { ...DARK_LINE, ...style } },
  });

/**
 * Wraps a path piece so that it is drawn in the text tone, which the solid pointers of the
 * section, elevation and north marks use. The const assertion keeps tone as the literal 'text';
 * without it the type would widen to string.
 */
const inText = (d: string) => ({ d, tone: 'text' }) as const;

/**
 * Circles are drawn as one arc that ends just short of its start, such as 4.99 against 5, because
 * an SVG arc whose two ends coincide is not drawn. Fractions come from the path box: the grid
 * bubble is 10 high in a box of 30, so its text ends at 0.333 and its side points sit at 1/6, the
 * bubble's centre. Text may also lie outside the shape, as in the spot elevation, whose area runs
 * from 0.8 to 3.4 widths. The revision table passes its width of 3.5 to revisionText as well, so
 * change both together.
 */
export const annotations = (): Master[] => [
  mark('revTriangle', 'Revision Triangle', pathGeom(20, 18, 'M10 0L20 18H0Z'), 0.35, 0.32, {
    text: '1',
    textRect: [0.2, 0.4, 0.8, 1],
  }),
  mark('revCloud', 'Revision Cloud', genGeom('revCloud'), 2, 1.2, {
    kw: 'revision cloud change markup annotation',
    style: { fill: { type: 'none' }, line: { color: '#d63b2f', weight: 1 } },
  }),
  mark('gridBubble', 'Grid Bubble', pathGeom(10, 30, 'M5 0A5 5 0 1 1 4.99 0Z', 'M5 10V30'), 0.4, 1.2, {
    kw: 'grid bubble column line marker annotation',
    text: 'A',
    textRect: [0, 0, 1, 0.333],
    conns: [point(0.5, 0, 'up'), point(1, 1 / 6, 'right'), point(0.5, 1, 'down'), point(0, 1 / 6, 'left')],
  }),
  mark(
    'section',
    'Section Marker',
    pathGeom(20, 20, 'M10 0A10 10 0 1 1 9.99 0Z', 'M0 10H20', inText('M20 10L26 4V16Z')),
    0.55,
    0.45,
    { kw: 'section cut marker annotation architectural', text: '1\nA-1' },
  ),
  mark(
    'elevation',
    'Elevation Marker',
    pathGeom(24, 24, 'M12 2A10 10 0 1 1 11.99 2Z', inText('M12 2L18 6H6Z')),
    0.5,
    0.5,
    { kw: 'elevation view marker annotation', text: '2\nA-3', textRect: [0, 0.25, 1, 0.92] },
  ),
  mark('detail', 'Detail Callout', pathGeom(30, 20, 'M10 0A10 10 0 1 1 9.99 0Z', 'M18 14L30 20'), 0.6, 0.4, {
    text: '3',
    textRect: [0, 0, 0.667, 1],
    conns: [point(1 / 3, 0, 'up'), point(1, 1, 'right'), point(1 / 3, 1, 'down'), point(0, 0.5, 'left')],
  }),
  mark(
    'north',
    'North Arrow',
    pathGeom(20, 26, 'M10 6A10 10 0 1 1 9.99 6Z', inText('M10 7L14 23L10 20L6 23Z'), 'M8 5V0L12 5V0'),
    0.5,
    0.65,
    { kw: 'north arrow orientation compass annotation', ...textBelow(MARK_STYLE) },
  ),
  mark('level', 'Level Marker', pathGeom(30, 12, 'M0 12H30', 'M6 12L12 2H0Z'), 1, 0.4, {
    text: '+0.00',
    style: { ...LABEL_STYLE, fill: { type: 'solid', color: '@dk1' } },
    textRect: [0.45, 0, 1, 0.7],
  }),
  mark('spot', 'Spot Elevation', pathGeom(10, 10, 'M0 5H10M5 0V10', 'M3 5A2 2 0 1 1 7 5A2 2 0 1 1 3 5Z'), 0.3, 0.3, {
    text: '100.0',
    style: LABEL_STYLE,
    textRect: [0.8, -0.7, 3.4, 0.3],
  }),
  mark('scaleBar', 'Scale Bar', genGeom('scaleBar'), 2, 0.35, {
    kw: 'scale bar map distance annotation',
    data: [makeDataField(BAR_LENGTH, 'Length', 'number')],
    text: 'Feet',
  }),
  mark('keynote', 'Keynote', presetGeom('hexagon'), 0.4, 0.34, { kw: 'keynote tag hexagon note', text: '1' }),
  mark('doorTag', 'Door Tag', presetGeom('ellipse'), 0.35, 0.35, { kw: 'door tag number floor plan', text: '101' }),
  mark('roomTag', 'Room Tag', presetGeom('roundRect'), 0.9, 0.4, {
    kw: 'room tag name number',
    adj: { adj: 30000 },
    text: 'Office\n101',
  }),
  mark('note', 'Note', presetGeom('foldedCorner'), 1.5, 0.8, {
    text: 'Note',
    style: {
      ...MARK_STYLE,
      fill: { type: 'solid', color: '#fff9db' },
      line: { color: '@dk1+40', weight: 0.5 },
      para: { align: 'left' },
    },
  }),
  mark('centerline', 'Centerline Mark', pathGeom(14, 14, 'M8 4A4 4 0 1 0 8 10M7 1V13H12.5'), 0.3, 0.3, {
    kw: 'centerline cl symbol',
    ...textBelow({ ...UNFILLED, char: { size: 9, color: '@dk1' } }),
  }),
  mark('hatch', 'Hatched Area', presetGeom('rect'), 1.5, 1, {
    kw: 'hatch hatching pattern section fill',
    style: {
      fill: { type: 'pattern', pattern: 7, color: '@dk1', color2: '#ffffff' },
      line: { color: '@dk1', weight: 0.5 },
      char: { color: '@dk1' },
    },
  }),
  mark('breakLine', 'Break Line', pathGeom(40, 10, 'M0 5H16L18 0L22 10L24 5H40'), 2, 0.3, {
    kw: 'break line cut annotation',
    ...textBelow(UNFILLED),
    textRect: [0, 1, 1, 1.6],
  }),
  mark('arrowNote', 'Arrow Note', presetGeom('wedgeRectCallout'), 1.4, 0.6, { text: 'Note' }),
  line('leader', 'Leader', { endArrow: 4, endArrowSize: 1 }),
  line('cutPlane', 'Cutting Plane Line', { weight: 1.5, pattern: 4, beginArrow: 4, endArrow: 4 }),
  line('matchLine', 'Match Line', { weight: 2, pattern: 9 }),
  line('center', 'Center Line', { weight: 0.5, pattern: 4 }),
  line('hidden', 'Hidden Line', { weight: 0.5, pattern: 2 }),
  line('property', 'Property Line', { weight: 1, pattern: 5 }),
  mark('revTable', 'Revision Table', genGeom('formGrid', { kind: 'revision' }), 3.5, 1.2, {
    kw: 'revision table history block',
    style: { ...MARK_STYLE, char: { size: 7, color: '@dk1' }, ...revisionText(3.5) },
  }),
];
