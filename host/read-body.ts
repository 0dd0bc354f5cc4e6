/** The body, or as much of it as is wanted; the rest is not read. */
export async function readBody(response: Response, limit: number, onBytes?: (length: number) => void): Promise<Buffer> {
  const parts: Uint8Array[] = [];
  let length = 0;
  const reader = response.body?.getReader();
  while (reader && length < limit) {
    const { done, value } = await reader.read();
    if (done) break;
    parts.push(value);
    length += value.length;
    onBytes?.(value.length);
  }
  if (length >= limit) await reader?.cancel();
  return Buffer.concat(parts).subarray(0, limit);
}
