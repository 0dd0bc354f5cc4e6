/*
 * Reads and writes the text block, locks, picture settings, comment and layers of a shape as named
 * cells. A write leaves the shape as it is and returns just the fields to change, built from
 * copies. The text cells all start from the rectangle that the shape's geometry gives, change it
 * in the shape's own lengths, and turn it back into fractions of the box. Cells without a write,
 * such as `ObjType`, can only be read.
 */
import { roundAt, valueText } from '../formula/text.ts';
import { numValue, textValue } from '../formula/value.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { ImageSpec, ProtectionKey, Shape, TextBlock, TextRect } from '../types/index.ts';
import {
  angleValue,
  type Change,
  degreesOf,
  flag,
  flagOf,
  inches,
  numberOf,
  type ShapeCell,
  type ShapeCells,
  type ShapeSheet,
} from './shape-cell.ts';

const textRect = ({ doc, s }: ShapeSheet): TextRect => shapeGeometry(doc, s).text;

function blockOf(s: Shape, { l, t, r, b }: TextRect): TextBlock {
  // A side of 0 would make the fractions infinite or NaN, so 1 divides instead.
  const w = s.w || 1;
  const h = s.h || 1;
  // The rectangle knows nothing of the angle, so it is carried over here; otherwise a new width
  // would turn the text back upright.
  const angle = s.textBlock?.angle;
  return {
    x: l / w,
    y: t / h,
    w: Math.max(0, r - l) / w,
    h: Math.max(0, b - t) / h,
    ...(angle !== undefined && { angle }),
  };
}

/** A cell over the rectangle that the shape's text is laid out in. */
const textCell = (
  read: (rect: TextRect, s: Shape) => number,
  change?: (rect: TextRect, to: number, s: Shape) => TextRect,
): ShapeCell => ({
  only: 'box',
  read: sheet => inches(read(textRect(sheet), sheet.s)),
  ...(change && {
    // On a shape 4 wide whose text fills it, a `TxtWidth` of 2 gives l = 1 and r = 3, which is
    // stored as x = 0.25 and w = 0.5.
    write: (sheet, value) => ({ textBlock: blockOf(sheet.s, change(textRect(sheet), numberOf(value), sheet.s)) }),
  }),
});

const across = (rect: TextRect, centre: number, width: number): TextRect => ({
  ...rect,
  l: centre - width / 2,
  r: centre + width / 2,
});
const down = (rect: TextRect, centre: number, height: number): TextRect => ({
  ...rect,
  t: centre - height / 2,
  b: centre + height / 2,
});

/** A record of flags with one of them set or taken away; without flags there is no record. */
function withFlag<T extends object>(record: T | undefined, key: keyof T, on: true | undefined): T | undefined {
  // The spread makes a copy, so the record that the shape holds stays unchanged, and it also copes
  // with a record that is undefined.
  const flags = { ...record, [key]: on } as T;
  // A key that holds undefined would still be counted by `Object.keys`, and the record would never
  // become empty.
  if (!on) delete flags[key];
  return Object.keys(flags).length ? flags : undefined;
}

const lock = (key: ProtectionKey): ShapeCell => ({
  read: ({ s }) => flag(s.prot?.[key]),
  write: ({ s }, value) => ({ prot: withFlag(s.prot, key, flagOf(value)) }),
});

/** How a picture looks. Where `half` is true, 50 % is as the picture itself, which the records count as 0. */
const picture = (key: 'brightness' | 'contrast' | 'transparency', half = false): ShapeCell => ({
  // With `half`, stored values from -1 to 1 are read as 0 to 1: -0.4 reads as 30 %, and a missing
  // value as 50 %.
  read: ({ s }) => numValue(half ? ((s.image?.[key] ?? 0) + 1) / 2 : (s.image?.[key] ?? 0), '%'),
  write: ({ s }, value): Change<Shape> => {
    // Without a picture there is nothing to adjust, and an empty change keeps a bare image record
    // from being made.
    if (!s.image) return {};
    const part = Math.min(1, Math.max(0, numberOf(value)));
    // Rounding takes off the noise of the subtraction: 70 % gives 2 * 0.7 - 1 =
    // 0.3999999999999999, which is stored as 0.4.
    const image: ImageSpec = { ...s.image, [key]: half ? roundAt(2 * part - 1, 6) : part };
    // A 0 reads the same as a missing key, so it isn't kept.
    if (!image[key]) delete image[key];
    return { image };
  },
});

