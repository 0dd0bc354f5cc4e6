/*
 * Edits the behaviour of several shapes at once without making them alike. The shapes selected at
 * the opening are held in state, and the user's changes are collected apart from them, one set for
 * all shapes and one for groups. A control shows the change if there is one, else the value the
 * shapes have in common, else nothing. OK applies just the changes to each shape's own behaviour,
 * all in one undo step.
 */
import { useState } from 'preact/hooks';
import { applyChange } from '../../core/cells/cell.ts';
import { keepsProportions, withProportions } from '../../core/pages/size.ts';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, FormRow, GroupBox, type Option, RadioGroup, Select, TabStrip } from '../../ui/form-controls.tsx';
import { SelectFirst } from '../select-first.tsx';
import { stillThere } from '../still-there.ts';
import { type BehaviorChoices, choicesOf, type GroupChoices, withChoices } from './behavior-choices.ts';

const TABS = [
  ['behavior', 'Behavior'],
  ['dblClick', 'Double-Click'],
  ['placement', 'Placement'],
] as const;

const SELECTIONS: readonly Option<GroupChoices['selection']>[] = [
  ['group', 'Group first'],
  ['members', 'Members first'],
  ['only', 'Group only'],
];

const GROUP_DATA: readonly Option<GroupChoices['groupData']>[] = [
  ['between', 'Shape behind, text in front'],
  ['behind', 'Behind member shapes'],
  ['front', 'In front of member shapes'],
  ['hide', 'Hide'],
];

const DOUBLE_CLICKS: readonly Option<BehaviorChoices['dblClick']>[] = [
  ['text', "Edit shape's text"],
  ['none', 'Perform no action'],
  ['openGroup', 'Open group'],
  ['hyperlink', 'Follow the default hyperlink'],
  ['properties', 'Show Shape Data'],
  ['page', 'Go to page'],
];

const PLACEMENTS: readonly Option<BehaviorChoices['placeStyle']>[] = [
  ['default', 'Let Orvandel decide'],
  ['route', 'Connectors route around the shape'],
  ['noRoute', 'Connectors can cross the shape'],
];

/**
 * The names of the boolean fields of T. The others become `never` and drop out of the union, so a
 * checkbox can't be tied to a choice such as `dblClick`.
 */
type FlagOf<T> = { [K in keyof T]: T[K] extends boolean ? K : never }[keyof T];

/** A choice as the user made it, else as all of the shapes have it; nothing when they differ. */
function chosen<T extends object, K extends keyof T>(
  changes: Partial<T>,
  shapes: readonly T[],
  key: K,
): T[K] | undefined {
  // Undefined means untouched. False is a change like any other and must win over what the shapes
  // have.
  if (changes[key] !== undefined) return changes[key];
  const first = shapes[0]?.[key];
  // True and true give true, true and false give undefined. For an empty list, as `groups` is
  // without a group, `first` is undefined and so is the result.
  return shapes.every(shape => shape[key] === first) ? first : undefined;
}

