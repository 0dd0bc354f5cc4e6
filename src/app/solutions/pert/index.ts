/*
 * Offers the PERT commands, the double click and the menu entries for task boxes. The bare imports
 * matter for their side effects: they register the hook that follows edits, the starter diagram
 * and the dialog opened here by its name `pertTask`.
 */
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { dblClickHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';
import { calculatePert, isPertBox } from './calculate.ts';
import './follow.ts';
import './starters.ts';
import './task-dialog.tsx';

const pertBoxes = idsOfKind(isPertBox);

def('pertCalculate', {
  label: 'Calculate Critical Path',
  icon: 'route',
  tip: 'Work out the early and late dates and the slack of every PERT box from its duration and links, and mark the critical path.',
  enabled: () => pertBoxes(store.committedPage).length > 0,
  run: calculatePert,
});

def('pertEditTask', {
  label: 'Edit PERT Task',
  icon: 'pen',
  tip: 'Change the task name, duration and dates of the selected PERT box.',
  enabled: () => isPertBox(store.primary),
  run: () => store.openDialog('pertTask'),
});

dblClickHooks.add(shape => {
  if (!isPertBox(shape)) return undefined;
  // The dialog takes its box from `store.primary`, so the selection has to be made before it
  // opens.
  store.select([shape.id]);
  store.openDialog('pertTask');
  return true;
});

shapeMenuHooks.add(shape =>
  isPertBox(shape) ? [{ cmd: 'pertEditTask', label: 'Edit PERT Task...' }, { cmd: 'pertCalculate' }] : undefined,
);
