/*
 * Writes a shape that one element can't show as several member shapes. Each look, picture and text
 * gets a frame, a sheet with its place and style, and then an element, whose XML is appended to
 * what is there. The order of the calls is therefore the order of the members: looks from back to
 * front, then the picture, then the texts. Beside the XML, a list records what each member shows.
 */
import { textOf } from '../../../core/model/rich-text.ts';
import type { FillStyle, FullStyle, ImageSpec, LineStyle, Shape, TextItem } from '../../../core/types/index.ts';
import { itemColor } from '../../../render/text-items.tsx';
import { EXTRA_ROW, looksOf, PRIVATE_ROWS, type ShownPart } from '../private-rows.ts';
import type { DrawnParts } from './drawn-parts.ts';
import { inFractions, pathSections } from './geometry.ts';
import type { PageJob } from './page-job.ts';
import { pictureCells } from './picture-cells.ts';
import type { WrittenPicture } from './pictures.tsx';
import { lookCells, NORMAL, shapeElement } from './shape-xml.ts';
import { Sheet } from './sheet.ts';
import { textSections } from './text.ts';
import { stretchWith } from './ties.ts';

/**
 * Lengths are in the shape's own units; `sheetOf` multiplies them by the job's scale.
 */
interface Frame {
  /** The middle, from the left and the bottom of the whole. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** Degrees. */
  angle?: number;
}

/** The members of a group that is written in the place of one shape, as elements and as what they show. */
export class DrawnMembers {
  xml = '';
  /**
   * Has one entry for each element in `xml`, in the same order, since `put` adds to both.
   */
  readonly parts: ShownPart[] = [];

  constructor(
    private readonly job: PageJob,
    /** As it is on paper. */
    private readonly shape: Shape,
    private readonly style: FullStyle,
    /** They stand among members of a real group. */
    private readonly isExtra = false,
  ) {}

  /** One member for each look, picture and text. */
  addAll({ looks, texts }: Omit<DrawnParts, 'simple'>, picture: WrittenPicture | undefined): void {
    // The size of the shape is the box in which all members are placed, so a look's frame covers
    // it whole and its paths become fractions of it.
    const { w, h } = this.shape;
    const whole: Frame = { x: w / 2, y: h / 2, w, h };
    // A look without a fill or line gets an explicit "none" here. Otherwise spreading the shape's
    // style below would give it a fill or line that it doesn't draw.
    for (const [i, { paths, fill = NO_FILL, line = NO_LINE }] of looks.entries()) {
      const inBox = paths.map(path => ({ ...path, segs: inFractions(path.segs, w, h) }));
      // Only the lowest part casts a shadow: others would darken what lies below them.
      const effects = i === 0 ? this.style.effects : {};
      this.add(whole, { ...this.style, fill, line, effects }, sheet => pathSections(sheet, inBox), inBox);
    }
    if (picture) this.addPicture(picture, this.shape.image!);
    for (const item of texts) this.addText(item);
  }

  private addPicture(picture: WrittenPicture, { box, crop }: ImageSpec): void {
    const { w, h } = this.shape;
    // A picture that is drawn anew has its whole shape's size.
    const { x, y, w: across, h: down } = (!picture.drawn && box) || { x: 0, y: 0, w: 1, h: 1 };
    // The box is in fractions from the top left, the frame from the bottom. In a shape of 4 by 2,
    // a box at x 0.25, y 0 with w 0.5, h 0.5 has its middle at x 2, y (1 - 0 - 0.25) * 2 = 1.5,
    // and is 2 wide and 1 high.
    const frame: Frame = { x: (x + across / 2) * w, y: (1 - y - down / 2) * h, w: across * w, h: down * h };
    const { job } = this;
    const sheet = this.sheetOf(frame, { ...this.style, fill: NO_FILL, line: NO_LINE, effects: {} });
    const foreign = pictureCells(
      job,
      sheet,
      picture,
      picture.drawn ? undefined : crop,
      frame.w * job.scale,
      frame.h * job.scale,
    );
    this.put(sheet, 'Foreign', [], '', { foreign });
  }

