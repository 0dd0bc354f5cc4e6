/*
 * Saves the ribbon and toolbar settings as JSON and reads them back. customizationText and
 * readCustomization are a pair: a property added to one needs the other, and the app mark written
 * by the first is demanded by the second. Importing only returns what was found; applying it is
 * left to the caller.
 */
import { list, name } from '../../core/records/kind.ts';
import type { Settings } from '../../core/store/settings.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';
import { reasonOf } from '../../lib/reason.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { fromDisk } from '../../lib/user-files.ts';
import { soundCustomization } from '../../shell/ribbon/customization.ts';
import { saveFile } from '../../ui/save-file.ts';

type Customized = Pick<Settings, 'ribbon' | 'hiddenTabs' | 'showDeveloper' | 'qat'>;

const FILTER = { name: 'Customizations', extensions: ['exportedUI', 'json'] };

/**
 * JSON.stringify leaves out undefined values, so a toolbar that was never customized is absent
 * from the file.
 */
export const customizationText = ({ ribbon, hiddenTabs, showDeveloper, qat }: Customized): string =>
  JSON.stringify(
    { app: 'orvandel', kind: 'customizations', ribbon: ribbon ?? {}, hiddenTabs, showDeveloper, qat },
    null,
    2,
  );

const names = list(name);

/** What a customization file says about the ribbon and the toolbar; nothing when it is none. */
export function readCustomization(text: string): Partial<Customized> | undefined {
  let file: unknown;
  try {
    file = JSON.parse(text);
  } catch {
    // Text that is not JSON ends like JSON without the app mark, so both get the same message on
    // import.
    return undefined;
  }
  if (!isRecord(file) || file.app !== 'orvandel') return undefined;
  // Without a usable list, qat is left out of the result, so merging it keeps the present toolbar.
  // Hidden tabs fall back to an empty list instead.
  const qat = names(file.qat, []);
  return {
    ribbon: soundCustomization(file.ribbon),
    hiddenTabs: names(file.hiddenTabs, []) ?? [],
    showDeveloper: file.showDeveloper === true,
    ...(qat && { qat }),
  };
}

export const exportCustomization = (settings: Customized) =>
  saveFile('Orvandel Customizations.exportedUI', customizationText(settings), FILTER);

/** Asks for a file; nothing when there is none to take. */
export async function importCustomization(): Promise<Partial<Customized> | undefined> {
  const path = await bridge?.openDialog({ title: 'Import Customization File', filters: [FILTER] });
  // A cancelled dialog ends here without a message.
  if (!bridge || !path) return undefined;
  try {
    const found = readCustomization(await fromDisk(path, bridge.readText(path)));
    if (!found) store.showToast('That file is not an Orvandel customization file.', 'error');
    return found;
  } catch (error) {
    store.showToast(`Couldn't read ${base(path)}: ${reasonOf(error)}`, 'error');
    return undefined;
  }
}
