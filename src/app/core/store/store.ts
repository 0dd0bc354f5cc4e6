import { guarded } from '../../lib/guarded.ts';
import { reasonOf } from '../../lib/reason.ts';
import { isEqual } from '../equal.ts';
import { boundsOfIds } from '../model/bounds.ts';
import { topAncestor } from '../model/tree.ts';
import { shiftsSince } from '../pages/auto-size.ts';
import { liesInOneOf } from '../pages/move.ts';
import { whyNoTyping } from '../pages/touch.ts';
import { isSameSince } from '../recalc/changes.ts';
import { Edit } from '../recalc/edit.ts';
import { soundDoc } from '../records/sound.ts';
import { docLoadHooks } from '../registries/hooks.ts';
import { slots } from '../slots.ts';
import { resolveTheme } from '../theme/resolve.ts';
import type { Doc, Page, Point, Rect, ResolvedTheme, Shape, ThemeRef } from '../types/index.ts';
import { keepEqual } from './keep-equal.ts';
import { distrust, holdsMacros } from './macros.ts';
import {
  type DialogState,
  type FileFormat,
  initialState,
  type Panes,
  type StoreState,
  type Toast,
  type UndoEntry,
  type ViewSwitches,
} from './state.ts';

/** Changes the drafts; may give the ids to select. */
export type Recipe = (doc: Doc, page: Page) => unknown;

export interface ExecOptions {
  /** The page to edit, the current one when missing. */
  pageId?: string;
  noDirty?: boolean;
  /** Replaces what the recipe gives to select. */
  select?: readonly string[] | ((doc: Doc) => readonly string[] | undefined);
  /** Steps with the same key, one after the other, are undone as one. */
  merge?: string;
  /** The edit only puts shapes in order: each stays in the container that it is in. */
  arranges?: boolean;
  /**
   * The drawing itself brings its shapes up to date, by their own actions, from their data or as parts of a chart: what
   * is protected from the user may change.
   */
  ofItself?: boolean;
}

export interface SetDocOptions {
  path?: string | null;
  name?: string;
  format?: FileFormat;
  dirty?: boolean;
  /** The drawing comes from outside though it has no path: its macros wait for the user's leave. */
  foreign?: boolean;
}

/** How far numbers of a drawing may lie apart that mean the same. */
const ROUNDING = 1e-7;

/** With more selected shapes than this it is quicker to search for what an edit changed than to note it. */
const FEW = 100;

export type CommitHook = (label: string, sel: string[]) => void;

const shifted = (p: Point, by: Point, way: 1 | -1): Point => ({ x: p.x + way * by.x, y: p.y + way * by.y });

export interface EditorStore extends StoreState {}

/**
 * The one store of a window: the current document and the state of its views. Views subscribe and read it whole; every
 * edit of the document is one of its transactions.
 */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor fills every field of the state
export class EditorStore {
  /** Run after a preview became a step, with its label and the selection. */
  readonly afterCommit: CommitHook[] = [];
  /** Run after every step on a page that somebody made, with a drag, a key or a command, with its label. */
  readonly afterStep: ((label: string) => void)[] = [];
  private readonly listeners = new Set<() => void>();
  private emitQueued = false;
  private step: { made: boolean } | null = null;
  /** The edit of the running preview. */
  private previewed: Edit | null = null;
  /** How the other pages were left. */
  private readonly views = new Map<string, Pick<StoreState, 'zoom' | 'scroll' | 'viewOf'>>();
  /** The shape that was pressed last, which may lie in the selected group. */
  pressed: string | undefined;
  private selected: { sel: string[]; shapes: Page['shapes']; list: Shape[] } | null = null;
  private resolved: { ref: ThemeRef; theme: ResolvedTheme } | null = null;

  constructor() {
    Object.assign(this, initialState());
  }

  // What views read

  /** The document to draw. */
  get renderDoc(): Doc {
    return this.liveDoc ?? this.doc;
  }

  /** The page to draw. */
  get page(): Page {
    return pageOf(this.renderDoc, this.pageId);
  }

