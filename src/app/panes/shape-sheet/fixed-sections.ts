/*
 * Names the cells of each fixed section of the sheet, for shapes, pages and the document. These
 * are plain tables without values: a section gives a title, its cells in order and, where needed,
 * a test for the kinds of shape that have it. The section helper builds each entry from a string
 * of names.
 */
import type { Shape } from '../../core/types/index.ts';

export interface FixedSection {
  /**
   * Not unique within the shape sections, as "Shape Transform" stands there twice; for one kind of
   * shape only one of the two applies.
   */
  title: string;
  cells: readonly string[];
  /** Shapes that have the section; all when missing. */
  only?: (kind: Shape['kind']) => boolean;
}

/**
 * Names are parted by any run of white space, so a list may go over several lines. A missing test
 * leaves the field out altogether instead of setting it to undefined.
 */
const section = (title: string, cells: string, only?: FixedSection['only']): FixedSection => ({
  title,
  cells: cells.trim().split(/\s+/),
  ...(only && { only }),
});

/**
 * This test and the next are opposites, so a pair of sections using them covers each kind exactly
 * once.
 */
const isLine = (kind: Shape['kind']) => kind === 'line';
const isNoLine = (kind: Shape['kind']) => kind !== 'line';

/**
 * A line has the short transform with three cells and its endpoints; other kinds have the
 * transform with nine.
 */
export const SHAPE_SECTIONS: readonly FixedSection[] = [
  section('Shape Transform', 'Width Height Angle PinX PinY FlipX FlipY LocPinX LocPinY', isNoLine),
  section('Shape Transform', 'Width PinX PinY', isLine),
  section('1-D Endpoints', 'BeginX BeginY EndX EndY', isLine),
  section(
    'Protection',
    `LockWidth LockHeight LockAspect LockMoveX LockMoveY LockRotate LockBegin LockEnd LockDelete LockSelect LockTextEdit
     LockFormat LockGroup LockVtxEdit LockCrop LockThemeColors LockThemeEffects`,
  ),
  section('Miscellaneous', 'HideText Comment ObjType LayerMember'),
  section(
    'Line Format',
    `LinePattern LineWeight LineColor LineColorTrans LineCap BeginArrow EndArrow BeginArrowSize EndArrowSize Rounding`,
  ),
  section('Fill Format', 'FillForegnd FillForegndTrans FillBkgnd FillPattern', isNoLine),
  section(
    'Character',
    `Char.Font Char.Size Char.Color Char.ColorTrans Char.Style Char.Case Char.Pos Char.Strikethru Char.Letterspace`,
  ),
  section(
    'Paragraph',
    `Para.HorzAlign Para.IndFirst Para.IndLeft Para.IndRight Para.SpLine Para.SpBefore Para.SpAfter Para.Bullet
     Para.BulletStr`,
  ),
  section('Text Block Format', 'LeftMargin RightMargin TopMargin BottomMargin VerticalAlign TextBkgnd TextDirection'),
  section('Text Transform', 'TxtPinX TxtPinY TxtWidth TxtHeight TxtLocPinX TxtLocPinY TxtAngle', isNoLine),
  section('Image Properties', 'Brightness Contrast Transparency', kind => kind === 'image'),
];

export const PAGE_SECTIONS: readonly FixedSection[] = [
  section('Page Properties', 'PageWidth PageHeight PageScale DrawingScale DrawingSizeType'),
  section('Ruler & Grid', 'XRulerOrigin YRulerOrigin XGridOrigin YGridOrigin XGridSpacing YGridSpacing'),
];

export const DOC_SECTIONS: readonly FixedSection[] = [
  section('Document Properties', 'Title Subject Creator Manager Company Category Keywords Description LockTheme'),
];
