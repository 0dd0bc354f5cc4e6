/*
 * Opens the dialog that formats text and collects what its tabs change until OK or Apply. What the
 * texts have in common is read once on opening; changes are kept apart from it and laid over it
 * for display, so formatText receives only what was set. The tabs share one set function and one
 * ref for a stop that was typed but not added, which has to be taken in before formatting or
 * changing tabs.
 */
import type { ComponentType } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { TabStop } from '../../core/types/index.ts';
import { def } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { type Option, TabStrip } from '../../ui/form-controls.tsx';
import { SelectFirst } from '../select-first.tsx';
import { BulletsTab } from './bullets-tab.tsx';
import { CharacterTab, FontTab } from './font-tab.tsx';
import { formatText } from './format-text.ts';
import { ParagraphTab, TextBlockTab } from './paragraph-tab.tsx';
import { TabStopsTab, withTabStop } from './tab-stops-tab.tsx';
import { commonLook, type TextFormats, type TextTabProps } from './text-look.ts';
import './text-dialog.css';

type TabId = 'font' | 'char' | 'para' | 'block' | 'tabs' | 'bullets';

const TABS: readonly Option<TabId>[] = [
  ['font', 'Font'],
  ['char', 'Character'],
  ['para', 'Paragraph'],
  ['block', 'Text Block'],
  ['tabs', 'Tabs'],
  ['bullets', 'Bullets'],
];

const VIEWS: Readonly<Record<TabId, ComponentType<TextTabProps>>> = {
  font: FontTab,
  char: CharacterTab,
  para: ParagraphTab,
  block: TextBlockTab,
  tabs: TabStopsTab,
  bullets: BulletsTab,
};

function TextDialog({ tab: first }: { tab?: TabId }) {
  // An unknown tab name falls back to Font; hasOwn also keeps out names that objects inherit.
  const [tab, setTab] = useState<TabId>(first && Object.hasOwn(VIEWS, first) ? first : 'font');
  const [hasShape] = useState(store.primary !== undefined);
  const [before] = useState(commonLook);
  const [changes, setChanges] = useState<TextFormats>({ char: {}, para: {}, block: {} });
  // A ref, so that typing a position neither redraws the dialog nor enters the changes before it
  // is taken.
  const typedStop = useRef<TabStop | null>(null);
  if (!hasShape) return <SelectFirst title="Text" width={500} />;

  const look = {
    char: { ...before.char, ...changes.char },
    para: { ...before.para, ...changes.para },
    block: { ...before.block, ...changes.block },
  };
  // Works from the latest changes, so two calls in one event do not overwrite each other.
  const set: TextTabProps['set'] = (part, values) =>
    setChanges(all => ({ ...all, [part]: { ...all[part], ...values } }));
  // Returns the new changes directly, because the state set here is not visible before the next
  // render and formatText needs them now. The ref is emptied first, so the same stop is not taken
  // twice.
  const takeStop = (): TextFormats => {
    const { current: stop } = typedStop;
    typedStop.current = null;
    if (!stop) return changes;
    // Starts from the stops on show, not just the changed ones, since the list is replaced as a
    // whole: 72 with a typed 144 gives both.
    const next = { ...changes, para: { ...changes.para, tabs: withTabStop(look.para.tabs ?? [], stop) } };
    setChanges(next);
    return next;
  };
  const apply = () => {
    // Remembered before formatting, which can move the focus away.
    const field = document.activeElement as HTMLElement | null;
    formatText(takeStop());
    // An edited text takes the focus to be formatted.
    requestAnimationFrame(() => field?.focus());
  };
  const View = VIEWS[tab];
  return (
    <Dialog title="Text" width={500} onOk={() => formatText(takeStop())} apply={apply}>
      <TabStrip
        tabs={TABS}
        value={tab}
        onChange={to => {
          // Must come before the tab changes: the next tab gets the same ref, but the typed
          // position is no longer on show.
          takeStop();
          setTab(to);
        }}
      />
      <div class="text-dialog">
        <View look={look} set={set} typedStop={typedStop} />
      </div>
    </Dialog>
  );
}

registerDialog('textDialog', TextDialog, { keepsTyping: true });

def('textDialog', {
  label: 'Text...',
  icon: 'text',
  keys: 'F11',
  keepsTyping: true,
  run: (tab: TabId = 'font') => store.openDialog('textDialog', { tab }),
});

def('paragraphDialog', {
  label: 'Paragraph...',
  icon: 'alignLeft',
  keepsTyping: true,
  run: () => store.openDialog('textDialog', { tab: 'para' }),
});
