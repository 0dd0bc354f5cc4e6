/*
 * Describes a master together with what may be nested in it: parts, shapes, assets and further
 * masters. Each needed field has a fallback, so even {} gives a master, a shape of 1 by 1 with no
 * outline, and only a value that is no record gives nothing.
 */
import type { Master, MasterPart } from '../types/index.ts';
import { assetRecord } from './asset.ts';
import { either, flag, length, list, number, oneOf, or, type RecordKind, record, table, text, tuple } from './kind.ts';
import { point, quickStyle, style } from './look.ts';
import { connPoint, geom } from './outline.ts';
import {
  actions,
  behavior,
  containerFields,
  containerKind,
  controls,
  dataField,
  events,
  names,
  route,
  shapeRecord,
  solutionData,
  textBlock,
  textTable,
} from './shape.ts';

/**
 * A function rather than one shared object, so that each record gets an outline of its own.
 */
const noGeom = () => ({ t: 'none' }) as const;

/**
 * The four numbers have no fallback: a part that lacks one is left out of sub. A missing outline
 * is made instead.
 */
const part = record<MasterPart>(
  { x: number, y: number, w: number, h: number, geom: or(geom, noGeom) },
  { style, quick: quickStyle, beh: behavior, adj: table(number), angle: number, text, textBlock },
);

/** A master as it may stand in a file. */
export const masterRecord: RecordKind<Master> = record<Master>(
  {
    id: or(text, () => ''),
    name: or(text, () => ''),
    kind: or(oneOf({ shape: 1, line: 1, image: 1 }), () => 'shape'),
    w: or(length, () => 1),
    h: or(length, () => 1),
    geom: or(geom, noGeom),
  },
  {
    scale: number,
    edited: flag,
    keywords: text,
    prompt: text,
    stencil: text,
    text,
    textRect: either(oneOf({ preset: 1 }), tuple<[number, number, number, number]>(number, number, number, number)),
    style,
    quick: quickStyle,
    adj: table(number),
    conns: either(oneOf({ none: 1, sides: 1 }), list(connPoint)),
    data: list(dataField),
    beh: behavior,
    cont: record<NonNullable<Master['cont']>>({ kind: containerKind }, { members: names, ...containerFields }),
    passes: flag,
    sol: solutionData,
    controls,
    fx: textTable,
    user: textTable,
    cells: textTable,
    actions,
    events,
    sub: list(part),
    shapes: list(shapeRecord),
    // The arrow puts off the use of masterRecord until a value is checked. Named directly, the
    // constant would be read before it is set, and loading the module would throw.
    masters: (value, lost) => table(masterRecord)(value, lost),
    assets: table(assetRecord),
    conn: record<NonNullable<Master['conn']>>(
      {},
      { route, dynamic: flag, textPos: number, textOffset: point, poly: flag },
    ),
    begin: point,
    end: point,
    route: list(point),
    arc: number,
  },
);
