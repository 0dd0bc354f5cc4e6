/*
 * Lets the user pull the line between the operands of a fragment. The overlay shows a handle on
 * the line, a press on it starts a drag, and each move previews a new split, which the drop
 * commits as one step. Handle and press ask the same function for the fragment, so they agree on
 * when there is something to pull.
 */
import { dragBasePage } from '../../canvas/gesture/drag.ts';
import { DiamondHandle } from '../../canvas/overlay/handle.tsx';
import { apply } from '../../core/geometry/matrix.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { intoBox, worldMatrix } from '../../core/model/frame.ts';
import { type Drag, handlePresses, overlayParts } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { fragmentSplit } from '../../generators/software/uml.ts';

/** Inches that each operand of a fragment keeps; the first one has the operator above it. */
const [FIRST, LAST] = [0.3, 0.1];

/** The fragment that is selected alone, if a line divides it. */
function dividedFragment(page: Page): Shape | undefined {
  const shape = store.sel.length === 1 ? page.shapes[store.sel[0]!] : undefined;
  return shape?.sol?.frag && fragmentSplit(shape) !== undefined ? shape : undefined;
}

/** Moves the line between the operands of a combined fragment. */
class DividerDrag implements Drag {
  readonly kind = 'divider';

  constructor(private readonly id: string) {}

  move(q: Point): void {
    const page = dragBasePage();
    const shape = page.shapes[this.id]!;
    const { h } = shape;
    // Measured in the fragment's own box. With a height of 2 the line stays between 0.3 and 1.9.
    // In a low one the limits give way to the middle, so that they never cross: at 0.1 both are
    // 0.05.
    const split = clamp(intoBox(page, shape, q).y, Math.min(FIRST, h / 2), Math.max(h - LAST, h / 2)) / h;
    store.preview((_, draft) => {
      const { sol } = draft.shapes[this.id]!;
      // The split is a share of the height, and the other settings, such as the operator, are
      // kept.
      sol!.frag = { ...sol!.frag, split };
    });
  }

  drop(): void {
    store.commitPreview('Move Divider');
  }
}

handlePresses.fragmentDivider = () => {
  const shape = dividedFragment(store.docPage);
  return shape && new DividerDrag(shape.id);
};

function DividerHandle({ page }: { page: Page }) {
  const shape = store.tool === 'pointer' ? dividedFragment(page) : undefined;
  if (!shape) return null;
  const at = toScreen(apply(worldMatrix(page, shape), { x: shape.w / 4, y: fragmentSplit(shape)! * shape.h }));
  return <DiamondHandle name="fragmentDivider" at={at} class="h-ctl" tip="Move the line between the operands" />;
}

overlayParts.push(DividerHandle);
