/*
 * Draws one section of the sheet: a heading that folds it and, while it is open, its cells,
 * groups, rows and events in that order. Changes to rows, actions and events go to the functions
 * of row-edits.ts by section and row name, and the new values come back through the props. The one
 * piece of state kept here is whether a row name is being typed.
 */
import { useState } from 'preact/hooks';
import type { ShapeEvents } from '../../core/types/index.ts';
import { EntryField } from '../../ui/entry-field.tsx';
import { fieldKeyGuard } from '../../ui/field-keys.ts';
import { Icon } from '../../ui/icon.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { CellRow } from './cell-row.tsx';
import { deleteSheetRow, editSheetAction, editSheetEvent, insertSheetRow, renameSheetRow } from './row-edits.ts';
import type { RowSection, SheetRow, SheetSection } from './sections.ts';

/**
 * Pairs the label shown with the field of the shape that holds the formula. A row appears for each
 * pair even when the shape has no such event, with an empty text to type into.
 */
const EVENTS: readonly (readonly [label: string, event: keyof ShapeEvents])[] = [
  ['EventDblClick', 'dblClick'],
  ['EventDrop', 'drop'],
  ['EventXFMod', 'xfmod'],
];

/**
 * Folding is decided by the parent, which keeps it while sections come and go.
 */
interface SectionViewProps {
  section: SheetSection;
  isOpen: boolean;
  onToggle: () => void;
}

export function SectionView({ section, isOpen, onToggle }: SectionViewProps) {
  // A section fills just some of these, hence the empty defaults. `rowSection` also becomes the
  // `data-section` attribute, by which the pane finds a section to scroll to, and it is present
  // wherever there are rows.
  const { title, rowSection, cells = [], rows = [], groups = [], events } = section;
  return (
    <section class="sheet-section" data-section={rowSection}>
      <h3>
        <button type="button" aria-expanded={isOpen} onClick={onToggle}>
          <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} size={12} />
          {title}
        </button>
        {rowSection && <InsertRow section={rowSection} />}
      </h3>
      {isOpen && (
        <>
          {cells.map(cell => (
            <CellRow key={cell.cell} {...cell} />
          ))}
          {groups.map(group => (
            <div key={group.title}>
              <h4>{group.title}</h4>
              {group.cells.map(cell => (
                <CellRow key={cell.cell} {...cell} />
              ))}
            </div>
          ))}
          {rows.map(row => (
            <RowView key={row.row} section={rowSection!} row={row} />
          ))}
          {events &&
            EVENTS.map(([label, event]) => (
              <TextRow
                key={event}
                label={label}
                value={events[event] ?? ''}
                onSet={text => editSheetEvent(event, text)}
                isFormula
              />
            ))}
        </>
      )}
    </section>
  );
}

/**
 * Stands in the heading of the section and beside its rows. It passes no position, so the new row
 * goes to the end from either place.
 */
const InsertRow = ({ section }: { section: RowSection }) => (
  <IconButton icon="plus" tip="Insert Row" onClick={() => insertSheetRow(section)} />
);

function RowView({ section, row }: { section: RowSection; row: SheetRow }) {
  // `row` identifies the row for edits and `title` is what people read. They differ for
  // hyperlinks, where the first row is "0" and its title is `Row_1`.
  const { row: name, title, renames, cells, action } = row;
  return (
    <div>
      <h4>
        {renames ? <RowName name={title} onRename={to => renameSheetRow(section, name, to)} /> : <span>{title}</span>}
        <InsertRow section={section} />
        <IconButton icon="trash" tip="Delete Row" onClick={() => deleteSheetRow(section, name)} />
      </h4>
      {action && (
        <>
          <TextRow label="Menu" value={action.menu} onSet={menu => editSheetAction(name, { menu })} />
          <TextRow
            label="Action"
            value={action.action}
            onSet={text => editSheetAction(name, { action: text.replace(/^=/, '') })}
            isFormula
          />
        </>
      )}
      {cells.map(cell => (
        <CellRow key={cell.cell} {...cell} />
      ))}
    </div>
  );
}

/** The name of a row, which a double-click, Enter or F2 lets change. */
function RowName({ name, onRename }: { name: string; onRename: (name: string) => void }) {
  // While this is false a button stands in for the name; opening swaps it for an input that starts
  // from the current name.
  const [isOpen, setOpen] = useState(false);
  if (!isOpen) {
    return (
      <button
        type="button"
        title="Double-click to rename"
        onDblClick={() => setOpen(true)}
        onKeyDown={event => {
          if (event.key !== 'Enter' && event.key !== 'F2') return;
          // Without this, Enter would also click the button. Stopping the event keeps the key from
          // handlers further up.
          event.preventDefault();
          event.stopPropagation();
          setOpen(true);
        }}
      >
        {name}
      </button>
    );
  }
  // The input takes the focus as soon as it is there and selects its text, so typing replaces the
  // old name.
  return (
    <input
      ref={field => field?.focus()}
      type="text"
      class="field"
      aria-label="Name of the row"
      defaultValue={name}
      spellcheck={false}
      onFocus={event => event.currentTarget.select()}
      onBlur={event => {
        // Losing the focus is the single way a name is handed over; Enter and Escape get here
        // through `blur`.
        const typed = event.currentTarget.value;
        setOpen(false);
        onRename(typed);
      }}
      onKeyDown={event => {
        if (event.key !== 'Escape' && event.key !== 'Enter') return fieldKeyGuard(event);
        event.stopPropagation();
        // Puts the old name back before the blur, so that `onBlur` passes on that name and not
        // what was typed.
        if (event.key === 'Escape') event.currentTarget.value = name;
        event.currentTarget.blur();
      }}
    />
  );
}

/**
 * `isFormula` changes the styling alone; removing a leading equals sign is up to `onSet`.
 */
interface TextRowProps {
  label: string;
  value: string;
  onSet: (text: string) => void;
  isFormula?: boolean;
}

const TextRow = ({ label, value, onSet, isFormula }: TextRowProps) => (
  <label class={isFormula ? 'sheet-cell formula' : 'sheet-cell'}>
    <span class="cell-name">{label}</span>
    <EntryField text={value} onEnter={onSet} label={label} />
  </label>
);
