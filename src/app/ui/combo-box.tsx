import { useLayoutEffect, useRef } from 'preact/hooks';
import type { MenuItem } from '../core/types/index.ts';
import { entryKeys, leaveField } from './field-keys.ts';
import './font-box.css';
import { Icon } from './icon.tsx';
import { openMenu } from './menu-state.ts';
import { px } from './px.ts';

export interface ComboBoxProps {
  /** What the box shows while nobody types in it. */
  text: string;
  /** Gets what was typed: on Enter, and in a dialog also when the box is left. */
  onEnter: (text: string) => void;
  /** The entries of the list, asked when it opens. A choice calls `leave` in the end, as Enter leaves the box. */
  items: (leave: () => void) => MenuItem[];
  title: string;
  width: number;
  testid: string;
  disabled?: boolean;
}

/** A text that can be typed or chosen from a list. */
export function ComboBox({ text, onEnter, items, title, width, testid, disabled }: ComboBoxProps) {
  const box = useRef<HTMLSpanElement>(null);
  const input = useRef<HTMLInputElement>(null);
  // The box also loses the focus when it is taken away.
  const showText = () => {
    if (input.current) input.current.value = text;
  };
  useLayoutEffect(showText, [text]);
  const leave = () => input.current && leaveField(input.current);
  const open = () => openMenu(items(leave), box.current!.getBoundingClientRect());
  return (
    <span ref={box} class="combo" style={{ width: px(width) }}>
      <input
        ref={input}
        type="text"
        role="combobox"
        aria-label={title}
        aria-haspopup="menu"
        aria-expanded={false}
        title={title}
        spellcheck={false}
        disabled={disabled}
        data-testid={testid}
        onFocus={event => event.currentTarget.select()}
        onBlur={event => {
          // A dialog is filled in field by field; elsewhere only Enter means it.
          const { value } = event.currentTarget;
          if (value !== text && event.currentTarget.closest('.dialog')) onEnter(value);
          showText();
        }}
        onKeyDown={event => {
          if (event.key === 'ArrowDown') {
            event.preventDefault();
            open();
          }
          // In a dialog, leaving the box enters what was changed.
          entryKeys(event, text, field => field.closest('.dialog') || onEnter(field.value));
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
