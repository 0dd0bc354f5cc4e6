/** The row of tabs and the controls of the current tab. */
export function Ribbon() {
  return null;
}
