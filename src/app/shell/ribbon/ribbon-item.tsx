/*
 * Turns the plain records that describe a tab's controls into Preact elements. The renderer picks
 * a component by the item's `t` and calls itself for the contents of columns and rows. The
 * components ask through store selectors whether a command is enabled or on, and take their looks
 * from the item first and from the command table `C` after it. Presses go out through `run`,
 * `runByName` or `openMenu`; the new state comes back through the store, not from the click.
 */
import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { useStoreValue } from '../../core/store/use-store.ts';
import { C, enabled, run } from '../../ui/commands.ts';
import { Icon } from '../../ui/icon.tsx';
import { isAllOff, openMenu } from '../../ui/menu-state.ts';
import { menuTip } from '../../ui/screen-tips.ts';
import { runByName } from './choices.ts';
import { controlLabel, tipText, withoutDots } from './control-text.ts';
import { KeyTip } from './key-tip.tsx';
import { Label } from './label.tsx';
import type { ButtonItem, CheckItem, MenuButtonItem, RibbonItem, SplitItem } from './ribbon-tab.ts';

/** Draws a control, or a column or row of them. */
export function renderRibbonItem(item: RibbonItem, key?: number): ComponentChildren {
  switch (item.t) {
    case 'btn':
      return <Button key={key} item={item} />;
    case 'split':
      return <Split key={key} item={item} />;
    case 'menu':
      return <MenuButton key={key} item={item} />;
    case 'check':
      return <Check key={key} item={item} />;
    case 'col':
    case 'row':
      // `map` hands over the index as second argument, and that becomes the `key`. Items of a
      // stack are therefore told apart by position alone.
      return (
        <div key={key} class={item.t === 'col' ? 'rb-column' : 'rb-row'}>
          {item.items.map(renderRibbonItem)}
        </div>
      );
    case 'sep':
      return <div key={key} class="rb-separator" />;
    case 'custom':
      return (
        <div key={key} class="rb-custom" data-kt={item.kt}>
          {item.render()}
          <KeyTip kt={item.kt} />
        </div>
      );
  }
}

/**
 * The item's own label wins, then the command's, then the bare command name, so a command missing
 * from `C` still draws with something to read.
 */
const labelOf = ({ cmd, label }: ButtonItem | SplitItem | CheckItem) => withoutDots(label ?? C[cmd]?.label ?? cmd);
const iconOf = ({ cmd, icon }: ButtonItem | SplitItem) => icon ?? C[cmd]?.icon ?? 'square';
/**
 * `icon` and a missing size share the 16 pixels of `small`.
 */
const iconSize = (size: string | undefined) => (size === 'large' ? 32 : 16);

/** Whether a control shows as on: one choice of many doesn't, its command can't tell which one is meant. */
const isOn = ({ cmd, arg }: ButtonItem | SplitItem) => arg === undefined && Boolean(C[cmd]?.checked?.());

/** Undefined for a command that is never on or off. */
const pressed = ({ cmd, arg }: ButtonItem | SplitItem, on: boolean) =>
  arg === undefined && C[cmd]?.checked ? on : undefined;

function Button({ item }: { item: ButtonItem }) {
  const { cmd, arg, dblArg, size = 'small', kt, testid } = item;
  const disabled = useStoreValue(() => !enabled(cmd));
  const on = useStoreValue(() => isOn(item));
  return (
    <button
      type="button"
      class={`rb-button ${size}`}
      aria-label={controlLabel(item)}
      aria-pressed={pressed(item, on)}
      disabled={disabled}
      data-kt={kt}
      data-tip={tipText(item)}
      data-testid={testid ?? `rb-${cmd}`}
      onClick={event => {
        // Without an argument the command is also told where the button stands. A double click
        // arrives as two clicks and then `dblclick`, so a button with `dblArg` has already run its
        // plain action twice by then.
        if (arg === undefined) runByName(cmd, event.currentTarget.getBoundingClientRect());
        else run(cmd, arg);
      }}
      onDblClick={() => dblArg !== undefined && run(cmd, dblArg)}
    >
      <Icon name={iconOf(item)} size={iconSize(size)} />
      {size !== 'icon' && <Label text={labelOf(item)} large={size === 'large'} />}
      <KeyTip kt={kt} />
    </button>
  );
}

