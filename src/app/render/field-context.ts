/*
 * Gathers the values that text fields can show. What holds for the whole page is worked out once
 * in `fieldContext`, and the function it returns adds what depends on the shape. Custom data, user
 * cells, formulas and the area are worked out only when a field asks for them.
 */
import { shownFormula } from '../core/cells/formula.ts';
import { shownData } from '../core/cells/stored.ts';
import { shownValue } from '../core/formula/picture.ts';
import { valueToFormula } from '../core/formula/text.ts';
import { flattenPath } from '../core/geometry/path.ts';
import { signedArea } from '../core/geometry/polyline.ts';
import { isForeground } from '../core/pages/page-list.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import type { Doc, FieldContext, Page, Shape } from '../core/types/index.ts';
import { fmtLen } from '../core/view/units.ts';
import { stemOf } from '../lib/file-name.ts';
import { numberText, withDecimalSign } from '../lib/region.ts';
import { frontPage } from './back-pages.ts';
import { fmtArea } from './dimension/length-text.ts';
import { clearOutlines } from './plan/clear-room.ts';
import { isRoomOfWalls } from './plan/rooms.ts';

/** What the text fields of a page's shapes show, for each shape. */
export function fieldContext(doc: Doc, page: Page, fileName: string): (shape: Shape) => FieldContext {
  const foreground = doc.pages.filter(isForeground);
  const front = frontPage(doc, page);
  // Page numbers count foreground pages only. If the front page is not among them, `findIndex`
  // gives -1, the sum is 0, and the number falls back to 1.
  const shared = {
    pageName: front.name,
    pageNumber: foreground.findIndex(other => other.id === front.id) + 1 || 1,
    pageCount: foreground.length,
    fileName,
    title: doc.props.title || stemOf(fileName),
    author: doc.props.author ?? '',
    company: doc.props.company ?? '',
  };
  return shape => ({
    ...shared,
    shapeName: shape.name ?? '',
    shapeId: shape.id.replace(/^s/, ''),
    master: (shape.master && doc.masters[shape.master]?.name) || '',
    width: fmtLen(page, shape.w),
    height: fmtLen(page, shape.h),
    angle: `${numberText(shape.angle ?? 0, 1)} deg`,
    prop: name => {
      // A key and a label count alike, and the first field in the order of the data wins.
      const field = shape.data?.find(({ key, label }) => key === name || label === name);
      return field ? shownData(field) : '';
    },
    user: name => userCell(shape, name),
    now: new Date(),
    formula: (text, format) => {
      const value = shownFormula(doc, page, { t: 'shape', s: shape }, text);
      if (format) return shownValue(value, format);
      // Without a format, a string is shown as it is, and only numbers get the decimal sign of the
      // region.
      return value.k === 's'
        ? value.v
        : value.k === 'n'
          ? withDecimalSign(valueToFormula(value))
          : valueToFormula(value);
    },
    // A getter, because flattening outlines takes work that most fields don't need; spreading this
    // object into another would run it at once.
    get area() {
      return fmtArea(page, areaOf(doc, shape));
    },
  });
}

/**
 * Square inches of the page that the filled outline of a shape covers, or its box when nothing is filled; of a room what is
 * clear between its walls.
 */
export function areaOf(doc: Doc, shape: Shape): number {
  const { w, h } = shape;
  if (shape.kind === 'line') return w * h;
  if (isRoomOfWalls(shape)) return clearOutlines(doc, shape).reduce((sum, pts) => sum + Math.abs(signedArea(pts)), 0);
  const filled = shapeGeometry(doc, shape).paths.filter(({ fill }) => fill);
  // Curves become chords within the tolerance, and open paths are dropped since they enclose
  // nothing.
  const outlines = filled.flatMap(({ segs }) => flattenPath(segs, TOLERANCE)).filter(({ closed }) => closed);
  // The sign of an area depends on which way round its outline runs, so it is removed before
  // adding; otherwise outlines of opposite direction would cancel out. A sum of 0 falls back to
  // the box: 2 by 1 without a fill gives 2.
  return outlines.reduce((sum, { pts }) => sum + Math.abs(signedArea(pts)), 0) || w * h;
}

/** For the chords of curves. */
const TOLERANCE = 0.002;

/** Names of cells are the same in capital and small letters. */
function userCell({ user = {} }: Shape, name: string): string {
  // An exact match goes first, so of two cells that differ only in case the one named is found.
  // `Object.hasOwn` keeps inherited names such as `toString` from counting as cells.
  const key = Object.hasOwn(user, name) ? name : Object.keys(user).find(k => k.toLowerCase() === name.toLowerCase());
  return key === undefined ? '' : user[key]!;
}
