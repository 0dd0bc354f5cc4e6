import { Canvas } from '../canvas/view/canvas.tsx';
import { FileView } from '../dialogs/file-view/file-view.tsx';
import { PaneArea } from '../panes/pane-area.tsx';
import { Ribbon } from '../shell/ribbon/ribbon.tsx';
import { TitleBar } from '../shell/title-bar/title-bar.tsx';
import { DialogHost } from '../ui/dialog-host.tsx';
import { MenuHost } from '../ui/menu.tsx';
import './frame.css';
import { PageTabs } from './page-tabs.tsx';
import { StatusBar } from './status-bar.tsx';

/** Everything in a window. It never draws again itself: each part follows the store on its own. */
export function Frame() {
  return (
    <div class="frame">
      <TitleBar />
      <Ribbon />
      <main class="main-row">
        <PaneArea side="left" />
        <div class="centre">
          <div class="drawing-area">
            <Canvas />
          </div>
          <PageTabs />
          <PaneArea side="bottom" />
        </div>
        <PaneArea side="right" />
      </main>
      <StatusBar />
      <PaneArea side="floating" />
      <FileView />
      <DialogHost />
      <MenuHost />
    </div>
  );
}
