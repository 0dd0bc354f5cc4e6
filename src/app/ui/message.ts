import { bridge } from '../lib/bridge.ts';

/** Asks in the host's message box; gives the index of the pressed button. Escape means the last one. */
export async function ask(message: string, detail?: string, buttons: string[] = ['OK', 'Cancel']): Promise<number> {
  if (!bridge) return confirm(detail ? `${message}\n\n${detail}` : message) ? 0 : buttons.length - 1;
  return bridge.message({ type: 'question', message, detail, buttons, defaultId: 0, cancelId: buttons.length - 1 });
}

/** Tells something in the host's message box; done when the user has closed it. */
export async function info(message: string, detail?: string): Promise<void> {
  if (bridge) await bridge.message({ type: 'info', message, detail, buttons: ['OK'] });
  else alert(message);
}