/** Text block, locks, picture and what else a shape says about itself. */
export const OTHER_CELLS: ShapeCells = {
  TxtPinX: textCell(
    ({ l, r }) => (l + r) / 2,
    (rect, x) => across(rect, x, rect.r - rect.l),
  ),
  TxtPinY: textCell(
    ({ t, b }, s) => s.h - (t + b) / 2,
    (rect, y, s) => down(rect, s.h - y, rect.b - rect.t),
  ),
  TxtWidth: textCell(
    ({ l, r }) => r - l,
    (rect, w) => across(rect, (rect.l + rect.r) / 2, Math.max(0, w)),
  ),
  TxtHeight: textCell(
    ({ t, b }) => b - t,
    (rect, h) => down(rect, (rect.t + rect.b) / 2, Math.max(0, h)),
  ),
  TxtLocPinX: textCell(({ l, r }) => (r - l) / 2),
  TxtLocPinY: textCell(({ t, b }) => (b - t) / 2),
  TxtAngle: {
    only: 'box',
    read: ({ s }) => angleValue(s.textBlock?.angle),
    write: (sheet, value) => {
      // A shape without a block of its own gets one from its present rectangle, so that turning
      // the text doesn't move it. The old angle is taken out first, because an undefined new angle
      // has to leave no key behind.
      const { angle: _, ...block } = sheet.s.textBlock ?? blockOf(sheet.s, textRect(sheet));
      const angle = degreesOf(value, 4);
      return { textBlock: angle === undefined ? block : { ...block, angle } };
    },
  },

  LockWidth: lock('width'),
  LockHeight: lock('height'),
  LockAspect: lock('aspect'),
  LockMoveX: lock('x'),
  LockMoveY: lock('y'),
  LockRotate: lock('rotate'),
  LockBegin: lock('begin'),
  LockEnd: lock('end'),
  LockSelect: lock('select'),
  LockDelete: lock('delete'),
  LockTextEdit: lock('text'),
  LockFormat: lock('format'),
  LockGroup: lock('group'),
  LockThemeColors: lock('themeColors'),
  LockThemeEffects: lock('themeEffects'),
  LockCrop: lock('crop'),
  LockVtxEdit: lock('vertices'),

  HideText: {
    read: ({ s }) => flag(s.beh?.hideText),
    write: ({ s }, value) => ({ beh: withFlag(s.beh, 'hideText', flagOf(value)) }),
  },
  Comment: {
    read: ({ s }) => textValue(s.tip ?? ''),
    // An empty text gives undefined rather than an empty tip; reading turns that back into an
    // empty text.
    write: (_, value) => ({ tip: valueText(value) || undefined }),
  },
  ObjType: { read: ({ s }) => numValue(s.kind === 'line' ? 2 : s.kind === 'image' ? 4 : 1) },
  LayerMember: {
    // Layers are shown by their positions on the page, counted from 0, and not by id. A shape on
    // the first and third layer reads as "0;2"; ids that the page doesn't have are left out.
    read: ({ page, s }) => {
      const positions = (s.layers ?? []).map(id => page.layers.findIndex(layer => layer.id === id));
      return textValue(positions.filter(at => at >= 0).join(';'));
    },
    write: ({ page }, value) => {
      // Blank entries have to go before the conversion, since `Number('')` is 0 and "1;" would
      // also put the shape on the first layer.
      const positions = valueText(value)
        .split(/[;,]/)
        .filter(entry => entry.trim())
        .map(Number);
      // Positions without a layer drop out and repeated ones count once: on a page of three
      // layers, "1;1;9" leaves only the second layer.
      const layers = new Set(positions.map(at => page.layers[at]?.id).filter(id => id !== undefined));
      return { layers: layers.size ? [...layers] : undefined };
    },
  },
  Brightness: picture('brightness', true),
  Contrast: picture('contrast', true),
  Transparency: picture('transparency'),
};
