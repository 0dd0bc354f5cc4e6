import { hasText } from '../../core/model/rich-text.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { isBaseline, selectedDimension, standsBeside } from './commands.ts';

const STYLES = [
  ['arch', 'Architectural (tick marks)'],
  ['eng', 'Engineering (arrowheads)'],
] as const;

const styleItems = (): MenuItem[] =>
  STYLES.map(([arg, label]) => ({
    cmd: 'dimStyle',
    arg,
    label,
    checked: () => (selectedDimension()?.sol.dim.style ?? 'arch') === arg,
  }));

shapeMenuHooks.add(shape => {
  if (!isDimension(shape)) return undefined;
  const items: MenuItem[] = [{ cmd: 'dimPrecision' }, { label: 'Dimension Style', sub: styleItems }];
  if (standsBeside(shape)) items.push({ cmd: 'dimFlip' });
  if (isBaseline(shape)) items.push({ cmd: 'dimAddPoint' }, { cmd: 'dimRemovePoint' });
  if (hasText(shape)) items.push({ cmd: 'dimResetText' });
  return items;
});
