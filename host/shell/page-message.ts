/*
 * Shows a modal message with buttons and gives the index of the answer, or covers the page while
 * the user is busy elsewhere. Every way out of a message ends in the dialog's close event: a
 * button sets the answer and closes the box, while any other closing leaves the cancel index as
 * the answer. The cover is separate, gives no answer, and stays until it is called off.
 */
import type { MessageBoxOptions } from '../bridge.ts';

/*
 * What the host draws in a window. The functions are sent to the page as text: they can use nothing from outside
 * themselves. Colours are those of the editor, if the page has them.
 */

type Box = Required<Omit<MessageBoxOptions, 'cancelId'>> & { cancelId: number };

/** Gives the index of the pressed button. */
export function showMessage(options: Box): Promise<number> {
  const box = document.createElement('dialog');
  box.className = 'host-dialog host-message';
  box.setAttribute('role', 'alertdialog');
  // The page script's closeMessage finds the box by this name and closes it, which counts as
  // cancelling.
  box.dataset.name = options.name;
  const add = <Name extends keyof HTMLElementTagNameMap>(to: Element, name: Name, text = '', part = '') => {
    const element = document.createElement(name);
    element.textContent = text;
    if (part) element.className = part;
    to.append(element);
    return element;
  };
  add(
    box,
    'style',
    `.host-message { border: 0; border-radius: var(--radius-large, 8px); padding: 20px 24px; width: min(440px, 80vw);
      box-sizing: border-box; color: var(--text, #1f2430); background: var(--surface, #fff); user-select: text;
      box-shadow: var(--shadow-dialog, 0 18px 48px rgb(24 32 52 / 28%)); font: 13px/1.45 var(--font, sans-serif); }
    .host-message::backdrop { background: var(--veil, rgb(24 32 52 / 30%)); }
    .host-message h2 { font: inherit; color: var(--text-muted, #5b6374); margin: 0 0 12px; }
    .host-message .body { display: grid; grid-template-columns: auto 1fr; gap: 0 14px; }
    .host-message .sign { grid-row: span 2; width: 30px; height: 30px; border-radius: 50%; display: grid;
      place-items: center; font-size: 18px; font-weight: 700; color: var(--surface, #fff); background: var(--sign); }
    .host-message .warning { color: #fff; }
    .host-message p { margin: 0; overflow-wrap: anywhere; white-space: pre-wrap; align-self: center; }
    .host-message .message { font-size: 14px; font-weight: 600; }
    .host-message .detail { margin-top: 6px; color: var(--text-muted, #5b6374); max-height: 40vh; overflow: auto; }
    .host-message footer { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; margin-top: 20px; }
    .host-message button { font: inherit; min-width: 76px; height: 30px; padding: 0 14px; border-radius: var(--radius, 4px);
      border: 1px solid var(--field-line, #8a92a4); color: inherit; background: var(--surface, #fff); }
    .host-message button:hover { background: var(--hover, #eaeef7); }
    .host-message .main { color: var(--on-accent, #fff); background: var(--accent, #2b57c0); border-color: transparent; }
    .host-message .main:hover { background: var(--accent-hover, #244aa6); }
    .host-message button:focus-visible { outline: 2px solid var(--focus, #2b57c0); outline-offset: 2px; }`,
  );
  // Also stands in for a type that the table below doesn't hold.
  const usual = ['?', 'var(--accent, #2b57c0)'] as const;
  const [sign, color] =
    {
      question: usual,
      info: ['i', 'var(--accent, #2b57c0)'] as const,
      warning: ['!', '#b26a00'] as const,
      error: ['×', 'var(--danger, #b3261e)'] as const,
    }[options.type] ?? usual;
  add(box, 'h2', 'Orvandel');
  const body = add(box, 'div', '', 'body');
  const mark = add(body, 'span', sign, `sign ${options.type}`);
  // The style of the sign takes its background from this property.
  mark.style.setProperty('--sign', color);
  // The sign is only decoration, and would be read out as a stray letter.
  mark.ariaHidden = 'true';
  add(body, 'p', options.message, 'message');
  // Screen readers say the question, and not only the button that has the focus.
  box.ariaLabel = options.message;
  if (options.detail) {
    add(body, 'p', options.detail, 'detail').id = 'host-message-detail';
    box.setAttribute('aria-describedby', 'host-message-detail');
  }
  const footer = add(box, 'footer');
  const buttons = options.buttons.map((label, i) => {
    const button = add(footer, 'button', label, i === options.defaultId ? 'main' : '');
    button.type = 'button';
    return button;
  });

  return new Promise(done => {
    // With the buttons Save, Discard and Cancel and a cancelId of 2, Escape gives 2.
    let answer = options.cancelId;
    buttons.forEach((button, i) => {
      button.onclick = () => {
        answer = i;
        box.close();
      };
    });
    // One that comes up by itself isn't answered by what the user is typing.
    let typedAt = options.name ? performance.now() : Number.NEGATIVE_INFINITY;
    // The editor's own shortcuts have to wait.
    box.onkeydown = event => {
      event.stopPropagation();
      // Every key in this time starts the second again: after opening at 0, keys at 0.4, 0.9 and
      // 1.7 seconds are all dropped, and one at 2.8 counts. Dropping includes Enter and Escape, so
      // neither can answer; the mouse works at once. Without a name the start is minus infinity
      // and no key is dropped.
      if (performance.now() - typedAt < 1000) {
        typedAt = performance.now();
        event.preventDefault();
        return;
      }
      const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
      const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
      // Adding the length keeps the index from going below zero, so the arrows wrap round: with
      // three buttons, left from 0 gives (0 - 1 + 3) % 3 = 2.
      if (step) buttons[(at + step + buttons.length) % buttons.length]?.focus();
    };
    box.onclose = () => {
      // A closed dialog would stay in the document, where closeMessage would still find it.
      box.remove();
      done(answer);
    };
    document.body.append(box);
    // The box has to be in the document by now, or showModal throws.
    box.showModal();
    // Comes after showModal, which puts the focus on an element of its own choice.
    buttons[options.defaultId]?.focus();
  });
}

/** Lets the page wait while a dialog of the system is open; the same call with false ends that. */
export function holdPage(on: boolean): void {
  // The old cover goes in either case, so repeated calls with true never stack covers, and false
  // without a cover does nothing. Taking an open modal dialog out of the document also frees the
  // page behind it.
  document.querySelector('.host-hold')?.remove();
  if (!on) return;
  const cover = document.createElement('dialog');
  cover.className = 'host-hold';
  // Browsers limit the size of a dialog by default; without lifting that the cover would leave
  // edges free.
  cover.style.cssText = 'position: fixed; inset: 0; max-width: none; max-height: none; width: 100vw; height: 100vh;';
  cover.style.cssText += 'border: 0; padding: 0; outline: 0; background: var(--veil, rgb(24 32 52 / 30%));';
  // Escape would otherwise close the cover while the page still has to wait.
  cover.oncancel = event => event.preventDefault();
  document.body.append(cover);
  // Being modal is what holds the page: everything outside the cover takes neither clicks nor
  // focus.
  cover.showModal();
}
