/*
 * Builds the four style sheets that every file starts from, as ready XML made once when the module
 * loads. No Style sets a value for everything, and the others hold only what differs from the
 * sheet that they are based on. A sheet's position in the list is its number: parent refers to it,
 * and so do NORMAL and CONNECTOR in shape-xml.ts, so reordering the list would break both.
 */
import { Sheet } from './sheet.ts';

interface StandardSheet {
  name: string;
  /** The number of the sheet that it is based on. */
  parent?: number;
  /**
   * The cells and sections as markup, without an element around them.
   */
  xml: string;
}

/** Sets cells that have one value. */
const put = (sheet: Sheet, text: string, value: string | number = 0) => {
  // Names are parted by single spaces. Cells come out in the order in which they are first set, so
  // the order of the calls below is the order in the file.
  for (const name of text.split(' ')) sheet.set(name, value);
};

/** The defaults of everything. */
function noStyle(): string {
  // Everything is set outright here, zeros too, since this sheet has no parent to inherit from.
  const sheet = new Sheet();
  put(sheet, 'EnableLineProps EnableFillProps EnableTextProps', 1);
  put(sheet, 'HideForApply');
  // Lengths are in inches: 0.75 points become 0.010416667.
  sheet.set('LineWeight', 0.75 / 72);
  put(sheet, 'LineColor');
  put(sheet, 'LinePattern', 1);
  put(sheet, 'Rounding');
  put(sheet, 'EndArrowSize', 2);
  put(sheet, 'BeginArrow EndArrow LineCap');
  put(sheet, 'BeginArrowSize', 2);
  put(sheet, 'LineColorTrans CompoundType');
  put(sheet, 'FillForegnd', 1);
  put(sheet, 'FillBkgnd');
  put(sheet, 'FillPattern', 1);
  // The list is joined from two strings, and the space at the end of the first keeps the names at
  // the seam apart.
  put(
    sheet,
    'ShdwForegnd ShdwPattern FillForegndTrans FillBkgndTrans ShdwForegndTrans ShapeShdwType ShapeShdwOffsetX ' +
      'ShapeShdwOffsetY ShapeShdwObliqueAngle',
  );
  put(sheet, 'ShapeShdwScaleFactor', 1);
  // The margins are 0 here; normal() raises them for the sheets based on it.
  put(sheet, 'ShapeShdwBlur ShapeShdwShow LeftMargin RightMargin TopMargin BottomMargin');
  put(sheet, 'VerticalAlign', 1);
  put(sheet, 'TextBkgnd');
  put(sheet, 'DefaultTabStop', 0.5);
  put(
    sheet,
    'TextDirection TextBkgndTrans LockWidth LockHeight LockMoveX LockMoveY LockAspect LockDelete LockBegin LockEnd ' +
      'LockRotate LockCrop LockVtxEdit LockTextEdit LockFormat LockGroup LockCalcWH LockSelect LockCustProp ' +
      'NoObjHandles NonPrinting NoCtlHandles NoAlignBox UpdateAlignBox HideText DynFeedback GlueType WalkPreference',
  );
  // These cells get the value 0 together with the text "No Formula" in their formula attribute,
  // unlike those of put, which have no formula.
  const unset = (names: string) => {
    for (const name of names.split(' ')) sheet.set(name, 0, undefined, 'No Formula');
  };
  unset('BegTrigger EndTrigger');
  put(sheet, 'ObjType');
  // The empty text has to be passed, because put would otherwise write 0.
  put(sheet, 'Comment', '');
  put(sheet, 'IsDropSource NoLiveDynamics LocalizeMerge NoProofing Calendar');
  put(sheet, 'LangID', 'en-US');
  put(sheet, 'ShapeKeywords', '');
  put(sheet, 'DropOnPageScale', 1);
  unset('TheData TheText EventDblClick EventXFMod EventDrop EventMultiDrop');
  put(sheet, 'HelpTopic Copyright LayerMember', '');
  put(sheet, 'XRulerDensity YRulerDensity', 32);
  put(sheet, 'XRulerOrigin YRulerOrigin');
  put(sheet, 'XGridDensity YGridDensity', 8);
  put(sheet, 'XGridSpacing YGridSpacing XGridOrigin YGridOrigin');
  put(sheet, 'Gamma', 1);
  put(sheet, 'Contrast Brightness', 0.5);
  put(sheet, 'Sharpen Blur Denoise Transparency');
  put(sheet, 'SelectMode', 1);
  put(sheet, 'DisplayMode', 2);
  put(sheet, 'IsDropTarget');
  put(sheet, 'IsSnapTarget IsTextEditTarget', 1);
  put(
    sheet,
    'DontMoveChildren ShapePermeableX ShapePermeableY ShapePermeablePlace Relationships ShapeFixedCode ShapePlowCode ' +
      'ShapeRouteStyle ShapePlaceStyle ConFixedCode ConLineJumpCode ConLineJumpStyle ConLineJumpDirX ConLineJumpDirY ' +
      'ShapePlaceFlip ConLineRouteExt ShapeSplit ShapeSplittable',
  );
  put(
    sheet,
    'QuickStyleLineColor QuickStyleFillColor QuickStyleShadowColor QuickStyleFontColor QuickStyleLineMatrix ' +
      'QuickStyleFillMatrix QuickStyleEffectsMatrix QuickStyleFontMatrix',
    100,
  );
  put(sheet, 'QuickStyleType QuickStyleVariation');

  // The defaults of letters are a single row with index 0. Row methods return the row, so the
  // cells can be added in steps.
  const char = sheet.section('Character').row({ ix: 0 }).set('Font', 'Calibri');
  for (const name of ['Color', 'Style', 'Case', 'Pos']) char.set(name, 0);
  // 12 points are 12 / 72 inches, written as 0.166666667.
  char.set('FontScale', 1).set('Size', 12 / 72);
  for (const name of 'DblUnderline Overline Strikethru DoubleStrikethrough Letterspace ColorTrans'.split(' ')) {
    char.set(name, 0);
  }
  char.set('AsianFont', 0).set('ComplexScriptFont', 0).set('ComplexScriptSize', -1).set('LangID', 'en-US');
  // The defaults of paragraphs, again one row. SpLine is negative because it counts in heights of
  // the letters, here 1.2 of them; a positive value would be a fixed distance.
  sheet
    .section('Paragraph')
    .row({ ix: 0 })
    .set('IndFirst', 0)
    .set('IndLeft', 0)
    .set('IndRight', 0)
    .set('SpLine', -1.2)
    .set('SpBefore', 0)
    .set('SpAfter', 0)
    .set('HorzAlign', 1)
    .set('Bullet', 0)
    .set('BulletStr', '')
    .set('BulletFont', 0)
    .set('BulletFontSize', -1)
    .set('TextPosAfterBullet', 0)
    .set('Flags', 0);
  // The row has no cells but is needed: a section without rows is left out of the XML.
  sheet.section('Tabs').row({ ix: 0 });
  return sheet.xml;
}

/**
 * Holds nothing but the margins, so all else comes from No Style.
 */
function normal(): string {
  const sheet = new Sheet();
  // 4 points are written as 0.055555556 inches with the unit PT.
  for (const side of ['Left', 'Right', 'Top', 'Bottom']) sheet.points(`${side}Margin`, 4);
  return sheet.xml;
}

/** The style sheets that every file has, by their number. */
export const STANDARD_SHEETS: readonly StandardSheet[] = [
  { name: 'No Style', xml: noStyle() },
  { name: 'Normal', parent: 0, xml: normal() },
  {
    name: 'Connector',
    parent: 1,
    xml: new Sheet().set('EndArrow', 0).set('TextBkgnd', '#ffffff').set('FillPattern', 0).xml,
  },
  {
    name: 'Guide',
    parent: 0,
    xml: new Sheet()
      .set('LineWeight', 0)
      .set('LineColor', '#7f7f7f')
      .set('LinePattern', 23)
      .set('FillPattern', 0)
      .set('NonPrinting', 1).xml,
  },
];
