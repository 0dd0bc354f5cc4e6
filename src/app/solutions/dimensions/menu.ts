/*
 * Offers commands in the menu of a dimension, and nothing for other shapes. Style and precision
 * are there for each dimension, the rest only where the shape allows them.
 */
import { hasText } from '../../core/model/rich-text.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { choices } from '../../shell/ribbon/controls.ts';
import { isBaseline, selectedDimension, standsBeside } from './commands.ts';

/**
 * Handed over uncalled, so the style is read from the selection when the list is built; none set
 * counts as 'arch'.
 */
const styleItems = () =>
  choices(
    'dimStyle',
    [
      ['Architectural (tick marks)', 'arch'],
      ['Engineering (arrowheads)', 'eng'],
    ],
    style => (selectedDimension()?.sol.dim.style ?? 'arch') === style,
  );

shapeMenuHooks.add(shape => {
  if (!isDimension(shape)) return undefined;
  const items: MenuItem[] = [{ cmd: 'dimPrecision' }, { label: 'Dimension Style', sub: styleItems }];
  if (standsBeside(shape)) items.push({ cmd: 'dimFlip' });
  if (isBaseline(shape)) items.push({ cmd: 'dimAddPoint' }, { cmd: 'dimRemovePoint' });
  if (hasText(shape)) items.push({ cmd: 'dimResetText' });
  return items;
});
