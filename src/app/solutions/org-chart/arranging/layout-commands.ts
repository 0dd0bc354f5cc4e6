/*
 * Registers the commands that arrange an org chart, change the order of colleagues, select a team
 * and hide or show subordinates. Edits run through the store with the layout in the same step,
 * mostly by way of editChart, so that a changed chart is laid out at once. Commands read the page
 * as it is in the store and write to the draft that the step hands them. Selecting a team is the
 * exception: it changes only the selection.
 */
import { ownLayouts } from '../../../core/registries/own-layouts.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { def } from '../../../ui/commands.ts';
import { say } from '../../../ui/say.ts';
import { allReports, directReports, isOrgShape, linesAmong, managerOf, ORG_LAYOUTS, orgShapes } from '../positions.ts';
import { framesOn } from './frames.ts';
import { layoutOrgPage } from './layout.ts';
import { chartHeads, siblings } from './sibling-order.ts';
import { setSubordinatesHidden } from './subordinates.ts';

/** The selected positions. */
export const chosen = (): Shape[] => store.selShapes.filter(isOrgShape);

/**
 * Nothing when the primary shape isn't a position, even if positions are selected along with it.
 */
export const primaryPosition = (): Shape | undefined => (isOrgShape(store.primary) ? store.primary : undefined);

export const hasPositions = (): boolean => orgShapes(store.docPage).length > 0;

/**
 * Edits the page and lays its charts out, as one step. An edit that changes how the order of teams is read gives the page
 * `before` it.
 */
export function editChart(label: string, recipe: (page: Page, doc: Doc) => unknown, before?: Page): void {
  // What the recipe returns is passed on as the result of the step, after the layout has run.
  store.exec(
    label,
    (doc, page) => {
      const select = recipe(page, doc);
      layoutOrgPage(doc, page, before && { before, keepsCorner: true });
      return select;
    },
    { arranges: true },
  );
}

/**
 * Styles that apply to a whole page only: they do so even when managers are selected.
 */
const PAGE_STYLES = ['lr', 'bt'];

def('orgLayout', {
  label: 'Layout',
  icon: 'orgchart',
  tip: 'Arrange the positions. With managers selected, only their teams change; otherwise the whole page.',
  needs: 'choice',
  run: (arg?: unknown) => {
    const style = arg === 'side' ? 'side2' : arg;
    // Asks for own keys, so that a name every object inherits, such as 'toString', doesn't pass
    // for a style.
    if (typeof style !== 'string' || !(PAGE_STYLES.includes(style) || Object.hasOwn(ORG_LAYOUTS, style))) return;
    const now = store.docPage;
    const managers = chosen().filter(({ id }) => directReports(now, id).length > 0);
    const arrange = (page: Page) => {
      if (managers.length > 0 && !PAGE_STYLES.includes(style)) {
        for (const { id } of managers) {
          // A style chosen by hand replaces the one remembered from before the team grew, which
          // would otherwise come back later.
          const { grownFrom: _, ...sol } = now.shapes[id]!.sol!;
          page.shapes[id]!.sol = { ...sol, orgLayout: style };
        }
        // A page that runs to the right or upwards would have no ear for its managers.
        if (PAGE_STYLES.includes(String(now.layout.org))) delete page.layout.org;
        return;
      }
      // The page's style is to hold for everybody, so the styles of single managers go. The loop
      // runs over the page in the store while the draft is changed.
      page.layout.org = style;
      for (const { id, sol } of Object.values(now.shapes)) {
        if (sol?.orgLayout) delete page.shapes[id]!.sol!.orgLayout;
        // An empty string is a value here, standing for the page's style, so only undefined counts
        // as absent.
        if (sol?.grownFrom !== undefined) delete page.shapes[id]!.sol!.grownFrom;
      }
    };
    editChart('Org Chart Layout', arrange, now);
  },
});

ownLayouts.push({ has: isOrgShape, arrange: layoutOrgPage });

