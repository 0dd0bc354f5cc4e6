/*
 * Edits the settings of the current page on six tabs. Edits from all tabs gather in `changes`,
 * which is laid over the stored settings for display and reaches the document only through
 * `apply`, as one undo step. Switching tabs therefore loses nothing, and leaving without applying
 * writes nothing.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { dynamicConnectors, setRoutes } from '../../shell/families/connectors.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TabStrip } from '../../ui/form-controls.tsx';
import { offerRoom } from '../../ui/offer-room.ts';
import { applySettings, type PageChanges, refusal, settingsOf } from './page-settings.ts';
import './page-setup.css';
import { AltText, LayoutAndRouting, PageProperties } from './page-setup-page.tsx';
import { DrawingScale, PageSize, PrintSetup } from './page-setup-size.tsx';

const TABS = [
  ['print', 'Print Setup'],
  ['size', 'Page Size'],
  ['scale', 'Drawing Scale'],
  ['props', 'Page Properties'],
  ['layout', 'Layout and Routing'],
  ['alt', 'Alt Text'],
] as const;

type Tab = (typeof TABS)[number][0];

const VIEWS = {
  print: PrintSetup,
  size: PageSize,
  scale: DrawingScale,
  props: PageProperties,
  layout: LayoutAndRouting,
  alt: AltText,
};

/**
 * The opener may pass anything as `tab`; what is not a known id falls back to Print Setup.
 */
const isTab = (tab: unknown): tab is Tab => TABS.some(([id]) => id === tab);

function PageSetup({ tab: first }: { tab?: unknown }) {
  const page = useStoreValue(store => store.docPage);
  const [tab, setTab] = useState<Tab>(isTab(first) ? first : 'print');
  const [changes, setChanges] = useState<PageChanges>({});
  const View = VIEWS[tab];

  // Checks first and writes afterwards, so a refused change leaves the document untouched and the
  // edits in place. False tells the dialog that nothing was applied.
  const apply = () => {
    const why = refusal(store.doc, page, changes);
    if (why) {
      store.showToast(why, 'error');
      setTab('props');
      return false;
    }
    const { routeStyle, routeDir } = changes;
    const lines = dynamicConnectors();
    const isChanged = store.exec('Page Setup', (doc, draft) => {
      applySettings(doc, draft, changes);
      // Connectors are routed again only when style or direction was edited. With a direction
      // alone, no style is passed on for them.
      if (!routeStyle && !routeDir) return;
      setRoutes(draft, lines, routeStyle && { route: routeStyle }, {
        ...(routeStyle && { routeStyle }),
        ...(routeDir && { routeDir }),
      });
    });
    // Emptied so that OK after Apply does not write the same edits again.
    setChanges({});
    if (isChanged) fitPage();
    offerRoom(page).catch(console.error);
    return true;
  };
  return (
    <Dialog title="Page Setup" width={560} onOk={apply} apply={apply}>
      <div class="page-setup">
        <TabStrip tabs={TABS} value={tab} onChange={setTab} />
        <View
          page={page}
          settings={{ ...settingsOf(page), ...changes }}
          set={change => setChanges({ ...changes, ...change })}
        />
      </div>
    </Dialog>
  );
}

registerDialog('pageSetup', PageSetup);
