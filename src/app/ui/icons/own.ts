/** An SVG element: its tag and attributes. */
export type IconElement = [tag: string, attributes: Record<string, string | number | undefined>];

/**
 * Attributes laid over what a helper sets itself. `markupOf` writes each key and value into the
 * markup as it stands, so keys need the SVG spelling, such as 'stroke-width', and a value can't
 * hold a double quote. Undefined is ruled out here, though `IconElement` allows it, because it
 * would be written as the word "undefined".
 */
type Extra = Record<string, string | number>;

/**
 * With no `extra`, a path is an unfilled line in the text colour, because it inherits fill,
 * stroke, width and round caps from the svg element that `Icon` draws. Capital letters in `d` are
 * absolute positions and small ones are relative steps. In `connector`, 'M9 5.75h3v12.5h3' starts
 * at the right edge of the first box (2.5 + 6.5 = 9) at half its height (3 + 2.75), and ends at x
 * 15 and y 18.25, the middle of the second box's left edge. Moving a box means moving its path
 * too. Strokes that differ in colour or dashes need paths of their own.
 */
const path = (d: string, extra: Extra = {}): IconElement => ['path', { d, ...extra }];

/**
 * `x` and `y` are the top left corner. `extra` is spread last so that it can replace the rounding:
 * `startEnd` passes an `rx` of 5.5, half of its height of 11, which turns the short sides into
 * half circles. The stroke lies half outside the edge. At 16 pixels it is 1.8 units wide, so the
 * box of `process`, from 2.5 to 21.5, covers 1.6 to 22.4 and stays within the grid of 24; a box
 * that starts at 0 would be cut off.
 */
const rect = (x: number, y: number, width: number, height: number, extra: Extra = {}): IconElement => [
  'rect',
  { x, y, width, height, rx: 1.5, ...extra },
];

/**
 * The radius goes to the middle of the stroke, so lines that should touch the circle end at
 * exactly that distance from its centre. In `timeline` the circle at y 5 with radius 2 meets the
 * line that goes up to y 7, and the one at y 19 meets the line that goes down to y 17.
 */
const circle = (cx: number, cy: number, r: number, extra: Extra = {}): IconElement => [
  'circle',
  { cx, cy, r, ...extra },
];

/**
 * A filled spot without an outline. Turning the stroke off keeps its size at twice `r`, where the
 * inherited stroke would add to it, and by more on small icons. The three in `themes` are 4.75
 * apart and 3.8 wide, which leaves 0.95 between them; a larger `r` soon makes them touch.
 */
const dot = (cx: number, cy: number, color: string, r = 1.9) => circle(cx, cy, r, { fill: color, stroke: 'none' });
/** A part that stands out; the window's theme gives its colour. */
const TINT = { fill: 'var(--icon-tint)' };
/**
 * Resolved by the style sheet where the icon stands, so the colour follows the page's `--accent`,
 * whatever that is. It serves as a stroke for lines and as a fill for solid arrowheads, which also
 * set the stroke to 'none' to keep their points sharp.
 */
const BLUE = 'var(--accent)';
/**
 * A fixed colour, the same under any theme, unlike the two above. The dashed line that uses it
 * also sets butt caps, because the inherited round ones would lengthen each dash by a stroke
 * width: at 1.8 units, dashes of 2 would grow to 3.8 and gaps of 2.5 shrink to 0.7.
 */
const ORANGE = '#e8590c';

