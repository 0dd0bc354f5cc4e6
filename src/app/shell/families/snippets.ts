/*
 * Keeps the document's snippets, which are titled areas of its pages, and turns them into
 * PowerPoint slides, one for each; a last command sets the reading order of a page's shapes. Edits
 * go through the store as named steps and find a snippet by its id, while the order of the list is
 * the order of the slides. A new snippet takes its area from the selection or, without one, from
 * what the user sees, for which the pane notes the view as it opens. The export reads the same
 * list, draws each area as a PNG and then offers the file for saving.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { centerOf, pointDistance, unionRect } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Rect, Snippet } from '../../core/types/index.ts';
import { zoomToRect } from '../../core/view/viewport.ts';
import { makePptx, type Slide } from '../../exchange/export/pptx.ts';
import { asFileName } from '../../lib/file-name.ts';
import { newId } from '../../lib/ids.ts';
import { reasonOf } from '../../lib/reason.ts';
import { exportBounds } from '../../render/page-svg.tsx';
import { pagePng } from '../../render/picture-file.ts';
import { countCut, SNIPPET_MARGIN, showsAll, snippetArea } from '../../render/snippet-area.ts';
import { def } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { pageInSight, visibleRect } from '../../ui/view-area.ts';

const snippets = (): readonly Snippet[] => store.doc.snippets ?? [];

/**
 * Gives -1 for an id that no snippet has, undefined included; callers have to check for that
 * before they index or splice.
 */
const placeOf = (id: unknown): number => snippets().findIndex(snippet => snippet.id === id);

/** Characters that a title has at most. */
const LONGEST_TITLE = 120;

/** What a new slide is called: as its page is. */
function newTitle({ name, alt }: Page): string {
  // The five characters kept free hold a space and a number of up to four digits, so a numbered
  // title still fits into LONGEST_TITLE.
  const title = (alt?.title || name).slice(0, LONGEST_TITLE - 5);
  const isTaken = (wanted: string) => snippets().some(snippet => snippet.title === wanted);
  // The first title goes without a number: with "Plan" and "Plan 2" taken, the loop stops at 3 and
  // gives "Plan 3".
  let number = 1;
  while (isTaken(number > 1 ? `${title} ${number}` : title)) number++;
  return number > 1 ? `${title} ${number}` : title;
}

/** The view as it was when the pane for snippets opened, which covers a part of it. */
let atOpening: { page: string; zoom: number; seen: Rect } | undefined;

/** The pane calls this as it opens. */
export function noteView(): void {
  atOpening = { page: store.pageId, zoom: store.zoom, seen: visibleRect() };
}

/** Whoever sees so much of a page in both directions means the page: the rest lies under a pane, or just beside the window. */
const MOST = 0.7;

/** What the user sees of the page, with what the pane has covered since. */
function seenByUser(): Rect {
  const seen = visibleRect();
  // The noted view counts as long as page, zoom and centre are the same. Without a note the first
  // comparison fails, which is what makes the `atOpening!` below sound.
  const isStill =
    atOpening?.page === store.pageId &&
    atOpening.zoom === store.zoom &&
    pointDistance(centerOf(atOpening.seen), centerOf(seen)) < 0.01;
  const part = pageInSight(isStill ? unionRect(atOpening!.seen, seen) : seen);
  const { w, h } = store.docPage;
  // On a page of 10 by 8 the limits are 7 and 5.6: a part of 8 by 6 becomes the whole page, while
  // one of 10 by 5 stays as it is.
  return part.w >= MOST * w && part.h >= MOST * h ? { x: 0, y: 0, w, h } : part;
}

def('snippetAdd', {
  label: 'Add Snippet',
  icon: 'plus',
  run: () => {
    const { doc, docPage: page, sel: ids } = store;
    const rect = ids.length
      ? exportBounds(doc, page, { area: 'selection', ids, margin: SNIPPET_MARGIN })
      : seenByUser();
    const title = newTitle(page);
    // Worked out before the edit, on the document as it stands; the flag is stored only when it is
    // true.
    const whole = showsAll(doc, page, rect);
    store.execDoc('Add Snippet', doc => {
      doc.snippets = [
        ...(doc.snippets ?? []),
        { id: newId('sn'), title, page: page.id, rect, ...(whole && { whole }) },
      ];
    });
    if (!store.panes.snippets) store.setPane('snippets', true);
  },
});

def('snippetRemove', {
  label: 'Remove Snippet',
  icon: 'trash',
  needs: 'argument',
  run: (id?: string) => {
    const at = placeOf(id);
    // An id that isn't found must not reach splice, where -1 would remove the last snippet.
    if (at >= 0) store.execDoc('Remove Snippet', doc => void doc.snippets!.splice(at, 1));
  },
});

