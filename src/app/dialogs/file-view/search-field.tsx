/*
 * Wraps a controlled text field with a hidden status line, which stays in the page while it is
 * empty so that screen readers notice when the count of finds appears in it.
 */
import { TextField } from '../../ui/fields.tsx';
import { Icon } from '../../ui/icon.tsx';

interface Props {
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
  /** How much the words have found, for screen readers: "2 templates". */
  found: string;
}

export function SearchField({ value, onChange, placeholder, found }: Props) {
  return (
    <div class="search-field">
      <Icon name="search" size={14} />
      <TextField value={value} onChange={onChange} placeholder={placeholder} label={placeholder} width="100%" />
      <span class="sr-only" role="status">
        {value.trim() && `${found} found`}
      </span>
    </div>
  );
}
