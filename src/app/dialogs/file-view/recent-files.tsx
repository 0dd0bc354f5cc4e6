/*
 * Lists the recently opened drawings in two groups, pinned ones first, and lets the user open, pin
 * or remove each. The list itself lives in the store and is read through useStoreValue, so a
 * change made by a row comes back as a new render. The search text is local state: it narrows what
 * is shown and leaves the stored list alone.
 */
import { useState } from 'preact/hooks';
import type { RecentFile } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { openPath } from '../../files/commands/open.ts';
import { forgetRecent } from '../../files/commands/recent-files.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { folderOf } from '../../lib/file-name.ts';
import { dateText } from '../../lib/region.ts';
import { Icon } from '../../ui/icon.tsx';
import { SearchField } from './search-field.tsx';

export interface RecentGroups {
  pinned: RecentFile[];
  recent: RecentFile[];
}

/** What the list shows of the recent files: all that are pinned, and so many others. */
export function recentGroups(files: readonly RecentFile[], search: string, count: number): RecentGroups {
  // Only the name is compared, not the folder. An empty search keeps every file, as every string
  // includes the empty one.
  const found = files.filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()));
  // The limit comes after the search and holds only for files that aren't pinned: with a count of
  // 2, three pinned and five other matches give 3 + 2 rows.
  return { pinned: found.filter(file => file.pinned), recent: found.filter(file => !file.pinned).slice(0, count) };
}

function change(list: RecentFile[]): void {
  // Store and bridge get the same list. Without a bridge only the store changes.
  store.set('recent', list);
  bridge?.setRecent(list);
}

/** The file goes to another list; the focus goes along. */
function togglePin(path: string): void {
  change(store.recent.map(file => (file.path === path ? { ...file, pinned: !file.pinned } : file)));
  const isSame = (button: HTMLElement) => button.dataset.path === path;
  // The row is rendered anew in the other list, so the button that had the focus is gone; the
  // timeout lets that render happen first. Comparing the path as data, not inside a selector,
  // avoids escaping its backslashes and quotes. An unpinned file that falls beyond the count has
  // no button, and then the focus isn't set.
  setTimeout(() => [...document.querySelectorAll<HTMLElement>('.file-rows .pin')].find(isSame)?.focus());
}

/** The compact list has no search. */
export function RecentFiles({ compact }: { compact?: boolean }) {
  const [search, setSearch] = useState('');
  const files = useStoreValue(store => store.recent);
  // A count of 0 hides the Recent section with its heading; pinned files still show.
  const count = useStoreValue(store => store.settings.recentCount);
  const { pinned, recent } = recentGroups(files, search, count);
  return (
    <section class="recent-files">
      {!compact && (
        <SearchField
          value={search}
          onChange={setSearch}
          placeholder="Search recent files"
          found={counted(pinned.length + recent.length, 'file')}
        />
      )}
      {pinned.length > 0 && (
        <>
          <h2 class="section-label">Pinned</h2>
          <FileRows files={pinned} />
        </>
      )}
      {count > 0 && (
        <>
          <h2 class="section-label">Recent</h2>
          {recent.length > 0 ? (
            <FileRows files={recent} />
          ) : (
            <p class="muted">{search ? `No recent files match "${search}".` : 'Drawings you open will show here.'}</p>
          )}
        </>
      )}
    </section>
  );
}

function FileRows({ files }: { files: readonly RecentFile[] }) {
  return (
    <ul class="file-rows">
      {files.map(({ path, name, time, pinned }) => {
        const pinTip = pinned ? 'Unpin from list' : 'Pin to list';
        return (
          <li
            key={path}
            onContextMenu={event => {
              // Keeps the browser's own menu closed, since the right click itself removes the
              // entry.
              event.preventDefault();
              forgetRecent(path);
              store.showToast(`${name} was taken off the list. The file itself stays.`);
            }}
          >
            <button type="button" class="file-row" title={path} onClick={() => openPath(path)}>
              <Icon name={/\.vsd/i.test(path) ? 'fileImage' : 'file'} size={24} />
              <span class="file-text">
                <span class="file-name">{name}</span>
                <span class="file-folder">{folderOf(path)}</span>
              </span>
              <span class="file-date">{dateText(new Date(time))}</span>
            </button>
            <button
              type="button"
              class={pinned ? 'icon-button pin pinned' : 'icon-button pin'}
              title={pinTip}
              aria-label={pinTip}
              data-path={path}
              onClick={() => togglePin(path)}
            >
              <Icon name={pinned ? 'pinOff' : 'pin'} size={14} />
            </button>
          </li>
        );
      })}
    </ul>
  );
}
