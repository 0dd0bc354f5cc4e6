import { type ButtonHTMLAttributes, type ComponentChildren, createContext } from 'preact';
import { useContext, useEffect, useRef, useState } from 'preact/hooks';
import { store } from '../core/store/store.ts';
import type { MenuItem } from '../core/types/index.ts';
import './gallery.css';
import { Icon } from './icon.tsx';
import { closeMenu, openMenu } from './menu-state.ts';
import { px } from './px.ts';

export interface GalleryItem {
  id: string;
  /** The tooltip, and the name for screen readers. */
  label: string;
  /** Draws the picture. */
  render: () => ComponentChildren;
  apply: () => void;
  /** Shows on the page what `apply` would do, by setting the store's `liveDoc`. */
  preview?: () => void;
  /** The context menu. */
  menu?: MenuItem[];
  /** The current choice. */
  selected?: boolean;
  /** A caption under which the popup gathers items. */
  group?: string;
}

/** What a crowded ribbon group asks of its galleries: half of the columns, or some columns less. */
export interface GalleryFit {
  compact: boolean;
  cut: number;
}

export const GalleryFit = createContext<GalleryFit>({ compact: false, cut: 0 });

export const galleryColumns = (inlineCols: number, { compact, cut }: GalleryFit): number =>
  compact ? Math.max(2, Math.ceil(inlineCols / 2)) : Math.max(3, inlineCols - cut);

/** Takes back what a choice under the pointer shows on the page. */
export function endPreview(): void {
  if (store.liveDoc) store.set('liveDoc', null);
}

interface ItemProps {
  item: GalleryItem;
  width: number;
  height: number;
  tabIndex?: number;
  /** In a menu it is an entry, in a row one of several options. */
  inMenu?: boolean;
  disabled?: boolean;
  onPick: () => void;
}

function Item({ item, width, height, tabIndex, inMenu, disabled, onPick }: ItemProps) {
  const isOver = useRef(false);
  const preview = () => {
    if (store.settings.livePreview) item.preview?.();
  };
  return (
    <button
      type="button"
      class={item.selected ? 'gallery-item selected' : 'gallery-item'}
      title={item.label}
      aria-label={item.label}
      {...(inMenu
        ? { role: 'menuitemradio', 'aria-checked': item.selected ?? false }
        : { role: 'option', 'aria-selected': item.selected ?? false })}
      tabIndex={tabIndex}
      disabled={disabled}
      data-id={item.id}
      style={{ width: px(width), height: px(height) }}
      // A popup may open with an item under the pointer: only a pointer that moves there means it.
      onPointerMove={() => {
        if (!isOver.current) preview();
        isOver.current = true;
      }}
      onPointerLeave={() => {
        isOver.current = false;
      }}
      onFocus={event => event.currentTarget.matches(':focus-visible') && preview()}
      onBlur={endPreview}
      onClick={() => {
        endPreview();
        onPick();
      }}
      onContextMenu={event => {
        if (!item.menu) return;
        event.preventDefault();
        event.stopPropagation();
        endPreview();
        openMenu(item.menu, { x: event.clientX, y: event.clientY });
      }}
    >
      {item.render()}
    </button>
  );
}

export interface GalleryProps {
  /** What the choices are, for screen readers. */
  label: string;
  items: readonly GalleryItem[];
  /** Pixels. */
  itemW: number;
  itemH: number;
  inlineCols: number;
  /** Columns of the popup, `inlineCols` when missing. */
  popCols?: number;
  /** Entries below the popup's items. */
  footer?: MenuItem[];
  testid?: string;
  /** There is nothing that a choice could change. */
  disabled?: boolean;
}

