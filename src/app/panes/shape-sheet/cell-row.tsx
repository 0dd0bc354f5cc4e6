import { useContext, useLayoutEffect, useRef } from 'preact/hooks';
import { fieldKeyGuard, leaveField } from '../../ui/field-keys.ts';
import type { SheetCell } from './sections.ts';
import { formulaOf, Sheet, shownCell } from './sheet-state.ts';

/** The field of the window that a formula is being typed into, if there is one. One that was only entered is selected. */
const typedField = (): HTMLInputElement | undefined => {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement && field.matches('.sheet-formula'))) return undefined;
  const { value, selectionStart, selectionEnd } = field;
  const isSelected = value !== '' && selectionStart === 0 && selectionEnd === value.length;
  return isSelected ? undefined : field;
};

/** Puts text in the place of what is selected in a field, as if it were typed. */
function typeInto(field: HTMLInputElement, text: string): void {
  field.setRangeText(text, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end');
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

/** A cell with its name and value. A press on the name goes to the value, or into the formula that is being typed. */
export function CellRow({ cell, label = cell }: SheetCell) {
  const sheet = useContext(Sheet)!;
  const row = useRef<HTMLDivElement>(null);
  return (
    <div ref={row} class={sheet.selected === cell ? 'sheet-cell selected' : 'sheet-cell'}>
      <button
        type="button"
        class="cell-name"
        title={cell}
        tabIndex={-1}
        onMouseDown={event => {
          const field = typedField();
          if (!field) return;
          event.preventDefault();
          typeInto(field, cell);
        }}
        onClick={() => typedField() ?? row.current!.querySelector('input')!.focus()}
      >
        {label}
      </button>
      <CellInput cell={cell} />
    </div>
  );
}

/** The value of a cell; while it has the focus, its formula. */
function CellInput({ cell }: { cell: string }) {
  const { target, formulas, select, commit } = useContext(Sheet)!;
  const { text, hasFormula, isError } = shownCell(target, cell, formulas);
  const field = useRef<HTMLInputElement>(null);
  const before = useRef('');

  useLayoutEffect(() => {
    if (document.activeElement !== field.current) field.current!.value = text;
  }, [text]);

  const enter = (typed: string) => typed === before.current || commit(cell, typed);
  const onKeyDown = (event: KeyboardEvent) => {
    const input = field.current!;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      event.preventDefault();
      event.stopPropagation();
      stepFrom(input, step);
      return;
    }
    if (event.key !== 'Enter' && event.key !== 'Escape') return fieldKeyGuard(event);
    event.preventDefault();
    event.stopPropagation();
    if (event.key === 'Escape') input.value = before.current;
    else if (!enter(input.value)) return;
    before.current = input.value;
    leaveField(input);
  };
  return (
    <input
      ref={field}
      type="text"
      class="sheet-formula"
      aria-label={cell}
      aria-invalid={isError || undefined}
      data-formula={hasFormula || undefined}
      spellcheck={false}
      onFocus={event => {
        before.current = formulaOf(target, cell);
        event.currentTarget.value = before.current;
        // As in every field that is entered by key; a click puts the caret where it was.
        event.currentTarget.select();
        select(cell);
      }}
      onBlur={event => {
        const typed = event.currentTarget.value;
        event.currentTarget.value = text;
        enter(typed);
      }}
      onKeyDown={onKeyDown}
    />
  );
}

/** Goes to the next value above or below. */
function stepFrom(field: HTMLInputElement, step: number): void {
  const fields = [...field.closest('.sheet-table')!.querySelectorAll<HTMLInputElement>('input')];
  fields[fields.indexOf(field) + step]?.focus();
}
