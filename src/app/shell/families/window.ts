/*
 * Registers commands for windows, panes, help and finding. Arranging, listing and focusing
 * windows, the contact page and the script console go through the desktop bridge, and without a
 * bridge these do nothing. The others mostly open a dialog or set a pane in the store.
 */
import { store } from '../../core/store/store.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { openMirrorWindow } from '../../files/mirror/mirror.ts';
import { bridge } from '../../lib/bridge.ts';
import { openStencil } from '../../library/open-stencils.ts';
import { def } from '../../ui/commands.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { hasPane } from '../../ui/pane-registry.ts';

// Windows

def('newWindow', {
  label: 'New Window',
  icon: 'newWindow',
  tip: 'Open another window on this drawing. Changes in either window show in both.',
  run: (pageId?: string) => openMirrorWindow(pageId),
});
def('arrangeAll', { label: 'Arrange All', icon: 'arrangeAll', run: () => bridge?.arrangeWindows('vertical') });
def('cascade', { label: 'Cascade', icon: 'copy', run: () => bridge?.arrangeWindows('cascade') });

/** One entry for each open window. */
async function windowItems(): Promise<MenuItem[]> {
  // Without a bridge the list is empty, and then no menu opens.
  const windows = (await bridge?.listWindows()) ?? [];
  return windows.map(({ id, title }, i) => ({
    label: `${i + 1} ${title}`,
    action: () => bridge?.focusWindow(id),
  }));
}

def('switchWindowsCmd', {
  label: 'Switch Windows',
  icon: 'switchWindows',
  run: async () => {
    const items = await windowItems();
    // Leaves 300 by 160 pixels for the menu at the lower right. In a window 250 wide, x becomes 0
    // instead of -50.
    if (items.length) openMenu(items, { x: Math.max(0, innerWidth - 300), y: Math.max(0, innerHeight - 160) });
  },
});

// Panes

def('pane.help', {
  label: 'Help',
  icon: 'help',
  keys: 'F1',
  keepsTyping: true,
  enabled: () => hasPane('help'),
  checked: () => Boolean(store.panes.help),
  // A topic opens the pane or changes what it shows; without one the command switches the pane on
  // and off.
  run: (topic?: string) => store.setPane('help', topic || !store.panes.help),
});

def('docStencil', { label: 'Document Stencil', icon: 'bookCopy', run: () => openStencil('document') });

// Help

def('help', {
  label: 'Help',
  icon: 'help',
  keys: 'F1',
  keepsTyping: true,
  // Unlike `pane.help`, this never closes the pane: without a topic it sets true, even if help is
  // already open.
  run: (topic?: string) => store.setPane('help', topic || true),
});

for (const [id, label, icon, dialog] of [
  ['keyboardShortcuts', 'Keyboard Shortcuts', 'keyboard', 'shortcuts'],
  ['whatsNew', "What's New", 'sparkles', 'whatsNew'],
  ['about', 'About Orvandel', 'info', 'about'],
  ['selectByType', 'Select by Type...', 'select', 'selectByType'],
] as const) {
  def(id, { label, icon, keepsTyping: true, run: () => store.openDialog(dialog) });
}

def('contactUs', {
  label: 'Contact Us',
  icon: 'mail',
  run: async () => {
    // Nothing opens if the bridge names no website.
    const website = (await bridge?.info())?.website;
    if (website) await bridge?.openExternal(`${website}/contact`);
  },
});

def('devTools', {
  label: 'Script Console',
  icon: 'code',
  run: async () => {
    if (!bridge) return;
    const { packaged, test } = await bridge.info();
    // A packaged build shows just the message, unless it runs as a test.
    if (packaged && !test) store.showToast('The script console is only available in developer builds of Orvandel.');
    else await bridge.devTools();
  },
});

// Find

def('find', { label: 'Find', icon: 'search', keys: 'Ctrl+F', run: () => store.openDialog('find', { replace: false }) });
// The same dialog as for Find, with `replace` turned on.
def('replace', { label: 'Replace', icon: 'replace', run: () => store.openDialog('find', { replace: true }) });
