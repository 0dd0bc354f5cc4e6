import { newDoc } from '../model/create.ts';
import type { Doc, MenuState, Point } from '../types/index.ts';
import { DEFAULT_SETTINGS, type Settings } from './settings.ts';
import type { ViewSwitches } from './view-switches.ts';

/** A step that can be undone: the document before it, and what the user looked at. */
export interface UndoEntry {
  doc: Doc;
  label: string;
  pageId: string;
  sel: string[];
  /** Further steps with the same key join this entry. */
  merge?: string;
  /** How far the step moved all that is on a page, and the page's view with it, by page id. */
  moved?: ReadonlyMap<string, Point>;
  /** Takes back what the step did outside the drawing, or does it again. */
  outside?(again: boolean): void;
}

export interface Panes {
  shapes: boolean;
  shapesMin: boolean;
  shapeData: boolean;
  sizePos: boolean;
  panZoom: boolean;
  explorer: boolean;
  /** A text names the section to show. */
  format: boolean | string;
  comments: boolean;
  externalData: boolean;
  issues: boolean;
  /** A topic id, or "search:" and words. */
  help: boolean | string;
  layers: boolean;
  shapeSheet: boolean;
  outline: boolean;
  dgFields: boolean;
  snippets: boolean;
  navigation: boolean;
}

export interface EditingState {
  id: string;
  /** Which of the shape's cells is edited, where each is edited by itself. */
  cell?: number;
  /** The typed text that starts the editing: it takes the place of the text, or of what `selection` or `select` say. */
  initial?: string;
  select?: 'all' | 'end';
  /** Where the selection begins and ends: the number of the paragraph, and the characters before it there. */
  selection?: readonly [CaretPlace, CaretPlace];
  /** How many steps could be undone before it was opened; those since belong to it, too. */
  since?: number;
}

export type CaretPlace = readonly [para: number, characters: number];

/** Why no copy of unsaved changes can be kept in the usual folder, and where there is one instead. */
export interface CopyFault {
  reason: string;
  path?: string | undefined;
}

export interface Toast {
  text: string;
  kind: 'info' | 'error';
  /** When it was shown, in milliseconds. */
  id: number;
}

export interface DialogState {
  id: string;
  // biome-ignore lint/suspicious/noExplicitAny: each dialog knows its own properties
  props: Record<string, any>;
}

export interface RecentFile {
  path: string;
  name: string;
  time: number;
  pinned?: boolean;
}

/** Something that a diagram check found. */
export interface Issue {
  id: string;
  page: string;
  shape?: string;
  rule: string;
  text: string;
  ruleSet: string;
}

export interface RefreshConflict {
  rs: string;
  source: string;
  kind: 'missing' | 'duplicate' | 'column' | 'differs' | 'new' | 'manager' | 'moved' | 'namesakes';
  /** What identifies the row; the name of a column or a person. */
  key: string;
  /** The row that has no shape yet: one that is new, or a manager's. */
  row?: string;
  /** The name that several managers have. */
  manager?: string;
  shape?: string;
  page?: string;
}

export interface InkPen {
  id: string;
  color: string;
  /** Points. */
  width: number;
  opacity: number;
  /** Draws behind everything else. */
  highlighter?: boolean;
}

export type FileFormat = 'orvandel' | 'vsdx';

