import { bridge } from '../../lib/bridge.ts';
import { reasonOf } from '../../lib/reason.ts';

/** Tells the user what went wrong with a file, and why; done when the user has read it. */
export async function showFailure(message: string, error: unknown, detail = reasonOf(error)): Promise<void> {
  console.error(message, error);
  if (bridge) await bridge.message({ type: 'error', message, detail, buttons: ['OK'] });
  else alert(`${message}\n\n${detail}`);
}
