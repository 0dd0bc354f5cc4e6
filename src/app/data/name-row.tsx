import { FormRow, Select } from '../ui/form-controls.tsx';

export interface NameRowProps {
  label: string;
  names: readonly string[];
  value: string | undefined;
  onChange: (name: string) => void;
  testid?: string;
}

/** A row in which one of several names is chosen, such as that of a column. */
export const NameRow = ({ label, names, value, onChange, testid }: NameRowProps) => (
  <FormRow label={label}>
    <Select
      value={value}
      options={names.map(name => [name, name] as const)}
      onChange={onChange}
      width="100%"
      testid={testid}
    />
  </FormRow>
);
