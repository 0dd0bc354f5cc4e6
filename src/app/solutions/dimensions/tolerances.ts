/*
 * Rewrites a newly dropped tolerance note in millimetres if the page has a metric unit; otherwise
 * the note keeps its text.
 */
import { isMetric } from '../../core/model/page-scale.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { unitOf } from '../../core/view/units.ts';
import { withDecimalSign } from '../../lib/region.ts';

/**
 * A function, so that the decimal sign is looked up at each drop: with a comma, 'X.X ±0.2' reads
 * 'X,X ±0,2'.
 */
const IN_MILLIMETRES = () =>
  [
    'UNLESS OTHERWISE SPECIFIED',
    'DIMENSIONS ARE IN MILLIMETERS',
    'TOLERANCES:',
    ['X ±0.5', 'X.X ±0.2', 'X.XX ±0.05'].map(text => text.replaceAll('.', withDecimalSign('.'))).join('   '),
  ].join('\n');

/** New notes on tolerances speak of the unit in which their drawing is measured. */
dropHooks.add((id, master) => {
  if (master.id !== 'tb.tolerance' || !isMetric(unitOf(store.docPage).id)) return;
  store.exec('General Tolerances', (_, page) => {
    page.shapes[id]!.text = textOf(IN_MILLIMETRES());
    return [id];
  });
});
