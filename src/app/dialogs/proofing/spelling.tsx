/*
 * Walks through the misspelt and repeated words of the drawing, one at a time. The list of stops
 * is asked for at each render, places already dealt with are filtered out by key, and the first
 * one left is the current word; so the walk moves on by adding keys to `passed`, not by counting
 * up an index. The key of the current stop, `at`, ties the rest to it: typed text counts only for
 * the stop it was typed at, and the focus is set anew when the key changes. Suggestions and the
 * word's place on screen arrive later, through effects.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { FIELD_MARK } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import type { Rect } from '../../core/types/index.ts';
import { wordBounds } from '../../speller/canvas-marks.ts';
import { checking } from '../../speller/checked-texts.ts';
import { correctWords } from '../../speller/corrections.ts';
import { languageName } from '../../speller/languages.ts';
import { type SpellStop, spellStops } from '../../speller/spell-stops.ts';
import { speller } from '../../speller/speller.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { openDialogOver } from '../../ui/dialog-stack.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { goToShape } from '../../ui/go-to.ts';
import { ListBox } from '../../ui/list-box.tsx';
import './proofing.css';
import { useSpeller } from './use-speller.ts';

/**
 * Stops are compared by this string and not as objects, so a place stays passed when the list is
 * built again. The offset `c` is part of it, which gives two equal words in one paragraph keys of
 * their own.
 */
const keyOf = ({ page, shape, para, c, word }: SpellStop): string => [page, shape, para, c, word].join('|');

/** Characters that are shown before and behind the word. */
const CONTEXT = 40;

/** What there is to walk through; undefined until all texts have been checked. */
function useStops(passed: ReadonlySet<string>): readonly SpellStop[] | undefined {
  // A ref, as it is written during the render and must not cause another one.
  const known = useRef<readonly SpellStop[] | undefined>(undefined);
  if (!checking()) return undefined;
  const { stops, isWhole } = spellStops();
  // While a changed text is being checked the walk waits where it is.
  if (isWhole) known.current = stops;
  // Undefined until there has been a whole list, which the dialog shows as loading; an empty list
  // means that the walk is complete.
  return known.current?.filter(stop => !passed.has(keyOf(stop)));
}

/** Goes to a word; gives its place once it is shown there. */
function usePlace(stop: SpellStop | undefined): Rect | null {
  const [place, setPlace] = useState<Rect | null>(null);
  // The effect depends on the key and not on the stop itself, so a list built anew doesn't go to
  // the same word a second time.
  useEffect(() => {
    if (!stop) return;
    goToShape(stop.page, stop.shape);
    // The drawing is in place with the picture after the next.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setPlace(wordBounds(stop.shape, stop.para, stop.c)));
    });
    // `frame` holds the request made last, so this cancels whichever of the two is pending, and no
    // place is set for a word already left.
    return () => cancelAnimationFrame(frame);
  }, [stop && keyOf(stop)]);
  return place;
}

/** Corrections of a word; undefined while they are looked for. */
function useSuggestions(stop: SpellStop | undefined): readonly string[] | undefined {
  // A repeated word has nothing to look up: `word` is undefined, the effect returns at once and so
  // the result is undefined, too.
  const word = stop?.repeat ? undefined : stop?.word;
  const [found, setFound] = useState<{ word: string; suggestions: readonly string[] }>();
  useEffect(() => {
    if (!word) return;
    let isWanted = true;
    speller.suggest(word).then(suggestions => isWanted && setFound({ word, suggestions }));
    return () => {
      isWanted = false;
    };
  }, [word]);
  // Right after a move `found` still belongs to the word before; the comparison keeps its
  // suggestions from showing under the new one. Two stops in a row with the same word share one
  // answer, as the effect doesn't run again.
  return found?.word === word ? found?.suggestions : undefined;
}