function Split({ item }: { item: SplitItem }) {
  // The default is filled in here because both halves use the id: `rb-tool.rect` on the main
  // button gives `rb-tool.rect-drop` on the arrow.
  const { cmd, arg, size = 'small', kt, menu, testid = `rb-${cmd}` } = item;
  // The menu is placed by the rectangle of the whole control, not by that of the narrow arrow
  // which opens it.
  const root = useRef<HTMLDivElement>(null);
  const disabled = useStoreValue(() => !enabled(cmd));
  const on = useStoreValue(() => isOn(item));
  const label = labelOf(item);
  return (
    <div ref={root} class={`rb-split ${size}${on ? ' on' : ''}`} data-kt={kt}>
      <button
        type="button"
        class="rb-button main"
        aria-label={controlLabel(item)}
        aria-pressed={pressed(item, on)}
        disabled={disabled}
        data-tip={tipText(item)}
        data-testid={testid}
        onClick={() => run(cmd, arg)}
      >
        <Icon name={iconOf(item)} size={iconSize(size)} />
        {size === 'small' && <Label text={label} />}
      </button>
      <button
        type="button"
        class="rb-button drop"
        aria-label={`${label} options`}
        aria-haspopup="menu"
        // A command that isn't there leaves the menu of its choices.
        disabled={disabled && Object.hasOwn(C, cmd)}
        data-tip={`${label}\nMore choices for ${label}.`}
        data-testid={`${testid}-drop`}
        onClick={() => openMenu(menu(), root.current!.getBoundingClientRect())}
      >
        {size === 'large' ? <Label text={label} large caret /> : <Icon name="chevronDown" size={10} />}
      </button>
      <KeyTip kt={kt} />
    </div>
  );
}

function MenuButton({ item }: { item: MenuButtonItem }) {
  const { label, icon, size = 'small', kt, menu, testid } = item;
  const tip = item.tip ?? menuTip(label);
  // The menu is built just to see whether all of it is off, whenever this selector is evaluated,
  // so `menu` has to be cheap and free of side effects. A missing `enabled` gives undefined, which
  // isn't false, and leaves the decision to the menu.
  const disabled = useStoreValue(() => item.enabled?.() === false || isAllOff(menu()));
  return (
    <button
      type="button"
      class={`rb-button menu-opener ${size}`}
      aria-label={label}
      aria-haspopup="menu"
      disabled={disabled}
      data-kt={kt}
      data-tip={tip ? `${label}\n${tip}` : label}
      data-testid={testid ?? `rb-menu-${label}`}
      onClick={event => openMenu(menu(), event.currentTarget.getBoundingClientRect())}
    >
      <Icon name={icon} size={iconSize(size)} />
      {size === 'icon' ? <Icon name="chevronDown" size={10} /> : <Label text={label} large={size === 'large'} caret />}
      <KeyTip kt={kt} />
    </button>
  );
}

function Check({ item }: { item: CheckItem }) {
  const { cmd, kt } = item;
  const disabled = useStoreValue(() => !enabled(cmd));
  // A command without `checked` gives false here, so the box stays a controlled one and shows
  // empty.
  const on = useStoreValue(() => Boolean(C[cmd]?.checked?.()));
  return (
    <label class="choice rb-check" data-kt={kt} data-tip={tipText(item)}>
      <input
        type="checkbox"
        checked={on}
        disabled={disabled}
        data-testid={`chk-${cmd}`}
        onChange={event => {
          // The box shows what the command says, also when that stays as it was.
          event.currentTarget.checked = on;
          // Runs after the box was put back: if the command does change its state, the next
          // drawing ticks the box from the store.
          run(cmd);
        }}
      />
      <span>{labelOf(item)}</span>
      <KeyTip kt={kt} />
    </label>
  );
}
