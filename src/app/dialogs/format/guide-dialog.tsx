/*
 * Lets one guide be edited in a dialog and writes the result into the page as a single 'Guide'
 * command. The dialog is opened with the guide's id and edits a copy of its fields in local state,
 * so the drawing stays as it is until OK. Then the guide is looked up again by that id in the
 * draft page and the shapes that follow guides are moved in the same command.
 */
import { useState } from 'preact/hooks';
import { followGuides } from '../../canvas/snap/guides.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Guide, Page } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField } from '../../ui/fields.tsx';
import { FormRow, Select } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';

/** Writes what was entered into a guide of a draft page. */
function setGuide(page: Page, id: string, { pos, py, angle = 0, layers }: Guide): void {
  // Fields are written where they differ, so pressing OK without a change assigns nothing here. An
  // id that is not on the draft page is passed over.
  const guide = page.guides.find(other => other.id === id);
  if (!guide) return;
  if (guide.pos !== pos) guide.pos = pos;
  if (guide.point) {
    if (guide.py !== py) guide.py = py;
  } else {
    // Brings the angle into 0 up to but not including 360: -90 becomes 270, and 360 becomes 0. A
    // zero angle is stored by deleting the field, which is why a missing one is compared as 0.
    const turn = ((angle % 360) + 360) % 360;
    if (turn !== (guide.angle ?? 0)) {
      if (turn) guide.angle = turn;
      else delete guide.angle;
    }
    // A turned guide without a pin gets one at half the page's height if it is vertical, else half
    // its width. An existing pin is kept.
    if (turn && guide.pin === undefined) guide.pin = (guide.vertical ? page.h : page.w) / 2;
  }
  // Compares the first layer alone, as the dialog offers one choice. Picking the same first layer
  // leaves a longer list untouched.
  if (layers?.[0] === guide.layers?.[0]) return;
  if (layers) guide.layers = layers;
  else delete guide.layers;
}

/** The place, angle and layer of one guide, measured as the rulers do: upwards from the bottom of the page. */
function GuideDialog({ id }: { id: string }) {
  const page = store.docPage;
  // Looked up once, when the dialog opens; the entries then live in this state.
  const [guide, setGuideFields] = useState(() => page.guides.find(other => other.id === id));
  if (!guide) {
    return (
      <Dialog title="Guide" width={360} noOk cancelLabel="Close">
        <p>The guide is no longer on the page.</p>
      </Dialog>
    );
  }
  const { point, vertical, pos, py = 0, angle = 0, layers } = guide;
  const change = (fields: Partial<Guide>) => setGuideFields({ ...guide, ...fields });
  const ok = () => {
    store.exec('Guide', (_, draft) => {
      setGuide(draft, id, guide);
      // Has to come after setGuide, since the shapes follow the values that were just written.
      followGuides(draft, (ids, dx, dy) => moveShapes(draft, ids, dx, dy));
    });
  };
  const hasX = point || vertical;
  // A point keeps its height in py, a level guide in pos. Both count down from the top, so the
  // field shows page.h - y: with a height of 800, a pos of 200 reads 600, and typing 500 stores
  // 300.
  const y = point ? py : pos;
  return (
    <Dialog title={point ? 'Guide Point' : 'Guide'} width={360} onOk={ok}>
      {hasX && (
        <FormRow label="X">
          <LengthInput value={pos} width={120} onChange={to => change({ pos: to })} />
        </FormRow>
      )}
      {(point || !vertical) && (
        <FormRow label="Y">
          <LengthInput
            value={page.h - y}
            width={120}
            onChange={to => change(point ? { py: page.h - to } : { pos: page.h - to })}
          />
        </FormRow>
      )}
      {!point && (
        <FormRow label="Angle">
          <NumberField value={angle} step={15} suffix="°" onChange={to => change({ angle: to })} />
        </FormRow>
      )}
      <FormRow label="Layer">
        <Select
          value={layers?.[0] ?? ''}
          options={[['', 'No layer'], ...page.layers.map(layer => [layer.id, layer.name] as const)]}
          onChange={layer => change({ layers: layer ? [layer] : undefined })}
          width={160}
        />
      </FormRow>
      <p class="muted">Guides don't print. Shapes left on a guide are glued to it and move with it.</p>
    </Dialog>
  );
}

registerDialog('guide', GuideDialog);