  /** The page that edits and queries use. */
  get docPage(): Page {
    return pageOf(this.doc, this.pageId);
  }

  /** The document without the preview that is running. */
  get committedDoc(): Doc {
    return this.previewBase ?? this.doc;
  }

  /** The current page of that document. */
  get committedPage(): Page {
    return pageOf(this.committedDoc, this.pageId);
  }

  get themeState(): ThemeRef {
    return this.page.theme ?? this.renderDoc.theme;
  }

  /** The same without what is only being shown. */
  get chosenTheme(): ThemeRef {
    return this.docPage.theme ?? this.doc.theme;
  }

  get theme(): ResolvedTheme {
    const ref = this.themeState;
    if (this.resolved?.ref !== ref) this.resolved = { ref, theme: resolveTheme(ref) };
    return this.resolved.theme;
  }

  get selShapes(): Shape[] {
    const { sel } = this;
    const { shapes } = this.docPage;
    // Dozens of commands ask for it after every change.
    if (this.selected?.sel !== sel || this.selected.shapes !== shapes) {
      this.selected = { sel, shapes, list: sel.flatMap(id => shapes[id] ?? []) };
    }
    return this.selected.list;
  }

  get primary(): Shape | undefined {
    return this.selShapes[0];
  }

  get canUndo(): boolean {
    return this.undoStack.length > 0;
  }

  get canRedo(): boolean {
    return this.redoStack.length > 0;
  }

  get undoLabel(): string {
    return this.undoStack.at(-1)?.label ?? '';
  }

  get redoLabel(): string {
    return this.redoStack.at(-1)?.label ?? '';
  }

  get previewing(): boolean {
    return this.previewBase !== null;
  }

  selectionBounds(): Rect | null {
    return boundsOfIds(this.docPage, this.sel);
  }

  topOf(id: string): string {
    return topAncestor(this.docPage, id);
  }

  /** The shape whose text is edited when the user types on `id`; `under` is the shape below the pointer. */
  textTarget(id: string, under = this.pressed): string {
    const { shapes } = this.docPage;
    const group = shapes[id];
    if (group?.kind !== 'group' || group.beh?.groupTextEdit !== false || !group.children?.length) return id;
    for (let at = under && under !== id ? shapes[under] : undefined; at; at = shapes[at.parent ?? '']) {
      if (at.parent === id) return at.id;
    }
    const hasText = (member: string) => shapes[member]?.text?.paras.some(para => para.runs.some(run => run.t));
    return group.children.find(hasText) ?? group.children[0]!;
  }

  // Transactions

  /** Edits a page; false when nothing changed or the recipe failed. */
  exec(label: string, recipe: Recipe, options: ExecOptions = {}): boolean {
    this.cancelPreview();
    if (!options.ofItself) this.enterTyped();
    const base = this.doc;
    let result: unknown;
    let edit: Edit;
    try {
      const work = (draft: Doc) => {
        result = recipe(draft, pageOf(draft, options.pageId ?? this.pageId));
        result = Array.isArray(result) ? [...result] : undefined;
      };
      edit = new Edit(base, work, { ofItself: options.ofItself, touchesMany: this.sel.length > FEW });
    } catch (error) {
      console.error(error);
      this.showToast(`Couldn't ${label.toLowerCase()}: ${reasonOf(error)}`, 'error');
      return false;
    }
    this.tellWhy(edit);
    const { doc, shifts } = edit.followed({ arranges: options.arranges });
    if (doc === base) return false;
    this.pushUndo(base, label, options.merge);
    this.doc = doc;
    if (!options.noDirty) this.dirty = true;
    const wanted = typeof options.select === 'function' ? options.select(doc) : options.select;
    this.sel = this.existing(wanted ?? (result as string[] | undefined) ?? this.sel);
    this.moveViews(shifts);
    this.emit();
    if (!options.ofItself) this.tellStep(label);
    return true;
  }

  private tellStep(label: string): void {
    for (const hook of this.afterStep) guarded('a hook after a step', () => hook(label));
  }

