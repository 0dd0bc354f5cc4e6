/*
 * Builds the pane for formatting shapes and registers it, so that importing the module is enough
 * to make it available. The open tab isn't local state but lives in the store under
 * `panes.format`, where clicks and arrow keys write it and other code can choose a tab. Each tab
 * asks `shownLook` for the look to display and passes the relevant part to its section. Without a
 * primary shape there is only a hint.
 */
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { Icon } from '../../ui/icon.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import { EffectsTab } from './effects-tab.tsx';
import { FillSection } from './fill-section.tsx';
import { LineSection } from './line-section.tsx';
import { shownLook } from './shown-look.ts';
import { TextBoxTab } from './text-box-tab.tsx';

/**
 * Each entry holds the id, the tip and the icon. The arrow keys follow this order too.
 */
const TABS = [
  ['fill', 'Fill & Line', 'fill'],
  ['effects', 'Effects', 'effects'],
  ['text', 'Text Box', 'textBox'],
] as const;
type Tab = (typeof TABS)[number][0];

/**
 * The store may hold a boolean or the name of a section without a tab of its own. With true or
 * 'line' the first tab shows, as it contains the line controls.
 */
const tabOf = (section: boolean | string): Tab => (section === 'effects' || section === 'text' ? section : 'fill');

function FormatShapePane() {
  const tab = useStoreValue(({ panes }) => tabOf(panes.format));
  const hasShape = useStoreValue(store => store.primary !== undefined);
  return (
    <TaskPane id="format" title="Format Shape">
      {!hasShape && <p class="pane-hint">Select a shape to format it.</p>}
      {hasShape && (
        <div class="format-pane">
          <Tabs current={tab} />
          {tab === 'fill' && <FillAndLine />}
          {tab === 'effects' && <Effects />}
          {tab === 'text' && <TextBox />}
        </div>
      )}
    </TaskPane>
  );
}

/** The arrow keys go from one tab to the next. */
function Tabs({ current }: { current: Tab }) {
  const onKeyDown = (event: KeyboardEvent) => {
    // Other keys give undefined and pass through untouched.
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    // Arrow keys also move shapes, so they must not travel on from here.
    event.stopPropagation();
    // Adding the length keeps the index from going negative: from the first of three tabs, left
    // gives (0 - 1 + 3) % 3 = 2, the last.
    const at = (TABS.findIndex(([id]) => id === current) + step + TABS.length) % TABS.length;
    // The buttons are drawn from `TABS`, so the same index fits both. Focus has to be moved by
    // hand because only the current tab is a Tab stop.
    (event.currentTarget as Element).querySelectorAll('button')[at]!.focus();
    store.setPane('format', TABS[at]![0]);
  };
  return (
    <div class="format-tabs" role="tablist" onKeyDown={onKeyDown}>
      {TABS.map(([id, tip, icon]) => (
        <button
          type="button"
          key={id}
          role="tab"
          title={tip}
          aria-label={tip}
          aria-selected={id === current}
          tabIndex={id === current ? 0 : -1}
          onClick={() => store.setPane('format', id)}
        >
          <Icon name={icon} size={18} />
        </button>
      ))}
    </div>
  );
}

/**
 * The two looks are asked for separately, so one section can show without the other.
 */
function FillAndLine() {
  const filled = useStoreValue(store => shownLook(store, 'fill'));
  const lined = useStoreValue(store => shownLook(store, 'line'));
  return (
    <>
      {filled && <FillSection fill={filled.fill} />}
      {lined && <LineSection line={lined.line} />}
    </>
  );
}

function Effects() {
  // Effects are read from the look that is found for lines.
  const look = useStoreValue(store => shownLook(store, 'line'));
  return look ? <EffectsTab effects={look.effects} /> : null;
}

function TextBox() {
  const look = useStoreValue(store => shownLook(store, 'text'));
  return look ? <TextBoxTab block={look.block} /> : null;
}

// The id must be the one used for `TaskPane` and for `setPane`.
registerPane({ id: 'format', title: 'Format', icon: 'palette', view: FormatShapePane });
