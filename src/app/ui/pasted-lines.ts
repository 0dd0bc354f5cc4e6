/**
 * The lines that a field with room for one would hold after a paste, for a list that makes an entry of each. Nothing for a
 * paste of one line, which is left to the field.
 */
export function pastedLines(event: ClipboardEvent): string[] | undefined {
  const field = event.target;
  const pasted = event.clipboardData?.getData('text/plain').trim();
  if (!(field instanceof HTMLInputElement) || !pasted) return undefined;
  const { value, selectionStart, selectionEnd } = field;
  const text = value.slice(0, selectionStart ?? 0) + pasted + value.slice(selectionEnd ?? value.length);
  const lines = text
    .split(/[\r\n]+/)
    .map(line => line.trim())
    .filter(Boolean);
  if (lines.length < 2) return undefined;
  event.preventDefault();
  return lines;
}
