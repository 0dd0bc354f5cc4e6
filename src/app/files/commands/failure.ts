import { bridge } from '../../lib/bridge.ts';
import { reasonOf } from '../../lib/reason.ts';

/**
 * Tells the user what went wrong with a file, and why. Gives the index of the button that was pressed; those behind "OK"
 * offer a way out.
 */
export async function showFailure(
  message: string,
  error: unknown,
  detail = reasonOf(error),
  buttons = ['OK'],
): Promise<number> {
  console.error(message, error);
  if (bridge) return bridge.message({ type: 'error', message, detail, buttons, cancelId: 0 });
  alert(`${message}\n\n${detail}`);
  return 0;
}
