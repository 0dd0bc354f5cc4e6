import { bridge } from '../../lib/bridge.ts';

export const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** Tells the user what went wrong with a file, and why; done when the user has read it. */
export async function showFailure(message: string, error: unknown, detail = reasonOf(error)): Promise<void> {
  console.error(message, error);
  if (bridge) await bridge.message({ type: 'error', message, detail, buttons: ['OK'] });
  else alert(`${message}\n\n${detail}`);
}
