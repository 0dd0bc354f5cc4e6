// The small dialogs that any part of the editor may open by name.
import './alt-text.tsx';
import './choose.tsx';
import './paste-special.tsx';
import './prompt.tsx';
import './rename-page.tsx';
import './reorder-pages.tsx';
import './shape-name.tsx';
import './zoom.tsx';
