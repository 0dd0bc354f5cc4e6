/*
 * Lets the user choose the language in which the drawing is checked, downloading its dictionary
 * first if need be. `use` runs download, load and store in that order, so the drawing gets a new
 * language only once its dictionary has loaded. Download and load report failure by throwing, and
 * `use` turns that into the message shown. Both can take a while, so after each wait it checks
 * that this dialog is still the open one.
 */
import { useEffect, useState } from 'preact/hooks';
import type { DictionaryStatus } from '../../../../host/bridge.ts';
import { keepSettings } from '../../core/store/keep-settings.ts';
import { proofLanguage } from '../../core/store/proof-language.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { longNumberText } from '../../lib/region.ts';
import { BUNDLED, dictionaryFor } from '../../speller/languages.ts';
import { speller } from '../../speller/speller.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, FormRow } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import './proofing.css';

const ADVICE = 'Check the internet connection and try again.';

/**
 * Adds the advice unless the message already ends with it, so it is never read twice.
 */
const withAdvice = (error: string): string => (error.endsWith(ADVICE) ? error : `${error} ${ADVICE}`);

/**
 * Megabytes, shown as at least 1: 2560 kb gives 2.5, while 300 kb gives 1.
 */
const sizeOf = ({ kb }: DictionaryStatus): string => longNumberText(Math.max(1, kb / 1024), 1);

/** Downloads a dictionary; throws what the user is to know when that fails. */
async function download(code: string, onPercent: (percent: number) => void): Promise<void> {
  // Subscribed before the download starts, so its first reports are not missed. Reports carry a
  // code because other dictionaries may be loading too.
  const stop = bridge!.onDictionaryProgress(progress => {
    // A total of 0 is divided as 1, which avoids NaN; 50 done of 200 gives 25.
    if (progress.code === code) onPercent(Math.round((100 * progress.done) / Math.max(1, progress.total)));
  });
  try {
    const { ok, error } = await bridge!.installDictionary(code);
    if (!ok) throw new Error(withAdvice(error ?? 'The dictionary could not be downloaded.'));
  } finally {
    stop();
  }
}

/** Loads a dictionary; when that fails, that of the drawing comes back. */
async function load(code: string): Promise<void> {
  await speller.reload(dictionaryFor(code));
  // Success is judged by the state of the speller: it must be ready, and in the language asked
  // for.
  if (speller.ready && speller.language === dictionaryFor(code)) return;
  // Read before the second reload, which may replace it.
  const problem = speller.problem || 'The dictionary could not be loaded.';
  await speller.reload();
  throw new Error(problem);
}

/** The language in which the drawing is checked. */
function Language() {
  const { dialog } = store;
  const [others, setOthers] = useState<readonly DictionaryStatus[]>([]);
  const [chosen, choose] = useState(proofLanguage);
  const [isDefault, setDefault] = useState(false);
  const [status, setStatus] = useState('');
  const [error, setError] = useState('');
  // Without a bridge, or when the list cannot be had, the bundled languages are still offered.
  const list = () => bridge?.dictionaries().then(setOthers, () => {});
  useEffect(() => void list(), []);

  const codes = [...BUNDLED, ...others].map(({ code }) => code);
  // Prefers the dictionary that serves the chosen language, then an entry with exactly that code.
  // If neither is listed nothing is selected, and `use` falls back to `chosen`.
  const code = codes.find(other => other === dictionaryFor(chosen)) ?? codes.find(other => other === chosen);
  const other = others.find(entry => entry.code === code);
  const isMissing = other !== undefined && !other.installed;

  const use = async () => {
    const language = code ?? chosen;
    setError('');
    try {
      if (isMissing) {
        setStatus('Downloading...');
        await download(language, percent => setStatus(`Downloading... ${percent}%`));
        list();
        // Cancelled during the download: the dictionary stays installed, but it is not loaded and
        // the drawing keeps its language.
        if (store.dialog !== dialog) return true;
      }
      setStatus('Loading...');
      await load(language);
    } catch (problem) {
      setError((problem as Error).message);
      // Keeps the dialog open with the message, so the user can try again or pick another
      // language.
      return false;
    } finally {
      setStatus('');
    }
    // The user may have cancelled meanwhile: then the drawing is checked in its own language again.
    if (store.dialog !== dialog) {
      await speller.reload();
      return true;
    }
    // Confirming the language the drawing already has does not touch the document.
    if (language !== proofLanguage()) {
      store.execDoc('Language', ({ props }) => {
        props.language = language;
      });
    }
    // Independent of the check above, so the default can be set without changing the drawing. A
    // failure to save it is only logged and does not hold up the dialog.
    if (isDefault) keepSettings({ proofLang: language }).catch(console.error);
    return true;
  };
  const remove = async () => {
    // The button appears only for an installed entry of the bridge's list, so both the bridge and
    // `code` exist here.
    await bridge!.removeDictionary(code!);
    list();
  };

  return (
    <Dialog
      title="Language"
      onOk={use}
      okLabel={isMissing ? 'Download and Use' : 'OK'}
      testid="language"
      extra={
        other?.installed && (
          <button type="button" class="button" disabled={status !== ''} onClick={remove}>
            Remove Download
          </button>
        )
      }
    >
      <FormRow label="Mark the drawing's text as:" wide>
        <ListBox
          options={[
            ...BUNDLED.map(({ code, name }) => [code, name] as const),
            ...others.map(
              entry =>
                [entry.code, entry.installed ? entry.name : `${entry.name} (${sizeOf(entry)} MB download)`] as const,
            ),
          ]}
          value={code}
          onChange={choose}
          height={220}
          autofocus
        />
      </FormRow>
      <Checkbox label="Set as default for new drawings" checked={isDefault} onChange={setDefault} />
      <p class="proofing-status" role="status">
        {status}
      </p>
      {error && (
        <p class="proofing-error" role="alert">
          {error}
        </p>
      )}
    </Dialog>
  );
}

registerDialog('proofLanguage', Language);
