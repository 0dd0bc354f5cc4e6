/*
 * Registers the commands that change how walls and openings look and that turn shapes into walls.
 * The two commands that need more input, the thickness and the conversion, open a dialog when run
 * without an argument; run with one, they do the work. The other edits go straight to the
 * selection or to the layout.
 */
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { parseLen } from '../../core/view/units.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { def } from '../../ui/commands.ts';
import { editSelected, someSelected } from '../edit-selected.ts';
import { convertToWalls, isConvertible } from './convert.ts';
import { isOpening } from './openings.ts';

const STYLES = ['double', 'reference', 'single'];

// Double is the default and is stored as no wallStyle at all, so choosing it deletes the key.
// Unknown styles are ignored.
def('wallDisplay', {
  label: 'Wall Display',
  icon: 'wall',
  needs: 'choice',
  run: (style?: unknown) => {
    if (typeof style !== 'string' || !STYLES.includes(style)) return;
    store.exec('Wall Display', (_, { layout }) => {
      if (style !== 'double') layout.wallStyle = style;
      else if (layout.wallStyle !== undefined) delete layout.wallStyle;
    });
  },
});

def('wallThickness', {
  label: 'Wall Thickness...',
  icon: 'wall',
  tip: 'Choose how thick the selected walls are.',
  enabled: () => someSelected(isWall),
  run: (arg?: unknown) => {
    if (arg === undefined) return store.openDialog('wallThickness');
    // A number is taken as it is; anything else is read as a length in the page's terms. Text that
    // can't be read becomes 0, which the next line turns away.
    const t = typeof arg === 'number' ? arg : (parseLen(store.docPage, String(arg ?? '')) ?? 0);
    if (!(t > 0 && Number.isFinite(t))) return;
    // Walls that are lines keep their thickness in sol.wall, other shapes in sol.wallRoom.
    editSelected('Wall Thickness', isWall, ({ kind, sol }) => {
      if (kind === 'line') sol!.wall!.t = t;
      else sol!.wallRoom!.t = t;
    });
  },
});

/** Mirrors the selected openings in their own boxes; each stays at its place in its wall. */
const reverse = (label: string, flip: 'flipX' | 'flipY') => () =>
  editSelected(label, isOpening, (shape: Shape) => {
    // An unflipped shape has no key rather than false, so reversing twice leaves no trace.
    if (shape[flip]) delete shape[flip];
    else shape[flip] = true;
  });

def('openingInOut', {
  label: 'Reverse In/Out Opening',
  icon: 'flipV',
  tip: 'Let the selected doors open to the other side of their wall.',
  enabled: () => someSelected(isOpening),
  run: reverse('Reverse In/Out', 'flipY'),
});

def('openingLeftRight', {
  label: 'Reverse Left/Right Opening',
  icon: 'flipH',
  tip: 'Put the hinges of the selected doors on the other end.',
  enabled: () => someSelected(isOpening),
  run: reverse('Reverse Left/Right', 'flipX'),
});

def('convertToWalls', {
  label: 'Convert to Walls...',
  icon: 'wall',
  tip: 'Turn the selected lines, rectangles and spaces into walls.',
  enabled: () => someSelected(isConvertible),
  // Object() lets even null through as an empty object; convertToWalls then falls back on its own
  // thickness.
  run: (how?: { t?: unknown; orig?: unknown }) =>
    how === undefined ? store.openDialog('convertToWalls') : convertToWalls(Object(how)),
});
