import { useEffect, useRef, useState } from 'preact/hooks';
import { FIELD_MARK } from '../../core/model/rich-text.ts';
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

const keyOf = ({ page, shape, para, c, word }: SpellStop): string => [page, shape, para, c, word].join('|');

/** Characters that are shown before and behind the word. */
const CONTEXT = 40;

/** Walks through the misspelt and repeated words of the whole drawing. */
function Spelling() {
  useStore();
  useSpeller();
  const [isLoading, setLoading] = useState(() => !checking());
  const [passed, setPassed] = useState<ReadonlySet<string>>(new Set());
  const known = useRef<SpellStop[] | undefined>(undefined);
  useEffect(() => {
    speller.whenReady().then(() => setLoading(false));
  }, []);

  const canCheck = checking();
  if (canCheck) {
    const { stops, isWhole } = spellStops();
    // While texts are being checked the walk waits where it is, for they may come before the next word.
    if (isWhole) known.current = stops;
  }
  const stops = known.current?.filter(stop => !passed.has(keyOf(stop)));
  const [stop] = (canCheck && stops) || [];
  if (stop) {
    const all = stops!.filter(({ word, repeat }) => word === stop.word && !repeat);
    return <Stop key={keyOf(stop)} stop={stop} all={all} onPass={() => setPassed(new Set([...passed, keyOf(stop)]))} />;
  }
  const text = () => {
    if (!canCheck && !isLoading) {
      return `The spelling couldn't be checked. ${speller.problem || 'The spelling dictionary could not be loaded.'}`;
    }
    return canCheck && stops ? 'The spelling check is complete.' : 'Loading the dictionary...';
  };
  return (
    <Dialog title="Spelling" noOk cancelLabel="Close" testid="spelling">
      <p>{text()}</p>
    </Dialog>
  );
}

/** The place of the word in the drawing, once it is shown there. */
function usePlace({ page, shape, para, c }: SpellStop): Rect | null {
  const [place, setPlace] = useState<Rect | null>(null);
  useEffect(() => {
    goToShape(page, shape);
    // The drawing is in place with the picture after the next.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setPlace(wordBounds(shape, para, c)));
    });
    return () => cancelAnimationFrame(frame);
  }, []);
  return place;
}

function useSuggestions({ word, repeat }: SpellStop, onFirst: (word: string) => void): readonly string[] | undefined {
  const [found, setFound] = useState<readonly string[]>();
  useEffect(() => {
    let isWanted = !repeat;
    if (isWanted) {
      speller.suggest(word).then(suggestions => {
        if (!isWanted) return;
        setFound(suggestions);
        if (suggestions[0]) onFirst(suggestions[0]);
      });
    }
    return () => {
      isWanted = false;
    };
  }, []);
  return found;
}

interface StopProps {
  stop: SpellStop;
  /** The places of the same word in the drawing. */
  all: readonly SpellStop[];
  /** Goes on to the next one for now. */
  onPass: () => void;
}

function Stop({ stop, all, onPass }: StopProps) {
  const { word, repeat } = stop;
  const [typed, setTyped] = useState<string>();
  const [first, setFirst] = useState(word);
  const suggestions = useSuggestions(stop, setFirst);
  const place = usePlace(stop);
  const correction = typed ?? first;
  const change = (to = correction) => correctWords([stop], to);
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
      <div class="spelling-choice">
        {!repeat && (
          <div>
            <FormRow label="Change to" wide>
              <TextField
                value={correction}
                onChange={setTyped}
                onEnter={change}
                width="100%"
                autofocus
                testid="change-to"
              />
            </FormRow>
            {suggestions?.length === 0 ? (
              <p class="no-suggestions">(no suggestions)</p>
            ) : (
              <ListBox
                label="Suggestions"
                options={(suggestions ?? []).map(text => [text, text] as const)}
                value={correction}
                onChange={setTyped}
                onPick={change}
                height={132}
              />
            )}
          </div>
        )}
        <div class="button-column">
          <button type="button" class="button" onClick={onPass}>
            Ignore Once
          </button>
          <button type="button" class="button" onClick={() => speller.ignoreAll(word)}>
            Ignore All
          </button>
          {repeat ? (
            <button type="button" class="button primary" onClick={() => change()}>
              Delete
            </button>
          ) : (
            <>
              <button type="button" class="button" onClick={() => speller.addWord(word)}>
                Add to Dictionary
              </button>
              <button type="button" class="button primary" onClick={() => change()}>
                Change
              </button>
              <button type="button" class="button" onClick={() => correctWords(all, correction)}>
                Change All
              </button>
            </>
          )}
        </div>
      </div>
    </Dialog>
  );
}

/** The word among those around it. */
function Context({ stop: { text, c, word } }: { stop: SpellStop }) {
  const shown = (part: string) => part.replaceAll(new RegExp(`${FIELD_MARK}+`, 'g'), '…');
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
