/*
 * Draws the strip of items at the bottom of the window from a table with one component for each
 * item id. STATUS_ITEMS gives their order and labels, and the ids that are hidden are left out.
 * The items read the store through hooks of their own, and their clicks lead to commands, a dialog
 * or a pane. The context menu switches items on and off; the list of hidden ones is read again
 * after each switch and when another window changes the storage.
 */
import type { ComponentChildren, JSX } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import type { MenuItem } from '../core/types/index.ts';
import { zoomTo } from '../core/view/viewport.ts';
import { recorder } from '../shell/macros/recorder.ts';
import { checkedLanguage } from '../speller/checked-texts.ts';
import { run } from '../ui/commands.ts';
import { Icon } from '../ui/icon.tsx';
import { openMenu } from '../ui/menu-state.ts';
import { shownKeys } from '../ui/shown-keys.ts';
import './status-bar.css';
import {
  hiddenItems,
  layerText,
  pageText,
  pointsText,
  STATUS_ITEMS,
  type StatusItem,
  sizeText,
  sliderToZoom,
  toggleItem,
  zoomToSlider,
} from './status-items.ts';

/**
 * These are rendered as components, not called as functions, so the hooks in them belong to the
 * item and come and go with it. An item may give null when it has nothing to show; its surrounding
 * div stays.
 */
const ITEMS: Readonly<Record<StatusItem, () => JSX.Element | null>> = {
  page: () => (
    <StatusButton title="Page number" onClick={() => store.openDialog('pageSetup', { tab: 'props' })}>
      {useStoreValue(pageText)}
    </StatusButton>
  ),
  size: SizeItem,
  layer: LayerItem,
  language: LanguageItem,
  macro: MacroItem,
  present: () => (
    <StatusButton title="Presentation Mode (F5)" onClick={() => run('presentation')}>
      <Icon name="presentation" size={16} />
    </StatusButton>
  ),
  zoomSlider: ZoomSlider,
  zoom: () => (
    <StatusButton title="Zoom" wide onClick={() => run('zoomDialog')}>
      {useStoreValue(store => Math.round(store.zoom * 100))}%
    </StatusButton>
  ),
  fit: () => (
    <StatusButton title={shownKeys('Fit page to current window (Ctrl+Shift+W)')} onClick={() => run('fitWindow')}>
      <Icon name="fitWindow" size={16} />
    </StatusButton>
  ),
  windows: () => (
    <StatusButton title="Switch Windows" onClick={() => run('switchWindowsCmd')}>
      <Icon name="switchWindows" size={16} />
    </StatusButton>
  ),
};

/** The strip along the bottom of the window. */
export function StatusBar() {
  // Only an explicit false hides the bar; a setting that is missing counts as shown.
  const shown = useStoreValue(store => store.settings.showStatusBar !== false);
  const [hidden, setHidden] = useState(hiddenItems);
  // The browser sends `storage` only to the other windows of the same origin, so this follows
  // their changes, and a switch made here has to update the state itself.
  useEffect(() => {
    const follow = () => setHidden(hiddenItems());
    addEventListener('storage', follow);
    return () => removeEventListener('storage', follow);
  }, []);
  // Stands after the hooks, which must run in the same order at each render, whether the bar is
  // shown or not.
  if (!shown) return null;

  const customize = (event: MouseEvent) => {
    event.preventDefault();
    // Goes through all items, not just the visible ones, so that a hidden one can be brought back.
    const items = Object.entries(STATUS_ITEMS).map(
      ([id, label]): MenuItem => ({
        label,
        checked: !hidden.includes(id as StatusItem),
        action: () => {
          // The switch comes first, since hiddenItems is then asked for the new list.
          toggleItem(id as StatusItem);
          setHidden(hiddenItems());
        },
      }),
    );
    openMenu([{ header: 'Customize Status Bar' }, ...items], { x: event.clientX, y: event.clientY });
  };
  return (
    <footer class="statusbar" onContextMenu={customize}>
      {(Object.keys(STATUS_ITEMS) as StatusItem[])
        .filter(id => !hidden.includes(id))
        .map(id => {
          // The capital letter matters: JSX would take a lower-case name for an HTML tag.
          const Item = ITEMS[id];
          return (
            <div key={id} class={`status-item status-${id}`} data-testid={`status-${id}`}>
              <Item />
            </div>
          );
        })}
    </footer>
  );
}

