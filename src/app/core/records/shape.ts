/*
 * Describes a shape and what hangs on it: connections, containers, data, handles, actions,
 * protection and behaviour. The smaller kinds are gathered in shapeRecord, and many are exported
 * because masters are described with them too. Of the needed fields of a shape only id has no
 * fallback, so a record without one is dropped, while other gaps are filled. placedShape runs
 * shapeRecord first and then gives a line the ends it lacks.
 */
import type {
  Behavior,
  Callout,
  Conn,
  ConnEnd,
  Container,
  ControlHandle,
  DataField,
  DataLink,
  DataType,
  FormerWay,
  Glue2D,
  GuideGlue,
  Hyperlink,
  ImageSpec,
  LinkMatch,
  OneD,
  Protection,
  RouteStyle,
  Shape,
  ShapeAction,
  ShapeEvents,
  SolutionData,
  TextBlock,
} from '../types/index.ts';
import { flag, type Kind, length, list, name, number, oneOf, open, or, record, table, text } from './kind.ts';
import { formattedText, point, quickStyle, style, styleRefs } from './look.ts';
import { connPoint, geom, vgeomSection } from './outline.ts';

/**
 * The names are typed as a record over RouteStyle, so leaving one out or adding a strange one
 * won't compile. The same holds for the other uses of oneOf with a named type.
 */
export const route = oneOf<RouteStyle>({
  rightAngle: 1,
  straight: 1,
  curved: 1,
  centerToCenter: 1,
  flowchart: 1,
  tree: 1,
  org: 1,
  simple: 1,
});

/**
 * An end that names no shape is dropped, though the rest of its connection stays: { begin: {
 * point: 2 } } as a conn becomes { route: 'rightAngle' }, with 'conn.begin' in lost.
 */
const connEnd = record<ConnEnd>({ shape: text }, { point: number, rel: point, held: flag });

const conn = record<Conn>(
  { route: or(route, () => 'rightAngle') },
  {
    dynamic: flag,
    jumps: flag,
    textPos: number,
    textFree: flag,
    textWidth: length,
    textOffset: point,
    manual: list(point),
    poly: flag,
    begin: connEnd,
    end: connEnd,
  },
);

/**
 * Built on name rather than text, so a number isn't written out: ['s2', 5] becomes ['s2'], and
 * place 1 is reported.
 */
export const names = list(name);
export const textTable = table(text);

/**
 * Shared by the containers of shapes and of masters, so a change here reaches both. Only members
 * is described apart: a shape gets an empty list where it is missing, a master doesn't.
 */
export const containerFields = {
  heading: oneOf({ top: 1, left: 1, right: 1, bottom: 1, none: 1 }),
  headingSize: number,
  margin: number,
  autoResize: oneOf({ expand: 1, fit: 1, none: 1 }),
  locked: flag,
  style: number,
  listDir: oneOf({ v: 1, h: 1 }),
  listSpacing: number,
  listFill: flag,
};

export const containerKind = or(
  oneOf<Container['kind']>({ container: 1, list: 1, swimlane: 1, cff: 1 }),
  () => 'container' as const,
);

export const dataType = oneOf<DataType>({
  string: 1,
  list: 1,
  number: 1,
  bool: 1,
  varlist: 1,
  date: 1,
  duration: 1,
  currency: 1,
});

/**
 * The value is held as text whatever the type, and isn't checked against it: { key: 'cost', type:
 * 'currency', value: 12 } gets the value '12' and the label ''. Without a key the field is left
 * out.
 */
export const dataField = record<DataField>(
  { key: text, label: or(text, () => ''), type: or(dataType, () => 'string'), value: or(text, () => '') },
  { format: text, prompt: text, hidden: flag, sort: text, ask: flag, was: text },
);

/**
 * Each needed field has a fallback, so {} stays as a handle without a name at 0, 0. Only an item
 * that is no record is left out, and those after it move up.
 */
export const controls = list(
  record<ControlHandle>(
    { name: or(text, () => ''), x: or(length, () => 0), y: or(length, () => 0) },
    { xCon: number, yCon: number, prompt: text, glue: connEnd },
  ),
);

export const actions = list(
  record<ShapeAction>(
    { action: or(text, () => ''), menu: or(text, () => '') },
    { name: text, checked: flag, disabled: flag, flyout: flag, sep: flag, tag: text },
  ),
);

export const events = record<ShapeEvents>({}, { dblClick: text, drop: text, xfmod: text });

/**
 * All four numbers must be there, or the block is dropped. They are checked by number, so the
 * limit of FARTHEST doesn't apply to them.
 */
export const textBlock = record<TextBlock>(
  { x: number, y: number, w: number, h: number },
  { angle: number, reach: record({ l: number, r: number }, {}) },
);

/**
 * A missing flag stays missing and isn't turned into false. Values such as 1 or 'true' are no
 * flags, so they are dropped and reported.
 */
export const protection = record<Protection>(
  {},
  {
    width: flag,
    height: flag,
    aspect: flag,
    x: flag,
    y: flag,
    rotate: flag,
    begin: flag,
    end: flag,
    select: flag,
    delete: flag,
    text: flag,
    format: flag,
    group: flag,
    themeColors: flag,
    themeEffects: flag,
    crop: flag,
    vertices: flag,
  },
);