  /** Edits the document where no single page is meant. Errors reach the caller. */
  execDoc(
    label: string,
    recipe: (doc: Doc) => unknown,
    options: { select?: readonly string[] } & Pick<ExecOptions, 'pageId' | 'merge' | 'ofItself'> = {},
  ): boolean {
    this.cancelPreview();
    if (options.pageId !== undefined) this.endTyping();
    else if (!options.ofItself) this.enterTyped();
    const base = this.doc;
    const edit = new Edit(base, recipe, { ofItself: options.ofItself, touchesMany: true });
    this.tellWhy(edit);
    const { doc: next, shifts } = edit.followed();
    if (next === base) return false;
    this.pushUndo(base, label, options.merge);
    this.doc = next;
    this.dirty = true;
    this.turnTo(existingPage(next, options.pageId ?? this.pageId));
    this.sel = options.select ? [...options.select] : this.existing(this.sel);
    this.moveViews(shifts);
    this.emit();
    return true;
  }

  /** Shows an edit while it is going on; each call starts from the document of the first. Errors reach the caller. */
  preview(recipe: Recipe): void {
    if (!this.previewBase) this.enterTyped();
    const base = this.committedDoc;
    this.previewBase = base;
    this.previewed = new Edit(base, draft => recipe(draft, pageOf(draft, this.pageId)));
    this.tellWhy(this.previewed);
    const { doc } = this.previewed.followed({ isGoingOn: true });
    // What snaps to days or to a grid mostly stays where it is, and then nothing is to be drawn.
    if (doc === base || this.showsOther(doc)) this.doc = doc;
    this.emit();
  }

  /** Whether a document differs from the one that is shown: mostly in what is selected, which is soon found out. */
  private showsOther(doc: Doc): boolean {
    const [old, next] = [pageOf(this.doc, this.pageId), pageOf(doc, this.pageId)];
    return (
      this.sel.some(id => !isEqual(old.shapes[id], next.shapes[id])) || !isSameSince(this.committedDoc, this.doc, doc)
    );
  }

  private tellWhy({ why }: Edit): void {
    if (why && this.toast?.text !== why) this.showToast(why);
  }

  /** Makes a running preview one step. */
  commitPreview(label: string, selection?: readonly string[]): void {
    const { previewBase: base, previewed } = this;
    if (!base || !previewed) {
      this.cancelPreview();
      return;
    }
    const { doc, shifts } = previewed.followed();
    // What was dragged away and back again may lie a hair's breadth beside where it was.
    const changed = doc !== base && !isSameSince(base, base, doc, ROUNDING);
    this.doc = changed ? doc : base;
    if (changed) {
      this.pushUndo(base, label);
      this.dirty = true;
      this.moveViews(shifts);
    }
    this.previewBase = null;
    this.previewed = null;
    if (selection) this.sel = this.existing(selection);
    this.emit();
    if (!changed) return;
    for (const hook of this.afterCommit) guarded('a hook after an edit', () => hook(label, [...this.sel]));
    this.tellStep(label);
  }

  cancelPreview(): void {
    if (!this.previewBase) return;
    this.doc = this.previewBase;
    this.previewBase = null;
    this.previewed = null;
    this.emit();
  }

  // History

  /** All that the work edits is undone at once, under the name of its first edit. */
  asOneStep(work: () => void): void {
    const outer = this.step;
    this.step ??= { made: false };
    try {
      work();
    } finally {
      this.step = outer;
    }
  }

  pushUndo(doc: Doc, label: string, merge?: string): void {
    if (this.step?.made) return;
    if (this.step) this.step.made = true;
    const newest = this.undoStack.at(-1);
    if (!merge || newest?.merge !== merge || this.redoStack.length > 0) {
      this.undoStack.push({ doc, label, pageId: this.pageId, sel: this.sel, ...(merge && { merge }) });
      this.trimHistory();
    }
    this.redoStack = [];
  }

