/*
 * Joins the written topics and those made from the ribbon into the one list that the help pane
 * searches.
 */
import { DIAGRAM_TOPICS } from './diagram-topics.tsx';
import { DRAWING_TOPICS } from './drawing-topics.tsx';
import { FILE_TOPICS, RECOVERY_TOPIC } from './file-topics.tsx';
import type { HelpTopic } from './help-topic.ts';
import { ribbonHelpTopics } from './ribbon-topics.tsx';
import { SPECIAL_TOPICS } from './special-topics.tsx';

export const HELP_TOPICS: readonly HelpTopic[] = [
  ...DRAWING_TOPICS,
  ...DIAGRAM_TOPICS,
  ...FILE_TOPICS,
  ...SPECIAL_TOPICS,
  RECOVERY_TOPIC,
];

let all: readonly HelpTopic[] | undefined;

/** The topics about the program, then those about the ribbon. */
export function allHelpTopics(): readonly HelpTopic[] {
  // Built at the first call and then kept, so search words taken from ribbon menus stay as they
  // were at that moment.
  all ??= [...HELP_TOPICS, ...ribbonHelpTopics()];
  return all;
}
