/*
 * Edits the rules of a data graphic item, one row for each, with a colour or an icon as its
 * result. It keeps no state: each edit builds a new list from the item's rules and hands it to
 * `onChange`, and the rows follow when the item comes back changed. The order of the list is kept,
 * since the first matching rule wins.
 */
import type { DataGraphicItem, DataGraphicRule } from '../../core/types/index.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { TextField } from '../../ui/fields.tsx';
import { GroupBox, Select } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { drawDgIcon } from './icon.tsx';
import { ICON_SETS, RULE_OPERATORS } from './styles.ts';

const FIRST_COLOR = '#4475ca';

/** Pixels; each star of a row is smaller. */
const ICON = 16;
const STAR = 11;
const EDGE = 1;

/** An icon as shapes show it. */
function RuleIcon({ set, at }: { set: string; at: number }) {
  const size = set === 'stars' ? STAR : ICON;
  // A row of stars is 4.6 stars wide: 4.6 * 11 + 2 = 52.6 by 13 pixels, where other icons take 18
  // by 18.
  const w = (set === 'stars' ? 4.6 : 1) * size + 2 * EDGE;
  const h = size + 2 * EDGE;
  return (
    <svg class="rule-icon" width={w} height={h} viewBox={`${-EDGE} ${-EDGE} ${w} ${h}`} aria-hidden="true">
      {drawDgIcon(set, at, size)}
    </svg>
  );
}

interface RuleRowsProps {
  item: DataGraphicItem;
  /**
   * Gets the whole new list, not just the rule that changed.
   */
  onChange: (rules: DataGraphicRule[]) => void;
}

/** The rules by which a value gets its colour or icon. */
export function RuleRows({ item, onChange }: RuleRowsProps) {
  const { kind, style = 'flags', rules = [] } = item;
  // The value of a choice is its place in the set from 0, while its label counts from 1: place 0
  // reads "Icon 1".
  const icons = (ICON_SETS[style] ?? ICON_SETS.flags!).map(
    (_, i) => [i, `Icon ${i + 1}`, <RuleIcon key={i} set={style} at={i} />] as const,
  );
  // What the user has changed is his own.
  const changed = ({ auto: _, ...rule }: DataGraphicRule, change: Partial<DataGraphicRule>) => ({ ...rule, ...change });
  // Any change, even of the operator alone, drops `auto` from that rule; the other rules stay as
  // they are. A second value stays in the rule when "between" is left, and shows again on return.
  const set = (at: number, change: Partial<DataGraphicRule>) =>
    onChange(rules.map((rule, i) => (i === at ? changed(rule, change) : rule)));
  // The defaults here are for display only: a rule without a colour shows grey, but gets one only
  // when it is picked.
  return (
    <GroupBox title="Rules (first match wins)">
      {rules.map(({ op, a = '', b = '', color = '#cccccc', icon = 0 }, at) => (
        <div key={at} class="rule-row">
          <Select value={op} options={RULE_OPERATORS} onChange={op => set(at, { op })} width={104} label="Operator" />
          <TextField value={a} onChange={a => set(at, { a })} width={op === 'between' ? 60 : 100} label="Value" />
          {op === 'between' && <TextField value={b} onChange={b => set(at, { b })} width={60} label="Second value" />}
          {kind === 'color' ? (
            <ColorButton value={color} title="Color" onPick={color => color && set(at, { color })} />
          ) : (
            <>
              {icon < icons.length && <RuleIcon set={style} at={icon} />}
              <Select value={icon} options={icons} onChange={icon => set(at, { icon })} width={80} label="Icon" />
            </>
          )}
          <IconButton icon="x" tip="Remove" onClick={() => onChange(rules.filter((_, i) => i !== at))} />
        </div>
      ))}
      <button
        type="button"
        class="button"
        onClick={() => onChange([...rules, { op: '=', a: '', color: FIRST_COLOR, icon: 0 }])}
      >
        Add Rule
      </button>
    </GroupBox>
  );
}
