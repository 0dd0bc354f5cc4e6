/*
 * Makes the masters of two notations for data models, Chen and IDEF1X. Chen shapes are simple
 * outlines that share the `CHEN` style, with variants made by copying it and changing one
 * property. IDEF1X entities are tables drawn by a generator from the columns in `sol`. Both
 * notations take their lines from `relationship`, which differ by pattern, weight and arrows.
 */
import {
  genGeom,
  type MasterOptions,
  makeLineMaster,
  makeMaster,
  pathGeom,
  presetGeom,
} from '../../../core/catalogue/master.ts';
import type { Geom, LineStyle, Master, Style } from '../../../core/types/index.ts';
import { textBelow } from '../master-parts.ts';

/**
 * Takes the full id, as both notations use it. What `line` gives wins over the defaults key by
 * key: the optional IDEF1X line changes pattern and both arrows but keeps `endArrowSize` 2.
 */
const relationship = (id: string, name: string, line?: LineStyle): Master =>
  makeLineMaster(id, name, 1, {
    kw: 'database relationship erd',
    conn: { route: 'straight', dynamic: true },
    style: { line: { pattern: 1, beginArrow: 0, endArrow: 0, endArrowSize: 2, ...line } },
  });

/**
 * A style in the options replaces this one whole, so variants have to spread it, and spread the
 * nested `char` or `line` as well.
 */
const CHEN: Style = {
  fill: { type: 'solid', color: '@lt1' },
  line: { color: '@dk1', weight: 1 },
  char: { color: '@dk1', size: 10 },
};

/**
 * The name doubles as the text unless the options bring another, as "Has" does for Identifying
 * Relationship.
 */
const chen = (
  key: string,
  name: string,
  geom: Geom,
  w: number,
  h: number,
  kw: string,
  options?: MasterOptions,
): Master => makeMaster(`chen.${key}`, name, geom, w, h, { kw: `chen erd ${kw}`, text: name, style: CHEN, ...options });

const attribute = (key: string, name: string, kw: string, options?: MasterOptions): Master =>
  chen(key, name, presetGeom('ellipse'), 1.1, 0.5, kw, options);

/**
 * Without the inner spread the underline would be the only text property left, and color and size
 * 10 would be lost.
 */
const UNDERLINED: Style = { ...CHEN, char: { ...CHEN.char, underline: true } };

/**
 * Double outlines are an outer path and an inner one with `fill: false`, in Weak Entity 5 units
 * inside the edge. The ellipses of Multivalued Attribute are two half arcs each, because an SVG
 * arc that ends where it starts draws nothing. One (1) replaces `conn` on the finished line, so it
 * must repeat `route` and `dynamic` to add `textPos`.
 */
export const chenShapes = (): Master[] => [
  chen('entity', 'Entity', presetGeom('rect'), 1.3, 0.6, 'entity'),
  chen(
    'weakEntity',
    'Weak Entity',
    pathGeom(100, 50, 'M0 0H100V50H0Z', { d: 'M5 5H95V45H5Z', fill: false }),
    1.3,
    0.6,
    'weak entity',
    { conns: 'sides' },
  ),
  chen('relationship', 'Relationship', presetGeom('diamond'), 1.3, 0.8, 'relationship', { text: 'Relates' }),
  chen(
    'identifying',
    'Identifying Relationship',
    pathGeom(100, 60, 'M50 0L100 30L50 60L0 30Z', { d: 'M50 7L88 30L50 53L12 30Z', fill: false }),
    1.3,
    0.8,
    'identifying relationship weak',
    { text: 'Has', conns: 'sides' },
  ),
  attribute('attribute', 'Attribute', 'attribute'),
  attribute('key', 'Key Attribute', 'key attribute primary', { text: 'ID', style: UNDERLINED }),
  attribute('partialKey', 'Partial Key', 'partial key discriminator weak', {
    text: 'Number',
    style: { ...CHEN, char: { ...CHEN.char, underline: 'dashed' } },
  }),
  chen(
    'multivalued',
    'Multivalued Attribute',
    pathGeom(100, 50, 'M0 25A50 25 0 1 0 100 25A50 25 0 1 0 0 25Z', {
      d: 'M6 25A44 19 0 1 0 94 25A44 19 0 1 0 6 25Z',
      fill: false,
    }),
    1.1,
    0.5,
    'multivalued attribute',
    { text: 'Phones', conns: 'sides' },
  ),
  attribute('derived', 'Derived Attribute', 'derived attribute', {
    text: 'Age',
    style: { ...CHEN, line: { ...CHEN.line, pattern: 2 } },
  }),
  attribute('composite', 'Composite Attribute', 'composite attribute', { text: 'Address' }),
  relationship('chen.line', 'Relationship Line'),
  relationship('chen.total', 'Total Participation', { compound: 'double', weight: 3 }),
  { ...relationship('chen.one', 'One (1)'), text: '1', conn: { route: 'straight', dynamic: true, textPos: 0.85 } },
  relationship('chen.isa', 'Is A (Subtype)', { endArrow: 4 }),
  chen('isaTriangle', 'IS-A Triangle', presetGeom('triangle'), 0.9, 0.7, 'isa subtype specialization generalization', {
    text: 'IS A',
  }),
];

