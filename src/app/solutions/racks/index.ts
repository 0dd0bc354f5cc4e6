import { idsOfKind } from '../../core/model/found-on-page.ts';
import { dropHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { plain } from '../../core/update.ts';
import { def } from '../../ui/commands.ts';
import './keep-in-rack.ts';
import { isLegend, updateLegends } from './legend.ts';
import './typed-units.ts';

dropHooks.add((id, { sol }) => {
  if (!sol?.rackU && !sol?.symbolLegend) return;
  store.exec('Legend', (draft, page) => updateLegends(draft, page, plain(page)), { select: [id] });
});

slots.updateLegends = (doc, page) => updateLegends(doc, page, plain(page));

const legends = idsOfKind(isLegend);

def('updateLegend', {
  label: 'Update Legend',
  icon: 'listChecks',
  tip: 'Count the symbols of this page again.',
  enabled: () => legends(store.committedPage).length > 0,
  run: () => store.exec('Update Legend', (doc, page) => updateLegends(doc, page, plain(page))),
});

shapeMenuHooks.add(shape => (isLegend(shape) ? [{ cmd: 'updateLegend' }] : undefined));
