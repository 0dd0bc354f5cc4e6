/*
 * Edits what a shape carries for readers: hyperlinks, a tip and an alternative text. The commands
 * act on the selection through the store, and those called without an argument open a dialog
 * first. Link changes go through `linked`, which ties the double-click of a shape to whether its
 * links have a default one.
 */
import { followHyperlink } from '../../canvas/menus/follow-hyperlink.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { store } from '../../core/store/store.ts';
import type { Hyperlink, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { def, editing, util } from '../../ui/commands.ts';

const hasDefault = (links?: readonly Hyperlink[]) => links?.some(({ isDefault }) => isDefault) ?? false;

/**
 * With a default link a shape gets the double-click that follows it, and gives that up with it. Where the user has chosen
 * another one since, that stays.
 */
function linked({ links: old, beh }: Shape, links: Hyperlink[]): Partial<Shape> {
  const change = { links: links.length ? links : undefined };
  if (hasDefault(links)) {
    // The present double-click stays only if the earlier links had a default too. A shape that
    // gets its first default link is set to 'hyperlink', even when it had another double-click
    // before.
    const isChosen = hasDefault(old) && beh?.dblClick;
    return isChosen ? change : { ...change, beh: { ...beh, dblClick: 'hyperlink' } };
  }
  if (!hasDefault(old) || beh?.dblClick !== 'hyperlink') return change;
  const { dblClick, ...others } = beh;
  return { ...change, beh: Object.keys(others).length > 0 ? others : undefined };
}

def('hyperlink', {
  label: 'Link',
  icon: 'link',
  keys: 'Ctrl+K',
  enabled: () => util.hasSel() || editing(),
  run: (links?: Hyperlink[]) => {
    // No argument asks for the dialog, but an empty list is a real value: it takes all links away.
    if (links === undefined) return store.openDialog('hyperlink');
    if (!Array.isArray(links)) return;
    const { sel } = store;
    store.exec('Hyperlinks', (_, page) => {
      for (const id of sel) applyChange(page.shapes[id]!, linked(plain(page.shapes[id]!), links));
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
