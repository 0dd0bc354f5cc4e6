import type { DataField } from '../../core/types/index.ts';
import { EntryField } from '../../ui/entry-field.tsx';
import { useFieldName } from '../../ui/field-name.ts';
import { fieldKeyGuard, TextField } from '../../ui/fields.tsx';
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

/** The control for the value of one field of shape data. */
export function DataFieldInput({ field, onChange, whole = false }: DataFieldInputProps) {
  const { key, type, value } = field;
  const name = useFieldName();
  const testid = `data-${key}`;
  switch (type) {
    case 'list': {
      const options = ['', ...choicesOf(field)].map(choice => [choice, choice] as const);
      return <Select value={value} options={options} onChange={onChange} width="100%" testid={testid} />;
    }
    case 'bool': {
      const options = ['', 'TRUE', 'FALSE'].map(choice => [choice, choice] as const);
      const shown = value === '' ? '' : TRUE.test(value) ? 'TRUE' : 'FALSE';
      return <Select value={shown} options={options} onChange={onChange} width="100%" testid={testid} />;
    }
    case 'date':
      return (
        <input
          type="date"
          class="field"
          value={DAY.exec(value)?.[0] ?? ''}
          data-testid={testid}
          {...name}
          onChange={event => onChange(event.currentTarget.value)}
          onKeyDown={fieldKeyGuard}
        />
      );
    default: {
      const list = type === 'varlist' ? `dl-${key}` : undefined;
      const box = whole ? (
        <EntryField text={value} onEnter={onChange} width="100%" testid={testid} list={list} />
      ) : (
        <TextField value={value} onChange={onChange} width="100%" testid={testid} list={list} />
      );
      if (!list) return box;
      return (
        <>
          {box}
          <datalist id={list}>
            {choicesOf(field).map(choice => (
              <option key={choice} value={choice} />
            ))}
          </datalist>
        </>
      );
    }
  }
}
