import { hasText, plainTextOf } from '../../../core/model/rich-text.ts';
import { makePath, rectSegs } from '../../../core/presets/path-kit.ts';
import type { ColorRef, ResolvedPath, Segments, Shape, TextItem, TextRect, Tone } from '../../../core/types/index.ts';
import { isHexColor, luminance } from '../../../lib/color.ts';
import { textRect } from '../../drawing.ts';
import {
  WF_ACCENT,
  WF_BORDER,
  WF_DISABLED_FACE,
  WF_MUTED,
  WF_TEXT,
  WF_WHITE,
  wfFill,
  wfStroke,
  wfText,
} from './kit.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** How a wireframe control is drawn: "normal", "checked", "pressed", "disabled" and so on. */
    wfState?: string;
    /** The texts of its entries. */
    items?: unknown[];
    /** The index of the chosen entry. */
    selected?: number;
  }
}

/** The states that a kind of control offers; the others have a usual list. */
export const WF_STATES: Record<string, string[]> = {
  checkbox: ['checked', 'unchecked', 'indeterminate', 'disabled'],
  radio: ['checked', 'unchecked', 'disabled'],
  switch: ['checked', 'unchecked', 'disabled'],
  toggleBtn: ['normal', 'checked', 'disabled'],
  button: ['normal', 'pressed', 'focused', 'disabled'],
  primary: ['normal', 'pressed', 'disabled'],
};

const FACES: Record<string, ColorRef> = {
  button: '#f7f8fa',
  toggleBtn: '#f7f8fa',
  primary: WF_ACCENT,
  checkbox: WF_ACCENT,
  radio: WF_ACCENT,
  switch: WF_ACCENT,
  slider: WF_ACCENT,
  vslider: WF_ACCENT,
  progress: WF_ACCENT,
  pagination: WF_ACCENT,
  chartWidget: WF_ACCENT,
  rating: '#f2b705',
  hscroll: WF_DISABLED_FACE,
  vscroll: WF_DISABLED_FACE,
  tooltip: '#333a45',
  toast: '#333a45',
  menubar: '#f7f8fa',
  toolbar: '#f7f8fa',
  statusbar: '#eceef1',
  titlebar: '#2b3a55',
  ribbon: '#2b579a',
  accordion: '#eef3fb',
  video: '#1f2329',
  audio: '#f1f2f4',
  carousel: '#e9ebef',
  map: '#e6efe3',
  comment: '#f7f8fa',
  hero: '#2b3a55',
  footer: '#2d323a',
  cookie: '#f7f8fa',
  newsletter: '#eef3fb',
  adPlaceholder: '#f7f8fa',
};

const DARK_FACES = new Set(['tooltip', 'toast', 'titlebar', 'hero']);

/** The fill of a kind of control as long as nobody chose another. */
export const controlFace = (kind: string): ColorRef => (Object.hasOwn(FACES, kind) ? FACES[kind]! : WF_WHITE);

/** A control while it is drawn, with the colours of its state. */
export class Control {
  readonly paths: ResolvedPath[] = [];
  readonly items: TextItem[] = [];
  readonly state: string;
  readonly isDisabled: boolean;
  readonly accent: ColorRef;
  readonly border: ColorRef;
  /** Text and glyphs, in the colour that somebody chose for the letters. */
  readonly ink: ColorRef;
  /** Texts that lead somewhere. */
  readonly link: ColorRef;

  constructor(
    private readonly shape: Shape,
    readonly kind: string,
    readonly w: number,
    readonly h: number,
    state: unknown,
  ) {
    this.state = String(shape.sol?.wfState ?? state ?? 'normal');
    this.isDisabled = this.state === 'disabled';
    this.accent = this.isDisabled ? WF_MUTED : WF_ACCENT;
    this.border = this.isDisabled ? '#c9ccd2' : WF_BORDER;
    const own = shape.style?.char?.color;
    this.ink = this.isDisabled ? '#a6aab2' : (own ?? WF_TEXT);
    this.link = this.isDisabled ? this.ink : (own ?? WF_ACCENT);
  }

