import { useRef } from 'preact/hooks';
import { isPlainValue } from '../../core/cells/formula.ts';
import { FUNCTION_NAMES } from '../../core/formula/functions.ts';
import { fieldKeyGuard } from '../../ui/field-keys.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { openMenu } from '../../ui/menu-state.ts';

export interface FormulaBarProps {
  /** The selected cell. */
  cell: string | null;
  text: string;
  onType: (text: string) => void;
  /** Gives whether the cell took the text. */
  onAccept: () => boolean;
  onCancel: () => void;
}

/**
 * The text with a call of a function, between whose parentheses the caret then stands: at the caret of a formula that is
 * being written, else in place of the text.
 */
function withFunction(text: string, caret: number | undefined, name: string): { text: string; caret: number } {
  const isWritten = caret !== undefined && !isPlainValue(text);
  const formula = !isWritten ? '=' : text.startsWith('=') ? text : `=${text}`;
  const at = Math.min(Math.max(caret ?? 1, 1), formula.length);
  return { text: `${formula.slice(0, at)}${name}()${formula.slice(at)}`, caret: at + name.length + 1 };
}

export function FormulaBar({ cell, text, onType, onAccept, onCancel }: FormulaBarProps) {
  const field = useRef<HTMLInputElement>(null);
  // The cell in whose formula somebody has put the caret.
  const written = useRef<string | null>(null);
  const insert = (name: string) => {
    const input = field.current!;
    const next = withFunction(text, (written.current === cell && input.selectionStart) || undefined, name);
    onType(next.text);
    input.value = next.text;
    // The menu gives the focus back first.
    requestAnimationFrame(() => {
      input.focus();
      input.setSelectionRange(next.caret, next.caret);
    });
  };
  const isOff = cell === null;
  return (
    <div class="formula-bar">
      <span class="bar-cell" title={cell ?? undefined}>
        {cell}
      </span>
      <IconButton
        icon="function"
        tip="Insert Function"
        disabled={isOff}
        onClick={event =>
          openMenu(
            FUNCTION_NAMES.map(name => ({ label: name, action: () => insert(name) })),
            event.currentTarget.getBoundingClientRect(),
          )
        }
      />
      <input
        ref={field}
        type="text"
        class="field sheet-formula"
        aria-label="Formula"
        placeholder={isOff ? 'Select a cell' : undefined}
        disabled={isOff}
        value={text}
        spellcheck={false}
        onFocus={() => {
          written.current = cell;
        }}
        onInput={event => onType(event.currentTarget.value)}
        onKeyDown={event => {
          if (event.key !== 'Enter' && event.key !== 'Escape') return fieldKeyGuard(event);
          event.stopPropagation();
          if (event.key === 'Escape') onCancel();
          else if (!onAccept()) return;
          // Nobody writes on: the next press on a cell's name goes to that cell.
          requestAnimationFrame(() => field.current?.select());
        }}
      />
      <IconButton icon="check" tip="Accept" disabled={isOff} onClick={onAccept} />
      <IconButton icon="x" tip="Cancel" disabled={isOff} onClick={onCancel} />
    </div>
  );
}
