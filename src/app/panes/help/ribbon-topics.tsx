/*
 * Builds a help topic for each group of each ribbon tab out of the ribbon's own definitions.
 * groupCommandEntries flattens the items of a group and is used twice: once for the search words,
 * when the topics are made, and again whenever a body is rendered. The list shown can therefore be
 * newer than the words it is found by.
 */
import { store } from '../../core/store/store.ts';
import { guarded } from '../../lib/guarded.ts';
import { withoutDots } from '../../shell/ribbon/control-text.ts';
import type { RibbonItem } from '../../shell/ribbon/ribbon-tab.ts';
import { TABS } from '../../shell/ribbon/tabs.ts';
import { C } from '../../ui/commands.ts';
import { GROUP_HELP } from './group-help.ts';
import type { HelpTopic } from './help-topic.ts';
import { CommandLink, KeyChip } from './parts.tsx';

/**
 * Tab "home" and group "font" would give "rb-home-font".
 */
const ribbonTopicId = (tab: string, group: string): string => `rb-${tab}-${group}`;

interface Entry {
  label: string;
  keys?: string;
  tip?: string;
  /** Missing for menus, and for commands that there aren't. */
  cmd?: string;
}

const MOST_LABELS = 8;

/** What a group of the ribbon offers, as a list. */
function groupCommandEntries(items: readonly RibbonItem[]): Entry[] {
  return items.flatMap((item): Entry[] => {
    if ('items' in item) return groupCommandEntries(item.items);
    if (item.t === 'menu') {
      // A menu that yields nothing counts as empty. An item without a label takes that of its
      // command, and one with neither drops out, since flatMap flattens the empty array away.
      const labels = (guarded(`the menu ${item.label}`, item.menu) ?? []).flatMap(
        ({ label, cmd }) => label || C[cmd ?? '']?.label || [],
      );
      return [{ label: item.label, tip: item.tip ?? labels.slice(0, MOST_LABELS).map(withoutDots).join(', ') }];
    }
    if (!('cmd' in item)) return [];
    // Looks at own keys only, so that an inherited name such as "toString" doesn't pass for a
    // command.
    const command = Object.hasOwn(C, item.cmd) ? C[item.cmd] : undefined;
    if (!command && !item.label) return [];
    const label = withoutDots(item.label ?? command?.label ?? item.cmd);
    return [{ label, keys: command?.keys, tip: item.tip ?? command?.tip, ...(command && { cmd: item.cmd }) }];
  });
}

/** Names of diagram types that name no thing one works on. */
const KINDS = new Set(['Data Visualizer', 'Process Engineering', 'Brainstorming', 'Database']);

/** Keep their capitals within a sentence. */
const PROPER_NAMES = /(PivotDiagram|Gantt|Data Visualizer)/;

/** When a contextual tab shows, such as "a picture". */
function subject(contextual: string): string {
  // The brackets in PROPER_NAMES make split keep the names it splits at. "Gantt Chart" gives "",
  // "Gantt" and " Chart", and comes out as "a Gantt chart". "Data Visualizer" is also in KINDS and
  // becomes "a Data Visualizer diagram".
  const parts = contextual.split(PROPER_NAMES);
  const name = parts.map(part => (PROPER_NAMES.test(part) ? part : part.toLowerCase())).join('');
  return `${/^[aeiou]/i.test(name) ? 'an' : 'a'} ${name}${KINDS.has(contextual) ? ' diagram' : ''}`;
}

/** A topic for every group of every tab. */
export const ribbonHelpTopics = (): HelpTopic[] =>
  TABS.flatMap(({ id: tab, label, contextual, groups }) =>
    groups.map(({ id, label: caption, items }): HelpTopic => {
      // A group without an entry has no opening paragraph and is still found by its labels and
      // tips.
      const description = GROUP_HELP[`${tab}/${id}`];
      const words = groupCommandEntries(items).map(entry => `${entry.label} ${entry.tip ?? ''}`);
      return {
        id: ribbonTopicId(tab, id),
        title: `${label} > ${caption}`,
        kw: [contextual ?? '', 'ribbon', description ?? '', ...words].join(' '),
        ribbon: true,
        body: () => (
          <>
            {description && <p>{description}</p>}
            {contextual && <p class="muted">This tab appears when you work on {subject(contextual)}.</p>}
            {tab === 'developer' && !store.settings.showDeveloper && (
              <p class="muted">This tab appears when developer mode is on in File &gt; Options &gt; Advanced.</p>
            )}
            <ul>
              {groupCommandEntries(items).map(({ label, keys, tip, cmd }) => (
                <li key={label}>
                  {cmd ? <CommandLink cmd={cmd}>{label}</CommandLink> : <b>{label}</b>}
                  {keys && (
                    <>
                      {' '}
                      <KeyChip k={keys} />
                    </>
                  )}
                  {tip && <span class="muted"> — {tip}</span>}
                </li>
              ))}
            </ul>
          </>
        ),
      };
    }),
  );
