/*
 * Turns the sparse behaviour stored on a shape into choices that all have a value, and changed
 * choices back into stored fields. Defaults other than that of `selection` are written as
 * undefined, which takes the field out. Both directions must agree on each default, or a choice
 * would be read back as another one.
 */
import { withFields } from '../../core/fields.ts';
import type { Behavior } from '../../core/types/index.ts';

/** A shape's behaviour as people choose it: every choice has a value. */
export interface BehaviorChoices {
  keepAspect: boolean;
  noResize: boolean;
  textAutoHeight: boolean;
  hideText: boolean;
  upright: boolean;
  noAutoConnect: boolean;
  dblClick: NonNullable<Behavior['dblClick']>;
  dblClickPage: string;
  placeStyle: 'default' | 'route' | 'noRoute';
}

/** Further choices of groups. */
export interface GroupChoices {
  selection: 'group' | 'members' | 'only';
  snapMembers: boolean;
  groupTextEdit: boolean;
  acceptDrop: boolean;
  groupData: 'between' | 'behind' | 'front' | 'hide';
}

const FLAGS = ['keepAspect', 'noResize', 'textAutoHeight', 'hideText', 'upright', 'noAutoConnect'] as const;

/**
 * `snapMembers` and `groupTextEdit` are on unless stored as false; the flags are off unless set.
 * `groupOnly` is looked at before `selectGroupFirst`, as "only" stores both as true.
 */
export function choicesOf(beh: Behavior = {}): BehaviorChoices & GroupChoices {
  const flags = Object.fromEntries(FLAGS.map(flag => [flag, Boolean(beh[flag])]));
  return {
    ...(flags as Record<(typeof FLAGS)[number], boolean>),
    dblClick: beh.dblClick ?? 'text',
    dblClickPage: beh.dblClickPage ?? '',
    placeStyle: beh.placeStyle ?? 'default',
    selection: beh.groupOnly ? 'only' : beh.selectGroupFirst === false ? 'members' : 'group',
    snapMembers: beh.snapMembers !== false,
    groupTextEdit: beh.groupTextEdit !== false,
    acceptDrop: Boolean(beh.acceptDrop),
    groupData: beh.groupData ?? 'between',
  };
}

/** The behaviour with some choices made anew; all else stays. Nothing when nothing is left to say. */
export function withChoices(
  beh: Behavior = {},
  changes: Partial<BehaviorChoices>,
  groupChanges: Partial<GroupChoices> = {},
): Behavior | undefined {
  const next: Partial<Behavior> = {};
  for (const flag of FLAGS) if (changes[flag] !== undefined) next[flag] = changes[flag] || undefined;
  const { dblClick, dblClickPage, placeStyle } = changes;
  if (placeStyle) next.placeStyle = placeStyle === 'default' ? undefined : placeStyle;
  if (dblClick) next.dblClick = dblClick === 'text' ? undefined : dblClick;
  if (dblClickPage !== undefined) next.dblClickPage = dblClickPage || undefined;
  // A page is kept only with the action "page", the new one or else the stored one. Changing
  // "page" to "text" drops it, while picking another page alone keeps the action and stores the
  // page.
  if ((dblClick ?? beh.dblClick) !== 'page' && (dblClick || dblClickPage !== undefined)) next.dblClickPage = undefined;

  const { selection, snapMembers, groupTextEdit, acceptDrop, groupData } = groupChanges;
  if (selection) {
    // Written out even when true, unlike the other defaults.
    next.selectGroupFirst = selection !== 'members';
    next.groupOnly = selection === 'only' || undefined;
  }
  if (snapMembers !== undefined) next.snapMembers = snapMembers ? undefined : false;
  if (groupTextEdit !== undefined) next.groupTextEdit = groupTextEdit ? undefined : false;
  if (acceptDrop !== undefined) next.acceptDrop = acceptDrop || undefined;
  if (groupData) next.groupData = groupData === 'between' ? undefined : groupData;

  const result = withFields(beh, next);
  return Object.keys(result).length ? result : undefined;
}
