/*
 * Registers the commands that change containers and what they hold, and those that select the
 * contents of a container or a group. The commands that edit read the selection from the store
 * first, then write by shape id to the draft page inside one `store.exec`, so each run is one
 * undoable step. Values are worked out from the shapes as they were before the step, not from the
 * draft. Several handlers count on their `enabled` check having passed and read the first selected
 * container or the primary shape without testing for it.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { fittedContainer } from '../../core/pages/fit-container.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { setBlockStyle } from '../../core/pages/style.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { Container, Master, Page, Rect, Shape } from '../../core/types/index.ts';
import { masterById } from '../../library/master-by-id.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { def } from '../../ui/commands.ts';

export type ContainerShape = Shape & { cont: Container };

/**
 * Takes undefined too, so a primary shape that may not be there can be passed straight in. Lists
 * pass as well as plain containers, since only the presence of `cont` counts.
 */
export const isContainer = (shape: Shape | undefined): shape is ContainerShape => shape?.cont !== undefined;

const selected = (): ContainerShape[] => store.selShapes.filter(isContainer);

/** Those of the shapes on the current page that the user can select. */
const selectable = (ids: readonly string[]): string[] => {
  const { docPage } = store;
  // Ids that no longer have a shape on the page drop out before `isSelectable` is asked.
  return ids.filter(id => docPage.shapes[id] && isSelectable(docPage, docPage.shapes[id]));
};

const hasContainer = () => store.selShapes.some(isContainer);

/** An undoable step that changes the selected containers; a field without a value goes. */
function change(label: string, fields: (cont: Container) => Partial<Container>): void {
  const containers = selected();
  store.exec(label, (_, page) => {
    for (const { id, cont } of containers) applyChange(page.shapes[id]!.cont!, fields(cont));
  });
}

/** A heading at the side needs more room than one of this many inches, and gets so many. */
const NARROW = 0.35;
const SIDE_HEADING = 0.4;

def('containerHeading', {
  label: 'Heading Style',
  icon: 'container',
  needs: 'choice',
  enabled: hasContainer,
  run: (heading?: Container['heading']) => {
    if (typeof heading !== 'string') return;
    const { doc, theme } = store;
    const isAside = heading === 'left' || heading === 'right';
    const containers = selected();
    store.exec('Heading Style', (_, page) => {
      for (const container of containers) {
        const { headingSize = 0.3 } = container.cont;
        const needsRoom = heading === 'left' && headingSize < NARROW;
        applyChange(page.shapes[container.id]!.cont!, { heading, ...(needsRoom && { headingSize: SIDE_HEADING }) });
        // Words don't fit across a heading at the side.
        const wasAside = effectiveStyle(doc, container, theme).block.direction === 'vertical';
        // The direction is compared with the one in effect, not with the former heading. Going
        // from `left` to `none` keeps the words vertical; a later `top` then finds them vertical
        // and turns them back. From `top` to `bottom` nothing differs, so the text is left alone.
        if (heading === 'none' || wasAside === isAside) continue;
        setBlockStyle(page, [container.id], { direction: isAside ? 'vertical' : 'horizontal' });
      }
    });
  },
});

/** What a container takes from the master of another look; headings that the user has chosen stay. */
export function inStyle(container: ContainerShape, master: Master): Partial<Shape> {
  const { cont, name, master: from } = container;
  const old = from === undefined ? undefined : masterById(store.doc, from);
  // A heading counts as the user's own when it differs from that of the former master, with `top`
  // standing in where either has none. A `left` heading on a container whose master names none is
  // kept; a `top` one there gives way to the new master's.
  const isOwn = (cont.heading ?? 'top') !== (old?.cont?.heading ?? 'top');
  const { style, heading, headingSize } = master.cont!;
  // Shape fields set to undefined are there to clear the container's own outline, so that the new
  // master's shows. A name that begins with the old master's keeps its ending: with masters Box
  // and Frame, "Box 3" becomes "Frame 3", while a name like "Orders" stays.
  return {
    master: master.id,
    geom: undefined,
    vgeom: undefined,
    adj: undefined,
    cont: { ...cont, style, ...(!isOwn && { heading, headingSize }) },
    ...(old && name.startsWith(old.name) && { name: master.name + name.slice(old.name.length) }),
  };
}

def('containerStyle', {
  label: 'Container Style',
  icon: 'container',
  needs: 'choice',
  enabled: hasContainer,
  run: (id?: string) => {
    const master = builtinMaster(id ?? '');
    if (master?.cont?.kind !== 'container') return;
    // A selected list enables the command too but is passed over here. If nothing is left, the
    // master isn't added to the document either.
    const containers = selected().filter(({ cont }) => cont.kind === 'container');
    store.exec('Container Style', (doc, page) => {
      if (containers.length) keepMaster(doc, master);
      for (const container of containers) applyChange(page.shapes[container.id]!, inStyle(container, master));
    });
  },
});

