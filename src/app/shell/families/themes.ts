/*
 * Changes which theme the current page or the whole drawing refers to, with its variant, borrowed
 * parts and embellishment. Most commands here pass `changeTheme` a function from the present
 * reference to the next, and it decides whether the result belongs to the page or to the document.
 * Within the same undoable step, shapes locked against themes first get their present look written
 * into their own style, so they look the same under the new theme.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { keepEqual } from '../../core/store/keep-equal.ts';
import { store } from '../../core/store/store.ts';
import { resolveTheme } from '../../core/theme/resolve.ts';
import type { Doc, ThemeRef } from '../../core/types/index.ts';
import { def } from '../../ui/commands.ts';
import { setRoutes } from './connectors.ts';
import { ownLook } from './own-look.ts';

/** The theme in force on the current page, without what only the document's own says. */
function currentTheme(): ThemeRef {
  // A page's own theme wins over the document's.
  const { applyToNew: _, ...theme } = store.docPage.theme ?? store.doc.theme;
  return theme;
}

/** Shapes that are protected from themes keep their looks on a page whose theme is about to change. */
function keepLooks(draft: Doc, at: number): void {
  // Theme and shapes are read from the stored document, and only the draft is written to.
  const page = store.doc.pages[at]!;
  const theme = resolveTheme(page.theme ?? store.doc.theme);
  for (const shape of Object.values(page.shapes)) {
    if (!shape.prot?.themeColors && !shape.prot?.themeEffects) continue;
    applyChange(draft.pages[at]!.shapes[shape.id]!, { style: ownLook(store.doc, shape, theme) });
  }
}

/** An undoable step that changes the theme of the current page, or of the whole drawing. */
export function changeTheme(label: string, change: (theme: ThemeRef) => ThemeRef, allPages = false): void {
  const { doc, docPage } = store;
  const current = currentTheme();
  const theme = change(current);
  // Pages with `masterEdit` do not count: one ordinary page beside two of those still makes the
  // change one for the document. On a `masterEdit` page itself the change stays with that page,
  // unless all pages are asked for.
  const isOnlyPage = !docPage.masterEdit && doc.pages.filter(page => !page.masterEdit).length === 1;
  const whole = allPages || isOnlyPage;
  if (!whole) {
    // Choosing what is already in force leaves no undo step.
    if (keepEqual(current, theme) === current) return;
    const at = doc.pages.indexOf(docPage);
    store.execDoc(label, draft => {
      keepLooks(draft, at);
      draft.pages[at]!.theme = theme;
    });
    return;
  }
  const { applyToNew } = doc.theme;
  store.execDoc(label, draft => {
    // Even if the current page's theme stays the same, other pages may have themes of their own
    // that are about to go, and their locked shapes need their looks kept as well.
    if (keepEqual(current, theme) !== current || doc.pages.some(page => page.theme)) {
      for (const at of doc.pages.keys()) keepLooks(draft, at);
    }
    // `currentTheme` left `applyToNew` out, so the document's setting is put back here, if it has
    // one.
    applyChange(draft, { theme: { ...theme, ...(applyToNew !== undefined && { applyToNew }) } });
    // A theme left on a page would go on hiding the document's.
    for (const [at, page] of doc.pages.entries()) if (page.theme) delete draft.pages[at]!.theme;
  });
}

/** Another theme begins with its first variant and with all its own parts. */
const chosen =
  (id?: string) =>
  (theme: ThemeRef): ThemeRef => {
    // The same object comes back, yet with all pages asked for it still spreads the current page's
    // theme over the drawing.
    if (!id || id === theme.id) return theme;
    const { colors: _colors, effects: _effects, connectors: _connectors, ...rest } = theme;
    return { ...rest, id, variant: 0 };
  };

for (const [id, label, allPages] of [
  ['applyTheme', 'Themes', false],
  ['applyThemeAllPages', 'Apply to All Pages', true],
  ['applyThemeCurrentPage', 'Apply to Current Page', false],
] as const) {
  def(id, {
    label,
    icon: 'themes',
    needs: 'choice',
    run: (theme?: string) => changeTheme('Theme', chosen(theme), allPages),
  });
}

def('applyVariant', {
  label: 'Variants',
  icon: 'themes',
  needs: 'choice',
  run: (variant?: number) =>
    changeTheme('Variant', theme => ({ ...theme, variant: typeof variant === 'number' ? variant : 0 })),
});

/** The theme with a part taken from another one; its own part needs no mention. */
function borrow(theme: ThemeRef, part: 'colors' | 'effects' | 'connectors', from: string): ThemeRef {
  // With theme "x" that has colours from "y", borrowing from "x" gives just "x", and borrowing
  // from "z" gives "x" with colours from "z".
  const { [part]: _, ...rest } = theme;
  return from === theme.id ? rest : { ...rest, [part]: from };
}

def('themeColors', {
  label: 'Colors',
  icon: 'palette',
  needs: 'choice',
  run: (from?: string) => {
    if (from) changeTheme('Theme Colors', theme => ({ ...borrow(theme, 'colors', from), variant: 0 }));
  },
});

def('themeEffects', {
  label: 'Effects',
  icon: 'effects',
  needs: 'choice',
  run: (from?: string) => {
    if (from) changeTheme('Theme Effects', theme => borrow(theme, 'effects', from));
  },
});

def('themeConnectors', {
  label: 'Connectors',
  icon: 'connector',
  needs: 'choice',
  run: (from?: string) => {
    if (!from) return;
    // Theme and routes form one step, so a single undo takes both back.
    store.asOneStep(() => {
      changeTheme('Theme Connectors', theme => borrow(theme, 'connectors', from));
      // Read again after the change, because the route has to come from the new theme.
      const { route } = resolveTheme(currentTheme()).connector;
      const lines = Object.values(store.docPage.shapes).filter(
        shape => shape.conn?.dynamic && shape.master === 'conn.dynamic',
      );
      store.exec('Theme Connectors', (_, page) => setRoutes(page, lines, { route }));
    });
  },
});

def('embellishment', {
  label: 'Embellishment',
  icon: 'gem',
  needs: 'choice',
  run: (embellishment?: number) => {
    if (typeof embellishment !== 'number' || Number.isNaN(embellishment)) return;
    // A negative number removes the entry, while 0 is stored like any other value.
    changeTheme('Embellishment', ({ embellishment: _, ...theme }) =>
      embellishment < 0 ? theme : { ...theme, embellishment },
    );
  },
});

def('customThemeColors', {
  label: 'Create New Theme Colors...',
  icon: 'palette',
  run: () => store.openDialog('themeColors'),
});

def('toggleThemeNew', {
  label: 'Apply Theme to New Shapes',
  checked: () => store.doc.theme.applyToNew !== false,
  run: () =>
    store.execDoc('Theme Options', doc => {
      // A missing setting counts as on, so the first use writes false and the next one true.
      doc.theme.applyToNew = doc.theme.applyToNew === false;
    }),
});