def('snippetRename', {
  label: 'Rename Snippet',
  icon: 'textInput',
  needs: 'argument',
  // Steps with the same `merge` are undone as one: every key that is typed renames.
  run: ({ id, title, merge }: { id?: string; title?: string; merge?: string } = {}) => {
    const at = placeOf(id);
    if (at < 0 || typeof title !== 'string') return;
    const rename = (doc: Doc) => {
      // Cut to the same limit as a new title, but neither trimmed nor made unique: two snippets
      // may end up with one title.
      doc.snippets![at]!.title = title.slice(0, LONGEST_TITLE);
    };
    store.execDoc('Rename Snippet', rename, { merge });
  },
});

def('snippetMove', {
  label: 'Move Snippet',
  icon: 'move',
  needs: 'argument',
  run: ({ id, dir = 0 }: { id?: string; dir?: number } = {}) => {
    const at = placeOf(id);
    // Just the sign of `dir` counts, so 5 moves a snippet one place on, like 1. With 0 `to` equals
    // `at`, and the command ends without a step to undo.
    const to = at + Math.sign(dir);
    if (at < 0 || to === at || to < 0 || to >= snippets().length) return;
    store.execDoc('Move Snippet', doc => {
      const list = doc.snippets!;
      [list[at], list[to]] = [list[to]!, list[at]!];
    });
  },
});

def('snippetShow', {
  label: 'Show Snippet',
  icon: 'zoomIn',
  needs: 'argument',
  run: (id?: string) => {
    // For an unknown id this reads index -1, which gives undefined and ends the command below.
    const snippet = snippets()[placeOf(id)];
    const page = store.doc.pages.find(({ id }) => id === snippet?.page);
    if (!snippet || !page) return;
    // The page has to be switched first, since the area to zoom to is measured on the snippet's
    // own page.
    store.setPage(page.id);
    zoomToRect(snippetArea(store.doc, page, snippet));
  },
});

// Slides

/** Pixels per inch of a slide's picture, and pixels on its longer side, at most. */
const SHARPEST = 220;
const LARGEST = 3000;

async function slidesOf(list: readonly Snippet[]): Promise<Slide[]> {
  const { doc } = store;
  const slides: Slide[] = [];
  for (const snippet of list) {
    // Relies on the caller having left out snippets whose page is gone, as snippetsExport does.
    const page = doc.pages.find(page => page.id === snippet.page)!;
    const rect = snippetArea(doc, page, snippet);
    const area = { area: 'view', view: rect, background: page.fill || '#ffffff' };
    // Areas are in inches: one 10 wide could have 3000 / 10 = 300 pixels per inch and is held to
    // 220, while one 20 wide gets 150 and so 3000 pixels.
    const png = await pagePng(doc, page, Math.min(SHARPEST, LARGEST / Math.max(rect.w, rect.h)), area);
    slides.push({ title: snippet.title, png, wIn: rect.w, hIn: rect.h });
  }
  return slides;
}

/** Names the slides at whose edges something is cut off. */
function cutNote(list: readonly Snippet[]): string {
  const { doc } = store;
  const cut = list.flatMap(snippet => {
    const page = doc.pages.find(page => page.id === snippet.page)!;
    return countCut(doc, page, snippetArea(doc, page, snippet)) > 0 ? [`"${snippet.title}"`] : [];
  });
  return cut.length > 0 ? ` Shapes lie across the edge of ${cut.join(', ')} and are cut off there.` : '';
}

def('snippetsExport', {
  label: 'Export to PowerPoint',
  icon: 'presentation',
  enabled: () => snippets().length > 0,
  run: async () => {
    const { pages, props } = store.doc;
    // A snippet can outlive its page. Such ones are skipped here, which slidesOf and cutNote
    // depend on.
    const list = snippets().filter(snippet => pages.some(page => page.id === snippet.page));
    if (!list.length) return;
    // Stays up while the pictures are drawn, so both the way on and the catch below have to clear
    // it.
    store.set('status', 'Making the slides...');
    try {
      const title = props.title || baseName();
      const file = makePptx(title, await slidesOf(list));
      store.set('status', '');
      const name = `${asFileName(title)}.pptx`;
      const path = await saveFile(name, file, { name: 'PowerPoint Presentation', extensions: ['pptx'] });
      // Without a path nothing was saved, so there is nothing to report. The note on cut shapes
      // comes along with the success message.
      if (path) store.showToast(`Exported ${list.length} ${list.length === 1 ? 'slide' : 'slides'}.${cutNote(list)}`);
    } catch (error) {
      store.set('status', '');
      store.showToast(`Couldn't make the slides: ${reasonOf(error)}`, 'error');
    }
  },
});

// Reading order

def('setReadingOrder', {
  label: 'Reading Order',
  icon: 'list',
  needs: 'argument',
  run: (ids?: unknown) => {
    if (!Array.isArray(ids)) return;
    const { shapes } = store.docPage;
    // Keeps the first place of each id and drops what isn't a shape of this page: with shapes a
    // and b, ['b', 'a', 'b', 7] becomes ['b', 'a'].
    const order = [...new Set(ids)].filter(id => typeof id === 'string' && Object.hasOwn(shapes, id));
    store.exec('Reading Order', (_, page) => {
      // When no id is left, the page gets undefined rather than an empty list.
      applyChange(page, { readingOrder: order.length ? order : undefined });
    });
  },
});
