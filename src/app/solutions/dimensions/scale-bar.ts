import { pageScaleFactor } from '../../core/model/page-scale.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { unitOf } from '../../core/view/units.ts';
import { inchesIn } from '../../lib/length-units.ts';

const SEGMENTS = 4;
const ROUND = [1, 2, 2.5, 4, 5, 10];

/** The round number that is nearest to another by its ratio. */
function nearestRound(value: number): number {
  const power = 10 ** Math.floor(Math.log10(value));
  const off = (round: number) => Math.abs(Math.log((round * power) / value));
  return power * ROUND.reduce((best, round) => (off(round) < off(best) ? round : best));
}

/** A new scale bar counts in the unit of its page, and is as long as round numbers need. */
dropHooks.add((id, { geom }) => {
  const { docPage } = store;
  if (geom?.t !== 'gen' || geom.g !== 'scaleBar' || !docPage.scale) return;
  const unit = unitOf(docPage);
  const onPage = inchesIn(unit.id) * pageScaleFactor(docPage);
  store.exec('Scale Bar', (_, page) => {
    const bar = page.shapes[id]!;
    bar.w = SEGMENTS * nearestRound(bar.w / SEGMENTS / onPage) * onPage;
    bar.text = textOf(unit.label);
    return [id];
  });
});
