/*
 * Offers listed percentages, two fits and a free percentage, and applies the choice on OK. The
 * radio choice and the number are separate states that are kept in step: a listed choice fills the
 * field, and an edit of the field selects the matching entry or "Percent".
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { fitPage, fitWidth, zoomTo } from '../../core/view/viewport.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { NumberField } from '../fields.tsx';
import { FormRow, GroupBox, RadioGroup } from '../form-controls.tsx';

const LISTED = [400, 200, 150, 100, 75, 50];

type Choice = number | 'page' | 'width' | 'percent';

const OPTIONS: readonly (readonly [Choice, string])[] = [
  ...LISTED.map(percent => [percent, `${percent}%`] as const),
  ['page', 'Whole page'],
  ['width', 'Page width'],
  ['percent', 'Percent'],
];

const choiceOf = (percent: number): Choice => (LISTED.includes(percent) ? percent : 'percent');

function ZoomDialog() {
  const [percent, setPercent] = useState(Math.round(store.zoom * 100));
  // A zoom of 0.75 opens on the listed 75; 0.756 is rounded to 76 and opens on "Percent".
  const [choice, setChoice] = useState(choiceOf(percent));
  const ok = () => {
    // The fits ignore the number; other choices go by `percent`, so 150 becomes `zoomTo(1.5)`.
    if (choice === 'page') fitPage();
    else if (choice === 'width') fitWidth();
    else zoomTo(percent / 100);
  };
  return (
    <Dialog title="Zoom" width={320} onOk={ok}>
      <GroupBox title="Zoom to">
        <RadioGroup
          value={choice}
          options={OPTIONS}
          onChange={next => {
            setChoice(next);
            // The choices that are words leave the field's last number in place.
            if (typeof next === 'number') setPercent(next);
          }}
        />
      </GroupBox>
      <FormRow label="Percent">
        <NumberField
          value={percent}
          min={10}
          max={3600}
          suffix="%"
          onChange={next => {
            setPercent(next);
            setChoice(choiceOf(next));
          }}
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('zoom', ZoomDialog, { keepsTyping: true });
