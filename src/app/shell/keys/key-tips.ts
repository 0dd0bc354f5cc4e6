import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { enterMenu } from '../../ui/menu-keys.ts';
import { CONTROLS } from '../../ui/neighbour.ts';
import { say } from '../../ui/say.ts';
import { isCommandKey } from './key-names.ts';

/** What the letters can reach: a control of a tab, or a column or row of them. */
export interface TippedItem {
  t: string;
  kt?: string;
  cmd?: string;
  arg?: unknown;
  items?: readonly TippedItem[];
}

interface TippedGroup {
  id: string;
  items: readonly TippedItem[];
}

export interface TippedTab {
  id: string;
  kt: string;
  groups: readonly TippedGroup[];
}

/** The ribbon's visible tabs in their order. */
let tippedTabs: () => readonly TippedTab[] = () => [];

export function setTippedTabs(tabs: () => readonly TippedTab[]): void {
  tippedTabs = tabs;
}

/** The letters that open a group for which the window has no room: "Z" and its place in its tab. */
export function groupTip(group: TippedGroup): string {
  const groups = tippedTabs().find(({ groups }) => groups.includes(group))?.groups ?? [];
  return `Z${groups.indexOf(group) + 1}`;
}

const closedGroup = ({ id }: TippedGroup) =>
  document.querySelector<HTMLElement>(`.ribbon .collapsed[data-group="${CSS.escape(id)}"] > [aria-expanded="false"]`);

/** The letter of the File view. */
const FILE = 'F';

/** The letters typed so far, and the mode that they belong to. */
let typed = { mode: null as string | null, text: '' };

export const typedText = () => (typed.mode === store.keyTips ? typed.text : '');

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

/** A colour's own half of its button gives the last one again; who presses letters wants to choose. */
const isColor = ({ t, arg }: TippedItem) => t === 'split' && arg !== undefined;

function controlOf(item: TippedItem): HTMLElement | null | undefined {
  const selector = `.ribbon [data-kt="${CSS.escape(item.kt!)}"]:not(.rb-tabs *)`;
  const element = [...document.querySelectorAll<HTMLElement>(selector)].find(
    found => found.getClientRects().length > 0,
  );
  if (element?.matches('button, input, label')) return element;
  if (isColor(item)) return element?.querySelector<HTMLElement>('[aria-haspopup]');
  // Of a gallery it shows the choices; the first of them was not asked for.
  return (
    element?.querySelector<HTMLElement>('.gallery [aria-haspopup]') ??
    element?.querySelector<HTMLElement>('button, input, select')
  );
}

/** Presses the control that carries a tip. One without room runs its command, or is pressed in its opened group. */
function press(item: TippedItem, group: TippedGroup): void {
  const control = controlOf(item);
  const opener = closedGroup(group);
  setMode(null);
  if (control) {
    control.click();
    if (control.ariaHasPopup === 'menu') enterMenu();
    // What a button does is for the drawing or its text, which keep the keys.
    if (control.matches('input:not([type="checkbox"]), select')) control.focus();
  } else if (item.cmd && ['btn', 'split', 'check'].includes(item.t) && !(opener && isColor(item)))
    run(item.cmd, item.arg);
  else if (opener) {
    opener.click();
    // The group is drawn after this turn.
    setTimeout(() => controlOf(item) && press(item, group));
  }
}

/** Takes a letter for a tab or the File view. */
function tabLetter(text: string, enter: boolean): 'wait' | undefined {
  if (text === FILE) showFileView();
  else {
    const found = find(tippedTabs(), text, enter);
    if (found === 'wait') return found;
    if (found) showTab(found);
  }
  return undefined;
}

/** Takes a letter for a control of the tab whose tips show, or for a group without room. */
function controlLetter(tab: TippedTab | undefined, text: string, enter: boolean): 'wait' | undefined {
  const groups = tab?.groups ?? [];
  const tips = groups.flatMap(group => [
    ...itemsOf(group.items).map(item => ({ kt: item.kt, group, item })),
    ...(closedGroup(group) ? [{ kt: groupTip(group), group, item: undefined }] : []),
  ]);
  const found = find(tips, text, enter);
  if (found === 'wait') return found;
  if (found?.item) press(found.item, found.group);
  // The letters of its controls show next.
  else if (found) {
    const opener = closedGroup(found.group)!;
    opener.click();
    say(`${opener.ariaLabel} opened`);
  }
  return undefined;
}

/** The arrow keys and Tab go on in the ribbon where the letters show, in a group that was just opened if there is one. */
function goIntoRibbon(mode: string): boolean {
  const first = (area: string) => document.querySelector<HTMLElement>(`${area} :is(${CONTROLS})`);
  const control =
    mode === 'tabs'
      ? document.querySelector<HTMLElement>('.rb-tabs .rb-tab.active')
      : (first('.rb-popup') ?? first('.rb-body'));
  control?.focus();
  return control !== null;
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
    return /^(Arrow|Tab$)/.test(key) && !isCommandKey(event) && goIntoRibbon(mode);
  }
  const text = typedText() + (enter ? '' : key.toUpperCase());
  typed = { mode, text };
  const answer =
    mode === 'tabs'
      ? tabLetter(text, enter)
      : controlLetter(
          tippedTabs().find(tab => tab.id === mode),
          text,
          enter,
        );
  if (!answer) typed = { mode, text: '' };
  // Only the tips that begin so still show.
  store.emit();
  return true;
}

/** Alt with a letter goes straight to the tab of that letter and shows the letters of its controls. */
export function showTabByKey(letter: string): boolean {
  const tab = tippedTabs().find(({ kt }) => kt === letter);
  if (letter === FILE) showFileView();
  else if (tab) showTab(tab);
  return letter === FILE || tab !== undefined;
}
