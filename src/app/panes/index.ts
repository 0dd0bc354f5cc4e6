/* Every pane that registers itself. */
import './pan-zoom/pan-zoom-pane.tsx';
import './size-position/size-position-pane.tsx';
