const frame = () => new Promise(done => requestAnimationFrame(() => setTimeout(done)));

/** Until the window shows what has changed, however slow the machine is. */
export async function drawn(): Promise<void> {
  await new Promise(done => setTimeout(done, 30));
  // What a view does after it is drawn may draw it again, in the frame after that.
  for (let i = 0; i < 3; i++) await frame();
}