/** Walks through the misspelt and repeated words of the whole drawing. */
function Spelling() {
  useStore();
  // Ignore All and Add to Dictionary add nothing to `passed`. The walk gets past such a word
  // through the redraw that this hook makes when the speller reports a change.
  useSpeller();
  const [isLoading, setLoading] = useState(() => !checking());
  const [passed, setPassed] = useState<ReadonlySet<string>>(new Set());
  // Text for another stop than the current one is disregarded, so nothing has to be reset when the
  // walk moves on.
  const [typed, setTyped] = useState({ at: '', text: '' });
  const stops = useStops(passed);
  const stop = stops?.[0];
  const at = stop ? keyOf(stop) : '';
  const suggestions = useSuggestions(stop);
  const place = usePlace(stop);
  const root = useRef<HTMLDivElement>(null);
  useEffect(() => {
    speller.whenReady().then(() => setLoading(false));
  }, []);
  // At once, or keys that come before the next picture would add to a suggestion in place of replacing it.
  useLayoutEffect(() => {
    const { activeElement } = document;
    // The first match in the order of the document: the text field for a misspelt word, the Delete
    // button for a repeated one, which has no field.
    const next = root.current?.querySelector<HTMLElement>('input, .primary');
    // Once something was typed at this stop, suggestions that come late must not select it, or the
    // next key would replace it.
    if (!next || typed.at === at) return;
    // What had the focus may have gone with the word before.
    if (activeElement !== document.body && activeElement !== next && !activeElement?.matches('.dialog')) return;
    next.focus();
    if (next instanceof HTMLInputElement) next.select();
  }, [at, suggestions]);

  if (!stop) {
    // `checking()` alone can't tell a dictionary that is still loading from one that failed; with
    // `isLoading` the problem shows only after loading is over.
    const canCheck = checking() || isLoading;
    const problem = `The spelling couldn't be checked. ${speller.problem || 'The spelling dictionary could not be loaded.'}`;
    const languages = canCheck ? undefined : (
      <button type="button" class="button" onClick={() => store.openDialog('proofLanguage')}>
        Language...
      </button>
    );
    return (
      <Dialog title="Spelling" width={480} noOk cancelLabel="Close" testid="spelling" beside={null} extra={languages}>
        <p>{!canCheck ? problem : stops ? 'The spelling check is complete.' : 'Loading the dictionary...'}</p>
      </Dialog>
    );
  }

  const { word, repeat } = stop;
  // Typed text wins even when it is empty. Otherwise, suggestions "the" and "ten" for "teh" give
  // "the", and without suggestions the word stands as it is.
  const correction = typed.at === at ? typed.text : (suggestions?.[0] ?? word);
  const type = (text: string) => setTyped({ at, text });
  // A new set each time: state is compared by identity, so adding to the old set would not draw
  // again.
  const pass = (places: readonly SpellStop[]) => setPassed(new Set([...passed, ...places.map(keyOf)]));
  // What can't be changed doesn't hold up the walk.
  const change = (to = correction) => pass(correctWords([stop], to));
  const changeAll = () => {
    // `stops` lacks the places already passed, so a word ignored once stays ignored. Repeated
    // words are left out because they are to be deleted, not respelt.
    const same = stops!.filter(other => other.word === word && !other.repeat);
    pass(correctWords(same, correction));
  };
  return (
    <Dialog
      title={`Spelling: ${languageName(speller.language)}`}
      width={480}
      beside={place}
      noOk
      cancelLabel="Close"
      testid="spelling"
      extra={
        <button type="button" class="button" onClick={() => openDialogOver('options', { tab: 'proofing' })}>
          Options...
        </button>
      }
    >
      <FormRow label={repeat ? 'Repeated word' : 'Not in dictionary'}>
        <b class="misspelt">{word}</b>
      </FormRow>
      <Context stop={stop} />
      <div class="spelling-choice" ref={root}>
        {!repeat && (
          <div>
            <FormRow label="Change to" wide>
              <TextField value={correction} onChange={type} onEnter={change} width="100%" testid="change-to" />
            </FormRow>
            {suggestions?.length === 0 ? (
              <p class="no-suggestions">(no suggestions)</p>
            ) : (
              <ListBox
                label="Suggestions"
                options={(suggestions ?? []).map(text => [text, text] as const)}
                value={correction}
                onChange={type}
                onPick={change}
                height={132}
              />
            )}
          </div>
        )}
        <div class="button-column">
          <button type="button" class="button" onClick={() => pass([stop])}>
            Ignore Once
          </button>
          <button type="button" class="button" onClick={() => speller.ignoreAll(word, repeat)}>
            Ignore All
          </button>
          {!repeat && (
            <button type="button" class="button" onClick={() => speller.addWord(word)}>
              Add to Dictionary
            </button>
          )}
          <button type="button" class="button primary" onClick={() => change()}>
            {repeat ? 'Delete' : 'Change'}
          </button>
          {!repeat && (
            <button type="button" class="button" onClick={changeAll}>
              Change All
            </button>
          )}
        </div>
      </div>
    </Dialog>
  );
}

/** The word among those around it. */
function Context({ stop: { text, c, word } }: { stop: SpellStop }) {
  // The text is cut before the marks are replaced, since `c` and `end` count characters of the raw
  // text. A run of marks becomes a single ellipsis.
  const shown = (part: string) => part.replaceAll(new RegExp(`${FIELD_MARK}+`, 'g'), '…');
  // With `c` at 50 and a word of 5 letters, characters 10 to 50 and 55 to 95 are shown around it.
  // Dots follow only if the text is longer than 95; at `c` 40 there are none in front, as nothing
  // is cut off.
  const end = c + word.length;
  return (
    <p class="spelling-context">
      {c > CONTEXT && '...'}
      {shown(text.slice(Math.max(0, c - CONTEXT), c))}
      <b>{word}</b>
      {shown(text.slice(end, end + CONTEXT))}
      {end + CONTEXT < text.length && '...'}
    </p>
  );
}

registerDialog('spelling', Spelling);
