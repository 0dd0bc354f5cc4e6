import { guarded } from '../../lib/guarded.ts';
import { reasonOf } from '../../lib/reason.ts';
import { isEqual } from '../equal.ts';
import { isSameSince } from '../model/changes.ts';
import { pageOf } from '../model/page-of.ts';
import { shiftsSince } from '../pages/auto-size.ts';
import { Edit } from '../recalc/edit.ts';
import { soundDoc } from '../records/sound.ts';
import { docLoadHooks } from '../registries/hooks.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point } from '../types/index.ts';
import { keepEqual } from './keep-equal.ts';
import { distrust, holdsMacros } from './macros.ts';
import { Selection } from './selection.ts';
import type { FileFormat, UndoEntry } from './state.ts';
import { shifted } from './views.ts';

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
  /** The step to which the edit belongs: while that is the newest one, both are undone together. */
  cause?: UndoEntry;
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

/**
 * The one store of a window: the current document and the state of its views. Views subscribe and read it whole; every
 * edit of the document is one of its transactions.
 */
export class EditorStore extends Selection {
  /** Run after a preview became a step, with its label and the selection. */
  readonly afterCommit: CommitHook[] = [];
  /** Run after every step on a page that somebody made, with a drag, a key or a command, with its label. */
  readonly afterStep: ((label: string) => void)[] = [];
  private step: { made: boolean } | null = null;
  /** The edit of the running preview. */
  private previewed: Edit | null = null;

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
    if (!options.cause || this.undoStack.at(-1) !== options.cause) this.pushUndo(base, label, options.merge);
    this.doc = doc;
    if (!options.noDirty) this.dirty = true;
    const wanted = typeof options.select === 'function' ? options.select(doc) : options.select;
    this.sel = this.existing(wanted ?? (result as string[] | undefined) ?? this.sel);
    this.moveViews(shifts);
    this.emit();
    if (!options.ofItself) this.tellStep(label);
    return true;
  }

  /** Tells of a step that somebody made; one that was made `ofItself` isn't told of by itself. */
  tellStep(label: string): void {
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

  /** All that the work edits is undone at once, under the name of its first edit. What was being typed is a step before it. */
  asOneStep(work: () => void): void {
    const outer = this.step;
    if (!outer) this.enterTyped();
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

  /** Undo and Redo also reach what was changed outside the drawing: with the step that did it, or in one of its own. */
  noteOutside(label: string, outside: NonNullable<UndoEntry['outside']>, step?: UndoEntry): void {
    const isThere = step !== undefined && this.undoStack.includes(step);
    if (!isThere) this.pushUndo(this.doc, label);
    const noted = isThere ? step : this.undoStack.at(-1);
    if (noted) noted.outside = outside;
    this.emit();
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

  /** What leads back from another state of the drawing, to the page on which the difference shows. */
  private currentEntry({ label, moved, outside, ...to }: Pick<UndoEntry, 'label'> & Partial<UndoEntry>): UndoEntry {
    const more = { ...(moved && { moved }), ...(outside && { outside }) };
    const shown = to.doc && changedPage(this.doc, to.doc, [this.pageId, to.pageId ?? '']);
    return { doc: this.doc, label, pageId: shown ?? this.pageId, sel: this.sel, ...more };
  }

  private restore(entry: UndoEntry, way: 1 | -1): void {
    this.doc = entry.doc;
    this.turnTo(existingPage(entry.doc, entry.pageId));
    for (const [id, by] of entry.moved ?? []) this.scrollPage(id, by, way);
    entry.outside?.(way > 0);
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
    // What was picked for the steps and lines of one drawing is out of place in the next.
    this.quickMaster = null;
    this.connectorMaster = null;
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

  setPage(id: string): void {
    if (id === this.pageId) return;
    this.cancelPreview();
    this.endTyping();
    this.turnTo(id);
    this.select([]);
  }
}

/** A page that isn't the same in another state of the drawing, one of those `before` others. */
function changedPage({ pages }: Doc, other: Doc, before: readonly string[]): string | undefined {
  const others = new Set(other.pages);
  const changed = pages.filter(page => !others.has(page)).map(({ id }) => id);
  return before.find(id => changed.includes(id)) ?? changed[0];
}

const existingPage = (doc: Doc, id: string): string => pageOf(doc, id).id;

export const store = new EditorStore();

slots.names = () => ({ file: store.fileName, user: store.settings.userName });

(globalThis as { __orvandel?: object }).__orvandel = { store };
