/*
 * Edits how text sits in its shape: alignment, direction, margins and background go through
 * changeBlock, while automatic height is a behavior of the shape and is written by a store
 * command. The values shown come from the given block, the state of the checkbox from the primary
 * shape.
 */
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { BlockStyle } from '../../core/types/index.ts';
import { Checkbox, type Option } from '../../ui/form-controls.tsx';
import { ColorRow, FormatSection, SliderRow } from './format-controls.tsx';
import { changeBlock } from './format-edits.ts';
import { ChoiceRow } from './line-section.tsx';

export const V_ALIGNS: readonly Option<NonNullable<BlockStyle['vAlign']>>[] = [
  ['top', 'Top'],
  ['middle', 'Middle'],
  ['bottom', 'Bottom'],
];

export const TEXT_DIRECTIONS: readonly Option<NonNullable<BlockStyle['direction']>>[] = [
  ['horizontal', 'Horizontal'],
  ['vertical', 'Vertical'],
];

/**
 * The first entries are the field names of the block, used both to read a margin and as the key of
 * the change.
 */
const MARGINS = [
  ['marginL', 'Left margin'],
  ['marginR', 'Right margin'],
  ['marginT', 'Top margin'],
  ['marginB', 'Bottom margin'],
] as const;

/** Lines have no height that could follow their text. */
function setAutoHeight(on: boolean): void {
  const { sel } = store;
  // One command covers the whole selection. Ids that the page lacks are passed over.
  store.exec('Auto Height', (_, page) => {
    for (const id of sel) {
      const shape = page.shapes[id];
      // The spread keeps the shape's other behaviors.
      if (shape && shape.kind !== 'line') shape.beh = { ...shape.beh, textAutoHeight: on };
    }
  });
}

/**
 * The checkbox is disabled only when the primary shape is a line; in a mixed selection
 * setAutoHeight skips the lines itself. A margin that isn't set shows as 4 pt.
 */
export function TextBoxTab({ block }: { block: BlockStyle }) {
  const shape = useStoreValue(store => store.primary);
  const { vAlign = 'middle', direction = 'horizontal', background } = block;
  return (
    <FormatSection title="Text Box">
      <ChoiceRow
        label="Vertical alignment"
        value={vAlign}
        options={V_ALIGNS}
        onChange={to => changeBlock({ vAlign: to })}
      />
      <ChoiceRow
        label="Text direction"
        value={direction}
        options={TEXT_DIRECTIONS}
        onChange={to => changeBlock({ direction: to })}
      />
      {MARGINS.map(([side, label]) => (
        <SliderRow
          key={side}
          label={label}
          value={block[side] ?? 4}
          max={72}
          suffix="pt"
          onChange={(to, pace) => changeBlock({ [side]: to }, pace)}
        />
      ))}
      <ColorRow
        label="Text background"
        none
        value={background}
        onChange={(to, pace) => changeBlock({ background: to }, pace)}
      />
      <Checkbox
        label="Resize shape to fit text"
        checked={Boolean(shape?.beh?.textAutoHeight)}
        disabled={shape?.kind === 'line'}
        onChange={setAutoHeight}
      />
    </FormatSection>
  );
}
