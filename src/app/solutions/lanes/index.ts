import './commands.ts';
import './delete-lanes.tsx';
import './keep-up.ts';
import './pool-lanes.ts';
import './starters.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { isFrame, isLane } from './chart.ts';

shapeMenuHooks.add(shape =>
  isFrame(shape) || isLane(shape)
    ? [
        { cmd: 'cffAddLane', label: 'Insert Swimlane' },
        { cmd: 'cffAddPhase', label: 'Insert Separator' },
      ]
    : undefined,
);
