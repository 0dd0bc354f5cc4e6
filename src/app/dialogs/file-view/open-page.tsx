import { useEffect, useState } from 'preact/hooks';
import type { RecoverEntry } from '../../../../host/bridge.ts';
import { openRecovered, recoverList } from '../../files/recovery/kept-copies.ts';
import { Icon } from '../../ui/icon.tsx';
import { ActionTile } from './action-tile.tsx';
import { RecentFiles } from './recent-files.tsx';

export function OpenPage() {
  return (
    <>
      <h1>Open</h1>
      <ActionTile icon="open" title="Browse" command="open" />
      <KeptCopies />
      <RecentFiles />
    </>
  );
}

/** Unsaved drawings that were kept when the editor ended without closing them. */
function KeptCopies() {
  const [copies, setCopies] = useState<RecoverEntry[]>([]);
  useEffect(() => {
    let shown = true;
    recoverList().then(
      list => shown && setCopies(list),
      () => undefined,
    );
    return () => {
      shown = false;
    };
  }, []);
  if (copies.length === 0) return null;
  return (
    <section class="kept-copies">
      <h2 class="section-label">Recover Unsaved Drawings</h2>
      <ul class="file-rows">
        {copies.map(copy => (
          <li key={copy.path}>
            <button type="button" class="file-row" onClick={() => openRecovered(copy)}>
              <Icon name="file" size={24} />
              <span class="file-text">
                <span class="file-name">{copy.name}</span>
                <span class="file-folder">Saved by AutoRecover {new Date(copy.time).toLocaleString()}</span>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