/**
 * Fields that belong together aren't compared: dblClick may be 'page' while dblClickPage is
 * missing.
 */
export const behavior = record<Behavior>(
  {},
  {
    keepAspect: flag,
    noResize: flag,
    isTextBox: flag,
    textAutoHeight: flag,
    leastHeight: length,
    keepsTextIn: flag,
    textWidens: flag,
    textAutoWidth: flag,
    oneLine: oneOf({ only: 1, first: 1 }),
    hideText: flag,
    upright: flag,
    selectGroupFirst: flag,
    groupOnly: flag,
    groupTextEdit: flag,
    groupData: oneOf({ behind: 1, front: 1, hide: 1 }),
    snapMembers: flag,
    acceptDrop: flag,
    dblClick: oneOf({ text: 1, none: 1, openGroup: 1, hyperlink: 1, properties: 1, page: 1 }),
    dblClickPage: text,
    placeStyle: oneOf({ route: 1, noRoute: 1 }),
    noAutoConnect: flag,
  },
);

/**
 * Without an asset the whole image goes, but the shape stays. A crop that lacks one of its sides
 * is dropped alone, and the image is kept.
 */
const image = record<ImageSpec>(
  { asset: text },
  {
    crop: record<NonNullable<ImageSpec['crop']>>({ l: number, t: number, r: number, b: number }, {}),
    box: record<NonNullable<ImageSpec['box']>>({ x: number, y: number, w: number, h: number }, {}),
    round: flag,
    brightness: number,
    contrast: number,
    recolor: oneOf({ gray: 1, sepia: 1 }),
    transparency: number,
  },
);

/**
 * Serves both directions of gg. A place needs both its fields, and when one lacks them the other
 * direction still stands.
 */
const guidePlace = record<NonNullable<GuideGlue['x']>>({ g: text, at: number }, {});

/** What diagram types keep with shapes is theirs to check. */
export const solutionData = open<SolutionData>();

/** A shape as it may stand in a file. What it can't be without is made up where it is missing. */
export const shapeRecord = record<Shape>(
  {
    id: text,
    kind: or(oneOf({ shape: 1, line: 1, group: 1, image: 1, guide: 1 }), () => 'shape'),
    name: or(text, () => ''),
    x: or(length, () => 0),
    y: or(length, () => 0),
    w: or(length, () => 1),
    h: or(length, () => 1),
  },
  {
    master: text,
    part: text,
    locX: length,
    locY: length,
    angle: number,
    flipX: flag,
    flipY: flag,
    parent: text,
    children: names,
    hidden: flag,
    geom,
    adj: table(number),
    vgeom: list(vgeomSection),
    style,
    styleRefs,
    quick: quickStyle,
    text: formattedText,
    ownText: flag,
    textBlock,
    conns: list(connPoint),
    controls,
    data: list(dataField),
    user: textTable,
    cells: textTable,
    fx: textTable,
    actions,
    events,
    links: list(
      record<Hyperlink>(
        { id: text },
        { address: text, sub: text, desc: text, newWindow: flag, isDefault: flag, isMade: flag },
      ),
    ),
    layers: names,
    prot: protection,
    beh: behavior,
    tip: text,
    alt: record<NonNullable<Shape['alt']>>({}, { title: text, desc: text }),
    image,
    cont: record<Container>({ kind: containerKind, members: or(names, () => []) }, containerFields),
    memberOf: text,
    callout: record<Callout>({}, { target: text, dx: number, dy: number }),
    glue2d: record<Glue2D>({ shape: text, point: number, from: number }, {}),
    gg: record<GuideGlue>({}, { begin: text, end: text, x: guidePlace, y: guidePlace }),
    oneD: record<OneD>({ b: point, e: point }, { begin: connEnd, end: connEnd }),
    conn,
    begin: point,
    end: point,
    route: list(point),
    former: record<FormerWay>({ route: list(point) }, {}),
    arc: length,
    sol: solutionData,
    dlink: record<DataLink>({ rs: text, row: text }, { match: record<LinkMatch>({ column: text, field: text }, {}) }),
    dg: text,
    comments: number,
  },
);

/** A shape on a page. A line has two ends, whatever its record lacks: then it runs across its box. */
export const placedShape: Kind<Shape> = (value, lost) => {
  const shape = shapeRecord(value, lost);
  // Other kinds, and lines with both ends, go back as shapeRecord gave them, so a sound shape is
  // still the same object.
  if (shape?.kind !== 'line' || (shape.begin && shape.end)) return shape;
  const { x, y, w, h, begin, end } = shape;
  // A copy, since shape may be the very object that was passed in. x and y are the middle of the
  // box: at 5, 3 with a size of 4 by 2, the line runs from 3, 2 to 7, 4. Ends made here add
  // nothing to lost.
  return {
    ...shape,
    begin: begin ?? { x: x - w / 2, y: y - h / 2 },
    end: end ?? { x: x + w / 2, y: y + h / 2 },
  };
};
