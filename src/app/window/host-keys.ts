/** While the host asks something in the window, keys are for its dialog alone, also when Tab has left the last button. */
export function leaveKeysToHost(): void {
  const leave = (event: KeyboardEvent) => {
    const dialog = document.querySelector('dialog:modal');
    if (dialog && !dialog.contains(event.target as Node)) event.stopImmediatePropagation();
  };
  addEventListener('keydown', leave, true);
  addEventListener('keyup', leave, true);
}
