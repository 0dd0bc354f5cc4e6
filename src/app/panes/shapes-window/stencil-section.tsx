/*
 * Shows the list of open stencils above the masters of the active one. A click on a row only sets
 * activeStencil in the store; the rows and the masters below both follow from that value. Opening,
 * closing and moving go through the menus and the open list, which change the same store. The
 * quick shapes have a row of their own that is not part of the stencils array.
 */
import { useEffect, useRef } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { stencilMasters, stencilName } from '../../library/open-stencils.ts';
import { quickPrefs } from '../../library/user-stencils/quick-shapes.ts';
import { userStencils } from '../../library/user-stencils/user-stencil.ts';
import { Icon } from '../../ui/icon.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import { MasterList } from './master-list.tsx';
import { closeStencil } from './open-list.ts';
import { moreShapesMenu, stencilMenu } from './stencil-menus.ts';

/** The open stencils, and the masters of the active one. */
export function StencilSection() {
  const stencils = useStoreValue(store => store.stencils);
  const active = useStoreValue(store => store.activeStencil);
  return (
    <>
      <div class="shapes-top">
        <button
          type="button"
          class="more-shapes"
          aria-haspopup="menu"
          data-testid="more-shapes"
          onClick={event => openMenu(moreShapesMenu(), event.currentTarget.getBoundingClientRect())}
        >
          <span>More Shapes</span>
          <Icon name="chevronRight" size={14} />
        </button>
        <StencilRow id="quick" isActive={active === 'quick'} />
        {stencils.map(id => (
          <StencilRow key={id} id={id} isActive={id === active} />
        ))}
      </div>
      <ActiveMasters id={active} />
    </>
  );
}

function StencilRow({ id, isActive }: { id: string; isActive: boolean }) {
  // Read through the store hook, so that a renamed stencil gets its new name here although the id
  // stays the same.
  const name = useStoreValue(() => stencilName(id));
  const isEdited = useStoreValue(store => store.editStencils.includes(id));
  // The quick shapes can be neither closed nor moved: they get no close button and no menu, and
  // serve as the fallback when the last stencil is closed.
  const isFixed = id === 'quick';
  const row = useRef<HTMLDivElement>(null);
  // One that was opened stands at the end of what may be a long list.
  useEffect(() => {
    // "nearest" scrolls no further than needed and not at all when the row is in sight, so a click
    // on a visible row does not make the list jump.
    if (isActive) row.current!.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  return (
    <div
      ref={row}
      class={isActive ? 'stencil-row on' : 'stencil-row'}
      data-testid={`stencil-${id}`}
      onContextMenu={event => {
        // Comes before the check, so the browser's own menu stays away from the quick shapes as
        // well.
        event.preventDefault();
        if (!isFixed) openMenu(stencilMenu(id), { x: event.clientX, y: event.clientY });
      }}
    >
      <button type="button" aria-pressed={isActive} title={name} onClick={() => store.set('activeStencil', id)}>
        {name}
        {isEdited && <span title="Editing this stencil"> ✎</span>}
      </button>
      {!isFixed && (
        <button
          type="button"
          class="icon-button stencil-close"
          title="Close"
          aria-label={`Close ${name}`}
          onClick={() => closeStencil(id)}
        >
          <Icon name="x" size={12} />
        </button>
      )}
    </div>
  );
}

/** How an empty stencil is filled. */
function howToFill(id: string): string {
  // The document stencil fills itself from the drawing, so advice on adding shapes by hand would
  // not fit.
  if (id === 'document') return 'The shapes that you use in this drawing will be listed here.';
  const isQuick = id === 'quick';
  const entry = isQuick ? 'Add to Quick Shapes' : 'Add to My Shapes';
  const drawn = isQuick ? '' : ' For shapes on the page, type these words into the search box of the title bar.';
  return `This stencil is empty. To fill it, right-click a shape in another stencil and choose ${entry}.${drawn}`;
}

/** Follows what the masters of a stencil come from, and nothing else. */
function ActiveMasters({ id }: { id: string }) {
  // The results of these three hooks are not used; they have the component drawn again when a
  // source of stencilMasters changes. For stencils that do not depend on a source the selector
  // gives null, which stays the same, so a change there does not redraw a long list.
  useStoreValue(userStencils);
  useStoreValue(store => (id === 'document' || id === 'quick' ? store.doc.masters : null));
  // As text, the preferences are equal when their content is, even if quickPrefs builds a new
  // object at each call.
  useStoreValue(() => (id === 'quick' ? JSON.stringify(quickPrefs()) : null));
  // Read afresh at each drawing, and therefore only as current as the hooks above make it.
  const masters = stencilMasters(id);
  if (!id) return <p class="search-note">Choose stencils under More Shapes to list their shapes here.</p>;
  return (
    <>
      {masters.length === 0 && <p class="search-note">{howToFill(id)}</p>}
      <MasterList masters={masters} source={id} label="Shapes" />
    </>
  );
}
