import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { joinSelected } from '../../canvas/tools/join-shapes.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { store } from '../../core/store/store.ts';
import type { Master, ResolvedTheme } from '../../core/types/index.ts';
import { TYPING_PAUSE } from '../../ui/list-box.tsx';
import { freePlace } from '../../ui/view-area.ts';
import { masterMenu } from './master-menu.ts';
import { masterPicture } from './master-picture.tsx';
import { pressMaster } from './stencil-press.ts';

/** Calls back once when an element comes near the visible part of the list. */
export type WatchSight = (element: Element, seen: () => void) => () => void;

export interface MasterTileProps {
  master: Master;
  theme: ResolvedTheme;
  selected: boolean;
  /** Whether Tab stops here. */
  isStop: boolean;
  /** In sight from the start. */
  atOnce: boolean;
  watchSight: WatchSight;
}

const NEIGHBOURS: Record<string, 'nextElementSibling' | 'previousElementSibling' | undefined> = {
  ArrowDown: 'nextElementSibling',
  ArrowRight: 'nextElementSibling',
  ArrowUp: 'previousElementSibling',
  ArrowLeft: 'previousElementSibling',
};

const ENDS: Record<string, 'firstElementChild' | 'lastElementChild' | undefined> = {
  Home: 'firstElementChild',
  End: 'lastElementChild',
};

/** As many letters of a word fit beside its picture; longer ones are written smaller, down to a limit, and stay whole. */
const WHOLE = 11.5;
const SMALLEST = 0.76;

const fitOf = (name: string): number => {
  const longest = Math.max(...name.split(/[\s/-]+/).map(word => word.length));
  return Math.min(1, Math.max(SMALLEST, WHOLE / longest));
};

/** What is typed after a master was placed is its shape's text. */
let isForShape = false;

/** Places a master near the middle of the view, or a connector between the selected shapes. */
function place(master: Master): void {
  isForShape = true;
  store.set('quickMaster', master.id);
  if (master.kind !== 'line' || !joinSelected(master))
    dropMaster(master, freePlace({ ...master, ...sizeOnPage(master, store.docPage) }));
}

/** What was typed to find a master, in one go. */
let typed = { text: '', time: 0 };

/** Goes to the next master of the list whose name begins with what is typed, or at least with its last letter. */
function goToTyped(tile: HTMLElement, { key, timeStamp }: KeyboardEvent): void {
  const letter = key.toLowerCase();
  const text = (isWord(timeStamp) ? typed.text : '') + letter;
  typed = { text, time: timeStamp };
  const tiles = [...tile.parentElement!.children] as HTMLElement[];
  const at = tiles.indexOf(tile);
  const order = [...tiles.slice(at + 1), ...tiles.slice(0, at + 1)];
  if (text.length > 1 && begins(tile, text)) return;
  (order.find(other => begins(other, text)) ?? order.find(other => begins(other, letter)))?.focus();
}

const begins = (tile: HTMLElement, text: string) => tile.ariaLabel!.toLowerCase().startsWith(text);

const isWord = (time: number) => !!typed.text && time - typed.time < TYPING_PAUSE;

/** A blank right after a word belongs to what is typed, and places nothing. */
const isBlankInText = ({ key, timeStamp }: KeyboardEvent) =>
  key === ' ' && !isForShape && isWord(timeStamp) && typed.text.length > 1;

function onKeyDown(event: KeyboardEvent & { currentTarget: HTMLElement }, master: Master): void {
  const { key, currentTarget: tile } = event;
  const neighbour = NEIGHBOURS[key];
  if (event.ctrlKey || event.altKey || event.metaKey) return;
  const end = ENDS[key];
  if (key.length > 1 && key !== 'Shift') typed.text = '';
  if (neighbour) (tile[neighbour] as HTMLElement | null)?.focus();
  else if (end) (tile.parentElement![end] as HTMLElement).focus();
  else if (isBlankInText(event)) typed = { text: `${typed.text} `, time: event.timeStamp };
  else if (key === 'Enter' || key === ' ') place(master);
  else if (key.length === 1 && !isForShape) goToTyped(tile, event);
  else if (key === 'ContextMenu' || (key === 'F10' && event.shiftKey)) {
    const { left, bottom } = tile.getBoundingClientRect();
    masterMenu(master, left + 8, bottom);
  } else return;
  event.preventDefault();
  event.stopPropagation();
}

/** One master of the list. Its picture is drawn when it comes in sight. */
export function MasterTile({ master, theme, selected, isStop, atOnce, watchSight }: MasterTileProps) {
  const tile = useRef<HTMLDivElement>(null);
  const [isSeen, setSeen] = useState(atOnce);
  useLayoutEffect(() => (isSeen ? undefined : watchSight(tile.current!, () => setSeen(true))), [isSeen]);
  const { name, prompt } = master;
  return (
    <div
      ref={tile}
      class="master"
      role="option"
      aria-selected={selected}
      aria-label={name}
      title={prompt ? `${name}\n${prompt}` : name}
      tabIndex={isStop ? 0 : -1}
      data-testid={`master-${master.id}`}
      onPointerDown={event =>
        event.button === 0 && pressMaster(event, master, event.currentTarget.querySelector('.master-picture > svg'))
      }
      onDblClick={() => place(master)}
      onFocus={() => {
        isForShape = false;
      }}
      onKeyDown={event => onKeyDown(event, master)}
      onContextMenu={event => {
        event.preventDefault();
        event.stopPropagation();
        // The context-menu key is dealt with when it is pressed.
        if (!('pointerType' in event && event.pointerType === '')) masterMenu(master, event.clientX, event.clientY);
      }}
    >
      <span class="master-picture" aria-hidden="true">
        {isSeen && masterPicture(master, theme)}
      </span>
      <span class="master-text">
        <span class="master-name" style={{ '--fit': fitOf(name) }}>
          {name}
        </span>
        <span class="master-prompt">{prompt}</span>
      </span>
    </div>
  );
}
