/*
 * Draws two groups of formatting controls as one entry of a menu. The font boxes start from the
 * text look of the primary shape and pass a pick to run as the argument of a command. The plain
 * buttons take their label, icon and state from the command table, while the drop-downs build a
 * list of entries and open it as a menu at the button. Nothing is drawn without a primary shape.
 */
import { store } from '../../core/store/store.ts';
import { lookWithText } from '../../core/style/text-style.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { colorMenu } from '../../ui/color-grid.tsx';
import { C, enabled, run } from '../../ui/commands.ts';
import { FontBox, FontSizeBox } from '../../ui/font-box.tsx';
import { FONT_SIZES } from '../../ui/font-size.ts';
import { Icon } from '../../ui/icon.tsx';
import { closeMenu, openMenu } from '../../ui/menu-state.ts';
import { menuParts } from './menu-parts.ts';
import './mini-toolbar.css';

/**
 * An id that the command table lacks still gives a button, with the id as its label and 'x' as its
 * icon. A command without a checked function leaves aria-pressed unset, so it isn't announced as a
 * toggle.
 */
function CommandButton({ id }: { id: string }) {
  const { label = id, icon = 'x', checked } = C[id] ?? {};
  return (
    <button
      type="button"
      class="mini-button"
      title={label}
      aria-label={label}
      aria-pressed={checked?.()}
      tabIndex={-1}
      disabled={!enabled(id)}
      onClick={() => {
        // Closing comes first, so that it can't take away a menu that the command itself opens.
        closeMenu();
        run(id);
      }}
    >
      <Icon name={icon} size={16} />
    </button>
  );
}

/**
 * The entries come as a function, called on each click, so they follow the state at that moment
 * and not that of the last drawing.
 */
function DropDown({ label, icon, items }: { label: string; icon: string; items: () => MenuItem[] }) {
  return (
    <button
      type="button"
      class="mini-button"
      title={label}
      aria-label={label}
      aria-haspopup="menu"
      tabIndex={-1}
      onClick={event => openMenu(items(), event.currentTarget.getBoundingClientRect())}
    >
      <Icon name={icon} size={16} />
      <Icon name="chevronDown" size={10} />
    </button>
  );
}

const styleItems = (): MenuItem[] => [
  { label: 'Quick Styles...', icon: 'quickStyles', action: () => store.set('tab', 'home') },
  { label: 'Clear Formatting', cmd: 'clearFormatting' },
];

const fontColorItems = (): MenuItem[] =>
  colorMenu(color => run('fontColor', color ?? '@dk1'), { none: true, noneLabel: 'Automatic' });

/** The most wanted formats, on top of the menu of a shape. */
function MiniToolbar() {
  const shape = store.primary;
  if (!shape) return null;
  const { char } = lookWithText(store.doc, shape, store.theme);
  return (
    <div class="mini-toolbar" data-aside data-testid="mini-toolbar">
      <div>
        <FontBox value={char.font ?? store.theme.font} onPick={font => run('fontName', font)} width={110} />
        <FontSizeBox value={char.size} sizes={FONT_SIZES} onPick={size => run('fontSize', size)} />
        <CommandButton id="growFont" />
        <CommandButton id="shrinkFont" />
        <CommandButton id="formatPainter" />
        <DropDown label="Style" icon="quickStyles" items={styleItems} />
      </div>
      <div>
        <CommandButton id="bold" />
        <CommandButton id="italic" />
        <CommandButton id="alignCenter" />
        <DropDown label="Font Color" icon="fontColor" items={fontColorItems} />
        <DropDown label="Fill" icon="fill" items={() => menuParts.fill?.() ?? []} />
        <DropDown label="Line" icon="penLine" items={() => menuParts.line?.() ?? []} />
        <CommandButton id="pointer" />
        <CommandButton id="tool.connector" />
        <CommandButton id="tool.text" />
      </div>
    </div>
  );
}

/**
 * One object serves all menus, which works because the component reads the primary shape from the
 * store when it is drawn.
 */
export const miniToolbar: MenuItem = { render: () => <MiniToolbar />, aside: true };