  undo(count = 1): void {
    this.cancelPreview();
    const entered = this.undoStack.length;
    this.enterTyped();
    for (let left = count + this.undoStack.length - entered; left > 0 && this.undoStack.length > 0; left--) {
      const entry = this.undoStack.pop()!;
      this.redoStack.push(this.currentEntry(entry));
      this.restore(entry, -1);
    }
    this.editing = null;
    this.dirty = this.doc !== this.savedDoc;
    this.emit();
  }

  redo(): void {
    this.cancelPreview();
    this.enterTyped();
    const entry = this.redoStack.pop();
    if (!entry) return;
    this.undoStack.push(this.currentEntry(entry));
    this.restore(entry, 1);
    this.dirty = this.doc !== this.savedDoc;
    this.emit();
  }

  /** Takes a step back as if it had never been made; false when it isn't the last one. */
  forgetStep(step: UndoEntry): boolean {
    if (this.undoStack.at(-1) !== step) return false;
    this.cancelPreview();
    this.undoStack.pop();
    this.restore(step, -1);
    this.dirty = this.doc !== this.savedDoc;
    this.emit();
    return true;
  }

  /** Takes back the last two steps for good when they made a shape and deleted it again. */
  forgetShape(id: string): void {
    const [made, deleted] = this.undoStack.slice(-2);
    const holds = (doc: Doc) => doc.pages.some(page => Object.hasOwn(page.shapes, id));
    if (!made || !deleted || this.step || holds(made.doc) || !holds(deleted.doc)) return;
    this.undoStack.splice(-2);
    // Both may have moved what is in sight.
    this.restore(deleted, -1);
    this.restore(made, -1);
    this.dirty = this.doc !== this.savedDoc;
    this.emit();
  }

  resetHistory(): void {
    this.undoStack = [];
    this.redoStack = [];
  }

  /** Labels of the newest steps, newest first. */
  undoLabels(count = 20): string[] {
    return this.undoStack
      .slice(-count)
      .reverse()
      .map(entry => entry.label);
  }

  /** The last step moved all that is on these pages: their views go along, and back when the step is undone. */
  moveViews(ways: ReadonlyMap<string, Point>): void {
    if (ways.size === 0) return;
    const step = this.undoStack.at(-1);
    const moved = new Map(step?.moved);
    for (const [id, way] of ways) {
      moved.set(id, shifted(moved.get(id) ?? { x: 0, y: 0 }, way, 1));
      this.scrollPage(id, way, 1);
    }
    if (step) step.moved = moved;
    this.emit();
  }

  private scrollPage(id: string, by: Point, way: 1 | -1): void {
    const view = id === this.pageId ? this : this.views.get(id);
    if (view) view.scroll = shifted(view.scroll, by, way);
  }

  private currentEntry({ label, moved }: Pick<UndoEntry, 'label' | 'moved'>): UndoEntry {
    return { doc: this.doc, label, pageId: this.pageId, sel: this.sel, ...(moved && { moved }) };
  }

  private restore(entry: UndoEntry, way: 1 | -1): void {
    this.doc = entry.doc;
    this.turnTo(existingPage(entry.doc, entry.pageId));
    for (const [id, by] of entry.moved ?? []) this.scrollPage(id, by, way);
    this.sel = this.existing(entry.sel);
  }

  private trimHistory(): void {
    const limit = Math.max(1, Math.min(200, this.settings.undoLevels || 100));
    if (this.undoStack.length > limit) this.undoStack.splice(0, this.undoStack.length - limit);
  }

  // Documents

