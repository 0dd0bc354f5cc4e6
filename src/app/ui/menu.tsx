import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import type { MenuItem } from '../core/types/index.ts';
import { C, run } from './commands.ts';
import { Icon } from './icon.tsx';
import { menuKey } from './menu-keys.ts';
import { closeMenu, dismissMenu, flagValue, isDisabled } from './menu-state.ts';
import { offSubject } from './off-subject.ts';
import { useSerial } from './serial.ts';
import { shownKeys } from './shown-keys.ts';
import { useWayToSubmenu } from './way-to-submenu.ts';
import './menu.css';

const EDGE = 4;

function isChecked(item: MenuItem): boolean | undefined {
  if (item.checked !== undefined) return Boolean(flagValue(item.checked));
  const test = item.cmd && item.arg === undefined ? C[item.cmd]?.checked : undefined;
  return test?.();
}

export interface MenuProps {
  items: readonly MenuItem[];
  /** Window pixels. */
  x: number;
  y: number;
  /** Where the menu may end instead when it has no room below `y`. */
  above?: number;
  /** The right edge of the control that it hangs from. */
  right?: number;
  /** What the control or the entry that it hangs from is called. */
  label?: string;
  /** 0 for the menu itself, 1 for its submenus and so on. */
  depth?: number;
  /** The left edge of the menu that this one hangs from. */
  parentLeft?: number;
  /** Closes the whole menu. */
  close: () => void;
}

export function Menu({ items, x, y, above, right, label, depth = 0, parentLeft, close }: MenuProps) {
  const root = useRef<HTMLDivElement>(null);
  const [at, setAt] = useState(-1);
  const [sub, setSub] = useState<{ index: number; x: number; y: number; left: number } | null>(null);

  useLayoutEffect(() => {
    const menu = root.current!;
    const place = () => {
      const { width, height } = menu.getBoundingClientRect();
      let left = x;
      if (x + width > window.innerWidth - EDGE) {
        left = parentLeft === undefined ? window.innerWidth - width - EDGE : parentLeft - width + 2;
      }
      let top = y;
      if (y + height > window.innerHeight - EDGE) {
        top = above !== undefined && above - height >= EDGE ? above - height : window.innerHeight - height - EDGE;
      }
      top = Math.max(EDGE, top);
      // Colours, styles and themes are chosen with an eye on the shapes.
      const isPicker = items.some(item => item.render || item.preview);
      if (right !== undefined && isPicker) left = offSubject({ left, top, width, height }, x, right);
      // A window that has shrunk may end before the control does.
      left = Math.min(left, window.innerWidth - width - EDGE);
      menu.style.left = `${Math.max(EDGE, left)}px`;
      menu.style.top = `${top}px`;
    };
    place();
    const placeAnew = () => {
      // It would stay where the menu was.
      setSub(null);
      place();
    };
    addEventListener('resize', placeAnew);
    return () => removeEventListener('resize', placeAnew);
  }, [x, y, above, right, items, parentLeft]);

  // Among a hundred pages, people look for the neighbours of the one that they are on.
  useLayoutEffect(() => {
    root.current!.querySelector(':scope > [aria-checked=true]')?.scrollIntoView({ block: 'center' });
  }, []);

  const way = useWayToSubmenu(root);

  const enter = (index: number, element: HTMLElement | null, open: boolean) => {
    way.end();
    setAt(index);
    const item = items[index];
    item?.preview?.();
    if (open && item?.sub && element && !isDisabled(item)) {
      const box = element.getBoundingClientRect();
      setSub({ index, x: box.right - 2, y: box.top - 4, left: root.current!.getBoundingClientRect().left });
    } else setSub(null);
  };

  const activate = (item: MenuItem, index: number, element: HTMLElement) => {
    if (isDisabled(item)) return;
    if (item.sub) return enter(index, element, true);
    item.endPreview?.();
    close();
    if (item.action) item.action();
    else if (item.cmd) run(item.cmd, item.arg);
  };

  const open = sub && items[sub.index]?.sub;
  const drawn = items.map((item, index) => {
    if (item.sep) return <hr key={index} class="menu-sep" />;
    if (item.header !== undefined) {
      return (
        <div key={index} class="menu-header" role="presentation">
          {item.header}
        </div>
      );
    }
    if (item.render) {
      return (
        <div
          key={index}
          class="menu-custom"
          data-testid={item.testid}
          onPointerMove={event => way.unlessOnIt(event, () => enter(-1, null, false))}
          onFocusIn={() => enter(-1, null, false)}
        >
          {item.render()}
        </div>
      );
    }
    const checked = isChecked(item);
    return (
      <MenuRow
        key={index}
        item={item}
        checked={checked}
        on={index === at}
        expanded={sub?.index === index}
        onPoint={(element, event) => way.unlessOnIt(event, () => enter(index, element, true))}
        onFocus={element => enter(index, element, false)}
        onActivate={element => activate(item, index, element)}
      />
    );
  });
  const asides = drawn.filter((_, i) => items[i]!.aside);
  const entries = drawn.filter((_, i) => !items[i]!.aside);
  return (
    <>
      <div
        ref={root}
        class="menu"
        role={asides.length > 0 ? undefined : 'menu'}
        aria-label={asides.length > 0 ? undefined : label}
        tabIndex={-1}
        data-depth={depth}
        // Neither a press nor the focus ring takes the focus from the text or the field that the menu is for.
        onMouseDown={event => (event.target as Element).closest('input, textarea, select') || event.preventDefault()}
        onContextMenu={event => event.preventDefault()}
        onPointerMove={way.follow}
        onPointerLeave={way.end}
      >
        {asides.length > 0
          ? [...asides, <div key="entries" class="menu-entries" role="menu" children={entries} />]
          : entries}
      </div>
      {open && (
        <Menu
          key={sub.index}
          items={flagValue(open)}
          x={sub.x}
          y={sub.y}
          parentLeft={sub.left}
          label={items[sub.index]!.label}
          depth={depth + 1}
          close={close}
        />
      )}
    </>
  );
}

