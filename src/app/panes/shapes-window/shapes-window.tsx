/*
 * Shows the Shapes pane with its two tabs and decides which one is open. The tab, the search text
 * and the visit count are kept here rather than in the sections, so they outlast a change of tab
 * and a minimized or hidden pane. Other code asks for a search by setting shapeSearch in the
 * store; the request is taken over once and cleared.
 */
import { useLayoutEffect, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { keepPlace } from '../../ui/keep-place.ts';
import '../docking/pane-header.css';
import { SearchSection } from './search-section.tsx';
import './shapes-window.css';
import { StencilSection } from './stencil-section.tsx';

const SECTIONS = { stencils: 'Stencils', search: 'Search' } as const;
type Section = keyof typeof SECTIONS;

/** The column at the left edge of the window from which shapes are dragged onto the page. */
export function ShapesWindow() {
  const { shapes, shapesMin } = useStoreValue(store => store.panes);
  const wanted = useStoreValue(store => store.shapeSearch);
  const [section, setSection] = useState<Section>('stencils');
  const [text, setText] = useState('');
  const [visit, setVisit] = useState(0);

  const drawing = useStoreValue(store => store.doc.id);
  // Stands before the effect for requests, so that a search asked for together with a new drawing
  // still wins.
  useLayoutEffect(() => setSection('stencils'), [drawing]);
  useLayoutEffect(() => {
    if (wanted === null) return;
    setSection(wanted ? 'search' : 'stencils');
    if (wanted) setText(wanted);
    // Clearing it lets the same words be asked for again, since the effect runs only when the
    // value changes. The run that this causes stops at the null check.
    store.set('shapeSearch', null);
  }, [wanted]);

  // The returns come after all hooks, which must run in the same order each time; a request is
  // therefore also taken over while the pane is hidden or minimized.
  if (!shapes) return null;
  if (shapesMin) {
    return (
      <aside class="shapes-pane minimized" aria-label="Shapes" onFocusOut={keepPlace}>
        <IconButton
          icon="chevronsRight"
          tip="Expand the Shapes window"
          onClick={() => store.setPane('shapesMin', false)}
        />
        <span>Shapes</span>
      </aside>
    );
  }
  return (
    <aside class="shapes-pane" aria-label="Shapes" data-testid="shapes-pane" onFocusOut={keepPlace}>
      <header class="pane-header">
        <h2>Shapes</h2>
        <IconButton
          icon="chevronsLeft"
          tip="Minimize the Shapes window"
          onClick={() => store.setPane('shapesMin', true)}
        />
      </header>
      <div class="tab-strip">
        {Object.entries(SECTIONS).map(([id, caption]) => (
          <button
            type="button"
            key={id}
            aria-pressed={id === section}
            data-testid={`shapes-${id}`}
            onClick={() => {
              setSection(id as Section);
              // Counts up even if the tab is already open, which makes SearchSection focus and
              // select its text again.
              setVisit(visit + 1);
            }}
          >
            {caption}
          </button>
        ))}
      </div>
      {section === 'stencils' ? <StencilSection /> : <SearchSection text={text} onChange={setText} visit={visit} />}
    </aside>
  );
}