/** Icons that the editor draws itself, on a grid of 24 by 24, stroked in the text colour. */
export const OWN_ICONS = {
  // Lines and what they hold on to
  connector: [rect(2.5, 3, 6.5, 5.5), rect(15, 15.5, 6.5, 5.5), path('M9 5.75h3v12.5h3')],
  connectorCurve: [rect(2.5, 3, 6.5, 5.5), rect(15, 15.5, 6.5, 5.5), path('M9 5.75c6 0 0 12.5 6 12.5')],
  connectorStraight: [rect(2.5, 3, 6.5, 5.5), rect(15, 15.5, 6.5, 5.5), path('m8.5 8.5 7 7')],
  connPoint: [path('m6 6 12 12M18 6 6 18', { stroke: BLUE })],
  autoConnect: [
    rect(8.25, 8.25, 7.5, 7.5),
    ...['M12 1.5 15 5H9z', 'M12 22.5 9 19h6z', 'M1.5 12 5 9v6z', 'M22.5 12 19 15V9z'].map(d =>
      path(d, { fill: BLUE, stroke: 'none' }),
    ),
  ],
  dynamicGrid: [
    rect(2.5, 7.5, 6, 9),
    rect(15.5, 7.5, 6, 9),
    path('M8.5 12h7', { stroke: ORANGE, 'stroke-dasharray': '2 2.5', 'stroke-linecap': 'butt' }),
  ],
  lineJumps: [path('M12 3v18'), path('M2.5 14.5H8a4 4 0 0 1 8 0h5.5')],
  lineStyle: [
    path('M3 5.5h18', { 'stroke-width': 1.25 }),
    path('M3 11.5h18', { 'stroke-width': 3.25 }),
    path('M3 18.5h18', { 'stroke-dasharray': '4 3', 'stroke-linecap': 'butt' }),
  ],
  arcTool: [path('M5 19C5 11.3 11.3 5 19 5'), circle(5, 19, 1.6, TINT), circle(19, 5, 1.6, TINT)],
  freeform: [path('M3 17.5C5 8 9.5 4 11 7s-4 9.5-.5 11S16 8 21 7')],

  // Text
  textBlock: [rect(3, 3, 18, 18, { 'stroke-dasharray': '3 2.6' }), path('m8 17 4-10 4 10M9.4 13.5h5.2')],
  textBox: [rect(3, 4, 18, 16), path('M8.5 10V8.5h7V10M12 8.5V16M10.5 16h3')],
  textDirection: [path('m2.5 14.5 4.25-11 4.25 11M4 11h5.5'), path('M17.5 4v16M14 16.5l3.5 3.5 3.5-3.5')],
  alignTop: [path('M3 3.5h18'), path('M6.5 9h11M9 13.5h6')],
  alignMiddle: [path('M3 3.5h18M3 20.5h18', { 'stroke-opacity': 0.45 }), path('M6.5 9.75h11M9 14.25h6')],
  alignBottom: [path('M3 20.5h18'), path('M6.5 10.5h11M9 15h6')],

  // Shapes and what is done with them
  process: [rect(2.5, 5.5, 19, 13)],
  decision: [path('M12 3.5 21.5 12 12 20.5 2.5 12z')],
  startEnd: [rect(2.5, 6.5, 19, 11, { rx: 5.5 })],
  subprocess: [rect(2.5, 5.5, 19, 13), path('M6.75 5.5v13M17.25 5.5v13')],
  document: [path('M3 4.5h18v13c-3-2.3-6-2.3-9 0s-6 2.3-9 0z')],
  changeShape: [
    rect(2.5, 2.5, 9, 9),
    circle(16.75, 16.75, 4.75),
    path('M15 4.5h2.5A2.5 2.5 0 0 1 20 7v1.5M9 19.5H6.5A2.5 2.5 0 0 1 4 17v-1.5'),
  ],
  fill: [
    path('m9.5 2.5 2 2M11 4l8 8-6.2 6.2a2 2 0 0 1-2.8 0L4.8 13a2 2 0 0 1 0-2.8z'),
    path('M4.5 11.75H18.5'),
    path('M21 15.5s1.75 2.3 1.75 3.6a1.75 1.75 0 0 1-3.5 0c0-1.3 1.75-3.6 1.75-3.6z', {
      fill: 'currentColor',
      stroke: 'none',
    }),
  ],
  shadow: [path('M20 8.5V20H8.5', { 'stroke-width': 3.5, 'stroke-opacity': 0.35 }), rect(3, 3, 13.5, 13.5)],
  quickStyles: [
    rect(3, 3, 7.5, 7.5, TINT),
    rect(13.5, 3, 7.5, 7.5),
    rect(3, 13.5, 7.5, 7.5),
    rect(13.5, 13.5, 7.5, 7.5, TINT),
  ],
  themes: [rect(2.5, 4.5, 19, 15), dot(7.25, 12, '#3c5aa6'), dot(12, 12, '#e07b39'), dot(16.75, 12, '#6aa84f')],
  sizePos: [rect(8.5, 8.5, 12.5, 12.5), path('M8.5 4H21M8.5 2.5v3M21 2.5v3M4 8.5V21M2.5 8.5h3M2.5 21h3')],
  shapeData: [rect(3, 4, 18, 16), path('M3 9.3h18M3 14.6h18M10 4v16')],
  screenTip: [path('m3 9 3.2 11 2.3-4.5 4.5-2.3z'), rect(10, 3, 12, 7), path('M13 6.5h6')],
  ink: [path('M2.5 19.5c3.5 0 3-4.5 6-4.5s2.5 4.5 6 4.5h7'), path('m12.5 11.5.8-3L19 2.8l2.2 2.2-5.7 5.7z')],

  // Containers and flow
  container: [rect(2.5, 3.5, 19, 17), path('M2.5 8.5h19'), rect(6, 12, 4.5, 4.5, TINT), rect(13.5, 12, 4.5, 4.5, TINT)],
  containerResize: [
    rect(2.5, 3, 13.5, 12.5),
    path('M2.5 7.25H16'),
    path('M15.5 15.5 21 21M21 16.5V21h-4.5', { stroke: BLUE }),
  ],
  callout: [path('M4 4h16a1 1 0 0 1 1 1v9.5a1 1 0 0 1-1 1h-8L7 20.5v-5H4a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1z')],
  swimlane: [rect(2.5, 4, 19, 16), path('M7.5 4v16M2.5 12h19')],
  separator: [rect(2.5, 4, 19, 16), path('M12 4v16', { 'stroke-dasharray': '3 2.6', 'stroke-linecap': 'butt' })],
  laneDirection: [path('M3 4.5h18M3 19.5h18'), path('M4.5 12h14M15 8.5l3.5 3.5-3.5 3.5')],
  laneMargins: [rect(2.5, 3, 19, 18), rect(7, 7.5, 10, 9, { 'stroke-dasharray': '2.5 2.2' })],
  orgchart: [
    rect(8, 2.5, 8, 5.5),
    rect(2, 16, 5, 5),
    rect(9.5, 16, 5, 5),
    rect(17, 16, 5, 5),
    path('M12 8v8M4.5 16v-4h15v4'),
  ],
  relayout: [rect(8.5, 2.5, 7, 5.5), rect(2.5, 16, 7, 5.5), rect(14.5, 16, 7, 5.5), path('M12 8v4M6 16v-4h12v4')],
  layoutFlow: [
    rect(2.5, 9, 6, 6),
    rect(15.5, 2.5, 6, 6),
    rect(15.5, 15.5, 6, 6),
    path('M8.5 12H12M15.5 5.5H12v13h3.5'),
  ],
  bpmn: [path('M12 2.5 21.5 12 12 21.5 2.5 12z'), path('M12 8v8M8 12h8')],
  timeline: [path('M2 12h20M6 12V7M12 12v5M18 12V7'), circle(6, 5, 2), circle(12, 19, 2), circle(18, 5, 2)],
  brainstorm: [
    circle(12, 12, 4, TINT),
    path('M9 9.2 6.2 6.5M15 9.2l2.8-2.7M9 14.8l-2.8 2.7M15 14.8l2.8 2.7'),
    circle(4.75, 5, 2),
    circle(19.25, 5, 2),
    circle(4.75, 19, 2),
    circle(19.25, 19, 2),
  ],
  subtopic: [rect(2.5, 3.5, 9, 6), path('M6.5 9.5v8H12'), rect(12, 14.5, 9.5, 6, TINT)],
  peerTopic: [rect(6, 3.5, 15.5, 6.5), rect(6, 14, 15.5, 6.5, TINT), path('M6 6.75H2.5v10.5H6')],
  subtopics: [
    rect(2, 9, 7.5, 6),
    path('M9.5 12h2.75M14.5 5.5h-2.25v13h2.25'),
    rect(14.5, 2.75, 7.5, 5.5, TINT),
    rect(14.5, 15.75, 7.5, 5.5, TINT),
  ],
  road: [path('M7.5 3 4 21M16.5 3 20 21'), path('M12 4v3M12 10.5v3M12 17v3')],
  crossroads: [path('M8.5 2.5v6h-6M15.5 2.5v6h6M8.5 21.5v-6h-6M15.5 21.5v-6h6')],
  thickness: [path('M3 4h18M3 20h18'), path('M12 7.5v9M9.5 10 12 7.5l2.5 2.5M9.5 14l2.5 2.5 2.5-2.5')],
  wallLines: [path('M2.5 21.5V2.5h19'), path('M8.5 21.5v-13h13')],

  // Pages and windows
  galleryMore: [path('M5 5h14M5 11l7 7 7-7')],
  openDialog: [path('M4 15V4h11'), path('m10 10 10 10M20 12v8h-8')],
  page: [
    path('M7 2.5h7.5L19 7v13a1.5 1.5 0 0 1-1.5 1.5H7A1.5 1.5 0 0 1 5.5 20V4A1.5 1.5 0 0 1 7 2.5z'),
    path('M14 2.5V7.5h5'),
  ],
  pageGrows: [
    rect(3, 2.5, 11, 14),
    path('M17.5 6H21v15.5H7.5V20', { stroke: BLUE, 'stroke-dasharray': '3 2.4', 'stroke-linecap': 'butt' }),
  ],
  pageBg: [path('M16 21.5H5A1.5 1.5 0 0 1 3.5 20V6.5', { 'stroke-opacity': 0.55 }), rect(7.5, 2.5, 13, 15, TINT)],
  fitWindow: [rect(7.5, 8, 9, 8, TINT), path('M2.5 7V3.5H6M18 3.5h3.5V7M21.5 17v3.5H18M6 20.5H2.5V17')],
  pageWidth: [path('M3 3.5v17M21 3.5v17'), path('M6.5 12h11M9 9.5 6.5 12 9 14.5M15 9.5l2.5 2.5-2.5 2.5')],
  panZoom: [rect(2.5, 4, 19, 16), rect(10.5, 10.5, 8, 6.5, TINT)],
  stencil: [rect(2.5, 3, 19, 18), path('M8 3v18'), rect(11.5, 6.5, 6.5, 4.5), circle(14.75, 16, 2.25)],
  drawingExplorer: [rect(3, 2.5, 8, 5), path('M6 7.5V18.5h6M6 12.5h6'), rect(12, 10, 9.5, 5), rect(12, 16.5, 9.5, 5)],
} satisfies Record<string, IconElement[]>;
