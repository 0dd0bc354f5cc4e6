/*
 * Sets the card size, shown fields and divider line of the charts on the open page. One command
 * serves two callers: without an options object it opens the dialog, and the dialog's OK runs it
 * again with the chosen values. Positions are read from the page as it was before the edit and
 * written to the draft, so typed text is still understood by the old list of fields.
 */
import { useState } from 'preact/hooks';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { captionOf } from '../../data/fields.ts';
import { def, run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, FormRow, GroupBox } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import { fieldsText, linesOf, ORG_FIELDS, shownFields, typedData } from './fields.ts';
import './org-chart.css';
import { editChart, hasPositions } from './arranging/layout-commands.ts';
import { allPositions, positionImage } from './position-commands.ts';
import { growWithCards } from './sizes.ts';

/**
 * A missing size, or one not above LEAST, keeps each card's own. A missing divider leaves that
 * setting alone, but missing or empty fields fall back to Name and Title.
 */
interface OrgOptions {
  w?: number;
  h?: number;
  fields?: string[];
  divider?: boolean;
}

/** Less is no position. */
const LEAST = 0.2;

/** A position's data with what was only written on it so far. */
function dataWithText(shape: Shape, page: Page): Shape['data'] {
  const master = masterOf(store.doc, shape);
  // Text equal to the master's is a placeholder, so it must not be stored as somebody's name.
  const isUntouched = plainTextOf(shape) === (master?.text ?? '');
  return isUntouched || linesOf(shape).every(line => !line) ? shape.data : typedData(shape, shape, shownFields(page));
}

def('orgOptions', {
  label: 'Options',
  icon: 'settings',
  tip: 'Position size, which shape data fields each position shows, the divider line and pictures.',
  enabled: hasPositions,
  run: (options?: OrgOptions) => {
    if (typeof options !== 'object' || options === null) return store.openDialog('orgOptions');
    // The layout of this page still lists the old fields, while the draft gets the new list before
    // the loop reads any card.
    const now = store.docPage;
    const { w = 0, h = 0, fields = [], divider } = options;
    const shown = fields.length > 0 ? fields : ['Name', 'Title'];
    editChart('Org Chart Options', (page, doc) => {
      page.layout.orgFields = shown;
      if (w > LEAST) page.layout.orgW = w;
      if (h > LEAST) page.layout.orgH = h;
      if (divider !== undefined) page.layout.orgDivider = divider;
      for (const position of allPositions(now)) {
        const shape = page.shapes[position.id]!;
        // With w 2 and h 0, each card becomes 2 wide and keeps its height.
        const size = { w: w > LEAST ? w : position.w, h: h > LEAST ? h : position.h };
        const data = dataWithText(position, now);
        const text = fieldsText({ ...position, data }, shown);
        // Without text for the new fields nothing is assigned, so the card keeps what it says
        // instead of going blank.
        Object.assign(shape, size, data && { data }, text && { text });
        // The picture's box follows from the card's new size; the rest of the picture is kept.
        if (position.image) shape.image = { ...position.image, box: positionImage({ ...position, ...size }, '').box };
      }
      growWithCards(
        doc,
        page,
        allPositions(now).map(({ id }) => id),
      );
    });
  },
});

function OrgOptionsDialog() {
  const page = store.docPage;
  const positions = allPositions(page);
  const [first] = positions;
  const [w, setW] = useState(page.layout.orgW ?? first?.w ?? 1.7);
  const [h, setH] = useState(page.layout.orgH ?? first?.h ?? 0.75);
  const [fields, setFields] = useState<readonly string[]>(shownFields(page));
  const [divider, setDivider] = useState(Boolean(page.layout.orgDivider));
  const others = positions.flatMap(({ data }) => (data ?? []).filter(({ hidden }) => !hidden).map(captionOf));
  // The Set keeps first occurrences, so the standard fields lead and a caption that many people
  // share appears once.
  const all = [...new Set([...ORG_FIELDS, ...others])].filter(name => name !== 'Type');
  // Filtering the whole list instead of appending keeps its order: a field turned off and on again
  // returns to its old place, whatever was clicked last.
  const toggle = (name: string, isOn: boolean) =>
    setFields(all.filter(other => (other === name ? isOn : fields.includes(other))));
  return (
    <Dialog title="Options" width={420} onOk={() => run('orgOptions', { w, h, fields, divider })}>
      <FormRow label="Width">
        <LengthInput value={w} min={0.3} max={6} onChange={setW} testid="org-w" />
      </FormRow>
      <FormRow label="Height">
        <LengthInput value={h} min={0.25} max={4} onChange={setH} testid="org-h" />
      </FormRow>
      <GroupBox>
        <p class="pane-hint">
          Fields shown in each position (the first is bold). Typing in a position fills these fields.
        </p>
        <div class="org-fields">
          {all.map(name => (
            <Checkbox key={name} label={name} checked={fields.includes(name)} onChange={isOn => toggle(name, isOn)} />
          ))}
        </div>
      </GroupBox>
      <Checkbox label="Show divider line" checked={divider} onChange={setDivider} />
    </Dialog>
  );
}

registerDialog('orgOptions', OrgOptionsDialog);
