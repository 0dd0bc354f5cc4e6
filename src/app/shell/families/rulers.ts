/*
 * Registers two ruler commands: one opens the settings dialog, the other clears the page's stored
 * zero point as a step of its own.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';

def('rulerGrid', {
  label: 'Ruler & Grid...',
  icon: 'ruler',
  tip: 'Set the ruler subdivisions and zero point, and the grid spacing and origin.',
  run: () => store.openDialog('rulerGrid'),
});

def('resetRulerZero', {
  label: 'Reset Ruler Zero',
  icon: 'ruler',
  run: () =>
    store.exec('Ruler Zero', (_, page) => {
      // Without rg the page has no zero point to clear, so nothing is written.
      if (page.rg) applyChange(page.rg, { zeroX: undefined, zeroY: undefined });
    }),
});
