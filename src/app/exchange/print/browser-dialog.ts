/** Shows the browser's own print dialog for a page's body and its style sheet. It says nothing of what the user does there. */
export async function printWithBrowser(html: string, css: string): Promise<void> {
  const frame = document.createElement('iframe');
  // Without a place in the window, but not hidden: then nothing would be printed.
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0';
  frame.tabIndex = -1;
  frame.ariaHidden = 'true';
  // No scripts.
  frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
  const style = `${css} html { print-color-adjust: exact; }`;
  frame.srcdoc = `<!doctype html><meta charset="utf-8"><style>${style}</style>${html}`;
  const loaded = new Promise(done => {
    // While this event is told a page still counts as loading, and would print later, when the frame has gone.
    frame.onload = () => setTimeout(done);
  });
  document.body.append(frame);
  try {
    await loaded;
    // What nobody sees asks for no fonts by itself, and printing doesn't wait for them.
    await Promise.allSettled(Array.from(frame.contentDocument!.fonts, font => font.load()));
    // It returns when the dialog has closed.
    frame.contentWindow!.print();
  } finally {
    frame.remove();
  }
}
