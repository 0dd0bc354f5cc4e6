/*
 * Looks up a word and offers words of like and opposite meaning as buttons. A search asks the
 * offline thesaurus first and goes to the online service only if that gives no entries and online
 * features are on; either way one `Found` object comes back and is drawn. A click puts a word into
 * the text being edited or on the clipboard, a double click starts a search for it. The last line
 * of the dialog installs or removes the offline thesaurus, and an install runs the search again.
 */
import { useEffect, useRef, useState } from 'preact/hooks';
import type { DownloadProgress, ThesaurusEntry, ThesaurusStatus } from '../../../../host/bridge.ts';
import { typeText } from '../../canvas/text/transfer.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { editing } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { closeDialog } from '../../ui/dialog-stack.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import './proofing.css';

const SERVICE = 'https://api.datamuse.com';
const OFFLINE =
  "Orvandel couldn't reach the online thesaurus. Check your internet connection, or download the offline thesaurus below.";
const ONLINE_OFF =
  'Online features are turned off in File > Options > Trust Center, so the online thesaurus is, too. Turn them on to use it.';
const NOT_DOWNLOADED = "The offline thesaurus couldn't be downloaded.";

/**
 * A part of speech that isn't listed here is shown by its own code.
 */
const POS: Readonly<Record<string, string>> = { noun: 'noun', verb: 'verb', adj: 'adjective', adv: 'adverb' };

/** Milliseconds in which a second click makes a double click. */
const DOUBLE_CLICK = 300;

/**
 * Empty while a search is under way. `lookUp` fills just one of the fields, but a failed download
 * puts its error beside the words already found.
 */
interface Found {
  entries?: readonly ThesaurusEntry[];
  online?: { syn: readonly string[]; ant: readonly string[] };
  error?: string;
}

/**
 * Whatever is thrown here, or by the request, ends up in `lookUp`, which words its own message.
 * Encoding keeps a query such as "salt & pepper" within its parameter instead of starting another
 * one at the "&".
 */
async function askService(relation: string, word: string, most: number): Promise<string[]> {
  if (!bridge) throw new Error(OFFLINE);
  const address = `${SERVICE}/words?${relation}=${encodeURIComponent(word)}&max=${most}`;
  const answer = await bridge.netGet(address, 'json');
  if (!Array.isArray(answer)) return [];
  // The answer comes from outside: an entry that is null or whose `word` is no string is dropped,
  // so callers can rely on strings.
  return answer.map(entry => (entry as { word?: unknown } | null)?.word).filter(found => typeof found === 'string');
}

async function lookUp(word: string): Promise<Found> {
  // A list, even an empty one, means that the offline thesaurus has answered. Without a bridge or
  // after a failed call there is none, and the messages below then don't claim that the word has
  // no entries.
  const entries = await bridge?.thesaurus.lookup(word).catch(() => null);
  if (entries?.length) return { entries };
  if (!store.settings.onlineFeatures) {
    return { error: entries ? `No entries for "${word}" in the offline thesaurus. ${ONLINE_OFF}` : ONLINE_OFF };
  }
  try {
    // Both lists are asked for at the same time. If either request fails, the other is given up as
    // well and an error is shown in place of half a result.
    const [syn, ant] = await Promise.all([askService('rel_syn', word, 30), askService('rel_ant', word, 15)]);
    return { online: { syn, ant } };
  } catch {
    const error = `No entries for "${word}" in the offline thesaurus, and the online thesaurus couldn't be reached.`;
    return { error: entries ? error : OFFLINE };
  }
}

