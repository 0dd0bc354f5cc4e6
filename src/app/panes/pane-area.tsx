import { FloatingPanes } from './docking/floating-panes.tsx';
import { PaneDock } from './docking/pane-dock.tsx';
import { ShapesWindow } from './shapes-window/shapes-window.tsx';

/**
 * "left" and "right" stand beside the page, "bottom" below the page tabs; "floating" holds the panes that lie over the
 * window.
 */
export type PaneSide = 'left' | 'right' | 'bottom' | 'floating';

/** The panes docked at one side of the page; the left side begins with the Shapes window. */
export function PaneArea({ side }: { side: PaneSide }) {
  if (side === 'floating') return <FloatingPanes />;
  return (
    <>
      {side === 'left' && <ShapesWindow />}
      <PaneDock side={side} />
    </>
  );
}
