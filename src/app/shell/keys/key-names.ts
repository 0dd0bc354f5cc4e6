import { system } from '../../lib/system.ts';

/**
 * Keys as text: "Ctrl+", "Alt+" and "Shift+" in that order, then a letter or digit, "=", "-", ".", ",", "Space" or the
 * key's own name, such as "F5".
 */

const SHIFTED: Readonly<Record<string, string>> = { '>': '.', '<': ',', '+': '=' };

const PHYSICAL: Readonly<Record<string, string>> = { Equal: '=', Minus: '-', Period: '.', Comma: ',' };

function join(key: string, ctrl: boolean, alt: boolean, shift: boolean): string {
  return `${ctrl ? 'Ctrl+' : ''}${alt ? 'Alt+' : ''}${shift ? 'Shift+' : ''}${key}`;
}

/** The key that a command's shortcut names, such as "Ctrl+Shift+." for "Ctrl+Shift+>". */
export function shortcutKey(text: string): string {
  const parts = text
    .split('+')
    .map(part => part.trim())
    .filter(Boolean);
  const last = text.endsWith('++') ? '=' : (parts.pop() ?? '');
  const held = parts.map(part => part.toLowerCase());
  const key = SHIFTED[last] ?? (last.length === 1 ? last.toUpperCase() : last);
  return join(key, held.includes('ctrl'), held.includes('alt'), held.includes('shift'));
}

/** Signs, but no letters and digits, that every keyboard has to write somehow. */
const SIGN = /^[!-/:-@[-\x60{-~€]$/;

/**
 * Where Alt and Ctrl together only write a third sign on a key, they are no part of a shortcut. On macOS Option writes
 * something on every key; only signs such as @ are worth more than the shortcut.
 */
const writesSign = (event: KeyboardEvent) =>
  event.getModifierState('AltGraph')
    ? event.key.length === 1
    : system.isMac && event.altKey && !event.ctrlKey && !event.metaKey && SIGN.test(event.key);

/** Whether Ctrl, Alt or the system's command key is held as such. */
export const isCommandKey = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey || event.altKey) && !writesSign(event);

/** Whether the key writes something other than a space. */
export const writes = (event: KeyboardEvent): boolean =>
  event.key.length === 1 && event.key !== ' ' && !isCommandKey(event);

/** Some keyboards have one key for < and >, and "<" on it without Shift. */
const isAngle = ({ key, code }: KeyboardEvent) => /^[<>]$/.test(key) && !Object.hasOwn(PHYSICAL, code);

function keyOf(event: KeyboardEvent): string {
  const { key, code } = event;
  if (isAngle(event)) return SHIFTED[key]!;
  // Letters go by what is printed on the key; only where the keyboard writes no Latin letters, by its place.
  if (/^[a-z]$/i.test(key)) return key.toUpperCase();
  const place = /^(?:Key|Digit)([A-Z0-9])$/.exec(code)?.[1];
  if (place) return place;
  if (Object.hasOwn(PHYSICAL, code)) return PHYSICAL[code]!;
  if (key === ' ') return 'Space';
  return key.length === 1 ? key.toUpperCase() : key;
}

/** The name of a pressed key with what is held beside it. */
export function eventKey(event: KeyboardEvent): string {
  const command = isCommandKey(event);
  const shift = event.shiftKey || isAngle(event);
  return join(keyOf(event), command && (event.ctrlKey || event.metaKey), command && event.altKey, shift);
}

/** The letter or digit, if one is pressed with Alt, which leads to the ribbon. */
export function altLetter(event: KeyboardEvent): string | undefined {
  if (!event.altKey || event.ctrlKey || event.metaKey || !isCommandKey(event)) return undefined;
  const key = keyOf(event);
  return key.length === 1 ? key : undefined;
}
