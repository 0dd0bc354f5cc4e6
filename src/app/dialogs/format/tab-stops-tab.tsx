/*
 * Edits the tab stops of the formatted texts and their default tab distance. Stops are kept in
 * points, while the fields work in inches, so values are divided by 72 on the way in and pass
 * through toPoints on the way out. The buttons send a whole new list through set; a position that
 * is only typed waits in typedStop, a ref shared with the dialog. Changes of the list go through
 * setStops, so that a waiting stop does not outlive them.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { TabStop } from '../../core/types/index.ts';
import { fmtLen } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';
import { asksForField } from '../../ui/field-problem.ts';
import { FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { PaperLength, paperMeasure } from '../../ui/paper-length.tsx';
import type { TextTabProps } from './text-look.ts';

const ALIGNMENTS: readonly Option<TabStop['align']>[] = [
  ['left', 'Left'],
  ['center', 'Center'],
  ['right', 'Right'],
  ['decimal', 'Decimal'],
];

const alignName = (align: TabStop['align']) => ALIGNMENTS.find(([known]) => known === align)?.[1];

/** Points of inches, as they are kept. */
export const toPoints = (inches: number): number => rounded(inches * 72, 3);

/** The stops with one more; it takes the place of one that is there already. */
export const withTabStop = (stops: readonly TabStop[], stop: TabStop): TabStop[] =>
  [...stops.filter(({ pos }) => Math.abs(pos - stop.pos) > 0.01), stop].sort((a, b) => a.pos - b.pos);

export function TabStopsTab({ look: { para }, set, typedStop }: TextTabProps) {
  const { tabs, defaultTab } = para;
  // Texts with different stops give no tabs at all. The list then starts empty, and Add sends one
  // that holds just the new stop.
  const stops = tabs ?? [];
  const last = stops.at(-1);
  // Half an inch after the last stop, or 1 inch when there is none: a last stop at 72 points gives
  // (72 + 36) / 72 = 1.5. This counts only when the tab is mounted; adding a stop does not move
  // the field on.
  const [inches, setInches] = useState(last ? rounded((last.pos + 36) / 72, 3) : 1);
  const [align, setAlign] = useState<TabStop['align']>('left');
  const [chosen, setChosen] = useState<number | null>(null);
  // Without clearing the waiting stop, OK after Remove All would put it back into the emptied
  // list.
  const setStops = (next: TabStop[]) => {
    typedStop.current = null;
    set('para', { tabs: next });
  };
  const measure = paperMeasure(store.docPage);

  const add = (event: MouseEvent) => {
    if (asksForField((event.currentTarget as Element).closest('.dialog')!)) return;
    setStops(withTabStop(stops, { pos: toPoints(inches), align }));
  };
  const remove = () => {
    // Exact comparison is enough here, since the chosen value was taken from this same list.
    setStops(stops.filter(({ pos }) => pos !== chosen));
    setChosen(null);
  };
  const choose = (pos: number) => {
    setChosen(pos);
    // The fields now show a stop that exists already, so nothing typed is left to be added.
    typedStop.current = null;
    setInches(rounded(pos / 72, 3));
    setAlign(stops.find(stop => stop.pos === pos)!.align);
  };
  return (
    <>
      <FormRow label="Tab stop position">
        <PaperLength
          value={inches}
          above={0}
          max={100}
          onChange={to => {
            setInches(to);
            // Waits here until OK, Apply or a change of tab takes it, or until the list changes.
            typedStop.current = { pos: toPoints(to), align };
          }}
        />
      </FormRow>
      <FormRow label="Alignment">
        <Select
          value={align}
          options={ALIGNMENTS}
          onChange={to => {
            setAlign(to);
            // A new alignment changes a stop that waits, but does not create one: without a typed
            // position it needs Add.
            if (typedStop.current) typedStop.current = { ...typedStop.current, align: to };
          }}
          width={120}
        />
      </FormRow>
      <div class="list-and-buttons">
        {stops.length > 0 ? (
          <ListBox
            label="Tab stops"
            height={120}
            options={stops.map(({ pos, align: side }) => [pos, `${fmtLen(measure, pos / 72)} — ${alignName(side)}`])}
            value={chosen}
            onChange={choose}
          />
        ) : (
          <p class="muted">
            {tabs ? 'No tab stops. Tabs move to the next default stop.' : 'The texts have different tab stops.'}
          </p>
        )}
        <div class="button-column">
          <button type="button" class="button" onClick={add}>
            Add
          </button>
          <button type="button" class="button" disabled={chosen === null} onClick={remove}>
            Remove
          </button>
          <button type="button" class="button" disabled={tabs?.length === 0} onClick={() => setStops([])}>
            Remove All
          </button>
        </div>
      </div>
      <FormRow label="Default tab stops">
        <PaperLength
          value={defaultTab === undefined ? null : defaultTab / 72}
          onChange={to => set('para', { defaultTab: toPoints(to) })}
        />
      </FormRow>
      <p class="muted">Press Tab while typing in a shape to move to the next tab stop.</p>
    </>
  );
}
