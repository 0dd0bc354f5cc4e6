/*
 * Searches the drawing for a text and steps through or replaces what it finds, in one dialog with
 * two tabs. The matches are worked out from the document, the text, the options and the scope. The
 * match shown last is remembered by its page and shape, not by its place, so it can be looked up
 * again in a list that has changed. The text and its replacement are kept in the store, and the
 * next dialog to open starts with them.
 */
import { useMemo, useState } from 'preact/hooks';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { counted } from '../../lib/counted.ts';
import { listed } from '../../lib/listed.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, type Option, RadioGroup, TabStrip } from '../../ui/form-controls.tsx';
import { goToShape } from '../../ui/go-to.ts';
import './find.css';
import { replaceMatches } from './replace.ts';
import { fieldMatches, type Match, pattern } from './search.ts';

const TABS = [
  ['find', 'Find'],
  ['replace', 'Replace'],
] as const;

type Scope = 'selection' | 'page' | 'all';

/**
 * The selection has to stay first, as the dialog cuts off the first entry when nothing was
 * selected.
 */
const SCOPES: readonly Option<Scope>[] = [
  ['selection', 'Selection'],
  ['page', 'Current page'],
  ['all', 'All pages'],
];

/**
 * The first word of each pair is a key of the options state, which is spread into the call of
 * fieldMatches.
 */
const PLACES = [
  ['inText', 'Shape text'],
  ['inData', 'Shape data'],
  ['inUser', 'User-defined cell'],
  ['inNames', 'Shape name'],
] as const;

/**
 * Names only the first of the places, so a match must have at least one. Shape text adds nothing
 * to the message.
 */
function placeName({ places: [first] }: Match): string {
  const { where, key } = first!;
  if (where === 'page') return ' (the name of the page)';
  if (where === 'data') return ` (in shape data "${key}")`;
  if (where === 'user') return ` (in User.${key})`;
  return where === 'name' ? ' (in the shape name)' : '';
}

/**
 * A match in the name of a page has no shape, so two of those are the same when their pages are.
 */
const isSame = (a: Match, b: Match) => a.page === b.page && a.shape === b.shape;

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Where a new search begins: at the selected shape of the current page, or behind it where the same text was found there. */
function startIn(found: readonly Match[], text: string): number {
  const pages = store.doc.pages.map(({ id }) => id);
  const shapes = Object.keys(store.docPage.shapes);
  // With shapes a, b and c and b selected, a new text starts at 1, that is at b, and a repeated
  // one at 2, behind it. With nothing selected indexOf gives -1, so a new search takes in the page
  // from its start, its name included.
  const first = shapes.indexOf(store.sel[0] ?? '') + (store.find?.text === text ? 1 : 0);
  const isAhead = ({ page, shape }: Match) =>
    page === store.pageId ? shapes.indexOf(shape ?? '') >= first : pages.indexOf(page) > pages.indexOf(store.pageId);
  // If nothing lies ahead, findIndex gives -1 and the search goes round to the first match.
  return Math.max(0, found.findIndex(isAhead));
}

/** A single shape is mostly the last one that was found or edited. */
const holdsSeveral = () => store.sel.length > 1 || store.primary?.kind === 'group';

