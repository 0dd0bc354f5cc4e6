import type { KnownPart } from '../bridge.ts';
import type { Content } from '../disk-process.ts';

/**
 * A value on its way between page and host as JSON: byte arrays stand in Base64 beside the rest. They are looked for in
 * two places only, the value itself and its fields, so that a whole drawing is not searched for them. What is too large
 * for a message stands there as "@" and where it is to be had.
 */
export interface Packed {
  /** Where something is to be had that is made while it is fetched, and which parts of it files may have. */
  made?: string;
  known?: readonly KnownPart[];
  value?: unknown;
  /** Where a text is to be had that is too large. */
  text?: string;
  bytes?: string;
  fields?: Record<string, string>;
}

/** `encode` gives Base64, or where what is larger than `large` is kept. */
export function pack(value: unknown, encode: (content: Uint8Array | string) => string, large: number): Packed {
  if (value instanceof Uint8Array) return { bytes: encode(value) };
  if (typeof value === 'string' && value.length > large) return { text: encode(value) };
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return { value };
  const fields = Object.entries(value).filter(([, field]) => field instanceof Uint8Array);
  if (fields.length === 0) return { value };
  const rest = { ...value } as Record<string, unknown>;
  for (const [name] of fields) delete rest[name];
  return { value: rest, fields: Object.fromEntries(fields.map(([name, field]) => [name, encode(field)])) };
}

/** What is made while it is fetched comes piece by piece, as `pieces` gives it. */
export async function unpack(
  packed: Packed,
  decode: (text: string) => Promise<Buffer>,
  pieces: (text: string, known?: readonly KnownPart[]) => Content,
): Promise<unknown> {
  if (packed.made !== undefined) return pieces(packed.made, packed.known);
  if (packed.text !== undefined) return (await decode(packed.text)).toString();
  if (packed.bytes !== undefined) return decode(packed.bytes);
  if (!packed.fields) return packed.value;
  const value = { ...(packed.value as object) } as Record<string, unknown>;
  for (const [name, text] of Object.entries(packed.fields)) value[name] = await decode(text);
  return value;
}
