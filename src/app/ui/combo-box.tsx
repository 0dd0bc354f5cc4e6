import { useLayoutEffect, useRef } from 'preact/hooks';
import { useStoreValue } from '../core/store/use-store.ts';
import type { MenuItem } from '../core/types/index.ts';
import { entryKeys, leaveField } from './field-keys.ts';
import { keepsProblem, setProblem } from './field-problem.ts';
import './font-box.css';
import { Icon } from './icon.tsx';
import { openMenu } from './menu-state.ts';
import { px } from './px.ts';

export interface ComboBoxProps {
  /** What the box shows while nobody types in it. */
  text: string;
  /** Gets what was typed: on Enter, and in a dialog also when the box is left. */
  onEnter: (text: string) => void;
  /** Why a typed text can't be taken: `onEnter` doesn't get it then. */
  problemOf?: (text: string) => string | undefined;
  /** The entries of the list, asked when it opens. A choice calls `leave` in the end, as Enter leaves the box. */
  items: (leave: () => void) => MenuItem[];
  title: string;
  width: number;
  testid: string;
  disabled?: boolean;
}

/** A text that can be typed or chosen from a list. */
export function ComboBox(props: ComboBoxProps) {
  const { text, onEnter, problemOf, items, title, width, testid, disabled } = props;
  const box = useRef<HTMLSpanElement>(null);
  const input = useRef<HTMLInputElement>(null);
  // The box also loses the focus when it is taken away.
  const showText = () => {
    if (!input.current) return;
    input.current.value = text;
    setProblem(input.current);
  };
  useLayoutEffect(showText, [text]);
  const leave = () => {
    // A choice takes the place of what was typed and couldn't be taken.
    showText();
    if (input.current) leaveField(input.current);
  };
  /** False when what was typed stays, to be mended. */
  const enter = (field: HTMLInputElement): boolean => {
    const problem = problemOf?.(field.value);
    if (problem) return !keepsProblem(field, problem);
    onEnter(field.value);
    return true;
  };
  const list = useRef<MenuItem[]>(undefined);
  const isOpen = useStoreValue(({ menu }) => menu !== null && menu.items === list.current);
  const open = () => {
    list.current = items(leave);
    openMenu(list.current, box.current!.getBoundingClientRect(), `${title} list`);
  };
  return (
    <span ref={box} class="combo" style={{ width: px(width) }}>
      <input
        ref={input}
        type="text"
        role="combobox"
        aria-label={title}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        title={title}
        spellcheck={false}
        disabled={disabled}
        data-testid={testid}
        onInput={event => setProblem(event.currentTarget)}
        onFocus={event => event.currentTarget.select()}
        onBlur={event => {
          // A dialog is filled in field by field; elsewhere only Enter means it.
          const field = event.currentTarget;
          if (field.value === text || !field.closest('.dialog') || enter(field)) showText();
        }}
        onKeyDown={event => {
          if (event.key === 'ArrowDown') {
            event.preventDefault();
            open();
          }
          // In a dialog, leaving the box enters what was changed.
          entryKeys(event, text, field => field.closest('.dialog') || enter(field));
        }}
      />
      <button
        type="button"
        title="Show the list"
        aria-label={`${title} list`}
        tabIndex={-1}
        disabled={disabled}
        onClick={open}
      >
        <Icon name="chevronDown" size={10} />
      </button>
    </span>
  );
}