/** Everything that a window knows: its document and the state of its views. */
export interface StoreState {
  doc: Doc;
  pageId: string;
  /** Selected shapes of the current page in selection order; the first is the primary one. */
  sel: string[];
  tool: string;
  /** 1 is 96 pixels an inch. */
  zoom: number;
  /** The page point at the canvas's top-left corner. */
  scroll: Point;
  /** The page for which these were set; one that is shown for the first time is fitted into the window. */
  viewOf: string | null;
  view: ViewSwitches;
  panes: Panes;
  /** The ribbon tab shown. */
  tab: string;
  /** The File view page shown. */
  backstage: string | null;
  dialog: DialogState | null;
  menu: MenuState | null;
  editing: EditingState | null;
  presentation: boolean;
  /** The format being painted. */
  formatPainter: { lock?: boolean; [part: string]: unknown } | null;
  /** Stencils open in the Shapes window. */
  stencils: string[];
  activeStencil: string;
  /** User stencils open for editing. */
  editStencils: string[];
  quickMaster: string | null;
  settings: Settings;
  recent: RecentFile[];
  filePath: string | null;
  fileName: string;
  fileFormat: FileFormat;
  dirty: boolean;
  /** The document that was last saved or loaded. */
  savedDoc: Doc | null;
  undoStack: UndoEntry[];
  redoStack: UndoEntry[];
  /** The document that a running preview starts from. */
  previewBase: Doc | null;
  /** Shown instead of the document while the pointer rests on a choice. */
  liveDoc: Doc | null;
  /** Installed from the Microsoft Store. */
  storeCopy: boolean;
  /** Passing text of the status bar. */
  status: string;
  toast: Toast | null;
  copyFault: CopyFault | null;
  issues: Issue[];
  activeIssue: string | null;
  refreshConflicts: RefreshConflict[];
  find: Record<string, unknown> | null;
  /** "tabs" while the letters of the tabs show, or the id of the tab whose letters do. */
  keyTips: string | null;
  ribbonCollapsed: boolean;
  /** What Repeat repeats. */
  lastCommand: { id: string; arg?: unknown } | null;
  /** What the Text tool draws until another tool is taken. */
  textVertical: boolean;
  inkPen: InkPen;
  editComment: string | null;
  activeComment: string | null;
  /** The group opened for editing its members. */
  openGroupId: string | null;
  /** The master that the Connector tool uses. */
  connectorMaster: string | null;
  externalRs: string | null;
  update: { version: string; notes?: string } | null;
  sheetOf: 'shape' | 'page' | 'doc';
  editPoints: boolean;
  vertexSel: { path: number; seg: number } | null;
  cpSel: { id: string; idx: number } | null;
  guideSel: string | null;
  shapeSearch: string | null;
  /** How each stencil lists its masters, by stencil id; "*" for all. */
  stencilViews: Record<string, string>;
  macrosTrusted: boolean;
  /** The bar that offers to enable the drawing's macros. */
  macroBar: boolean;
}

export function initialState(): StoreState {
  const doc = newDoc();
  return {
    doc,
    pageId: doc.pages[0]!.id,
    sel: [],
    tool: 'pointer',
    zoom: 1,
    scroll: { x: -0.5, y: -0.5 },
    viewOf: null,
    view: {
      rulers: true,
      grid: true,
      guides: true,
      pageBreaks: false,
      connPoints: true,
      autoConnect: true,
      snap: true,
      glue: true,
      snapStrength: 10,
      dynamicGrid: true,
      snapTo: {
        rulers: true,
        grid: true,
        alignment: true,
        extensions: false,
        geometry: false,
        guides: true,
        intersections: false,
        handles: false,
        vertices: false,
        connPoints: true,
      },
      glueTo: { geometry: false, guides: true, handles: false, vertices: false, connPoints: true },
      snapExt: {
        boxExt: true,
        centerAxes: true,
        segEnd: true,
        segMid: true,
        linear: true,
        curve: false,
        perp: false,
        ellipseCenter: true,
        isometric: false,
        isoAngle: 30,
      },
    },
    panes: {
      shapes: true,
      shapesMin: false,
      shapeData: false,
      sizePos: false,
      panZoom: false,
      explorer: false,
      format: false,
      comments: false,
      externalData: false,
      issues: false,
      help: false,
      layers: false,
      shapeSheet: false,
      outline: false,
      dgFields: false,
      snippets: false,
      navigation: false,
    },
    tab: 'home',
    backstage: null,
    dialog: null,
    menu: null,
    editing: null,
    presentation: false,
    formatPainter: null,
    stencils: ['basic', 'arrows'],
    activeStencil: 'basic',
    editStencils: [],
    quickMaster: null,
    settings: { ...DEFAULT_SETTINGS },
    recent: [],
    filePath: null,
    fileName: 'Drawing1',
    fileFormat: 'orvandel',
    dirty: false,
    savedDoc: doc,
    undoStack: [],
    redoStack: [],
    previewBase: null,
    liveDoc: null,
    storeCopy: false,
    status: '',
    toast: null,
    copyFault: null,
    issues: [],
    activeIssue: null,
    refreshConflicts: [],
    find: null,
    keyTips: null,
    ribbonCollapsed: false,
    lastCommand: null,
    textVertical: false,
    inkPen: { id: 'pen-black', color: '#262626', width: 1.5, opacity: 1 },
    editComment: null,
    activeComment: null,
    openGroupId: null,
    connectorMaster: null,
    externalRs: null,
    update: null,
    sheetOf: 'shape',
    editPoints: false,
    vertexSel: null,
    cpSel: null,
    guideSel: null,
    shapeSearch: null,
    stencilViews: {},
    macrosTrusted: true,
    macroBar: false,
  };
}