  /** Takes a document that another window of the same drawing sent; it can be undone here. */
  applyRemote(
    doc: Doc,
    label: string,
    { dirty, path, name }: { dirty: boolean; path: string | null; name: string },
  ): void {
    this.cancelPreview();
    // What is being typed here goes on, or can be had back by Undo when its shape is gone.
    const { editing, pageId } = this;
    if (editing && !doc.pages.some(page => page.id === pageId && Object.hasOwn(page.shapes, editing.id)))
      this.endTyping();
    const { pages } = this.doc;
    const stepped = this.steppedTo(doc);
    this.doc = stepped ?? this.nextStep(doc, label);
    this.turnTo(existingPage(this.doc, this.pageId));
    const ways = shiftsSince(pages, this.doc.pages);
    if (stepped) for (const [id, by] of ways) this.scrollPage(id, by, 1);
    else this.moveViews(ways);
    this.sel = this.existing(this.sel);
    this.filePath = path;
    this.fileName = name;
    if (!dirty) this.savedDoc = this.doc;
    this.dirty = dirty;
    this.emit();
  }

  /** Follows another window that undid or redid a step: the history goes on from there in both. */
  private steppedTo(doc: Doc): Doc | undefined {
    for (const [from, to] of [
      [this.undoStack, this.redoStack],
      [this.redoStack, this.undoStack],
    ] as const) {
      const entry = from.at(-1);
      if (!entry || entry.doc === this.doc || !isEqual(entry.doc, doc)) continue;
      from.pop();
      to.push(this.currentEntry(entry));
      return entry.doc;
    }
    return undefined;
  }

  private nextStep(doc: Doc, label: string): Doc {
    this.undoStack.push(this.currentEntry({ label }));
    this.trimHistory();
    this.redoStack = [];
    return keepEqual(this.doc, doc);
  }

  /** Makes a loaded or new document current. */
  setDoc(loaded: Doc, options: SetDocOptions = {}): void {
    this.cancelPreview();
    let doc = soundDoc(loaded);
    for (const hook of docLoadHooks) doc = guarded('a hook on a loaded document', () => hook(doc)) ?? doc;
    this.doc = doc;
    this.pageId = doc.pages[0]!.id;
    this.viewOf = null;
    this.views.clear();
    this.select([]);
    this.editing = null;
    this.issues = [];
    this.activeIssue = null;
    this.refreshConflicts = [];
    this.pressed = undefined;
    this.filePath = options.path ?? null;
    this.fileName = options.name || 'Drawing1';
    this.fileFormat = options.format ?? 'orvandel';
    this.dirty = Boolean(options.dirty);
    this.savedDoc = this.dirty ? null : doc;
    this.resetHistory();
    this.liveDoc = null;
    if (doc.stencils?.length) {
      this.stencils = [...doc.stencils];
      this.activeStencil = this.stencils[0]!;
    }
    this.macrosTrusted = true;
    this.macroBar = false;
    if ((this.filePath !== null || options.foreign) && holdsMacros(doc)) distrust(this);
    this.emit();
  }

  // Selection, pages and tools

  /** A group that was opened is closed when nothing in it is selected any more. */
  select(ids: readonly string[], { add, toggle }: { add?: boolean; toggle?: boolean } = {}): void {
    this.vertexSel = null;
    this.cpSel = null;
    this.guideSel = null;
    const kept = this.existing(ids);
    if (toggle) {
      const next = new Set(this.sel);
      for (const id of kept) if (!next.delete(id)) next.add(id);
      this.sel = [...next];
    } else this.sel = add ? [...new Set([...this.sel, ...kept])] : kept;
    if (this.openGroupId) {
      const open = new Set([this.openGroupId]);
      if (!this.selShapes.some(shape => liesInOneOf(this.docPage, shape, open))) this.openGroupId = null;
    }
    this.emit();
  }

  setPage(id: string): void {
    if (id === this.pageId) return;
    this.cancelPreview();
    this.endTyping();
    this.turnTo(id);
    this.select([]);
  }

  /** Keeps the text that is being typed, before its page is left. */
  private endTyping(): void {
    if (this.editing) slots.commitTextEdit?.();
    this.editing = null;
  }

  /** Enters a text that is open before something else is edited: it would write over what is changed meanwhile. */
  private enterTyped(): void {
    if (!this.editing || !slots.textEditor?.()) return;
    slots.pauseTextEdit?.();
    this.editing = null;
  }

