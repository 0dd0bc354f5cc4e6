import { useState } from 'preact/hooks';
import { shownData } from '../../core/cells/stored.ts';
import { changedData } from '../../core/cells/typed-data.ts';
import type { DataField } from '../../core/types/index.ts';
import { DateField } from '../../ui/date-field.tsx';
import { EntryField } from '../../ui/entry-field.tsx';
import { TextField } from '../../ui/fields.tsx';
import { Select } from '../../ui/form-controls.tsx';

export interface DataFieldInputProps {
  field: DataField;
  /** Gets the value as text. */
  onChange: (value: string) => void;
  /** Gets what was typed once it is complete, where each change is written into the drawing. */
  whole?: boolean;
}

const choicesOf = ({ format = '' }: DataField) => format.split(';').filter(choice => choice !== '');

const TRUE = /^(true|yes|1)$/i;
const DAY = /^\d{4}-\d\d-\d\d/;

/** A one-line text, with the choices of a list as suggestions. */
function TextInput({ field, onChange, whole }: DataFieldInputProps) {
  const { key, type, value } = field;
  // As it will be read on the shape, but for the field's format.
  const shown = shownData({ key, label: '', type, value });
  const enter = (typed: string) => onChange(changedData(field, typed));
  const list = type === 'varlist' ? `dl-${key}` : undefined;
  const shared = { width: '100%', testid: `data-${key}`, list } as const;
  return (
    <>
      {whole ? (
        <EntryField text={shown} onEnter={enter} {...shared} />
      ) : (
        <TextField value={value} onChange={onChange} {...shared} />
      )}
      {list && (
        <datalist id={list}>
          {choicesOf(field).map(choice => (
            <option key={choice} value={choice} />
          ))}
        </datalist>
      )}
    </>
  );
}

function DateInput({ field, onChange, whole }: DataFieldInputProps) {
  const { key, value } = field;
  // Dates of tables may be written in any way.
  const [isOther] = useState(value !== '' && !DAY.test(value));
  if (isOther) return <TextInput field={field} onChange={onChange} whole={whole} />;
  const day = DAY.exec(value)?.[0] ?? '';
  // Another day keeps the time.
  const time = value.slice(day.length);
  const enter = (picked: string) => onChange(picked && picked + time);
  return <DateField value={day} onChange={enter} testid={`data-${key}`} optional />;
}

/** The control for the value of one field of shape data. */
export function DataFieldInput({ field, onChange, whole = false }: DataFieldInputProps) {
  const { key, type, value } = field;
  const select = (shown: string, choices: readonly string[]) => {
    const options = [...new Set(['', ...choices, shown])].map(choice => [choice, choice] as const);
    return <Select value={shown} options={options} onChange={onChange} width="100%" testid={`data-${key}`} />;
  };
  switch (type) {
    case 'list':
      // A value from elsewhere may be none of the choices.
      return select(value, choicesOf(field));
    case 'bool':
      return select(value === '' ? '' : TRUE.test(value) ? 'TRUE' : 'FALSE', ['TRUE', 'FALSE']);
    case 'date':
      return <DateInput field={field} onChange={onChange} whole={whole} />;
    default:
      return <TextInput field={field} onChange={onChange} whole={whole} />;
  }
}