/**
 * The circle is one large arc from x 30 to 30.01, closed by Z: with equal ends the arc would
 * vanish. It reaches from y 2 to 22, and `bars` draws below it, two lines at 30 and 36 for a
 * complete category and one at 30 for an incomplete one.
 */
const category = (key: string, name: string, bars: string): Master =>
  makeMaster(
    `idef1x.${key}`,
    name,
    pathGeom(60, 50, { d: 'M30 2A10 10 0 1 0 30.01 2Z', fill: false }, bars),
    0.6,
    0.5,
    {
      kw: `idef1x category subtype ${key}`,
      ...textBelow({ fill: { type: 'none' }, line: { color: '@dk1', weight: 1 } }),
      conns: 'sides',
    },
  );

/** Of the name above an entity while that is typed. */
const ENTITY_NAME: MasterOptions = {
  style: { char: { size: 9, bold: true, color: '@dk1' }, para: { align: 'left' }, block: { marginL: 0 } },
  beh: { oneLine: 'only' },
};

/**
 * The two entities differ by the `dependent` flag and their sample keys. In the dependent one
 * CustomerID has the key 'PK,FK', both roles in one string, since it is identified through the
 * other entity.
 */
export const idef1xShapes = (): Master[] => [
  makeMaster('idef1x.independent', 'Independent Entity', genGeom('dbTable'), 2.2, 1.2, {
    ...ENTITY_NAME,
    kw: 'idef1x entity independent table',
    sol: {
      notation: 'idef1x',
      table: {
        name: 'Customer',
        cols: [
          { name: 'CustomerID', type: 'int', key: 'PK' },
          { name: 'Name', type: 'varchar(100)' },
          { name: 'Email', type: 'varchar(255)' },
        ],
      },
    },
  }),
  makeMaster('idef1x.dependent', 'Dependent Entity', genGeom('dbTable'), 2.2, 1.2, {
    ...ENTITY_NAME,
    kw: 'idef1x entity dependent weak table',
    sol: {
      notation: 'idef1x',
      dependent: true,
      table: {
        name: 'Order',
        cols: [
          { name: 'CustomerID', type: 'int', key: 'PK,FK' },
          { name: 'OrderNo', type: 'int', key: 'PK' },
          { name: 'Placed', type: 'date' },
        ],
      },
    },
  }),
  relationship('idef1x.identifying', 'Identifying Relationship', { endArrow: 10 }),
  relationship('idef1x.nonIdentifying', 'Non-identifying Relationship', { pattern: 2, endArrow: 10 }),
  relationship('idef1x.optional', 'Non-identifying, Optional', { pattern: 2, beginArrow: 22, endArrow: 10 }),
  relationship('idef1x.manyToMany', 'Many-to-Many (Non-specific)', { beginArrow: 10, endArrow: 10 }),
  category('complete', 'Complete Category', 'M10 30H50M10 36H50'),
  category('incomplete', 'Incomplete Category', 'M10 30H50'),
];
