/*
 * Defines the commands that add, copy, delete, rename, order and leaf through pages. Each reads
 * the current document from the store, works out there what should happen, and changes the
 * document in one named step, if there is something to change. The code keeps two rules
 * throughout: background pages stand behind all foreground pages, and a master being edited has a
 * page in the same list, which is passed over unless it is the page concerned.
 */
import {
  addPage,
  editedMasterName,
  freePageName,
  isForeground,
  masterPageName,
  pageNameProblem,
  removePage,
} from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { def, run } from '../../ui/commands.ts';

/** An undoable step that adds a page; the page is shown afterwards. */
function insert(label: string, add: (doc: Doc) => Page): void {
  // The page first exists inside the step, so its id is carried out through this variable. setPage
  // has to wait until execDoc is done, because only then does the store hold a page with this id.
  let id = '';
  store.execDoc(label, doc => {
    id = add(doc).id;
  });
  store.setPage(id);
}

def('newPage', {
  label: 'New Page',
  icon: 'filePlus',
  keys: 'Shift+F11',
  run: () => {
    const current = store.docPage;
    // A background page gives no place for a foreground one, so the last foreground page is taken
    // instead. With Plan, Page-2, Background-1 and the last one shown, the new page follows
    // Page-2.
    const after = isForeground(current) ? current : store.doc.pages.findLast(isForeground);
    insert('Insert Page', doc => addPage(doc, after?.id ?? null));
    fitPage();
  },
});

def('newBackground', {
  label: 'Background Page',
  icon: 'pageBg',
  search: 'watermark',
  run: () => {
    insert('Insert Background Page', doc => addPage(doc, null, { bg: true }));
    fitPage();
  },
});

def('duplicatePage', {
  label: 'Duplicate Page',
  icon: 'copy',
  run: () => {
    const source = store.docPage;
    const title = source.masterEdit ? editedMasterName(source) : source.name;
    // Counting starts at 2, so the first copy of Plan is "Plan (2)" and the next one "Plan (3)".
    const name = freePageName(store.doc, 2, number => `${title} (${number})`);
    insert('Duplicate Page', doc => {
      const page = addPage(doc, source.id, { name, bg: source.bg, copyFrom: source });
      // These settings are carried over by hand after addPage. What the source lacks is left as
      // addPage made it, and deep copies keep the two pages from sharing objects. As backPage is
      // an id, both pages have the same page behind them.
      for (const key of ['backPage', 'theme', 'autoSize', 'autoBase', 'fitted', 'rg', 'alt'] as const) {
        if (source[key] !== undefined) Object.assign(page, { [key]: deepCopy(source[key]) });
      }
      return page;
    });
  },
});

def('deletePage', {
  label: 'Delete Page',
  icon: 'trash',
  enabled: () => store.doc.pages.length > 1,
  run: (id: string = store.docPage.id) => {
    // A master that is being edited is no page to turn to.
    const pages = store.doc.pages.filter(page => !page.masterEdit || page.id === id);
    const at = pages.findIndex(page => page.id === id);
    const page = pages[at];
    // An id that no page has gives -1 above and so no page here.
    if (!page) return;
    if (isForeground(page) && pages.filter(isForeground).length < 2) {
      store.showToast('A drawing needs at least one foreground page.');
      return;
    }
    const others = pages.filter(other => other !== page);
    const alike = others.filter(other => other.bg === page.bg);
    // This turns to the page before the deleted one, or to the one after it when the first goes:
    // of Plan, Page-2, Page-3, deleting Page-2 shows Plan, and deleting Plan shows Page-2. If no
    // page of the same kind is found there, the first remaining page is shown.
    const next = alike[Math.max(0, at - 1)] ?? others[0]!;
    // Deleting a page that is not shown leaves the shown one in place.
    const pageId = store.docPage === page ? next.id : store.docPage.id;
    store.execDoc('Delete Page', doc => void removePage(doc, id), { pageId });
  },
});

def('renamePage', {
  label: 'Rename Page',
  icon: 'textInput',
  run: ({ id = store.docPage.id, name }: { id?: string; name?: string } = {}) => {
    // Without a name the command only opens the dialog; an empty name is a given one and goes on
    // to the check.
    if (name === undefined) return store.openDialog('renamePage', { id });
    const wanted = name.trim();
    const problem = pageNameProblem(store.doc, id, name);
    if (problem) {
      store.showToast(problem, 'error');
      return;
    }
    const { pages } = store.doc;
    const at = pages.findIndex(page => page.id === id);
    if (at < 0) return;
    const { masterEdit } = pages[at]!;
    store.execDoc(masterEdit ? 'Rename Master' : 'Rename Page', doc => {
      const page = doc.pages[at]!;
      if (masterEdit === undefined) {
        page.name = wanted;
        return;
      }
      // The page of a master goes by the master's name.
      const name = editedMasterName({ name: wanted }) || wanted;
      page.name = masterPageName(name);
      // Page and master are renamed in the same step, so one undo takes both back. The check skips
      // a master that the document does not have.
      if (Object.hasOwn(store.doc.masters, masterEdit)) doc.masters[masterEdit]!.name = name;
    });
  },
});

// Order

def('reorderPages', {
  label: 'Reorder Pages...',
  icon: 'list',
  keys: 'Ctrl+Alt+P',
  run: () => store.openDialog('reorderPages'),
});

def('movePageTo', {
  label: 'Move Page',
  icon: 'move',
  run: (to?: { id: string; before?: string | null }) => {
    if (!to) return run('reorderPages');
    const { pages } = store.doc;
    // Works on positions in the old list instead of pages. To put Page-3 before Plan in Plan,
    // Page-2, Page-3, Background-1, 0 1 2 3 loses the 2 and becomes 2 0 1 3.
    const places = pages.map((_, at) => at);
    const from = pages.findIndex(page => page.id === to.id);
    if (from < 0 || to.before === to.id) return;
    places.splice(from, 1);
    // Searched after the moved page was taken out, so the index fits the shortened list. No page
    // to stand before, or an unknown one, gives -1 and means the end.
    const before = places.findIndex(at => pages[at]!.id === to.before);
    places.splice(before < 0 ? places.length : before, 0, from);
    // Sorting is stable, so it only sends backgrounds to the end and keeps the order within both
    // kinds. Plan moved to the end gives 1 2 3 0, and this makes it 1 2 0 3.
    places.sort((a, b) => Number(pages[a]!.bg) - Number(pages[b]!.bg));
    // Checked after sorting, so that a background moved before a foreground page leaves no empty
    // step to undo.
    if (places.every((at, i) => at === i)) return;
    store.execDoc('Reorder Pages', doc => {
      doc.pages = places.map(at => doc.pages[at]!);
    });
  },
});

for (const [id, label, icon, keys, step] of [
  ['prevPage', 'Previous Page', 'chevronLeft', 'Ctrl+PageUp', -1],
  ['nextPage', 'Next Page', 'chevronRight', 'Ctrl+PageDown', 1],
] as const) {
  def(id, {
    label,
    icon,
    keys,
    run: () => {
      // As the page tabs show them.
      const pages = store.doc.pages.filter(page => !page.masterEdit || page.id === store.pageId);
      const at = pages.indexOf(store.docPage) + step;
      // Adding the length first keeps the remainder from being negative: from the first of two
      // pages, a step back gives (-1 + 2) % 2 = 1, the last one.
      store.setPage(pages[(at + pages.length) % pages.length]!.id);
    },
  });
}
