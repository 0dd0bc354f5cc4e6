import { createContext } from 'preact';
import { useContext } from 'preact/hooks';

/** Id of the caption beside the control, set by the form row that holds it. */
export const RowCaption = createContext<string | undefined>(undefined);

/** The attributes that name a control for screen readers: its own label, else the caption of its row. */
export function useFieldName(label?: string): { 'aria-label'?: string; 'aria-labelledby'?: string } {
  const caption = useContext(RowCaption);
  return label ? { 'aria-label': label } : { 'aria-labelledby': caption };
}