/** Words of a like or opposite meaning. */
function Thesaurus({ word = '' }: { word?: string }) {
  const { dialog } = store;
  const [query, setQuery] = useState(word);
  const [found, setFound] = useState<Found>({});
  const asked = useRef('');
  // Without an argument it searches for what is in the field. The Search button therefore calls it
  // through an arrow function, or the click event would be taken for the text.
  const search = async (text = query) => {
    const wanted = text.trim();
    // Blank text leaves the words found before on show.
    if (!wanted) return;
    setQuery(text);
    setFound({});
    asked.current = wanted;
    const answer = await lookUp(wanted);
    // Answers can come out of order. If "large" is asked for after "big" and the answer for "big"
    // arrives last, `asked` is "large" and the late answer is dropped.
    if (asked.current === wanted) setFound(answer);
  };
  // Searches for the word the dialog was opened with. `void` keeps the promise from being returned
  // to the effect, which expects a cleanup function or nothing.
  useEffect(() => void search(), []);

  const use = (chosen: string) => {
    // While text is being edited the word goes there and the dialog closes; otherwise it is copied
    // and the dialog stays for further words.
    if (editing()) {
      slots.returnToEditor?.();
      typeText(chosen);
      closeDialog(dialog);
      return;
    }
    navigator.clipboard.writeText(chosen).then(
      () => store.showToast(`Copied "${chosen}".`),
      () => store.showToast(`"${chosen}" couldn't be copied.`, 'error'),
    );
  };
  const words = (list: readonly string[]) => <Words words={list} onUse={use} onLookUp={search} />;
  const { entries, online, error } = found;
  const edited = store.editing && store.docPage.shapes[store.editing.id];
  return (
    <Dialog
      title="Thesaurus"
      width={460}
      noOk
      cancelLabel="Close"
      testid="thesaurus"
      beside={edited ? shapeBounds(store.docPage, edited) : undefined}
    >
      <FormRow label="Look up" wide>
        <div class="field-and-button">
          <TextField value={query} onChange={setQuery} onEnter={search} width="100%" autofocus testid="look-up" />
          <button type="button" class="button" onClick={() => search()}>
            Search
          </button>
        </div>
      </FormRow>
      {error && (
        <p class="proofing-error" role="alert">
          {error}
        </p>
      )}
      <div class="thesaurus-found">
        {entries?.map(({ pos, lemma, senses }) => (
          <section key={pos}>
            <h3>{`${lemma} (${POS[pos] ?? pos})`}</h3>
            {senses.map(({ gloss, words: alike, antonyms }, i) => (
              <div key={i} class="sense">
                <p>{gloss}</p>
                {words(alike)}
                {antonyms.length > 0 && <div>Antonyms: {words(antonyms)}</div>}
              </div>
            ))}
          </section>
        ))}
        {online && (
          <section>
            <h3>Synonyms</h3>
            {online.syn.length > 0 ? words(online.syn) : 'None found.'}
            {online.ant.length > 0 && <h3>Antonyms</h3>}
            {words(online.ant)}
          </section>
        )}
      </div>
      {bridge?.thesaurus && (
        <Offline onError={text => setFound({ ...found, error: text })} onInstalled={() => search()} />
      )}
    </Dialog>
  );
}

interface WordsProps {
  words: readonly string[];
  onUse: (word: string) => void;
  onLookUp: (word: string) => void;
}

/** Words to click on; the first click waits for a second one, which makes it another wish. */
function Words({ words, onUse, onLookUp }: WordsProps) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A click that is still waiting when the words are taken away must not insert one any more.
  useEffect(() => () => clearTimeout(timer.current), []);
  const click = (word: string, { detail }: MouseEvent) => {
    // The second click takes back what the first had put off: with clicks at 0 and 200 ms the
    // timer of 300 ms never fires, and the word is looked up without being inserted.
    clearTimeout(timer.current);
    // A key is pressed once.
    if (detail === 0) onUse(word);
    else if (detail === 1) timer.current = setTimeout(() => onUse(word), DOUBLE_CLICK);
    else onLookUp(word);
  };
  return (
    <span class="thesaurus-words">
      {words.map(word => (
        <button
          type="button"
          key={word}
          title="Click to insert (or copy); double-click to look it up"
          onClick={event => click(word, event)}
        >
          {word}
        </button>
      ))}
    </span>
  );
}

interface OfflineProps {
  onError: (text: string) => void;
  onInstalled: () => void;
}

/** Whether words can be looked up without a connection, and what changes that. */
function Offline({ onError, onInstalled }: OfflineProps) {
  // The dialog draws this part only if the bridge has a thesaurus, which the `!` relies on.
  const thesaurus = bridge!.thesaurus;
  const [status, setStatus] = useState<ThesaurusStatus>();
  const [progress, setProgress] = useState<DownloadProgress>();
  // Never rejects, so `install` can wait for it. After a failed call the status stays as it was.
  const ask = () => thesaurus.status().then(setStatus, () => {});
  useEffect(() => {
    ask();
    return thesaurus.onProgress(setProgress);
  }, []);

  const install = async () => {
    setProgress({ done: 0, total: 1 });
    // A rejected call and a result without a text both end as `ok` with an `error` to show, so one
    // path below handles them all.
    const { ok, error = NOT_DOWNLOADED } = await thesaurus
      .install()
      .catch(() => ({ ok: false, error: NOT_DOWNLOADED }));
    setProgress(undefined);
    // The line shows the new status before the search runs again.
    await ask();
    if (ok) onInstalled();
    else onError(error);
  };
  const remove = async () => {
    await thesaurus.remove();
    ask();
  };
  const link = (label: string, act: () => unknown) => (
    <button type="button" class="link" onClick={act}>
      {label}
    </button>
  );
  if (progress) {
    // The lower bound of 1 avoids dividing by zero: 0 of 0 gives 0%, and 30 of 120 gives 25%.
    const percent = Math.round((100 * progress.done) / Math.max(1, progress.total));
    return <p class="thesaurus-source" role="status">{`Downloading the offline thesaurus… ${percent}%`}</p>;
  }
  if (!status) return null;
  return (
    <p class="thesaurus-source">
      {status.installed ? (
        <>Using the offline thesaurus (WordNet 3.1). {link('Remove it', remove)}</>
      ) : (
        <>
          Searches use the free Datamuse service online. {link('Download the offline thesaurus', install)}{' '}
          {`(${status.mb} MB, WordNet 3.1) to look words up without a connection.`}
        </>
      )}
    </p>
  );
}

registerDialog('thesaurus', Thesaurus, { keepsTyping: true });