/** Sets the behaviour of the selected shapes; each keeps what is left as it is. */
function ShapeBehavior() {
  // Only the first render's value is taken, so a selection that changes later doesn't alter what
  // OK applies to.
  const [shapes] = useState(store.selShapes);
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('behavior');
  const [changes, setChanges] = useState<Partial<BehaviorChoices>>({});
  const [groupChanges, setGroupChanges] = useState<Partial<GroupChoices>>({});
  // Stands after the hooks, since these have to run in the same order at every render.
  if (shapes.length === 0) return <SelectFirst title="Behavior" width={480} />;

  // `keepsProportions` decides about `keepAspect` in place of the stored flag. It is asked with an
  // empty `prot`, so the shape's locks have no part in the answer.
  const now = shapes.map(shape => ({ ...choicesOf(shape.beh), keepAspect: keepsProportions({ ...shape, prot: {} }) }));
  const groups = shapes.filter(({ kind }) => kind === 'group').map(({ beh }) => choicesOf(beh));
  const value = <K extends keyof BehaviorChoices>(key: K) => chosen<BehaviorChoices, K>(changes, now, key);
  const groupValue = <K extends keyof GroupChoices>(key: K) => chosen<GroupChoices, K>(groupChanges, groups, key);
  const set = (change: Partial<BehaviorChoices>) => setChanges({ ...changes, ...change });
  const setGroup = (change: Partial<GroupChoices>) => setGroupChanges({ ...groupChanges, ...change });
  // The dialog is read from the top: its first field stands at the end.
  const flag = (label: string, on: boolean | undefined, onChange: (on: boolean) => void, autofocus = false) => (
    <div>
      <Checkbox label={label} checked={on ?? null} onChange={onChange} autofocus={autofocus} />
    </div>
  );
  // Where shapes differ the value is undefined and the checkbox gets null. A click on it then
  // records one value for all of them.
  const check = (key: FlagOf<BehaviorChoices>, label: string) =>
    flag(label, value(key), on => set({ [key]: on }), key === 'keepAspect');
  const checkGroup = (key: FlagOf<GroupChoices>, label: string) =>
    flag(label, groupValue(key), on => setGroup({ [key]: on }));

  const ok = () => {
    // OK without a change must not leave an undo step behind.
    if (Object.keys({ ...changes, ...groupChanges }).length === 0) return;
    store.exec('Behavior', (_, page) => {
      // Shapes may have been deleted while the dialog was open. They are left out here, and
      // `page.shapes[id]!` below relies on that.
      for (const shape of stillThere(shapes)) {
        const { id, kind } = shape;
        // `keepAspect` is worked out per shape by `withProportions`, and the other choices are put
        // on top of its result. Left among them, it would be written again by `withChoices`, which
        // stores nothing for false.
        const { keepAspect, ...others } = changes;
        const beh = keepAspect === undefined ? shape.beh : withProportions(shape, keepAspect);
        // With a box and a group selected, "Group only" reaches the group alone. `next` is
        // undefined when only defaults are left, and the shape then has no `beh`.
        const next = withChoices(beh, others, kind === 'group' ? groupChanges : {});
        applyChange(page.shapes[id]!, { beh: next });
      }
    });
  };
  // The id is what gets stored, so a double click still finds its page after that has been
  // renamed. Pages with `masterEdit` are not offered.
  const pages = store.doc.pages.filter(page => !page.masterEdit).map(({ id, name }) => [id, name] as const);

  return (
    <Dialog title="Behavior" width={480} onOk={ok}>
      <TabStrip tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'behavior' && (
        <>
          <GroupBox title="Resize behavior">
            {check('keepAspect', 'Keep proportions when resizing')}
            {check('noResize', "Can't be resized")}
          </GroupBox>
          <GroupBox title="Text">
            {check('textAutoHeight', 'Shape grows with its text (auto height)')}
            {check('hideText', 'Hide text')}
            {check('upright', 'Keep text upright')}
          </GroupBox>
          {groups.length > 0 && (
            <GroupBox title="Group behavior">
              <RadioGroup
                value={groupValue('selection')}
                options={SELECTIONS}
                onChange={selection => setGroup({ selection })}
              />
              {checkGroup('snapMembers', 'Snap to member shapes')}
              {checkGroup('groupTextEdit', 'Edit text of group')}
              {checkGroup('acceptDrop', 'Accept dropped shapes')}
              <FormRow label="Group data">
                <Select
                  value={groupValue('groupData')}
                  options={GROUP_DATA}
                  onChange={groupData => setGroup({ groupData })}
                  width={240}
                />
              </FormRow>
            </GroupBox>
          )}
        </>
      )}
      {tab === 'dblClick' && (
        <>
          <RadioGroup value={value('dblClick')} options={DOUBLE_CLICKS} onChange={dblClick => set({ dblClick })} />
          {value('dblClick') === 'page' && (
            <FormRow label="Page">
              <Select
                value={value('dblClickPage')}
                options={[['', '(choose)'], ...pages]}
                onChange={dblClickPage => set({ dblClickPage })}
                width={240}
              />
            </FormRow>
          )}
        </>
      )}
      {tab === 'placement' && (
        <>
          <FormRow label="Placement behavior">
            <Select
              value={value('placeStyle')}
              options={PLACEMENTS}
              onChange={placeStyle => set({ placeStyle })}
              width={260}
            />
          </FormRow>
          {check('noAutoConnect', "Don't allow AutoConnect from this shape")}
        </>
      )}
    </Dialog>
  );
}

registerDialog('behavior', ShapeBehavior);