interface MenuRowProps {
  item: MenuItem;
  checked: boolean | undefined;
  on: boolean;
  expanded: boolean;
  onPoint: (element: HTMLElement, event: PointerEvent) => void;
  onFocus: (element: HTMLElement) => void;
  onActivate: (element: HTMLElement) => void;
}

function MenuRow({ item, checked, on, expanded, onPoint, onFocus, onActivate }: MenuRowProps) {
  const isOver = useRef(false);
  const command = item.cmd ? C[item.cmd] : undefined;
  const icon = checked ? 'check' : (item.icon ?? command?.icon);
  const keys = item.keys ?? (item.arg === undefined ? command?.keys?.split(',')[0] : undefined);
  return (
    <div
      class={on ? 'menu-item on' : 'menu-item'}
      role={checked === undefined ? 'menuitem' : 'menuitemcheckbox'}
      tabIndex={-1}
      aria-checked={checked}
      aria-disabled={isDisabled(item) || undefined}
      aria-haspopup={item.sub ? 'menu' : undefined}
      aria-expanded={item.sub ? expanded : undefined}
      data-off={item.disabled !== undefined && flagValue(item.disabled) ? '' : undefined}
      data-testid={item.testid}
      // A menu that opens or scrolls below a resting pointer doesn't follow it: that moves nothing.
      onPointerMove={event => {
        if (isOver.current && on) return;
        isOver.current = true;
        onPoint(event.currentTarget, event);
      }}
      onPointerLeave={() => {
        isOver.current = false;
        item.endPreview?.();
      }}
      onFocus={event => onFocus(event.currentTarget)}
      onBlur={() => item.endPreview?.()}
      onClick={event => onActivate(event.currentTarget)}
    >
      {item.picture ? (
        <span class="menu-picture" aria-hidden="true">
          {item.picture()}
        </span>
      ) : icon ? (
        <Icon name={icon} size={checked ? 14 : 16} />
      ) : (
        <span />
      )}
      <span class="menu-label">{item.label ?? command?.label ?? item.cmd}</span>
      <span class="menu-keys">{keys && shownKeys(keys)}</span>
      {item.sub && <Icon name="chevronRight" size={12} />}
    </div>
  );
}

/** Draws the window's open menu, and closes it when the user turns to something else. */
export function MenuHost() {
  const menu = useStoreValue(({ menu }) => menu);
  const key = useSerial(menu);
  // At once, or keys that come before the next picture would be for the drawing.
  useLayoutEffect(() => {
    if (!menu) return;
    const onPress = (event: PointerEvent) => {
      if (!(event.target as Element).closest?.('.menu')) dismissMenu();
    };
    const onKey = (event: KeyboardEvent) => {
      // A closed menu is taken off the window a little later, and keys may come before.
      if (store.menu !== menu) return;
      const answer = menuKey(event);
      // A field in the menu reads on Enter what was typed, and is gone once the menu is closed.
      if (answer === 'leave' && event.key === 'Enter') setTimeout(closeMenu);
      else if (answer === 'close' || answer === 'leave') closeMenu();
      if (!answer || answer === 'leave') return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    // The press that opened the menu is still under way.
    const timer = setTimeout(() => addEventListener('pointerdown', onPress, true));
    addEventListener('keydown', onKey, true);
    addEventListener('blur', closeMenu);
    return () => {
      clearTimeout(timer);
      removeEventListener('pointerdown', onPress, true);
      removeEventListener('keydown', onKey, true);
      removeEventListener('blur', closeMenu);
    };
  }, [menu]);
  if (!menu) return null;
  const { items, x, y, above, right, label } = menu;
  return <Menu key={key} items={items} x={x} y={y} above={above} right={right} label={label} close={closeMenu} />;
}