def('orgRelayout', {
  label: 'Re-Layout',
  icon: 'relayout',
  enabled: hasPositions,
  run: () => editChart('Re-Layout', () => undefined),
});

def('orgSpacing', {
  label: 'Spacing',
  needs: 'choice',
  run: (factor?: unknown) => {
    if (factor === undefined) return;
    editChart('Org Chart Spacing', page => {
      // Factors multiply: 1.2 on a page without a spacing gives 1.2, and once more gives 1.44.
      // Zero, or what isn't a number, sets the spacing back to 1.
      const by = Number(factor);
      page.layout.orgSpacing = by ? (Number(page.layout.orgSpacing) || 1) * by : 1;
    });
  },
});

/** Lets the selected position and the one before or behind it change places. */
function moveBy(label: string, step: 1 | -1): void {
  // Needs a primary position, which the commands ensure by being enabled only with one.
  const now = store.docPage;
  const { id } = primaryPosition()!;
  const ids = siblings(now, id);
  const at = ids.indexOf(id);
  // Nobody stands beyond either end, so the first can't move back nor the last forward.
  if (!ids[at + step]) return;
  // For c among b, c, d and a step of -1, the order becomes c, b, d. The right side is read in
  // full before anything is written.
  [ids[at], ids[at + step]] = [ids[at + step]!, id];
  // Heads of charts are put in order among themselves, without a manager.
  const manager = chartHeads(now).includes(id) ? undefined : managerOf(now, id);
  store.exec(label, (doc, page) => layoutOrgPage(doc, page, { order: { manager, ids } }), { arranges: true });
}

const hasPrimary = () => primaryPosition() !== undefined;

def('orgMoveLeft', {
  label: 'Move Left/Up',
  icon: 'chevronLeft',
  enabled: hasPrimary,
  run: () => moveBy('Move Left', -1),
});

def('orgMoveRight', {
  label: 'Move Right/Down',
  icon: 'chevronRight',
  enabled: hasPrimary,
  run: () => moveBy('Move Right', 1),
});

def('orgSelectTeam', {
  label: 'Select Team',
  icon: 'users',
  enabled: hasPrimary,
  run: () => {
    const { id } = primaryPosition()!;
    const page = store.docPage;
    const team = [id, ...allReports(page, id)];
    // A frame comes along only if everybody in it belongs to the team: one around b, e and f does
    // for b's team, but not for e's alone.
    const frames = framesOn(page).flatMap(frame =>
      [...frame.people].every(one => team.includes(one)) ? frame.id : [],
    );
    // With its lines, so that a copy of the team is a chart, too.
    store.select([...team, ...linesAmong(page, team), ...frames].filter(other => !page.shapes[other]!.hidden));
  },
});

def('orgSubordinates', {
  label: 'Show/Hide Subordinates',
  icon: 'eye',
  tip: 'Hide the positions that report to the selected manager, or show them again.',
  // A manager whose team is hidden keeps the command enabled, so that the team can be shown again.
  enabled: () => chosen().some(({ id, sol }) => sol?.collapsed || directReports(store.docPage, id).length > 0),
  run: (how?: unknown) => {
    const ids = chosen().map(({ id }) => id);
    // Reads the store anew at each call, since it is asked before and after the edit.
    const hidden = () => ids.reduce((count, id) => count + Number(store.docPage.shapes[id]?.sol?.collapsed ?? 0), 0);
    const before = hidden();
    editChart('Show/Hide Subordinates', page => {
      // Without 'show' or 'hide', undefined leaves the choice to setSubordinatesHidden.
      setSubordinatesHidden(page, ids, how === 'show' ? true : how === 'hide' ? false : undefined);
    });
    const now = hidden();
    // Going from 0 to 3 says '3 hidden', and from 3 back to 0 '3 shown'.
    if (now !== before) say(now > 0 ? `${now} hidden` : `${before} shown`);
  },
});
