/*
 * Shows a search box and, while the focus is in it or in its list, the commands, help topics and
 * shape search that go with the typed words. The results are worked out anew at each render from
 * the text and the stored history; only the text and whether the list is open are kept as state.
 * Whatever is chosen goes through `leave`, which empties the box and gives the focus back before
 * the choice acts. The keys have two handlers, one for the box and one for the list, and both keep
 * plain typing from the shortcuts of the window.
 */
import type { ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { holdsWords, searchWords } from '../../lib/search-words.ts';
import { C, enabled } from '../../ui/commands.ts';
import { leaveField } from '../../ui/field-keys.ts';
import { Icon } from '../../ui/icon.tsx';
import { hasPane } from '../../ui/pane-registry.ts';
import { shownKeys } from '../../ui/shown-keys.ts';
import { writes } from '../keys/key-names.ts';
import { runByName } from '../ribbon/choices.ts';
import { commandPlace } from '../ribbon/command-place.ts';
import { withoutDots } from '../ribbon/control-text.ts';
import './tell-me.css';
import { noteTellMe, recentTellMe } from './tell-me-history.ts';
import { asleep, tellMeSearch } from './tell-me-search.ts';

/** Help topics whose title and keywords hold every word. */
function helpFor(text: string) {
  // A single letter would fit too many topics, and without a help pane there is nowhere to show
  // one.
  if (text.length < 2 || !hasPane('help')) return [];
  const words = searchWords(text);
  const fits = ({ title, kw }: { title: string; kw: string }) => holdsWords(`${title} ${kw}`.toLowerCase(), words);
  return (slots.helpTopics?.() ?? []).filter(fits).slice(0, 3);
}

/** What a screen reader says of the results while somebody types. */
function foundText([first, ...others]: readonly string[], sleeping: string | undefined): string {
  const off = sleeping ? `${withoutDots(sleeping)} can't be used now. ` : '';
  // When nothing can run but a command was named exactly, the sentence about that command stands
  // alone.
  if (!first) return off || 'No command found';
  const label = withoutDots(C[first]!.label ?? first);
  // The first result is named and the rest are counted: three results read as "Enter: Export as
  // PDF, and 2 more below".
  return `${off}Enter: ${label}${others.length > 0 ? `, and ${others.length} more below` : ''}`;
}

/** The box in the title bar that finds commands, help and shapes by words. */
export function TellMe() {
  const [text, setText] = useState('');
  const [open, setOpen] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);

  const words = text.trim();
  // Nothing is searched while the list is closed or the box holds only spaces.
  const actions = open && words ? tellMeSearch(words) : [];
  const sleeping = open && words ? asleep(words) : undefined;
  // The history may hold commands that can't run now, so they are left out. With words in the box,
  // a recent command must also be among the results.
  const recent = open ? recentTellMe().filter(id => enabled(id) && (!words || actions.includes(id))) : [];
  const newest = recent.slice(0, 4);
  // A command can be both recent and found. The set keeps it once, and `placeOf` compares what is
  // on view, not all commands.
  const listed = [...new Set([...newest, ...actions])];
  /** Tells commands of the same name apart. */
  const placeOf = (id: string) =>
    listed.some(other => other !== id && C[other]!.label === C[id]!.label) ? commandPlace(id) : undefined;

  // The order matters: the focus goes back to the page first and the choice acts last, so a
  // command that moves the focus itself, as to a dialog, keeps it.
  const leave = (then: () => unknown) => {
    setText('');
    // What was asked for shows on the page or beside it.
    store.backstage = null;
    backToPage();
    then();
  };
  const choose = (id: string) => {
    noteTellMe(id);
    const place = input.current!.getBoundingClientRect();
    leave(() => runByName(id, place));
  };
  const onKeyDown = (event: KeyboardEvent) => {
    keepTyped(event);
    // While an input method composes a character, Enter, Escape and the arrows belong to it.
    if (event.isComposing) return;
    if (event.key === 'Enter') {
      // What has the focus then would be pressed by it.
      event.preventDefault();
      // Takes the best match, which need not be the top row, since recent commands are listed
      // above the others. With an empty box there are no actions and Enter does nothing.
      if (actions[0]) choose(actions[0]);
    } else if (event.key === 'Escape') {
      setText('');
      backToPage();
    } else if (event.key === 'ArrowDown') {
      event.preventDefault();
      // The recent commands come first in the list, so the focus may land on one of them.
      input.current?.parentElement?.querySelector<HTMLElement>('.tell-me-row')?.focus();
    }
  };

  return (
    <div
      class="tellme"
      onFocusOut={() => {
        // Going from the box to a row also fires this. The delay gives the `focusin` that follows
        // time to cancel the closing; without it the list would vanish under the focus.
        closing.current = setTimeout(() => setOpen(false), 150);
      }}
      onFocusIn={() => {
        clearTimeout(closing.current);
        setOpen(true);
      }}
    >
      <Icon name="search" size={14} />
      <input
        ref={input}
        type="text"
        value={text}
        placeholder="Tell me what you want to do"
        aria-label="Tell me what you want to do"
        spellcheck={false}
        data-testid="tellme"
        onInput={event => {
          setText(event.currentTarget.value);
          setOpen(true);
        }}
        onKeyDown={onKeyDown}
      />
      <span class="sr-only" role="status">
        {words && open && foundText(actions, sleeping)}
      </span>
      {open && (words || newest.length > 0) && (
        <div
          class="tell-me-results"
          data-testid="tellme-results"
          onKeyDown={event => {
            // The text belongs to this component, so it is emptied here; `rowKeys` then only has
            // to move the focus.
            if (event.key === 'Escape') setText('');
            rowKeys(event);
          }}
        >
          {newest.length > 0 && <h3>Recently used</h3>}
          {newest.map(id => (
            <CommandRow
              key={id}
              id={id}
              place={placeOf(id)}
              icon="chevronRight"
              testid={`tellme-recent-${id}`}
              onChoose={choose}
            />
          ))}
          {words && actions.some(id => !newest.includes(id)) && <h3>Actions</h3>}
          {actions
            .filter(id => !newest.includes(id))
            .map(id => (
              <CommandRow
                key={id}
                id={id}
                place={placeOf(id)}
                icon=""
                keys={C[id]!.keys?.split(',')[0]}
                onChoose={choose}
              />
            ))}
          {sleeping && <p class="tell-me-asleep">{withoutDots(sleeping)} can't be used now.</p>}
          {words && <h3>{hasPane('help') ? 'Help and shapes' : 'Shapes'}</h3>}
          {helpFor(words).map(({ id, title }) => (
            <Row
              key={id}
              icon="help"
              testid={`tellme-help-${id}`}
              onChoose={() => leave(() => store.setPane('help', id))}
            >
              {title}
            </Row>
          ))}
          {words && (
            <>
              {hasPane('help') && (
                <Row icon="help" onChoose={() => leave(() => store.setPane('help', `search:${text}`))}>
                  Get Help on "{words}"
                </Row>
              )}
              <Row icon="shapes" testid="tellme-shapes" onChoose={() => leave(() => findShapes(words))}>
                Find shapes named "{words}"
              </Row>
            </>
          )}
        </div>
      )}
    </div>
  );
}

/** The next keys are for the drawing again, or for the text that is being typed in it. */
function backToPage(): void {
  const focus = document.activeElement;
  // Does nothing when the focus is elsewhere already, so it can't take it from something that got
  // it in the meantime.
  if (!(focus instanceof HTMLElement) || !focus.closest('.tellme')) return;
  leaveField(focus);
  // The File view may cover the page.
  if (document.activeElement === focus) document.querySelector<HTMLElement>('.file-view')?.focus();
  // The last resort when neither attempt moved the focus: the box or row must not go on receiving
  // keys.
  if (document.activeElement === focus) focus.blur();
}

/** What is typed here stays here; shortcuts such as Ctrl+S go on to the window. */
function keepTyped(event: KeyboardEvent): void {
  // Only listeners further up miss the key; the browser still types it. So "s" and Shift+S stay
  // here, while Ctrl+S, Alt combinations and F5 go on. The digit in the pattern tells F5 from a
  // typed "F".
  if (!event.ctrlKey && !event.metaKey && !event.altKey && !/^F\d/.test(event.key)) event.stopPropagation();
}

function findShapes(words: string): void {
  store.shapeSearch = words;
  store.setPane('shapes', true);
}

/** The arrow keys go through the results; what is typed goes on in the box. */
function rowKeys(event: KeyboardEvent): void {
  keepTyped(event);
  const list = event.currentTarget as HTMLElement;
  const rows = [...list.querySelectorAll<HTMLElement>('.tell-me-row')];
  // This is -1 when the key came from something other than a row; ArrowDown then goes to the first
  // row and ArrowUp to the box. ArrowUp on the first row finds no row before it and goes to the
  // box too, and ArrowDown on the last one stays.
  const at = rows.indexOf(event.target as HTMLElement);
  const box = list.parentElement?.querySelector('input');
  if (event.key === 'Escape') backToPage();
  else if (event.key === 'ArrowDown') rows[at + 1]?.focus();
  else if (event.key === 'ArrowUp') (rows[at - 1] ?? box)?.focus();
  else {
    // The focus moves during `keydown` and the default is left alone, so the character itself
    // lands in the box: "pd", ArrowDown, "f" gives "pdf". Enter and Tab also end here and keep
    // what the browser does with them.
    if ((writes(event) || event.key === 'Backspace') && !event.ctrlKey) box?.focus();
    return;
  }
  event.preventDefault();
}

interface RowProps {
  /**
   * An empty name draws an empty span where the icon would be.
   */
  icon: string;
  keys?: string;
  testid?: string;
  onChoose: () => void;
  children: ComponentChildren;
}

/**
 * A pointer acts at the press, a key through the click. A click made by a key has `detail` 0 and
 * one made by a pointer doesn't, so a mouse press followed by its click chooses just once.
 */
function Row({ icon, keys, testid, onChoose, children }: RowProps) {
  return (
    <button
      type="button"
      class="tell-me-row"
      data-testid={testid}
      // The press already acts: the list closes when the box loses the focus.
      onPointerDown={event => {
        // Other mouse buttons choose nothing.
        if (event.button !== 0) return;
        event.preventDefault();
        onChoose();
      }}
      onClick={event => event.detail === 0 && onChoose()}
    >
      {icon ? <Icon name={icon} size={16} /> : <span />}
      <span class="tell-me-label">{children}</span>
      <span class="tell-me-keys">{keys && shownKeys(keys)}</span>
    </button>
  );
}

interface CommandRowProps {
  id: string;
  /**
   * Set only when another listed command has the same label.
   */
  place: string | undefined;
  /** Stands in for a command without an icon. */
  icon: string;
  /**
   * Just the first shortcut of those the command lists; rows of recent commands pass none.
   */
  keys?: string;
  testid?: string;
  onChoose: (id: string) => void;
}

function CommandRow({ id, place, icon, keys, testid, onChoose }: CommandRowProps) {
  return (
    <Row icon={C[id]!.icon ?? icon} keys={keys} testid={testid} onChoose={() => onChoose(id)}>
      {C[id]!.label ?? id}
      {place && (
        <>
          {' '}
          <span class="tell-me-place">{place}</span>
        </>
      )}
    </Row>
  );
}