/** One row of choices, with buttons for the other rows and for a popup of all. */
export function Gallery({ label, items, itemW, itemH, inlineCols, popCols, footer, testid, disabled }: GalleryProps) {
  const root = useRef<HTMLDivElement>(null);
  const [wanted, setRow] = useState(0);
  const columns = galleryColumns(inlineCols, useContext(GalleryFit));
  const rows = Math.max(1, Math.ceil(items.length / columns));
  const row = Math.min(wanted, rows - 1);
  // The pointer doesn't leave a row that is taken away from under it.
  useEffect(() => endPreview, []);

  const openAll = () => {
    const { left: x, top: y, right } = root.current!.getBoundingClientRect();
    const all = () => (
      <GalleryPopup
        label={label}
        items={items}
        cols={popCols ?? inlineCols}
        itemW={itemW}
        itemH={itemH}
        onEnd={endPreview}
      />
    );
    openMenu([{ render: all }, ...(footer?.length ? [{ sep: true }, ...footer] : [])], { x, y, right }, label);
  };
  const step = (label: string, icon: string, onClick: () => void, more?: ButtonHTMLAttributes) => (
    <button type="button" title={label} aria-label={label} onClick={onClick} {...more}>
      <Icon name={icon} size={10} />
    </button>
  );
  const more = { 'aria-haspopup': 'menu', 'data-testid': testid && `${testid}-more`, disabled } as const;
  return (
    <div ref={root} class="gallery" data-testid={testid}>
      <div
        class="gallery-row"
        role="listbox"
        aria-label={label}
        aria-orientation="horizontal"
        onPointerLeave={endPreview}
        onKeyDown={moveInRow}
      >
        {items.slice(row * columns, (row + 1) * columns).map((item, index) => (
          <Item
            key={item.id}
            item={item}
            width={itemW}
            height={itemH}
            tabIndex={index === 0 ? 0 : -1}
            disabled={disabled}
            onPick={item.apply}
          />
        ))}
      </div>
      <div class="gallery-steps">
        {step('Previous row', 'chevronUp', () => setRow(row - 1), { disabled: row === 0 })}
        {step('Next row', 'chevronDown', () => setRow(row + 1), { disabled: row >= rows - 1 })}
        {step(`All ${label}`, 'galleryMore', openAll, more)}
      </div>
    </div>
  );
}

/** The arrow keys go from item to item; the row is one stop of the Tab key. */
function moveInRow(event: KeyboardEvent): void {
  const to = { ArrowRight: 'nextElementSibling', ArrowLeft: 'previousElementSibling' } as const;
  const way = to[event.key as keyof typeof to];
  if (!way) return;
  event.preventDefault();
  event.stopPropagation();
  (document.activeElement?.[way] as HTMLElement | null)?.focus();
}

export interface GalleryPopupProps {
  label: string;
  items: readonly GalleryItem[];
  cols: number;
  itemW: number;
  itemH: number;
  /** Drops what the item under the pointer shows on the page. */
  onEnd: () => void;
}

/** All items of a gallery in a menu, gathered under the captions of their groups. */
function GalleryPopup({ label, items, cols, itemW, itemH, onEnd }: GalleryPopupProps) {
  const groups = new Map<string, GalleryItem[]>();
  for (const item of items) {
    const caption = item.group ?? '';
    groups.set(caption, [...(groups.get(caption) ?? []), item]);
  }
  const height = Math.min(itemH, Math.round(itemW * 0.9));
  return (
    <div class="gallery-popup" onPointerLeave={onEnd}>
      {[...groups].map(([caption, members]) => (
        <div key={caption} role="group" aria-label={caption || label}>
          {caption && <div class="menu-header">{caption}</div>}
          <div class="gallery-grid" style={{ gridTemplateColumns: `repeat(${cols}, ${itemW}px)` }}>
            {members.map(item => (
              <Item
                key={item.id}
                item={item}
                width={itemW}
                height={height}
                tabIndex={-1}
                inMenu
                onPick={() => {
                  onEnd();
                  closeMenu();
                  item.apply();
                }}
              />
            ))}
          </div>
        </div>
      ))}
    </div>
  );
}
