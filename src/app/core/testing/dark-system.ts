import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';

const prefer = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });

/** Until the test ends the browser takes its system for a dark one. */
export async function darkSystem(): Promise<void> {
  onTestFinished(async () => {
    await prefer('');
  });
  await prefer('dark');
}
