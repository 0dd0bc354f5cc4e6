/** Until the window shows what has changed, however slow the machine is. */
export const drawn = () =>
  new Promise<void>(done => setTimeout(() => requestAnimationFrame(() => setTimeout(done)), 30));
