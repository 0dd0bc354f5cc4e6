/*
 * Shows the icon set as a grid that is narrowed by category and by search, and inserts what is
 * chosen. The icons load after the dialog has opened; each is then prepared once for showing and
 * searching. The matches are worked out anew from the state at each drawing, and only the first
 * part of them becomes tiles. Inserting is left to the insertIcons command, which opens this
 * dialog when it is run without names.
 */
import { h } from 'preact';
import { useContext, useEffect, useState } from 'preact/hooks';
import type { IconElement } from '../../core/catalogue/icon.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { closeDialog, ThisDialog } from '../../ui/dialog-stack.ts';
import { TextField } from '../../ui/fields.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { ICON_CATEGORIES, iconCategory, iconLabel } from './icon-categories.ts';
import { findIcons, type IconWords, iconWords } from './icon-search.ts';
import './insert.css';
import { allIcons } from './insert-icons.ts';
import { TileGrid } from './tile-grid.tsx';

const ALL = 'All';
const CATEGORIES = [ALL, ...ICON_CATEGORIES].map(name => [name, name] as const);
/** Icons that are shown at first, and more with each "Show more". */
const PART = 300;

/**
 * The category is held twice: `group` as the list of categories writes it, and the inherited
 * `category` in lower case for the search.
 */
interface Entry extends IconWords {
  name: string;
  label: string;
  group: string;
  drawing: readonly IconElement[];
}

const entries = async (): Promise<Entry[]> =>
  (await allIcons()).map(({ name, names, drawing }) => ({
    name,
    label: iconLabel(name),
    group: iconCategory(name),
    ...iconWords(name, names),
    drawing,
  }));

/**
 * The tags come from the data, so the elements are made with `h` instead of being written out.
 */
const picture = (drawing: readonly IconElement[]) => (
  <svg class="icon" width={28} height={28} viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width={1.5}>
    {drawing.map(([tag, attributes]) => h(tag, attributes))}
  </svg>
);

function InsertIcons() {
  const dialog = useContext(ThisDialog);
  // Undefined until the icons have come. Then `matches` is undefined as well, and neither a count
  // nor "No icons match." is shown too early.
  const [icons, setIcons] = useState<readonly Entry[]>();
  const [words, setWords] = useState('');
  const [category, setCategory] = useState(ALL);
  const [shown, setShown] = useState(PART);
  // Names in the order of choosing, which becomes their order in the row. A new search or category
  // leaves them alone, so icons from several searches can be inserted together.
  const [selected, setSelected] = useState<readonly string[]>([]);
  useEffect(() => {
    entries().then(setIcons);
  }, []);

  // The category goes first, so a search looks only inside the chosen one.
  const matches =
    icons &&
    findIcons(
      icons.filter(({ group }) => category === ALL || group === category),
      words,
    );
  const toggle = (name: string) =>
    setSelected(selected.includes(name) ? selected.filter(other => other !== name) : [...selected, name]);
  // Inserts this one icon at once, whatever else is selected. It doesn't go through OK, so it has
  // to close the dialog itself.
  const take = (name: string) => {
    closeDialog(dialog);
    run('insertIcons', [name]);
  };
  return (
    <Dialog
      title="Insert Icons"
      width={760}
      onOk={() => void run('insertIcons', selected)}
      okOff={selected.length === 0}
      okLabel={selected.length ? `Insert (${selected.length})` : 'Insert'}
    >
      <div class="picture-search">
        <TextField
          value={words}
          width="100%"
          placeholder="Search icons"
          label="Search icons"
          autofocus
          onChange={words => {
            setWords(words);
            // A new list starts short again; otherwise a long "Show more" would go on drawing as
            // many tiles for every letter typed.
            setShown(PART);
          }}
        />
        <span role="status">{matches && `${matches.length} ${matches.length === 1 ? 'icon' : 'icons'}`}</span>
      </div>
      <div class="icon-choice">
        <ListBox
          label="Categories"
          value={category}
          options={CATEGORIES}
          onChange={category => {
            setCategory(category);
            setShown(PART);
          }}
          height={380}
        />
        <div>
          {matches && matches.length > 0 && (
            <TileGrid
              label="Icons"
              tiles={matches.slice(0, shown).map(({ name, label, drawing }) => ({
                id: name,
                label,
                view: picture(drawing),
              }))}
              selected={selected}
              onPick={toggle}
              onTake={take}
              multiple
              size={48}
              height={matches.length > shown ? 340 : 380}
            />
          )}
          {matches?.length === 0 && <p>No icons match.</p>}
          {matches && matches.length > shown && (
            <button type="button" class="button" onClick={() => setShown(shown + PART)}>
              Show more
            </button>
          )}
        </div>
      </div>
    </Dialog>
  );
}

// The name under which insertIcons opens the dialog; the two must agree.
registerDialog('icons', InsertIcons);