  /** The colour of text on a part that stays light whatever the control is filled with. */
  get inkOnLight(): ColorRef {
    const { ink } = this;
    const isPale = isHexColor(ink) ? luminance(ink) > 0.6 : ink.startsWith('@lt');
    return isPale && !this.isDisabled ? WF_TEXT : ink;
  }

  is(...states: string[]): boolean {
    return states.includes(this.state);
  }

  get hasText(): boolean {
    return hasText(this.shape);
  }

  /** What is typed on the control. */
  get typed(): string {
    return plainTextOf(this.shape).trim();
  }

  /** The font size of what is typed, in points. */
  get size(): number {
    return this.shape.style?.char?.size ?? 9;
  }

  /** The shape's own entries, else the usual ones. */
  entries(usual: () => string[]): string[] {
    const { items } = this.shape.sol ?? {};
    return Array.isArray(items) && items.length > 0 ? items.map(String) : usual();
  }

  /** The index of the chosen entry. */
  selected(usual: number): number {
    const own = this.shape.sol?.selected;
    return own != null && String(own).trim() !== '' && Number.isFinite(Number(own)) ? Number(own) : usual;
  }

  add(...paths: ResolvedPath[]): void {
    this.paths.push(...paths);
  }

  /** A colour as the control's state shows it. */
  private inState(color: ColorRef): ColorRef {
    return this.isDisabled && color === WF_ACCENT ? WF_MUTED : color;
  }

  fill(segs: Segments, color: ColorRef, border: ColorRef = '', width?: number): void {
    this.add(wfFill(segs, this.inState(color), this.inState(border), width));
  }

  stroke(segs: Segments, color: ColorRef = this.border, width?: number, dash?: number): void {
    this.add(wfStroke(segs, this.inState(color), width, dash));
  }

  /** The part that takes the fill and the line that somebody gives the control. */
  face(
    segs: Segments,
    color: ColorRef = controlFace(this.kind),
    border: ColorRef = '',
    width?: number,
    tone: Tone = 'norm',
  ) {
    const usual = { fill: controlFace(this.kind), ...(border && { line: { color: WF_BORDER, weight: 0.75 } }) };
    this.add({ ...wfFill(segs, this.inState(color), border, width), tone, usual });
  }

  /** The whole box, for controls that have no fill until they are given one; it also answers the pointer. */
  ground(): void {
    this.add(makePath(rectSegs(0, 0, this.w, this.h), 'norm', true, false));
  }

  text(x: number, y: number, w: number, h: number, text: string, size?: number, options?: Partial<TextItem>): void {
    const isPale = this.isDisabled && options?.color !== WF_WHITE;
    const { bold, italic } = this.shape.style?.char ?? {};
    const look = { ...options, ...(bold && { bold }), ...(italic && { italic }), ...(isPale && { color: this.ink }) };
    this.items.push(wfText(x, y, w, h, text, size, look));
  }

  /**
   * The colour of what is typed on a footer, or on a disabled control; white letters stay on the grey of a coloured button.
   */
  get typedInk(): ColorRef | undefined {
    if (this.kind === 'footer') return WF_WHITE;
    if (!this.isDisabled || this.kind === 'primary') return undefined;
    return DARK_FACES.has(this.kind) ? '#8a8f98' : this.ink;
  }

  /** A line that makes way for what is typed on the shape; the masters give that the same looks. */
  title(
    x: number,
    y: number,
    w: number,
    h: number,
    text: string,
    size?: number,
    options?: Partial<TextItem>,
  ): TextRect {
    this.text(x, y, w, h, text, size, { bold: true, isTitle: true, ...options });
    return textRect(x, y, x + w, y + h);
  }

  /** To the right of what is too small or too narrow for a text. */
  get beside(): TextRect {
    return textRect(this.w + 0.02, 0, this.w + 1.4, this.h);
  }

  get below(): TextRect {
    return textRect(0, this.h, this.w, this.h + 0.25);
  }
}

/** Draws a control and says where its text stands: without an answer, all over it. */
export type DrawControl = (control: Control) => TextRect | undefined;
