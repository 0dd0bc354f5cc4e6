import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { mailLink } from '../../lib/mail-link.ts';
import { ask } from '../../ui/message.ts';

/**
 * Opens a web or mail address of the drawing. One that formulas put together can carry away what it is made of, such as
 * the user's name: the user sees it first.
 */
export async function openAddress(given: string, { isMade = false } = {}): Promise<void> {
  const address = mailLink(given);
  if (!URL.canParse(address) || !/^(?:https?|mailto):/i.test(address)) {
    store.showToast(`Orvandel can't open "${address}". Links lead to web pages, mail addresses and files.`, 'error');
    return;
  }
  if (isMade) {
    const detail = `${address}\n\nA formula in the drawing put this address together. It may tell others something about you, such as your name.`;
    if ((await ask('Open this address?', detail, ['Open', 'Cancel'])) !== 0) return;
  }
  await bridge?.openExternal(address);
}