  /** Shows a page as it was left. */
  private turnTo(id: string): void {
    if (id === this.pageId) return;
    const { pageId, zoom, scroll, viewOf } = this;
    if (viewOf === pageId) this.views.set(pageId, { zoom, scroll, viewOf });
    this.pageId = id;
    Object.assign(this, this.views.get(id));
  }

  /** Gives a page a view, be it the current one or one that was left. */
  setPageView(id: string, view: Pick<StoreState, 'zoom' | 'scroll'>): void {
    const left = this.views.get(id);
    if (id === this.pageId) Object.assign(this, view);
    else if (left) this.views.set(id, { ...left, ...view });
    this.emit();
  }

  /** Scrolls this page and all that were left, each by what the function makes of its zoom. */
  scrollPages(by: (zoom: number) => Point): void {
    for (const [id, view] of this.views) {
      this.views.set(id, { ...view, scroll: shifted(view.scroll, by(view.zoom), 1) });
    }
    this.scroll = shifted(this.scroll, by(this.zoom), 1);
    this.emit();
  }

  setTool(name: string): void {
    this.tool = name;
    this.textVertical = false;
    this.textOnce = false;
    this.vertexSel = null;
    if (name !== 'pointer') this.formatPainter = null;
    this.emit();
  }

  /** The ids that are shapes of the current page; the list of the selection itself when these are the same. */
  private existing(ids: readonly string[]): string[] {
    const { shapes } = this.docPage;
    const found = ids.filter(id => Object.hasOwn(shapes, id));
    const { sel } = this;
    return found.length === sel.length && found.every((id, i) => id === sel[i]) ? sel : found;
  }

  // The state of views

  /** A text that the user can't edit isn't opened. */
  set<K extends keyof StoreState>(field: K, value: StoreState[K]): void {
    if (field === 'editing' && value) {
      const { doc, docPage } = this;
      const shape = docPage.shapes[(value as NonNullable<StoreState['editing']>).id];
      const why = shape && whyNoTyping(doc, docPage, shape);
      if (why) {
        this.showToast(why);
        return;
      }
    }
    (this as StoreState)[field] = value;
    this.emit();
  }

  /** A pane that there isn't stays closed. */
  setPane<K extends keyof Panes>(key: K, value: Panes[K]): void {
    if (value && slots.hasPane?.(key) === false) {
      this.showToast("Orvandel doesn't have this pane yet.");
      return;
    }
    if (value) slots.bringPane?.(key);
    this.set('panes', { ...this.panes, [key]: value });
  }

  setView<K extends keyof ViewSwitches>(key: K, value: ViewSwitches[K]): void {
    this.set('view', { ...this.view, [key]: value });
  }

  openDialog(id: string, props: DialogState['props'] = {}): void {
    if (!slots.keepsTyping?.(id)) this.enterTyped();
    this.dialog = { id, props };
    this.menu = null;
    this.emit();
  }

  closeDialog(): void {
    this.set('dialog', null);
  }

  /** Shows a text for four seconds. */
  showToast(text: string, kind: Toast['kind'] = 'info'): void {
    this.set('toast', { text, kind, id: Date.now() });
    setTimeout(() => {
      if (this.toast && Date.now() - this.toast.id >= 3900) this.set('toast', null);
    }, 4000);
  }

  // Notifications

  /** Calls the listener after every change; gives a function that ends it. */
  subscribe(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  /** Notifies once, after the code that is running. */
  emit(): void {
    if (this.emitQueued) return;
    this.emitQueued = true;
    queueMicrotask(() => this.emitQueued && this.emitNow());
  }

  emitNow(): void {
    this.emitQueued = false;
    for (const listener of [...this.listeners]) listener();
  }
}

/** The page of an id, else the first one. */
export const pageOf = (doc: Doc, id: string): Page => doc.pages.find(page => page.id === id) ?? doc.pages[0]!;

const existingPage = (doc: Doc, id: string): string => pageOf(doc, id).id;

export const store = new EditorStore();

slots.names = () => ({ file: store.fileName, user: store.settings.userName });

(globalThis as { __orvandel?: object }).__orvandel = { store };
