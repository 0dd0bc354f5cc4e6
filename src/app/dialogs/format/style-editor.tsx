/*
 * Shows the fields of one style sheet and reports edits as a whole new sheet through onChange. It
 * keeps no state, so the owner has to store the sheet and pass it back for an edit to show. Edits
 * to text and line go through set, which merges them into one part of the style, and then through
 * change, which merges that into the sheet; fill, name, base and includes go to change directly.
 */
import { withFields } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { ParaStyle, Style, StyleSheet } from '../../core/types/index.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { FontBox, FontSizeBox } from '../../ui/font-box.tsx';
import { Checkbox, FormRow, GroupBox, type Option, Select } from '../../ui/form-controls.tsx';

const ALIGNMENTS: readonly Option<NonNullable<ParaStyle['align']>>[] = [
  ['left', 'Left'],
  ['center', 'Center'],
  ['right', 'Right'],
  ['justify', 'Justify'],
];

/**
 * The numbers are stored as the line's pattern; 0 is a real choice here, so a missing pattern must
 * be told from it with ?? and not ||.
 */
const DASHES: readonly Option<number>[] = [
  [1, 'Solid'],
  [2, 'Dash'],
  [3, 'Dot'],
  [4, 'Dash dot'],
  [0, 'No line'],
];

/**
 * The keys are those of includes, and each one also decides whether the group of fields below is
 * drawn.
 */
const PARTS = [
  ['text', 'Text'],
  ['line', 'Line'],
  ['fill', 'Fill'],
] as const;

/**
 * The sheets are needed for the choice of a base, and are searched by id.
 */
interface StyleEditorProps {
  sheet: StyleSheet;
  sheets: readonly StyleSheet[];
  onChange: (sheet: StyleSheet) => void;
}

/** Whether a sheet gets anything from another one. */
function isBasedOn(sheets: readonly StyleSheet[], sheet: StyleSheet | undefined, id: string): boolean {
  // Remembers the sheets already passed, so a chain of bases that runs in a circle ends instead of
  // looping for good.
  const seen = new Set<StyleSheet>();
  // Climbs from a sheet to its base until there is none or the id is not found. The first step
  // tests the sheet itself, so a sheet counts as based on itself.
  for (let at = sheet; at && !seen.has(at); at = sheets.find(other => other.id === at!.basedOn)) {
    if (at.id === id) return true;
    seen.add(at);
  }
  return false;
}

export function StyleEditor({ sheet, sheets, onChange }: StyleEditorProps) {
  const { id, name, basedOn = '', includes, style } = sheet;
  const { char = {}, para = {}, line = {}, fill } = style;
  // Keeps out bases that would close a circle. If B is based on A and C on B, then editing A
  // offers none of the three, editing B offers A, and editing C offers A and B.
  const others = sheets.filter(other => !isBasedOn(sheets, other, id));
  // Hands on a new sheet made from the old one and the changed fields.
  const change = (fields: Partial<StyleSheet>) => onChange(withFields(sheet, fields));
  // Replaces one part of the style and leaves the others as they were. A part that is missing
  // starts from an empty object, so the first value set for it creates it.
  const set = <Part extends 'char' | 'para' | 'line'>(part: Part, values: Style[Part]) =>
    change({ style: { ...style, [part]: withFields<object>(style[part] ?? {}, values ?? {}) } });
  // Fallbacks such as size 11, weight 0.75 or the theme's font are just shown; they enter the
  // sheet when picked. Clearing Bold or Italic passes undefined, not false. Leaving out a part
  // under "Includes" hides its fields but does not clear their values, so they reappear when it is
  // ticked again. Choosing no fill stores the type 'none' explicitly, while a line colour of null
  // is ignored.
  return (
    <div>
      <FormRow label="Name">
        <TextField value={name} width="100%" onChange={to => change({ name: to })} />
      </FormRow>
      <FormRow label="Based on">
        <Select
          value={basedOn}
          options={[['', '(none)'], ...others.map(other => [other.id, other.name] as const)]}
          onChange={to => change({ basedOn: to || undefined })}
          width="100%"
        />
      </FormRow>
      <FormRow label="Includes">
        {PARTS.map(([part, label]) => (
          <Checkbox
            key={part}
            label={label}
            checked={Boolean(includes[part])}
            onChange={on => change({ includes: { ...includes, [part]: on } })}
          />
        ))}
      </FormRow>
      {includes.text && (
        <GroupBox title="Text">
          <FormRow label="Font">
            <FontBox value={char.font ?? store.theme.font} onPick={font => set('char', { font })} width={180} />
          </FormRow>
          <FormRow label="Size">
            <FontSizeBox value={char.size ?? 11} min={1} max={400} onPick={size => set('char', { size })} />
          </FormRow>
          <FormRow label="Color">
            <ColorButton
              value={char.color ?? '#000000'}
              none
              onPick={color => set('char', { color: color ?? undefined })}
            />
            <Checkbox
              label="Bold"
              checked={Boolean(char.bold)}
              onChange={on => set('char', { bold: on || undefined })}
            />
            <Checkbox
              label="Italic"
              checked={Boolean(char.italic)}
              onChange={on => set('char', { italic: on || undefined })}
            />
          </FormRow>
          <FormRow label="Alignment">
            <Select value={para.align ?? 'center'} options={ALIGNMENTS} onChange={align => set('para', { align })} />
          </FormRow>
        </GroupBox>
      )}
      {includes.line && (
        <GroupBox title="Line">
          <FormRow label="Color">
            <ColorButton value={line.color ?? '#000000'} onPick={color => color && set('line', { color })} />
          </FormRow>
          <FormRow label="Weight">
            <NumberField
              value={line.weight ?? 0.75}
              min={0}
              max={72}
              step={0.25}
              suffix="pt"
              onChange={weight => set('line', { weight })}
            />
          </FormRow>
          <FormRow label="Dash">
            <Select value={line.pattern ?? 1} options={DASHES} onChange={pattern => set('line', { pattern })} />
          </FormRow>
        </GroupBox>
      )}
      {includes.fill && (
        <GroupBox title="Fill">
          <FormRow label="Color">
            <ColorButton
              value={fill?.type === 'solid' ? fill.color : null}
              none
              onPick={color =>
                change({ style: { ...style, fill: color ? { type: 'solid', color } : { type: 'none' } } })
              }
            />
          </FormRow>
        </GroupBox>
      )}
    </div>
  );
}
