/*
 * Searches the web for openly licensed pictures and puts the chosen one into the drawing with its
 * credits as alt text. A search fills `found`, a pick in the grid sets `selected`, and OK
 * downloads that picture. Both the search and the download can take a while, so each has its own
 * state to show that it is under way.
 */
import { useContext, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { insertOnlinePicture } from '../../shell/families/insert.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { openDialogs, ThisDialog } from '../../ui/dialog-stack.ts';
import { TextField } from '../../ui/fields.tsx';
import './insert.css';
import { credits, type OnlinePicture, searchPictures } from './online-pictures.ts';
import { Thumbnail } from './thumbnail.tsx';
import { TileGrid } from './tile-grid.tsx';

const NOTE =
  "Pictures come from Openverse and Wikimedia Commons. Check each picture's license; Orvandel adds the creator, license " +
  "and source to the picture's alt text.";

const UNREACHED = "Orvandel couldn't reach the picture search. Check your internet connection.";
const SWITCHED_OFF = 'Online features are turned off. Turn them on in File > Options > Trust Center.';

function OnlinePictures() {
  const dialog = useContext(ThisDialog);
  const [words, setWords] = useState('');
  const [isSearching, setSearching] = useState(false);
  // Undefined before the first search and during each one; an empty list means that nothing was
  // found, and only then is that said.
  const [found, setFound] = useState<readonly OnlinePicture[]>();
  const [selected, setSelected] = useState<OnlinePicture>();
  const [isComing, setComing] = useState(false);
  const [error, setError] = useState('');

  const search = async () => {
    // Enter in the field gets here even while the button is disabled, so a second search is held
    // off here too.
    if (!words.trim() || isSearching) return;
    setError('');
    setFound(undefined);
    // The selection belongs to the old results. If it stayed, OK could insert a picture that is no
    // longer shown.
    setSelected(undefined);
    setSearching(true);
    try {
      setFound(await searchPictures(words.trim()));
    } catch {
      // The error itself isn't looked at; the setting decides which advice helps.
      setError(store.settings.onlineFeatures ? UNREACHED : SWITCHED_OFF);
    } finally {
      setSearching(false);
    }
  };
  // Gives false when nothing is selected, and true after an attempt, even one that failed and was
  // told in a toast.
  const insert = async () => {
    if (!selected) return false;
    setComing(true);
    const alt = { title: selected.title, desc: credits(selected) };
    try {
      // The last argument is asked whether the dialog is still open, so that a picture arriving
      // after Cancel is not inserted.
      await insertOnlinePicture(selected.url, selected.title, alt, () => openDialogs().includes(dialog!));
    } catch {
      store.showToast("Couldn't download that picture.", 'error');
    }
    return true;
  };
  // Creator and license may be empty; leaving them out avoids dangling dots.
  const about = selected && [selected.title, selected.creator, selected.license].filter(Boolean).join(' · ');
  // The place in the list serves as id, since the pictures have none and nothing rules out the
  // same address twice. Picking turns it back into the picture.
  const tiles = found?.map((picture, i) => ({
    id: String(i),
    label: picture.title + (picture.creator && ` — ${picture.creator}`),
    view: <Thumbnail address={picture.thumb} />,
  }));
  // Taking a tile only selects it, as picking does; the insertion itself goes through OK.
  return (
    <Dialog title="Online Pictures" width={700} onOk={insert} okLabel={isComing ? 'Inserting...' : 'Insert'}>
      <div class="picture-search">
        <TextField
          value={words}
          onChange={setWords}
          onEnter={search}
          width="100%"
          placeholder="Search for openly licensed pictures"
          label="Search for openly licensed pictures"
          autofocus
        />
        <button type="button" class="button primary" disabled={isSearching} onClick={search}>
          {isSearching ? 'Searching...' : 'Search'}
        </button>
      </div>
      {error && (
        <p class="insert-error" role="alert">
          {error}
        </p>
      )}
      {found?.length === 0 && <p role="status">No pictures found.</p>}
      {tiles && tiles.length > 0 && (
        <TileGrid
          label="Pictures"
          tiles={tiles}
          selected={selected ? [String(found!.indexOf(selected))] : []}
          onPick={i => setSelected(found![Number(i)])}
          onTake={i => setSelected(found![Number(i)])}
          size={120}
          height={330}
        />
      )}
      {about && <p>{about}</p>}
      <p class="muted picture-note">{NOTE}</p>
    </Dialog>
  );
}

registerDialog('onlinePictures', OnlinePictures);
