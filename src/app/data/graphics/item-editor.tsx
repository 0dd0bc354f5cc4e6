/*
 * A form for one item of a data graphic, whose rows depend on the item's kind. It keeps no state:
 * each control shows what the item holds, or a default, and reports an edit through onChange as a
 * partial item. The caller has to merge that change and pass the new item back in before the form
 * shows it.
 */
import type { DataGraphicItem, DataGraphicPos } from '../../core/types/index.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, Select } from '../../ui/form-controls.tsx';
import { NameRow } from '../name-row.tsx';
import { RuleRows } from './rule-rows.tsx';
import { DG_BAR_STYLES, DG_TEXT_STYLES, ICON_SET_NAMES } from './styles.ts';

/**
 * Choosing Default here or in the vertical list clears the whole position, so both lists go back
 * to Default together.
 */
const HORIZONTAL: readonly (readonly [NonNullable<DataGraphicPos['h']> | '', string])[] = [
  ['', 'Default'],
  ['farLeft', 'Far Left'],
  ['left', 'Left'],
  ['center', 'Center'],
  ['right', 'Right'],
  ['farRight', 'Far Right'],
];

const VERTICAL: readonly (readonly [NonNullable<DataGraphicPos['v']> | '', string])[] = [
  ['', 'Default'],
  ['above', 'Above Shape'],
  ['top', 'Top'],
  ['middle', 'Middle'],
  ['bottom', 'Bottom'],
  ['below', 'Below Shape'],
];

interface ItemEditorProps {
  item: DataGraphicItem;
  /** The names of the fields that there are. */
  fields: readonly string[];
  /** Fields without a value are taken away. */
  onChange: (change: Partial<DataGraphicItem>) => void;
}

/** Everything that can be set for one item of a data graphic. */
export function ItemEditor({ item, fields, onChange }: ItemEditorProps) {
  // These defaults are only shown; nothing is written to the item until the user edits that
  // control. style gets none here because its default depends on the kind.
  const { kind, field, pos, style, label = true, min = 0, max = 100, fields: more = [] } = item;
  // The item's own field is added in case the given names lack it, or the list couldn't show the
  // current choice. The set drops the repeat: A, B with field B stays A, B.
  const choices = [...new Set([...fields, field])];
  // A color item has no styles, and its style row isn't rendered either.
  const styles = { text: DG_TEXT_STYLES, bar: DG_BAR_STYLES, icon: ICON_SET_NAMES, color: [] }[kind];
  // Sends a new list each time and leaves the item's own untouched: with A, B ticked, clearing A
  // sends just B.
  const toggle = (name: string, on: boolean) =>
    onChange({ fields: on ? [...more, name] : more.filter(other => other !== name) });
  // A position needs both directions, so setting one fills in the other if it is missing: Left
  // alone becomes left and top, Bottom alone becomes right and bottom. Color items skip position
  // and style. The extra fields appear just for multibar, without the main field, which is chosen
  // at the top.
  return (
    <>
      <NameRow label="Data field" names={choices} value={field} onChange={field => onChange({ field })} />
      {kind !== 'color' && (
        <>
          <FormRow label="Horizontal">
            <Select
              value={pos?.h ?? ''}
              options={HORIZONTAL}
              onChange={h => onChange({ pos: h ? { h, v: pos?.v ?? 'top' } : undefined })}
              width="100%"
            />
          </FormRow>
          <FormRow label="Vertical">
            <Select
              value={pos?.v ?? ''}
              options={VERTICAL}
              onChange={v => onChange({ pos: v ? { h: pos?.h ?? 'right', v } : undefined })}
              width="100%"
            />
          </FormRow>
          <FormRow label={kind === 'icon' ? 'Icon set' : 'Style'}>
            <Select
              value={style ?? { text: 'callout', bar: 'bar', icon: 'flags' }[kind]}
              options={styles}
              onChange={style => onChange({ style })}
              width="100%"
            />
          </FormRow>
        </>
      )}
      {(kind === 'bar' || kind === 'icon') && (
        <>
          <FormRow label="Minimum">
            <NumberField value={min} onChange={min => onChange({ min })} />
          </FormRow>
          <FormRow label="Maximum">
            <NumberField value={max} onChange={max => onChange({ max })} />
          </FormRow>
        </>
      )}
      {(kind === 'text' || kind === 'bar') && (
        <Checkbox
          label={kind === 'text' ? 'Show the field name' : 'Show the label'}
          checked={label}
          onChange={label => onChange({ label })}
        />
      )}
      {kind === 'bar' && style === 'multibar' && (
        <GroupBox title="More fields">
          {choices
            .filter(name => name !== field)
            .map(name => (
              <div key={name}>
                <Checkbox label={name} checked={more.includes(name)} onChange={on => toggle(name, on)} />
              </div>
            ))}
        </GroupBox>
      )}
      {(kind === 'color' || kind === 'icon') && <RuleRows item={item} onChange={rules => onChange({ rules })} />}
    </>
  );
}