interface StatusButtonProps {
  title: string;
  /** Keeps its width while the text changes. */
  wide?: boolean;
  onClick: () => void;
  children: ComponentChildren;
}

function StatusButton({ title, wide, onClick, children }: StatusButtonProps) {
  return (
    <button type="button" class={wide ? 'status-button wide' : 'status-button'} title={title} onClick={onClick}>
      {children}
    </button>
  );
}

/**
 * The text is empty when there is no size to show, and then the button is left out. The hook runs
 * before that test, so its place in the order is kept.
 */
function SizeItem() {
  const text = useStoreValue(sizeText);
  if (!text) return null;
  return (
    <StatusButton title="Size & Position" onClick={() => store.setPane('sizePos', true)}>
      {text}
    </StatusButton>
  );
}

function LayerItem() {
  const text = useStoreValue(layerText);
  if (!text) return null;
  return (
    <StatusButton title="New shapes go onto this layer" onClick={() => run('layerProperties')}>
      {text}
    </StatusButton>
  );
}

function LanguageItem() {
  // One place serves three texts: a status message goes before the text about points, and the
  // language shows only when both are empty.
  const status = useStoreValue(store => store.status || shownKeys(pointsText(store)));
  const language = useStoreValue(checkedLanguage);
  if (status) return <span class="status-text">{status}</span>;
  return (
    <StatusButton title="Language" onClick={() => run('language')}>
      {language}
    </StatusButton>
  );
}

function MacroItem() {
  // null stands for no recording. The test below compares with null and not for truth, so that a
  // recording with an empty name could still be stopped.
  const name = useStoreValue(() => (recorder.on ? recorder.name : null));
  if (name === null) {
    return (
      <StatusButton title="Record a macro" onClick={() => run('recordMacro')}>
        <Icon name="record" size={14} />
      </StatusButton>
    );
  }
  return (
    <StatusButton title={`Recording ${name}. Click to stop recording.`} onClick={() => run('stopRecording')}>
      <Icon name="stop" size={14} class="recording" />
    </StatusButton>
  );
}

/**
 * A factor, not an amount, so that a step in and a step out cancel each other: 100% goes to 110%
 * and back to 100%.
 */
const ZOOM_STEP = 1.1;

/** An arrow key does as much as a press on the buttons beside the slider; its own step is for the pointer. */
function zoomByKey(event: KeyboardEvent): void {
  // Other keys, such as Home and End, return before preventDefault and keep what the browser does
  // with them, which arrives through onInput.
  const forwards = event.key === 'ArrowRight' || event.key === 'ArrowUp';
  if (!forwards && event.key !== 'ArrowLeft' && event.key !== 'ArrowDown') return;
  // Without this the slider would also move by its own step of 0.1 and set the zoom a second time
  // through onInput.
  event.preventDefault();
  zoomTo(forwards ? store.zoom * ZOOM_STEP : store.zoom / ZOOM_STEP);
}

function ZoomSlider() {
  const zoom = useStoreValue(store => store.zoom);
  // The slider counts places from 0 to 100, not zoom. zoomToSlider sets the thumb and sliderToZoom
  // reads it, so the two must stay inverse to each other, or the thumb would jump away from the
  // pointer during a drag.
  const place = zoomToSlider(zoom);
  return (
    <div class="zoom-slider">
      <button
        type="button"
        class="status-button"
        title="Zoom Out"
        aria-label="Zoom Out"
        onClick={() => zoomTo(store.zoom / ZOOM_STEP)}
      >
        <Icon name="minus" size={14} />
      </button>
      <input
        type="range"
        class="slider"
        min="0"
        max="100"
        step="0.1"
        value={place}
        aria-label="Zoom"
        aria-valuetext={`${Math.round(zoom * 100)}%`}
        data-testid="zoom-slider"
        onInput={event => zoomTo(sliderToZoom(event.currentTarget.valueAsNumber))}
        onKeyDown={zoomByKey}
      />
      <button
        type="button"
        class="status-button"
        title="Zoom In"
        aria-label="Zoom In"
        onClick={() => zoomTo(store.zoom * ZOOM_STEP)}
      >
        <Icon name="plus" size={14} />
      </button>
    </div>
  );
}
