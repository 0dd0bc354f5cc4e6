/*
 * Lists the copies that recovery has kept and lets the user open or remove each. The list is
 * fetched once when the component appears and then lives in its own state, so a removal changes
 * that state without asking for the list again.
 */
import { useEffect, useState } from 'preact/hooks';
import type { RecoverEntry } from '../../../../host/bridge.ts';
import { openRecovered, recoverList, removeKept } from '../../files/recovery/kept-copies.ts';
import { momentText } from '../../lib/region.ts';
import { Icon } from '../../ui/icon.tsx';

/** Unsaved drawings that were kept when the editor ended without closing them; nothing when there are none. */
export function KeptDrawings() {
  const [copies, setCopies] = useState<RecoverEntry[]>([]);
  useEffect(() => {
    // The list may arrive after the page has been left; the flag then keeps it from being set on a
    // component that is gone.
    let shown = true;
    // A failed request leaves the list empty, so the section just doesn't appear.
    recoverList().then(
      list => shown && setCopies(list),
      () => undefined,
    );
    return () => {
      shown = false;
    };
  }, []);
  // The row goes after the copy has really been removed. Filtering the latest list lets two
  // removals that overlap both take effect.
  const remove = async (copy: RecoverEntry) => {
    if (await removeKept(copy)) setCopies(all => all.filter(({ id }) => id !== copy.id));
  };
  if (copies.length === 0) return null;
  return (
    <section class="kept-copies">
      <h2 class="section-label">Recover Unsaved Drawings</h2>
      <p>
        Orvandel ended before {copies.length === 1 ? 'this drawing was' : 'these drawings were'} saved. What was kept
        can be opened here.
      </p>
      <ul class="file-rows">
        {copies.map(copy => {
          const tip = `Remove ${copy.name} from the list`;
          return (
            <li key={copy.path}>
              <button type="button" class="file-row" onClick={() => openRecovered(copy)}>
                <Icon name="file" size={24} />
                <span class="file-text">
                  <span class="file-name">{copy.name}</span>
                  <span class="file-folder">Saved by AutoRecover {momentText(new Date(copy.time))}</span>
                </span>
              </button>
              <button
                type="button"
                class="icon-button pin pinned"
                title={tip}
                aria-label={tip}
                onClick={() => remove(copy)}
              >
                <Icon name="x" size={14} />
              </button>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
