import { render } from 'preact';
import { Frame } from './frame.tsx';

/** Starts the editor in this window, once every module has registered what it adds. */
export async function start(): Promise<void> {
  render(<Frame />, document.getElementById('root')!);
}
