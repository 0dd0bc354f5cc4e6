import { TextField } from '../../ui/fields.tsx';
import { Icon } from '../../ui/icon.tsx';

interface Props {
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
}

export function SearchField({ value, onChange, placeholder }: Props) {
  return (
    <div class="search-field">
      <Icon name="search" size={14} />
      <TextField value={value} onChange={onChange} placeholder={placeholder} label={placeholder} width="100%" />
    </div>
  );
}
