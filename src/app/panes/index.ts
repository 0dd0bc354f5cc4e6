/* Every pane that registers itself. */
import './comments/comments-pane.tsx';
import './explorer/drawing-explorer-pane.tsx';
import './format-shape/format-shape-pane.tsx';
import './help/help-pane.tsx';
import './issues/issues-pane.tsx';
import './layers/layers-pane.tsx';
import './navigation/navigation-pane.tsx';
import './outline/outline-pane.tsx';
import './pan-zoom/pan-zoom-pane.tsx';
import './shape-sheet/shape-sheet-pane.tsx';
import './size-position/size-position-pane.tsx';
import './snippets/snippets-pane.tsx';
