/*
 * Loads the brainstorming modules for what they register as they run, and gives topics their
 * entries in the shape menu. For a shape that isn't a topic the hook gives undefined instead of a
 * list.
 */
import './commands.ts';
import './exchange.ts';
import './legend.ts';
import './multiple-dialog.tsx';
import './starters.ts';
import { SEP } from '../../canvas/menus/separator.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { topicShapeMenu } from '../../shell/ribbon/tabs/brainstorming.ts';
import { isTopic } from './topics.ts';

shapeMenuHooks.add(shape =>
  isTopic(shape)
    ? [
        { cmd: 'bsSubtopic', label: 'Add Subtopic' },
        { cmd: 'bsPeer', label: 'Add Peer Topic' },
        { cmd: 'bsMultipleSubtopics', label: 'Add Multiple Subtopics...' },
        { cmd: 'bsMoveToNewPage', label: 'Move Topic to New Page' },
        SEP,
        { label: 'Change Topic Shape', sub: topicShapeMenu },
      ]
    : undefined,
);
