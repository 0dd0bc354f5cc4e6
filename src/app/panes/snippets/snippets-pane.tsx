/*
 * Lists the snippets of the document with a picture, title and size for each, and offers buttons
 * to add, export, show, move and remove them. Changes to the document go out as commands through
 * `run` and come back through the store; the pane itself remembers only which title is being
 * edited. Pictures are drawn asynchronously from the page and kept as data URLs in the state of
 * their own component, so a list entry can appear before its picture does.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Page, Snippet } from '../../core/types/index.ts';
import { toUnits, unitOf } from '../../core/view/units.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { longNumberText } from '../../lib/region.ts';
import { pagePng } from '../../render/picture-file.ts';
import { snippetArea } from '../../render/snippet-area.ts';
import { noteView } from '../../shell/families/snippets.ts';
import { run } from '../../ui/commands.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { paperMeasure } from '../../ui/paper-length.tsx';
import { TaskPane } from '../docking/task-pane.tsx';
import { useTyping } from '../typing.ts';
import './snippets-pane.css';

/** The title of a snippet while it is being changed. */
function TitleField({ snippet: { id, title }, onDone }: { snippet: Snippet; onDone: () => void }) {
  const box = useRef<HTMLInputElement>(null);
  // The id lasts as long as the field is mounted, so all keys of one renaming share an undo entry.
  // Finishing removes the field, and the next renaming mounts a new one with a new id; `leave` is
  // not needed.
  const { merge } = useTyping();
  // Selects the old title once, on mounting, so that the first key replaces it. Running again
  // after later keys would select what was just typed.
  useLayoutEffect(() => box.current!.select(), []);
  return (
    <input
      ref={box}
      type="text"
      class="field"
      aria-label="Title"
      value={title}
      onInput={event => run('snippetRename', { id, title: event.currentTarget.value, merge })}
      onBlur={onDone}
      onKeyDown={event => {
        // Keeps typed keys from handlers further up. Enter that merely confirms an input method's
        // composition must not close the field. Escape closes it too, but takes nothing back,
        // since every key has already been written.
        event.stopPropagation();
        if (!event.isComposing && (event.key === 'Enter' || event.key === 'Escape')) onDone();
      }}
    />
  );
}

/** Milliseconds for which a page must rest before its slides are drawn again. */
const REST = 400;

/** Pixels across a picture of the list, twice as many as are shown. */
const ACROSS = 144;

/** What the slide will show. */
function SnippetPicture({ page, snippet }: { page: Page; snippet: Snippet }) {
  // Empty until the first drawing is done; until then no image is shown and no rest is observed.
  const [picture, setPicture] = useState('');
  useEffect(() => {
    // Clearing the timer cannot stop a drawing that has begun. This flag drops its late result, so
    // an older picture never replaces a newer one.
    let isWanted = true;
    const draw = async () => {
      // The document is read when the timer fires, not when the effect was set up, whereas page
      // and snippet are those of the render.
      const rect = snippetArea(store.doc, page, snippet);
      const area = { area: 'view', view: rect, background: page.fill || '#ffffff' };
      // Scales the longer side to 144 pixels: an area of 8 by 4 inches gets a factor of 18 and
      // becomes 144 by 72.
      const png = await pagePng(store.doc, page, ACROSS / Math.max(rect.w, rect.h), area);
      if (isWanted) setPicture(bytesToDataUrl(png, 'image/png'));
    };
    // The first picture is drawn at once, later ones after 400 ms without a change, as each change
    // clears the timer before. A drawing that fails is logged and the former picture stays.
    // `picture` is left out of the dependencies, so setting it starts no new drawing.
    const timer = setTimeout(() => void draw().catch(console.error), picture ? REST : 0);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [page, snippet]);
  return <span class="snippet-picture">{picture && <img src={picture} alt="" />}</span>;
}

function SnippetsPane() {
  useLayoutEffect(noteView, []);

  // The fallback stands outside the selector, which thus returns the same undefined each time
  // rather than a new array. A document without snippets shows an empty list with Export disabled.
  const snippets = useStoreValue(store => store.doc.snippets) ?? [];
  const pages = useStoreValue(store => store.doc.pages);
  // An id rather than a position, so the field stays with its snippet when the list is reordered.
  const [edited, setEdited] = useState<string | null>(null);
  return (
    <TaskPane id="snippets" title="Slide Snippets">
      <p class="pane-hint">Select shapes or zoom to an area, then add a snippet. Each snippet becomes one slide.</p>
      <div class="pane-buttons">
        <button type="button" class="button" onClick={() => run('snippetAdd')}>
          Add Snippet
        </button>
        <button
          type="button"
          class="button primary"
          disabled={snippets.length === 0}
          onClick={() => run('snippetsExport')}
        >
          Export
        </button>
      </div>
      <ol class="pane-list">
        {snippets.map((snippet, i) => {
          const { id, title, page } = snippet;
          // The page may have been deleted. The entry then stays in the list without a picture,
          // with its stored rectangle measured in inches.
          const shown = pages.find(other => other.id === page);
          // The same area as `SnippetPicture` draws, so the size in the text fits the picture.
          const rect = shown ? snippetArea(store.doc, shown, snippet) : snippet.rect;
          const measure = paperMeasure(shown ?? { units: 'in' });
          const length = (inches: number) => longNumberText(toUnits(measure, inches), 1);
          return (
            <li key={id} class="snippet">
              <span class="row-number">{i + 1}</span>
              {shown && <SnippetPicture page={shown} snippet={snippet} />}
              <div class="snippet-text">
                {id === edited ? (
                  <TitleField snippet={snippet} onDone={() => setEdited(null)} />
                ) : (
                  <b
                    role="button"
                    tabIndex={0}
                    title="Double-click to rename"
                    onDblClick={() => setEdited(id)}
                    onKeyDown={event => (event.key === 'Enter' || event.key === 'F2') && setEdited(id)}
                  >
                    {title}
                  </b>
                )}
                <small>
                  {shown?.name ?? 'Missing page'} · {length(rect.w)} × {length(rect.h)} {unitOf(measure).abbr}
                </small>
              </div>
              <IconButton icon="zoomIn" tip="Show" onClick={() => run('snippetShow', id)} />
              <IconButton
                icon="arrowUp"
                tip="Move up"
                disabled={i === 0}
                onClick={() => run('snippetMove', { id, dir: -1 })}
              />
              <IconButton
                icon="arrowDown"
                tip="Move down"
                disabled={i === snippets.length - 1}
                onClick={() => run('snippetMove', { id, dir: 1 })}
              />
              <IconButton icon="x" tip="Remove" onClick={() => run('snippetRemove', id)} />
            </li>
          );
        })}
      </ol>
    </TaskPane>
  );
}

// Runs when the module is loaded, so importing it is enough to make the pane available.
registerPane({ id: 'snippets', title: 'Slide Snippets', icon: 'snippet', view: SnippetsPane });
