/*
 * Loads the modules of this folder for what they register on import, and offers the commands for
 * new lanes and separators in the context menu of charts, lanes, separators and pools.
 */
import './clear-titles.ts';
import './commands.ts';
import './copied-lanes.ts';
import './delete-lanes.tsx';
import './drop-lane.ts';
import './fit-lane.ts';
import './join-pool.ts';
import './hold-lines.ts';
import './keep-up.ts';
import './make-room.ts';
import './pool-edges.ts';
import './pool-lanes.ts';
import './make-way.ts';
import './starters.ts';
import './stretch-headings.ts';
import './take-under.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { frameOf, isFrame, isLane, isSeparator } from './chart.ts';
import { isPool } from './pool-lanes.ts';

// Undefined adds nothing for other shapes. A pool outside a chart gets only the lane command.
shapeMenuHooks.add(shape => {
  if (!isFrame(shape) && !isLane(shape) && !isSeparator(shape)) return undefined;
  const lane = { cmd: 'cffAddLane', label: 'Insert Swimlane' };
  // Only charts have separators.
  const isOfPool = isPool(shape) && !frameOf(store.docPage, shape);
  return isOfPool ? [lane] : [lane, { cmd: 'cffAddPhase', label: 'Insert Separator' }];
});
