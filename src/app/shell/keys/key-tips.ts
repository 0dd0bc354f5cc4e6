import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { isCommandKey } from './key-names.ts';

/** What the letters can reach: a control of a tab, or a column or row of them. */
export interface TippedItem {
  t: string;
  kt?: string;
  cmd?: string;
  arg?: unknown;
  items?: readonly TippedItem[];
}

export interface TippedTab {
  id: string;
  kt: string;
  groups: readonly { items: readonly TippedItem[] }[];
}

/** The ribbon's visible tabs in their order. */
export let tippedTabs: () => readonly TippedTab[] = () => [];

export function setTippedTabs(tabs: () => readonly TippedTab[]): void {
  tippedTabs = tabs;
}

/** The letter of the File view. */
const FILE = 'F';

/** The letters typed so far, and the mode that they belong to. */
let typed = { mode: null as string | null, text: '' };

const typedText = () => (typed.mode === store.keyTips ? typed.text : '');

const setMode = (mode: string | null) => store.set('keyTips', mode);

type Tipped = { kt?: string };

/**
 * What the typed letters mean: one of the tips, or to wait for further letters. Where one tip begins another, Enter takes
 * the short one.
 */
function find<T extends Tipped>(tips: readonly T[], text: string, enter: boolean): T | 'wait' | undefined {
  const exact = tips.find(({ kt }) => kt === text);
  const isBegun = tips.some(({ kt }) => kt && kt !== text && kt.startsWith(text));
  if (exact && (enter || !isBegun)) return exact;
  return isBegun ? 'wait' : undefined;
}

const itemsOf = (items: readonly TippedItem[]): TippedItem[] =>
  items.flatMap(item => (item.items ? itemsOf(item.items) : item));

function showTab(tab: TippedTab): void {
  store.tab = tab.id;
  store.ribbonCollapsed = false;
  setMode(tab.id);
}

function showFileView(): void {
  store.backstage = 'home';
  setMode(null);
}

/** Presses the control that carries a tip; one that isn't shown runs its command. */
function press(item: TippedItem): void {
  setMode(null);
  const selector = `.ribbon [data-kt="${CSS.escape(item.kt!)}"]:not(.rb-tabs *)`;
  const element = [...document.querySelectorAll<HTMLElement>(selector)].find(
    found => found.getClientRects().length > 0,
  );
  const control = element?.matches('button, input, label')
    ? element
    : // Of a gallery it shows the choices; the first of them was not asked for.
      (element?.querySelector<HTMLElement>('.gallery [aria-haspopup]') ??
      element?.querySelector<HTMLElement>('button, input, select'));
  if (control) {
    control.click();
    control.focus();
  } else if (item.cmd && ['btn', 'split', 'check'].includes(item.t)) run(item.cmd, item.arg);
}

/** Takes a key while key tips show; gives false for a key that is none of theirs. */
export function keyTipKey(event: KeyboardEvent): boolean {
  const mode = store.keyTips!;
  const { key } = event;
  if (key === 'Escape') {
    typed = { mode: null, text: '' };
    setMode(mode === 'tabs' ? null : 'tabs');
    return true;
  }
  const enter = key === 'Enter' && typedText() !== '';
  if (!enter && (key.length !== 1 || (isCommandKey(event) && !event.altKey))) {
    setMode(null);
    return false;
  }
  const text = typedText() + (enter ? '' : key.toUpperCase());
  typed = { mode, text };
  if (mode === 'tabs' && text === FILE) {
    showFileView();
    return true;
  }
  const tabs = tippedTabs();
  const found =
    mode === 'tabs'
      ? find(tabs, text, enter)
      : find(itemsOf(tabs.find(tab => tab.id === mode)?.groups.flatMap(group => group.items) ?? []), text, enter);
  if (found === 'wait') return true;
  typed = { mode, text: '' };
  if (found) 'groups' in found ? showTab(found) : press(found);
  return true;
}

/** Alt with a letter goes straight to the tab of that letter and shows the letters of its controls. */
export function showTabByKey(key: string): boolean {
  const letter = key.toUpperCase();
  const tab = tippedTabs().find(({ kt }) => kt === letter);
  if (letter === FILE) showFileView();
  else if (tab) showTab(tab);
  return letter === FILE || tab !== undefined;
}
