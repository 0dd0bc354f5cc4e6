import type { ComponentChildren } from 'preact';
import { useStoreValue } from '../core/store/use-store.ts';
import { FileView } from '../dialogs/file-view/file-view.tsx';
import { PaneArea } from '../panes/pane-area.tsx';
import { Ribbon } from '../shell/ribbon/ribbon.tsx';
import { TitleBar } from '../shell/title-bar/title-bar.tsx';
import { DialogHost } from '../ui/dialog-host.tsx';
import { MenuHost } from '../ui/menu.tsx';
import { DrawingArea } from './drawing-area.tsx';
import './frame.css';
import { keepFocus, keepFocusBesideOff, keepFocusByCaption } from './keep-focus.ts';
import { LiveRegion } from './live-region.tsx';
import { CopyBar, MacroBar, MasterBar, UpdateBar } from './message-bars.tsx';
import { PageTabs } from './page-tabs.tsx';
import { Presentation } from './presentation/presentation.tsx';
import { SpokenPlaces } from './spoken-places.tsx';
import { SpokenSteps } from './spoken-steps.tsx';
import { StatusBar } from './status-bar.tsx';
import { Toast } from './toast.tsx';

/** How far the window is drawn below the File view: each number adds a part, so that nobody waits for all at once. */
export const DESK_STEPS = 3;

/**
 * Everything in a window, or what shows while the File view covers the rest. No part draws another one again: each
 * follows the store on its own.
 */
export function Frame({ desk = DESK_STEPS }: { desk?: number }) {
  return (
    <>
      <Work>
        <TitleBar />
        <Desk>{desk > 0 && <DeskParts step={desk} />}</Desk>
        <FileView />
        <LiveRegion />
        <SpokenSteps />
        <SpokenPlaces />
      </Work>
      <Presentation />
      <DialogHost />
      <MenuHost />
      <Toast />
    </>
  );
}

function DeskParts({ step }: { step: number }) {
  return (
    <>
      <Ribbon />
      <MacroBar />
      <CopyBar />
      <UpdateBar />
      {step > 1 && (
        <main class="main-row">
          {step > 2 && <PaneArea side="left" />}
          <div class="centre">
            <MasterBar />
            <DrawingArea />
            <PageTabs />
            {step > 2 && <PaneArea side="bottom" />}
          </div>
          {step > 2 && <PaneArea side="right" />}
        </main>
      )}
      <StatusBar />
      <PaneArea side="floating" />
    </>
  );
}

/** What the File view covers; neither the keyboard nor a screen reader finds the way there meanwhile. */
function Desk({ children }: { children: ComponentChildren }) {
  const covered = useStoreValue(store => store.backstage !== null);
  return (
    <div class="desk" inert={covered}>
      {children}
    </div>
  );
}

/** What a presentation hides; it stays as it is, so that work goes on at once. */
function Work({ children }: { children: ComponentChildren }) {
  const hidden = useStoreValue(store => store.presentation);
  return (
    <div
      class={hidden ? 'frame away' : 'frame'}
      onPointerDownCapture={keepFocusBesideOff}
      onMouseDown={keepFocus}
      onClick={keepFocusByCaption}
    >
      {children}
    </div>
  );
}
