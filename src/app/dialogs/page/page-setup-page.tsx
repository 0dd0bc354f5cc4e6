/*
 * Draws three tabs of the page setup: page properties, layout and routing, and alternative text.
 * They hold no state of their own: each control shows a value from `settings` and reports just the
 * field it changes through `set`. The document is only read here, for the list of possible
 * backgrounds; writing is the work of `applySettings`, which leaves alone the fields that weren't
 * changed.
 */
import { store } from '../../core/store/store.ts';
import type { RouteStyle } from '../../core/types/index.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, GroupBox, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { backgroundsFor } from './page-settings.ts';
import { type TabProps, unitOptions } from './page-setup-size.tsx';

const TYPES: readonly Option<boolean>[] = [
  [false, 'Foreground'],
  [true, 'Background'],
];

/**
 * Type, name and background aren't offered for a page with `masterEdit`; units and color are. The
 * background row follows the pending `bg`, so it goes away as soon as Background is chosen.
 */
export function PageProperties({ page, settings, set }: TabProps) {
  const { name, bg, backPage, scale, units, fill } = settings;
  // Leaves out pages that would close a circle: if background A already has this page behind it, A
  // isn't offered. The list comes from the document in the store, not from pending changes.
  const backgrounds = backgroundsFor(store.doc, page.id).map(({ id, name }) => [id, name] as const);
  return (
    <>
      {!page.masterEdit && (
        <>
          <FormRow label="Type">
            <RadioGroup value={bg} options={TYPES} onChange={bg => set({ bg })} />
          </FormRow>
          <FormRow label="Name">
            <TextField value={name} onChange={name => set({ name })} width={260} />
          </FormRow>
          {!bg && (
            <FormRow label="Background">
              <Select
                value={backPage}
                options={[['', 'None'], ...backgrounds]}
                onChange={backPage => set({ backPage })}
                width={260}
              />
            </FormRow>
          )}
        </>
      )}
      <FormRow label="Measurement units">
        <Select
          value={scale?.unit ?? units}
          options={unitOptions(scale?.unit ?? units)}
          disabled={scale !== null}
          onChange={units => set({ units })}
          width={130}
        />
        {scale && <span class="muted">as in the drawing scale</span>}
      </FormRow>
      <FormRow label="Page color">
        <ColorButton value={fill} none onPick={fill => set({ fill })} />
      </FormRow>
    </>
  );
}

/**
 * Typed by `RouteStyle`, so a misspelled value doesn't compile. The lists below hold plain
 * strings, where the compiler can't tell.
 */
const ROUTES: readonly Option<RouteStyle>[] = [
  ['rightAngle', 'Right Angle'],
  ['straight', 'Straight'],
  ['curved', 'Curved'],
  ['centerToCenter', 'Center to Center'],
  ['flowchart', 'Flowchart'],
  ['tree', 'Tree'],
  ['org', 'Organization Chart'],
  ['simple', 'Simple'],
];

const DIRECTIONS: readonly Option<string>[] = [
  ['tb', 'Top to Bottom'],
  ['bt', 'Bottom to Top'],
  ['lr', 'Left to Right'],
  ['rl', 'Right to Left'],
];

const JUMPS: readonly Option<string>[] = [
  ['none', 'None'],
  ['horizontal', 'Horizontal lines'],
  ['vertical', 'Vertical lines'],
  ['last', 'Last routed line'],
];

/**
 * The numbered styles are strings as well, since `jumpStyle` is one: '3' becomes the option '3'
 * with the caption "3 sides".
 */
const JUMP_STYLES: readonly Option<string>[] = [
  ['arc', 'Arc'],
  ['gap', 'Gap'],
  ['square', 'Square'],
  ...['2', '3', '4', '5', '6'].map(sides => [sides, `${sides} sides`] as const),
];

/**
 * A page without its own layout values shows the defaults of `settingsOf`: right angle, top to
 * bottom, jumps on the last routed line, arcs. Showing them doesn't write them; a key reaches the
 * page only when it is among the changes.
 */
export function LayoutAndRouting({ settings, set }: TabProps) {
  const { routeStyle, routeDir, jumpOn, jumpStyle } = settings;
  return (
    <>
      <GroupBox title="Routing">
        <FormRow label="Style">
          <Select value={routeStyle} options={ROUTES} onChange={routeStyle => set({ routeStyle })} width={190} />
        </FormRow>
        <FormRow label="Direction">
          <Select value={routeDir} options={DIRECTIONS} onChange={routeDir => set({ routeDir })} width={190} />
        </FormRow>
      </GroupBox>
      <GroupBox title="Line jumps">
        <FormRow label="Add line jumps to">
          <Select value={jumpOn} options={JUMPS} onChange={jumpOn => set({ jumpOn })} width={190} />
        </FormRow>
        <FormRow label="Line jump style">
          <Select value={jumpStyle} options={JUMP_STYLES} onChange={jumpStyle => set({ jumpStyle })} width={190} />
        </FormRow>
      </GroupBox>
    </>
  );
}

/**
 * Missing texts arrive as empty strings. On writing, `applySettings` drops a text of blanks, and
 * takes `alt` off the page when both are blank.
 */
export function AltText({ settings, set }: TabProps) {
  return (
    <>
      <FormRow label="Title">
        <TextField value={settings.title} onChange={title => set({ title })} width={300} />
      </FormRow>
      <FormRow label="Description">
        <TextField value={settings.desc} onChange={desc => set({ desc })} width="100%" multiline rows={5} />
      </FormRow>
      <p class="muted">
        Screen readers read the title and description of the page, and they go into exported web pages and PDFs.
      </p>
    </>
  );
}
