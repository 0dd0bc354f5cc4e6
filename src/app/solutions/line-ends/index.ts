/*
 * Connects the end texts and activations to the editor: a command, a context menu entry and a
 * double-click store or ask for the texts of a relationship line, and a drop hook snaps
 * activations. The command plays two parts, since without an argument it opens the dialog, which
 * then runs it again with the texts. The imports without names are there for what they register
 * when loaded.
 */
import { lastDblClickAt } from '../../canvas/menus/double-click.ts';
import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { pointInRect } from '../../core/geometry/rect.ts';
import type { LineEnds } from '../../core/model/end-texts.ts';
import { parentMatrix } from '../../core/model/frame.ts';
import { dblClickHooks, dropHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { labelBox } from '../../core/style/label-box.ts';
import type { Shape } from '../../core/types/index.ts';
import { toPage } from '../../core/view/viewport.ts';
import { def } from '../../ui/commands.ts';
import './ends-dialog.tsx';
import { isActivation, snapActivation } from './activation.ts';
import './messages.ts';
import './transitions.ts';

/** How the masters begin whose lines relate classes, nodes or tables. */
const RELATIONSHIPS = [
  ...['uml.association', 'uml.directed', 'uml.aggregation', 'uml.composition', 'uml.com.link', 'uml.dep.path'],
  ...['db.', 'idef1x.', 'chen.'],
];

/**
 * A line that already has end texts counts whatever its master is, so they stay editable.
 */
const isRelationshipLine = (shape: Shape | undefined): shape is Shape =>
  shape?.kind === 'line' &&
  (shape.sol?.ends !== undefined || RELATIONSHIPS.some(start => shape.master?.startsWith(start)));

/** Inches around a text that still count as on it. */
const NEAR = 0.03;
const LONGEST = 60;
const KEYS = ['b', 'bRole', 'e', 'eRole'] as const;

/**
 * Takes over only the four known keys. Values that are not strings or are blank are left out, and
 * trimming comes before the cut, so outer spaces don't use up the 60 characters.
 */
function endsFrom(given: Record<string, unknown>): LineEnds {
  const ends: LineEnds = {};
  for (const key of KEYS) {
    const value = given[key];
    const text = typeof value === 'string' ? value.trim().slice(0, LONGEST) : '';
    if (text) ends[key] = text;
  }
  return ends;
}

def('lineEnds', {
  label: 'Multiplicity and Roles',
  icon: 'tag',
  enabled: () => isRelationshipLine(store.primary),
  run: (how?: unknown) => {
    const line = store.primary;
    if (!isRelationshipLine(line)) return;
    if (how === undefined) return store.openDialog('lineEnds', { id: line.id });
    if (how === null || typeof how !== 'object') return;
    const ends = endsFrom(how as Record<string, unknown>);
    store.exec('Multiplicity and Roles', (_, page) => {
      const target = page.shapes[line.id]!;
      // The new texts replace the old ones as a whole: a key that is missing from them is lost,
      // while other entries of sol stay.
      if (Object.keys(ends).length > 0) target.sol = { ...target.sol, ends };
      else if (target.sol?.ends) delete target.sol.ends;
    });
  },
});

shapeMenuHooks.add(shape =>
  isRelationshipLine(shape) ? [{ cmd: 'lineEnds', label: 'Multiplicity and Roles...' }] : undefined,
);

/** Whether the last double-click was on the text of a line, which is edited then. */
function isOnText(line: Shape): boolean {
  // The label box is in the coordinates of the line's parent, so the click goes from the window to
  // the canvas, then to the page, then through the inverted parent matrix.
  const box = labelBox(line, effectiveStyle(store.doc, line, store.theme));
  const { left, top } = document.querySelector('.canvas')!.getBoundingClientRect();
  const at = toPage({ x: lastDblClickAt.x - left, y: lastDblClickAt.y - top });
  return box !== undefined && pointInRect(box, apply(invertMatrix(parentMatrix(store.docPage, line)), at), NEAR);
}

dblClickHooks.add(shape => {
  if (!isRelationshipLine(shape) || !shape.master?.startsWith('uml.') || isOnText(shape)) return undefined;
  store.select([shape.id]);
  store.openDialog('lineEnds', { id: shape.id });
  return true;
}, 'last');

dropHooks.add((id, master) => {
  // The snap looks the shape up on the current page by its id, so it must already be there.
  if (isActivation({ master: master.id })) snapActivation(id);
});
