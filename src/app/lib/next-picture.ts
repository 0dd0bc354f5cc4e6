/** Settles when the window has shown its state, or is not being shown. */
export const nextPicture = (): Promise<unknown> =>
  new Promise(done => {
    setTimeout(done, 100);
    requestAnimationFrame(() => setTimeout(done));
  });
