import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';

/** The folder of the user's own templates; empty when there is none. */
export async function personalTemplatesFolder(): Promise<string> {
  const { templatesFolder } = store.settings;
  if (templatesFolder) return templatesFolder;
  try {
    return (await bridge?.info())?.templates ?? '';
  } catch {
    return '';
  }
}

/** Full paths of the user's own templates. */
export async function personalTemplates(folder: string): Promise<string[]> {
  if (!folder || !bridge) return [];
  return bridge.list(folder, ['.vstx', '.vstm', '.vst', '.vtx', '.orvandel']).catch(() => []);
}
