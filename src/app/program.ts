import './canvas/boolean/index.ts';
import './canvas/clipboard/commands.ts';
import './canvas/ink/index.ts';
import './canvas/menus/index.ts';
import './canvas/points/index.ts';
import './canvas/text/text-editor.tsx';
import './canvas/tools/room-for-grown.ts';
import './core/model/layers.ts';
import './files/commands/index.ts';
import './library/stencils/index.ts';
import './panes/index.ts';
import './shell/edit/index.ts';
import './shell/families/index.ts';
import './shell/macros/index.ts';
import './shell/ribbon/menus/canvas-menus.ts';
import './ui/dialogs/index.ts';

// Features register themselves: each one's index.ts is part of the program once its folder is there.
import.meta.glob('./{data,dialogs,exchange,schedule,solutions,speller}/**/index.ts', { eager: true });
