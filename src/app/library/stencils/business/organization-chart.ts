/*
 * Returns the masters of an organization chart: cards for kinds of positions, a frame for a team,
 * two titles, a connector for a second report and two drawings of several positions. The shapes
 * differ mostly in the options they hand to the catalogue helpers. What other code must recognise
 * about a shape travels in its `sol` data, whose three extra fields are declared here. The list is
 * built anew on each call.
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
import type { Master } from '../../../core/types/index.ts';

/**
 * Merges the fields into the shared interface, so that `sol` literals with these keys pass the
 * type check without an edit to the core types.
 */
declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** What kind of position an organization card shows. */
    org?: string;
    /** A report beside the one that the chart is laid out by. */
    orgDotted?: boolean;
    /** What takes the place of the shape when it is dropped. */
    orgPlace?: string;
  }
}

/**
 * The choices of the Type field, joined with semicolons into one string, so no entry may contain a
 * semicolon. A type given to `position` should be spelled as it is here.
 */
const TYPES = ['Executive', 'Manager', 'Position', 'Assistant', 'Consultant', 'Vacancy', 'Staff'];

/**
 * The type serves as name, as marker in `sol.org`, as the Type field's entry and, in lower case,
 * as the id: Executive gives org.executive. The options are spread last and replace whole
 * properties, which is why Vacancy repeats the character size of 10 beside its italics.
 */
const position = (type: string, c: number, s: number, options?: MasterOptions): Master =>
  makeMaster(`org.${type.toLowerCase()}`, type, genGeom('orgCard'), 1.7, 0.75, {
    kw: 'org chart organization person employee position',
    text: 'Name\nTitle',
    quick: { c, s },
    style: { char: { size: 10 } },
    data: [
      ...['Name', 'Title', 'Department', 'Telephone', 'E-mail'].map(key => makeDataField(key, key)),
      makeDataField('Type', 'Type', 'list', type, TYPES.join(';')),
    ],
    sol: { org: type, boldFirst: true },
    ...options,
  });

/**
 * Paths are drawn on a grid of 70 by 30. The key ends the id and is also stored in `orgPlace`, so
 * renaming it changes both.
 */
const several = (key: string, name: string, ...paths: string[]): Master =>
  makeMaster(`org.${key}`, name, pathGeom(70, 30, ...paths), 1.6, 0.7, {
    quick: { c: 0, s: 2 },
    sol: { orgPlace: key },
  });

/**
 * In the drawing of three, boxes 20 wide start at 0, 25 and 50, so the lines meet their centres at
 * 10, 35 and 60.
 */
export const organizationChart = (): Master[] => [
  position('Executive', 0, 4),
  position('Manager', 0, 3),
  position('Position', 0, 2),
  position('Assistant', 2, 2, { w: 1.5, h: 0.65 }),
  position('Consultant', 3, 2),
  position('Vacancy', 0, 0, {
    text: 'Vacant\nTitle',
    style: { line: { pattern: 2 }, char: { size: 10, italic: true } },
  }),
  position('Staff', 5, 1),
  makeMaster('org.teamFrame', 'Team Frame', genGeom('container', { style: 2 }), 4, 2.5, {
    text: 'Team',
    style: { line: { pattern: 2 }, para: { align: 'left' } },
    cont: { kind: 'container', heading: 'top', headingSize: 0.3, margin: 0.2, autoResize: 'expand' },
  }),
  makeMaster('org.title', 'Title', presetGeom('rect'), 4, 0.5, {
    text: 'Organization Chart',
    style: { fill: { type: 'none' }, line: { pattern: 0 }, char: { size: 20, bold: true, color: '@dk2' } },
    beh: { isTextBox: true },
  }),
  makeMaster('org.titleDate', 'Title/Date', presetGeom('rect'), 3.5, 0.7, {
    text: 'Organization Chart',
    style: {
      fill: { type: 'none' },
      line: { pattern: 0 },
      char: { size: 11, color: '@dk2' },
      para: { align: 'left' },
    },
    beh: { isTextBox: true },
    sol: { orgPlace: 'titleDate' },
  }),
  makeLineMaster('org.dotted', 'Dotted-line Report', 1.5, {
    kw: 'org chart dotted line report secondary matrix manager',
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { pattern: 3, beginArrow: 0, endArrow: 0 } },
    sol: { orgDotted: true },
  }),
  several(
    'three',
    'Three Positions',
    'M10 12V5H60V12M35 0V12',
    'M0 12H20V30H0Z',
    'M25 12H45V30H25Z',
    'M50 12H70V30H50Z',
  ),
  several(
    'multiple',
    'Multiple Shapes',
    'M7 12V5H63V12M35 0V5M25.7 5V12M44.3 5V12',
    'M0 12H14V30H0Z',
    'M18.7 12H32.7V30H18.7Z',
    'M37.3 12H51.3V30H37.3Z',
    'M56 12H70V30H56Z',
  ),
];
