import { followHyperlink } from '../../canvas/menus/follow-hyperlink.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Hyperlink } from '../../core/types/index.ts';
import { def, editing, util } from '../../ui/commands.ts';

def('hyperlink', {
  label: 'Link',
  icon: 'link',
  keys: 'Ctrl+K',
  keepsTyping: true,
  enabled: () => util.hasSel() || editing(),
  run: (links?: Hyperlink[]) => {
    const edited = editing() && store.editing?.id;
    if (edited) {
      slots.commitTextEdit?.();
      store.select([edited]);
    }
    if (links === undefined) return store.openDialog('hyperlink');
    if (!Array.isArray(links)) return;
    const { sel } = store;
    store.exec('Hyperlinks', (_, page) => {
      for (const id of sel) applyChange(page.shapes[id]!, { links: links.length ? links : undefined });
    });
  },
});

def('followHyperlink', {
  label: 'Open Hyperlink',
  icon: 'link',
  enabled: () => Boolean(store.primary?.links?.length),
  run: () => followHyperlink(store.primary!),
});

def('screenTip', {
  label: 'ScreenTip',
  icon: 'screenTip',
  enabled: util.hasSel,
  run: () =>
    store.openDialog('prompt', {
      title: 'Shape ScreenTip',
      label: 'ScreenTip text',
      value: store.primary?.tip ?? '',
      multiline: true,
      onOk: (tip: string) => {
        const { sel } = store;
        store.exec('ScreenTip', (_, page) => {
          for (const id of sel) applyChange(page.shapes[id]!, { tip: tip || undefined });
        });
      },
    }),
});

def('altText', {
  label: 'Alt Text',
  icon: 'image',
  enabled: () => store.sel.length === 1,
  run: () => store.openDialog('altText'),
});
