/*
 * Shows the options dialog: a column of page buttons and the page that is chosen. All pages work
 * on one copy of the settings, held here, so changes survive going from page to page and reach the
 * store when OK runs keepOptions with the copy and the settings from the start. Importing the
 * module is enough to register the dialog.
 */
import type { ComponentType } from 'preact';
import { useRef, useState } from 'preact/hooks';
import type { Settings } from '../../core/store/settings.ts';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { asksForField } from '../../ui/field-problem.ts';
import { neighbourIn } from '../../ui/neighbour.ts';
import { Advanced } from './advanced.tsx';
import { CustomizeRibbon } from './customize-ribbon.tsx';
import { General } from './general.tsx';
import { keepOptions } from './keep-options.ts';
import './options.css';
import type { OptionsPage } from './page.ts';
import { Proofing } from './proofing.tsx';
import { QuickAccess } from './quick-access.tsx';
import { Save } from './save.tsx';
import { TrustCenter } from './trust-center.tsx';

/**
 * The first entry is also the page shown when no tab, or an unknown one, is asked for.
 */
const PAGES: readonly (readonly [id: string, title: string, view: ComponentType<OptionsPage>])[] = [
  ['general', 'General', General],
  ['proofing', 'Proofing', Proofing],
  ['save', 'Save', Save],
  ['advanced', 'Advanced', Advanced],
  ['ribbon', 'Customize Ribbon', CustomizeRibbon],
  ['qat', 'Quick Access Toolbar', QuickAccess],
  ['trust', 'Trust Center', TrustCenter],
];

/** The arrow keys show the page above or below. */
function onNavKey(event: KeyboardEvent & { currentTarget: HTMLElement }): void {
  if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
  event.preventDefault();
  // The click takes the same way as one by mouse, so asksForField can still hold the user on the
  // present page.
  const next = neighbourIn(event.currentTarget, event.target as HTMLElement, event.key);
  next?.focus();
  next?.click();
}

function Options({ tab }: { tab?: string }) {
  // Stays what it was when the dialog opened. Comparing with newer settings would make changes
  // from another window look like the user's and write the old values back.
  const before = useRef(store.settings).current;
  const [settings, setSettings] = useState<Settings>(before);
  const [shown, show] = useState(tab);
  const [id, title, Page] = PAGES.find(([id]) => id === shown) ?? PAGES[0]!;
  // Merges into the latest copy, not the one of this render, so two calls in a row both count. The
  // merge is shallow: a nested record must be given whole.
  const set = (change: Partial<Settings>) => setSettings(now => ({ ...now, ...change }));
  return (
    <Dialog title="Orvandel Options" width={760} onOk={() => keepOptions(before, settings)} testid="options">
      <div class="options">
        <nav aria-label="Pages" onKeyDown={onNavKey}>
          {PAGES.map(([page, caption]) => (
            <button
              type="button"
              key={page}
              aria-current={page === id ? 'page' : undefined}
              data-testid={`options-${page}`}
              onClick={event => asksForField(event.currentTarget.closest('.dialog')!) || show(page)}
            >
              {caption}
            </button>
          ))}
        </nav>
        <section key={id} aria-label={title}>
          <Page settings={settings} set={set} />
        </section>
      </div>
    </Dialog>
  );
}

registerDialog('options', Options, { keepsTyping: true });
