/*
 * Draws two tabs of the text dialog: one for paragraphs, one for the text block with its margins,
 * background and direction. Neither keeps state: values come in through look, and a change goes
 * out through set, naming the part and the one field that was touched. The new value appears when
 * the owner passes down a changed look.
 */
import type { ParaStyle } from '../../core/types/index.ts';
import { TEXT_DIRECTIONS, V_ALIGNS } from '../../panes/format-shape/text-box-tab.tsx';
import { ColorButton } from '../../ui/color-button.tsx';
import { NumberField } from '../../ui/fields.tsx';
import { FormRow, GroupBox, type Option, Select } from '../../ui/form-controls.tsx';
import { Percent } from './font-tab.tsx';
import type { TextTabProps } from './text-look.ts';

/**
 * The value may be undefined, which goes on to the number field as it is.
 */
interface PointsRowProps {
  label: string;
  value: number | undefined;
  onChange: (points: number) => void;
}

/**
 * No least or greatest value is given here, so negative points, such as a first line that hangs
 * out to the left, are not held back by this row.
 */
const PointsRow = ({ label, value, onChange }: PointsRowProps) => (
  <FormRow label={label}>
    <NumberField value={value} suffix="pt" onChange={onChange} />
  </FormRow>
);

const ALIGNMENTS: readonly Option<NonNullable<ParaStyle['align']>>[] = [
  ['left', 'Left'],
  ['center', 'Centered'],
  ['right', 'Right'],
  ['justify', 'Justified'],
];

export function ParagraphTab({ look: { para }, set }: TextTabProps) {
  // The key picks both the value shown and the field written, so label and key have to be paired
  // correctly at each call. Entering 18 for 'indentLeft' calls set('para', { indentLeft: 18 }).
  const points = (label: string, key: 'indentLeft' | 'indentRight' | 'indentFirst' | 'spaceBefore' | 'spaceAfter') => (
    <PointsRow label={label} value={para[key]} onChange={to => set('para', { [key]: to })} />
  );
  // The bounds for line spacing are in percent: 50 to 500 is the same range as the 0.5 to 5 that
  // formatText allows for lineSpacing.
  return (
    <>
      <FormRow label="Alignment">
        <Select value={para.align} options={ALIGNMENTS} onChange={to => set('para', { align: to })} width={160} />
      </FormRow>
      <GroupBox title="Indentation">
        {points('Before text', 'indentLeft')}
        {points('After text', 'indentRight')}
        {points('First line', 'indentFirst')}
      </GroupBox>
      <GroupBox title="Spacing">
        {points('Before', 'spaceBefore')}
        {points('After', 'spaceAfter')}
        <FormRow label="Line">
          <Percent
            value={para.lineSpacing}
            min={50}
            max={500}
            step={10}
            onChange={to => set('para', { lineSpacing: to })}
          />
        </FormRow>
      </GroupBox>
    </>
  );
}

export function TextBlockTab({ look: { block }, set }: TextTabProps) {
  // An undefined background is shown as mixed, which is different from having no background, a
  // choice the colour button also offers.
  const { vAlign, background, bgTransparency, direction } = block;
  // Works like points above, but for the block: each margin is reported alone, so the other three
  // are not set along with it.
  const margin = (label: string, key: 'marginT' | 'marginB' | 'marginL' | 'marginR') => (
    <PointsRow label={label} value={block[key]} onChange={to => set('block', { [key]: to })} />
  );
  // Transparency is likewise bounded in percent, up to 100, while formatText limits the stored
  // fraction to 1.
  return (
    <>
      <FormRow label="Vertical alignment">
        <Select value={vAlign} options={V_ALIGNS} onChange={to => set('block', { vAlign: to })} width={160} />
      </FormRow>
      <GroupBox title="Margins">
        {margin('Top', 'marginT')}
        {margin('Bottom', 'marginB')}
        {margin('Left', 'marginL')}
        {margin('Right', 'marginR')}
      </GroupBox>
      <GroupBox title="Text background">
        <FormRow label="Color">
          <ColorButton
            value={background}
            mixed={background === undefined}
            none
            onPick={to => set('block', { background: to })}
          />
        </FormRow>
        <FormRow label="Transparency">
          <Percent value={bgTransparency} max={100} onChange={to => set('block', { bgTransparency: to })} />
        </FormRow>
      </GroupBox>
      <FormRow label="Text direction">
        <Select
          value={direction}
          options={TEXT_DIRECTIONS}
          onChange={to => set('block', { direction: to })}
          width={160}
        />
      </FormRow>
    </>
  );
}
