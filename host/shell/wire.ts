/**
 * A value on its way between page and host as JSON: byte arrays stand in Base64 beside the rest. They are looked for in
 * two places only, the value itself and its fields, so that a whole drawing is not searched for them. What is too large
 * for a message stands there as "@" and where it is to be had.
 */
export interface Packed {
  value?: unknown;
  bytes?: string;
  fields?: Record<string, string>;
}

export function pack(value: unknown, encode: (bytes: Uint8Array) => string): Packed {
  if (value instanceof Uint8Array) return { bytes: encode(value) };
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return { value };
  const fields = Object.entries(value).filter(([, field]) => field instanceof Uint8Array);
  if (fields.length === 0) return { value };
  const rest = { ...value } as Record<string, unknown>;
  for (const [name] of fields) delete rest[name];
  return { value: rest, fields: Object.fromEntries(fields.map(([name, field]) => [name, encode(field)])) };
}

export async function unpack(packed: Packed, decode: (text: string) => Promise<Uint8Array>): Promise<unknown> {
  if (packed.bytes !== undefined) return decode(packed.bytes);
  if (!packed.fields) return packed.value;
  const value = { ...(packed.value as object) } as Record<string, unknown>;
  for (const [name, text] of Object.entries(packed.fields)) value[name] = await decode(text);
  return value;
}