  /**
   * A text becomes a member without fill, line or effects. It takes the font from the shape's
   * style, but size, bold and italic from the item or their defaults, so that the shape's own bold
   * doesn't spread to it.
   */
  private addText(item: TextItem): void {
    const { x, y, w, h, text, size = 10, bold = false, italic = false, angle } = item;
    const { char, block } = this.style;
    const ink = itemColor(item, this.style, this.job.text.palette.theme);
    const { align = 'center', vAlign = 'middle' } = item;
    const style: FullStyle = {
      fill: NO_FILL,
      line: NO_LINE,
      effects: {},
      char: { ...char, size, bold, italic, ...(ink && { color: ink }) },
      para: { ...PLAIN_PARA, lineSpacing: 1.15, align },
      block: { ...block, ...NO_MARGINS, vAlign, background: null, direction: 'horizontal' },
    };
    // Items count y downwards to their top edge. In a shape 2 high, an item at y 0.25 with h 0.5
    // has its middle at 2 - 0.25 - 0.25 = 1.5 from the bottom.
    const frame: Frame = { x: x + w / 2, y: this.shape.h - y - h / 2, w, h, ...(angle && { angle }) };
    const sheet = this.sheetOf(frame, style);
    const written = textSections(this.job.text, sheet, this.shape, textOf(text), style);
    this.put(sheet, 'Shape', [], written.plain, { text: written.markup });
  }

  private add(frame: Frame, style: FullStyle, draw: (sheet: Sheet) => void, paths: ShownPart['paths']): void {
    const sheet = this.sheetOf(frame, style);
    draw(sheet);
    this.put(sheet, 'Shape', paths, '');
  }

  /**
   * The pin lies in the middle of the member, so an angle turns it about its own centre.
   */
  private sheetOf({ x, y, w, h, angle = 0 }: Frame, style: FullStyle): Sheet {
    const { scale } = this.job;
    const sheet = new Sheet()
      .set('PinX', x * scale)
      .set('PinY', y * scale)
      .set('Width', w * scale)
      .set('Height', h * scale)
      .set('LocPinX', (w * scale) / 2, undefined, 'Width*0.5')
      .set('LocPinY', (h * scale) / 2, undefined, 'Height*0.5')
      .set('Angle', (angle * Math.PI) / 180) as Sheet;
    // Members are tied to the size of the shape only when it has a number on this page, as the tie
    // refers to it by that number.
    const number = this.job.numbers.get(this.shape.id);
    if (number !== undefined) stretchWith(sheet, { number, w: this.shape.w * scale, h: this.shape.h * scale });
    lookCells(sheet, this.job.text.palette, style);
    return sheet;
  }

  /**
   * The last step for each member: it takes the next free number, so it must run once for each
   * sheet, and only when the sheet is complete, because the XML is made from it here.
   */
  private put(
    sheet: Sheet,
    type: 'Shape' | 'Foreign',
    paths: ShownPart['paths'],
    text: string,
    more: { text?: string; foreign?: string } = {},
  ): void {
    const number = this.job.nextNumber();
    const links = { LineStyle: NORMAL, FillStyle: NORMAL, TextStyle: NORMAL };
    // This row marks the members that have no group of their own around them.
    if (this.isExtra) {
      sheet.section('User').row({ n: PRIVATE_ROWS.shape }).set('Value', EXTRA_ROW, 'STR').set('Prompt', '');
    }
    this.xml += shapeElement({ number, name: `Sheet.${number}`, type, links }, sheet, more);
    // The colours are read back from the sheet, so the record has them just as the cells do.
    const [FillForegnd, LineColor] = ['FillForegnd', 'LineColor'].map(name => sheet.value(name));
    this.parts.push({ paths, looks: looksOf(text, { FillForegnd: FillForegnd!, LineColor: LineColor! }) });
  }
}

const NO_FILL: FillStyle = { type: 'none' };
const NO_LINE: LineStyle = { pattern: 0 };
const NO_MARGINS = { marginL: 0, marginR: 0, marginT: 0, marginB: 0 };
const PLAIN_PARA = { indentFirst: 0, indentLeft: 0, indentRight: 0, spaceBefore: 0, spaceAfter: 0, bullet: null };