function Find({ replace }: { replace?: boolean }) {
  const doc = useStoreValue(store => store.doc);
  const pageId = useStoreValue(store => store.pageId);
  const [tab, setTab] = useState<'find' | 'replace'>(replace ? 'replace' : 'find');
  const [text, setText] = useState(() => textOf(store.find?.text));
  const [replacement, setReplacement] = useState(() => textOf(store.find?.replacement));
  // What is found is selected, so the selection that is searched is the one from before.
  const [selected] = useState({ ids: store.sel, pageId });
  const [scope, setScope] = useState<Scope>(() => (holdsSeveral() ? 'selection' : 'all'));
  const [options, setOptions] = useState({
    inText: true,
    inData: true,
    inUser: false,
    inNames: false,
    matchCase: false,
    whole: false,
  });
  const [current, setCurrent] = useState<Match>();
  const [message, setMessage] = useState('');

  const search = () => {
    const within = scope === 'selection' ? { selection: selected.ids } : { allPages: scope === 'all' };
    // Reads the document from the store and not from the last render, since replaceOne searches
    // again right after its change, before anything has rendered.
    return fieldMatches(store.doc, scope === 'selection' ? selected.pageId : store.pageId, text, {
      ...options,
      ...within,
    });
  };
  // The current page counts only in the page scope. Leaving it undefined otherwise spares a new
  // search each time a find leads to another page.
  const searchedPage = scope === 'page' ? pageId : undefined;
  const matches = useMemo(search, [doc, text, options, scope, searchedPage]);
  // A message about an old search no longer fits once text, options or scope change; without it
  // the status line shows the number of matches.
  const forget = () => {
    setCurrent(undefined);
    setMessage('');
  };

  const option = (name: keyof typeof options, label: string) => (
    <Checkbox
      key={name}
      label={label}
      checked={options[name]}
      onChange={on => {
        setOptions({ ...options, [name]: on });
        forget();
      }}
    />
  );

  const goTo = (found: readonly Match[], at: number) => {
    const match = found[at];
    setCurrent(match);
    if (!match) {
      setMessage(`Orvandel couldn't find "${text}".`);
      return;
    }
    if (match.shape !== undefined) goToShape(match.page, match.shape);
    else {
      // A match without a shape is the name of a page, so the page is shown with nothing selected.
      store.setPage(match.page);
      store.select([]);
    }
    // Written only after a find, so a failed search doesn't displace the last good text. startIn
    // has to read the old value before this.
    store.find = { text, replacement };
    setMessage(`${at + 1} of ${found.length}${placeName(match)}`);
  };
  const indexOf = (found: readonly Match[]) => (current ? found.findIndex(match => isSame(match, current)) : -1);
  const findNext = () => {
    if (!text) return;
    const at = indexOf(matches);
    const isNew = at < 0 && scope !== 'selection';
    // Within a selection a new search starts at the first match, as -1 + 1 is 0. Otherwise it
    // moves on by one and wraps: behind the last of three, (2 + 1) % 3 is 0. The maximum avoids a
    // remainder by zero when there are no matches.
    goTo(matches, isNew ? startIn(matches, text) : (at + 1) % Math.max(1, matches.length));
  };
  const replaceOne = () => {
    const at = indexOf(matches);
    // Without a current match the button only finds, so the user sees what the next press will
    // replace.
    if (at < 0) return findNext();
    replaceMatches([matches[at]!], pattern(text, options), replacement);
    const left = search();
    // Where the text is found again, in what replaced it or in what can't be replaced, the search goes on behind it.
    goTo(left, left.length ? (indexOf(left) < 0 ? at : at + 1) % left.length : 0);
  };
  const replaceAll = () => {
    const { count, kept } = replaceMatches(matches, pattern(text, options), replacement);
    store.find = { text, replacement };
    // The next Find Next counts as a new search.
    setCurrent(undefined);
    const left =
      kept.length > 0 ? ` What ${listed(kept)} ${kept.length === 1 ? 'says' : 'say'} can't be replaced.` : '';
    setMessage(`Replaced ${counted(count, 'occurrence')}.${left}`);
  };

  const page = doc.pages.find(({ id }) => id === current?.page);
  // The dialog can be placed beside a shape only while its page is shown. A match in a page name
  // has no shape, so the lookup gives nothing and no place is passed.
  const shape = page && page.id === pageId ? page.shapes[current!.shape ?? ''] : undefined;
  const found = `${matches.length} ${matches.length === 1 ? 'match' : 'matches'}`;
  return (
    <Dialog
      title={tab === 'find' ? 'Find' : 'Replace'}
      width={460}
      noOk
      cancelLabel="Close"
      testid="find"
      beside={shape ? shapeBounds(page!, shape) : null}
      extra={
        <>
          <button type="button" class="button primary" disabled={!text} onClick={findNext}>
            Find Next
          </button>
          {tab === 'replace' && (
            <>
              <button type="button" class="button" disabled={!text} onClick={replaceOne}>
                Replace
              </button>
              <button type="button" class="button" disabled={!text} onClick={replaceAll}>
                Replace All
              </button>
            </>
          )}
        </>
      }
    >
      <TabStrip tabs={TABS} value={tab} onChange={setTab} />
      <FormRow label="Find what">
        <TextField
          value={text}
          width="100%"
          autofocus
          testid="find-what"
          onEnter={findNext}
          onChange={text => {
            setText(text);
            forget();
          }}
        />
      </FormRow>
      {tab === 'replace' && (
        <FormRow label="Replace with">
          <TextField value={replacement} width="100%" onEnter={findNext} onChange={setReplacement} />
        </FormRow>
      )}
      <div class="find-options">
        <GroupBox title="Search">
          <RadioGroup
            value={scope}
            options={selected.ids.length > 0 ? SCOPES : SCOPES.slice(1)}
            onChange={scope => {
              setScope(scope);
              forget();
            }}
          />
        </GroupBox>
        <GroupBox title="Search in">{PLACES.map(([place, label]) => option(place, label))}</GroupBox>
        {option('matchCase', 'Match case')}
        {option('whole', 'Find whole words only')}
      </div>
      <p class="find-message" role="status">
        {message || (text && found)}
      </p>
    </Dialog>
  );
}

registerDialog('find', Find);