def('containerMargin', {
  label: 'Margins',
  icon: 'laneMargins',
  needs: 'choice',
  enabled: hasContainer,
  run: (margin?: number) => {
    // Zero is a valid margin. Negative numbers and NaN fail the comparison, and infinity is caught
    // by the last test.
    if (typeof margin === 'number' && margin >= 0 && Number.isFinite(margin)) {
      change('Container Margins', () => ({ margin }));
    }
  },
});

def('containerResize', {
  label: 'Automatic Resize',
  icon: 'containerResize',
  needs: 'choice',
  enabled: hasContainer,
  run: (autoResize?: Container['autoResize']) => {
    if (typeof autoResize === 'string') change('Automatic Resize', () => ({ autoResize }));
  },
});

def('lockContainer', {
  label: 'Lock Container',
  icon: 'lock',
  enabled: hasContainer,
  checked: () => Boolean(selected()[0]?.cont.locked),
  run: () => {
    // The first selected container decides for all: if it is locked and the second isn't, both end
    // up unlocked. Unlocking stores undefined rather than false, so the field goes.
    const locked = !selected()[0]!.cont.locked;
    change('Lock Container', () => ({ locked: locked || undefined }));
  },
});

def('fitToContents', {
  label: 'Fit to Contents',
  icon: 'scan',
  enabled: hasContainer,
  run: () => {
    // Fitting measures this page and not the draft, so a container resized earlier in the loop
    // doesn't affect the next one.
    const { doc, docPage: now } = store;
    const containers = selected();
    const beside = (member: Shape) => besideBounds(doc, now, member);
    store.exec('Fit to Contents', (_, page) => {
      for (const container of containers) {
        Object.assign(page.shapes[container.id]!, fittedContainer(now, container, { beside }));
      }
    });
  },
});

def('disbandContainer', {
  label: 'Disband Container',
  icon: 'ungroup',
  enabled: hasContainer,
  run: () => {
    // Containers protected against deletion stay, and their members aren't gathered.
    const containers = selected().filter(({ prot }) => !prot?.delete);
    if (!containers.length) return;
    const members = containers.flatMap(({ cont }) => cont.members);
    // Worked out while the containers still exist; members that can't be selected are left out of
    // the ids handed back.
    const left = selectable(members);
    store.exec('Disband Container', (_, page) => {
      deleteShapes(
        page,
        containers.map(({ id }) => id),
        { connectors: false },
      );
      return left;
    });
  },
});

// Members

/** Inches between a container and what was taken out of it. */
const GAP = 0.25;

/** Where shapes that leave their containers go: beside these, and those of one row beside each other. */
function placesOutside(page: Page, leaving: readonly { id: string; container: Shape }[]): [id: string, dx: number][] {
  const boxes = leaving.map(({ id, container }) => {
    const { x, w } = shapeBounds(page, container);
    return { id, edge: x + w, from: shapeBounds(page, page.shapes[id]!) };
  });
  // Going from left to right keeps the order that the shapes had inside.
  boxes.sort((a, b) => a.from.x - b.from.x);
  const taken: Rect[] = [];
  return boxes.map(({ id, edge, from }) => {
    const to = { ...from, x: edge + GAP };
    // Each overlap pushes the shape past the one already placed. With a container ending at x = 5
    // and two shapes 1 wide at x = 2 and 3.5 in one row, the first goes to 5.25, a move of 3.25.
    // The second would land there too and goes to 5.25 + 1 + 0.25 = 6.5, a move of 3.
    for (const other of taken) if (rectsIntersect(to, other)) to.x = other.x + other.w + GAP;
    // Lines reserve no room, so later shapes may be placed over them.
    if (page.shapes[id]!.kind !== 'line') taken.push(to);
    return [id, to.x - from.x];
  });
}

def('removeFromContainer', {
  label: 'Remove from Container',
  icon: 'upload',
  enabled: () => store.selShapes.some(shape => shape.memberOf !== undefined),
  run: () => {
    const now = store.docPage;
    const leaving = store.selShapes.flatMap(({ id, memberOf }) => {
      const container = memberOf === undefined ? undefined : now.shapes[memberOf];
      // Members of a locked container stay where they are, as do shapes whose container isn't on
      // this page.
      return container && !container.cont?.locked ? { id, container } : [];
    });
    store.exec('Remove from Container', (_, page) => {
      for (const [id, dx] of placesOutside(now, leaving)) {
        setContainer(page, id, undefined);
        moveShapes(page, [id], dx, 0);
      }
    });
  },
});

def('selectContents', {
  label: 'Select Contents',
  icon: 'select',
  enabled: () => isContainer(store.primary),
  run: () => store.select(selectable(store.primary!.cont!.members)),
});

def('openGroup', {
  label: 'Open Group',
  icon: 'group',
  enabled: () => store.primary?.kind === 'group',
  run: () => {
    const { id, children = [] } = store.primary!;
    // A group without children, or with none that can be selected, isn't opened.
    const within = selectable(children);
    if (!within.length) return;
    store.openGroupId = id;
    store.select(within);
    store.showToast('The group is open: its shapes are selected one by one. Click outside to close it.');
  },
});
