import { pageOf } from '../model/page-of.ts';
import { whyNoTyping } from '../pages/touch.ts';
import { cellTexts } from '../registries/rules.ts';
import { slots } from '../slots.ts';
import { resolveTheme } from '../theme/resolve.ts';
import type { Doc, Page, Point, ResolvedTheme, ThemeRef } from '../types/index.ts';
import { Messages } from './messages.ts';
import type { DialogState, EditingState, Panes, StoreState } from './state.ts';
import type { ViewSwitches } from './view-switches.ts';

/** A point moved by a way, or back. */
export const shifted = (p: Point, by: Point, way: 1 | -1): Point => ({ x: p.x + way * by.x, y: p.y + way * by.y });

/** What a window shows: a page of its drawing, each where it was left, with the panes and dialogs around it. */
export class Views extends Messages {
  /** How the other pages were left. */
  protected readonly views = new Map<string, Pick<StoreState, 'zoom' | 'scroll' | 'viewOf'>>();
  private resolved: { ref: ThemeRef; theme: ResolvedTheme } | null = null;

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

  /** Shows a page as it was left. */
  protected turnTo(id: string): void {
    if (id === this.pageId) return;
    const { pageId, zoom, scroll, viewOf } = this;
    if (viewOf === pageId) this.views.set(pageId, { zoom, scroll, viewOf });
    this.pageId = id;
    Object.assign(this, this.views.get(id));
  }

  /** Changes how a page is shown, or will be when the user comes back to it. */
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

  protected scrollPage(id: string, by: Point, way: 1 | -1): void {
    const view = id === this.pageId ? this : this.views.get(id);
    if (view) view.scroll = shifted(view.scroll, by, way);
  }

  setTool(name: string): void {
    this.tool = name;
    this.textVertical = false;
    this.vertexSel = null;
    if (name !== 'pointer') this.formatPainter = null;
    this.emit();
  }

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
      const cell = shape && cellTexts(shape)?.usual;
      if (cell !== undefined) {
        (this as StoreState).editing = { cell, ...(value as EditingState) };
        this.emit();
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

  /** Keeps the text that is being typed, before its page is left. */
  protected endTyping(): void {
    if (this.editing) slots.commitTextEdit?.();
    this.editing = null;
  }

  /** Enters a text that is open before something else is edited: it would write over what is changed meanwhile. */
  protected enterTyped(): void {
    if (!this.editing || !slots.textEditor?.()) return;
    slots.pauseTextEdit?.();
    this.editing = null;
  }
}
