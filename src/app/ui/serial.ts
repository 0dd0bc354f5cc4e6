import { useRef } from 'preact/hooks';

/** A number that changes with the record: as a key it gives every record a fresh view. */
export function useSerial(record: object | null): number {
  const last = useRef<{ record: object | null; serial: number }>({ record: null, serial: 0 });
  if (last.current.record !== record) last.current = { record, serial: last.current.serial + 1 };
  return last.current.serial;
}
