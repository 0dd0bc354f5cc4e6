/**
 * A control that is switched off while it has the focus, such as "Next" on the last page, leaves it to the place where it
 * stands: Tab goes on from there, and a further Enter does nothing.
 */
export function keepPlace({ target }: FocusEvent): void {
  const control = target as HTMLElement;
  setTimeout(() => {
    if (document.activeElement !== document.body || !control.isConnected || !control.matches(':disabled')) return;
    const place = control.parentElement!;
    place.tabIndex = -1;
    place.addEventListener('blur', () => place.removeAttribute('tabindex'), { once: true });
    place.focus();
  });
}
