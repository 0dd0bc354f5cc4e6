/*
 * Loads the modules for racks, whose rules and hooks register on import, and keeps symbol legends
 * up to date, by a hook after edits and by a command.
 */
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { recalcHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { plain } from '../../core/update.ts';
import { def } from '../../ui/commands.ts';
import './cables.ts';
import './device-data.ts';
import './keep-in-rack.ts';
import { isLegend, updateLegends } from './legend.ts';
import './rows-in-rack.ts';
import './tell-moved.ts';
import './typed-units.ts';

const legends = idsOfKind(isLegend);

/** Legends count again whenever something on their page has changed. */
recalcHooks.add(({ doc, page, changed, base, isGoingOn }) => {
  // Counting goes through the whole page, so it waits until the edit is over and is skipped
  // without legends.
  if (isGoingOn || legends(base).length === 0) return;
  for (const id of updateLegends(doc, page, base)) changed.add(id);
}, 'last');

def('updateLegend', {
  label: 'Update Legend',
  icon: 'listChecks',
  tip: 'Count the symbols of this page again.',
  enabled: () => legends(store.committedPage).length > 0,
  // updateLegends reads plain records and writes to the draft, hence both.
  run: () => store.exec('Update Legend', (doc, page) => updateLegends(doc, page, plain(page))),
});

shapeMenuHooks.add(shape => (isLegend(shape) ? [{ cmd: 'updateLegend' }] : undefined));
