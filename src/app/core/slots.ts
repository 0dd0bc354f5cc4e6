import type { Panes } from './store/state.ts';
import type { TextPart } from './store/text-part.ts';
import type { CharStyle, Doc, Page, ParaStyle, Rect, Shape } from './types/index.ts';

/** A character format for the selected part of a text that is edited in place. */
export type TextFormat =
  | 'bold'
  | 'italic'
  | 'underline'
  | 'strike'
  | 'super'
  | 'sub'
  | 'allCaps'
  | 'smallCaps'
  | 'color'
  | 'highlight'
  | 'font'
  | 'size';

/** A corner of an outline: the path, and the segment that ends there. */
export interface VertexRef {
  path: number;
  seg: number;
}

/** Single functions that lower floors call and higher floors fill; the caller does without while a slot is empty. */
export interface Slots {
  /**
   * Makes room for a step of a draft page that was put into a connector from one lane to another; `gaps` are to be seen of
   * the line before the step and behind it.
   */
  roomAcrossLanes?: (
    page: Page,
    step: string,
    before: string,
    after: string,
    gaps: readonly [before: number, behind: number],
  ) => void;
  /** Makes room on a draft page for shapes that got larger about their middle than they were on the plain page before. */
  roomForGrown?: (doc: Doc, page: Page, before: Page, ids: readonly string[]) => void;
  /** Lets phases hold the steps that have moved on in them for a new one; `before` is the plain page before that. */
  roomInPhases?: (page: Page, before: Page, step: string) => void;
  /** What formulas call the drawing's file and the user. */
  names?: () => { file: string; user: string };
  /** The editable element while text is edited in place. */
  textEditor?: () => HTMLElement | null;
  /** Takes the focus back into the edited text, to what was selected there. */
  returnToEditor?: () => unknown;
  /** Ends the editing of a text in place and keeps the text. */
  commitTextEdit?: () => void;
  /** The same for something in between: the text opens again when the drawing has the keys and its shape is still selected. */
  pauseTextEdit?: () => void;
  /** The shape for which typing is meant, where it is another one than the selected one. */
  meantForWords?: () => string | undefined;
  /** Adds the replies to comments that were written without Enter. */
  enterReplies?: () => void;
  /** The document with these replies, or the same one when there are none. */
  withReplies?: (doc: Doc) => Doc;
  /** Whether there is such a pane to open. */
  hasPane?: (id: keyof Panes) => boolean;
  /** Lets an open pane show where others lie over it. */
  bringPane?: (id: keyof Panes) => void;
  /** Whether a text that is edited in place stays open under a dialog. */
  keepsTyping?: (dialog: string) => boolean;
  /** The document with the text that is edited in place as it stands now, or the same one when nothing was typed. */
  withEditedText?: (doc: Doc) => Doc;
  /** Undoes the last step in the edited text, or does it again; false when none is edited. */
  stepInText?: (back: boolean) => boolean;
  /** Formats the selected part of the edited text. */
  formatEditorText?: (format: TextFormat, value?: string | number) => boolean;
  /** What is selected in the edited text; nothing at a caret. */
  selectedText?: () => TextPart | undefined;
  /** Gives the selected part of the edited text some values of a character format; false when nothing is selected. */
  formatSelectedText?: (values: CharStyle) => boolean;
  /** Formats the paragraphs of the edited text that are selected; false when all are, or none is edited. */
  formatEditorParas?: (change: (para: ParaStyle) => ParaStyle) => boolean;
  /** Ends the editing of a text in place while something is done to its shape, and goes on with it then. */
  outsideTextEdit?: (work: () => void) => void;
  /** The character format where the caret stands in the edited text. */
  caretStyle?: () => CharStyle | undefined;
  /** The format of the paragraph where the caret stands in the edited text. */
  caretPara?: () => ParaStyle | undefined;
  /** The shape whose outline can be edited now. */
  editPointsTarget?: () => Shape | null;
  /** Removes a corner from an outline; false when it can't do without. */
  deleteVertex?: (doc: Doc, page: Page, shape: Shape, vertex: VertexRef) => boolean;
  /** Makes the segment that ends at a corner a curve or a line. */
  setSegmentKind?: (doc: Doc, page: Page, shape: Shape, vertex: VertexRef, curve: boolean) => boolean;

  /** The words that the user has put into the spelling dictionary, as far as it was needed. */
  customWords?: () => readonly string[];
  /** What the help offers: titles, and keywords to find them by. */
  helpTopics?: () => readonly { id: string; title: string; kw: string }[];
  /** Puts an SVG text onto a draft page as shapes that fill a box; the caller puts their ids into the page's tree. */
  svgToShapes?: (doc: Doc, page: Page, svg: string, box: Rect) => string[];
  /** A page, or the given shapes of it, as an enhanced metafile. */
  pageEmf?: (doc: Doc, page: Page, area: { area: string; ids?: readonly string[] }) => Promise<Uint8Array>;

  /** The rectangle of the page that is covered by all that a shape shows beside itself; null when that is nothing. */
  besideBounds?: (doc: Doc, page: Page, shape: Shape) => Rect | null;
  /** The rectangles of its data alone, without its name: an address, a bar, an icon. */
  dataBoxes?: (doc: Doc, page: Page, shape: Shape) => readonly Rect[];
  /** The same for its texts alone, such as its name. */
  nameBounds?: (doc: Doc, page: Page, shape: Shape) => Rect | null;
  /** The rectangle of the page that a shape's own text covers, in it or beside it; null when it has none. */
  textBounds?: (doc: Doc, page: Page, shape: Shape) => Rect | null;
  /** The lines that end at a place of another one on a plain page, such as the taps of gauges. */
  branchesOf?: (page: Page, trunk: string) => readonly { line: string }[];
  /** What lies at the edges of a page of some size on the pages behind it, such as a title on a band of colour. */
  marksBehind?: (doc: Doc, page: Page, size: { w: number; h: number }) => Rect[];
  /** Column names of the table behind the PivotDiagram of the current page. */
  pivotColumns?: () => readonly string[];
  /** The looks that brainstorming diagrams can have. */
  brainstormStyles?: () => readonly { name: string }[];
  /** The brainstorming topics of a page: each main topic, followed by its subtopics. */
  outlineItems?: (page: Page) => readonly { id: string; text: string; depth: number }[];
}

export const slots: Slots = {};
