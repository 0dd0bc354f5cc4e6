/*
 * Lets the user choose a layout style, direction, spacing and connector style, and lays out the
 * current page with them. The choices live in the dialog until OK or Apply, which both run layOut;
 * that turns style and direction into a layout name and gives layOutPage a callback for the page
 * settings. The dialog stays usable after Apply, so layOut compares with the page as it is at that
 * moment.
 */
import { useState } from 'preact/hooks';
import type { LayerAlign } from '../../core/layout/layered.ts';
import { store } from '../../core/store/store.ts';
import type { RouteStyle } from '../../core/types/index.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { layOutPage } from '../../shell/families/layout.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, FormRow, GroupBox, type Option, Select } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import { pageSpacing } from './page-spacing.ts';

/**
 * The Style type is derived from this list. A new style that has a direction must also be added to
 * hasDirection and to layoutName.
 */
const STYLES = [
  ['flow', 'Flowchart'],
  ['tree', 'Hierarchy'],
  ['compact', 'Compact Tree'],
  ['radial', 'Radial'],
  ['circular', 'Circular'],
  ['grid', 'Grid'],
] as const;

const DIRECTIONS = [
  ['tb', 'Top to Bottom'],
  ['bt', 'Bottom to Top'],
  ['lr', 'Left to Right'],
  ['rl', 'Right to Left'],
] as const;

type Style = (typeof STYLES)[number][0];
type Direction = (typeof DIRECTIONS)[number][0];

const ACROSS: readonly Option<LayerAlign>[] = [
  ['start', 'Left'],
  ['center', 'Center'],
  ['end', 'Right'],
];

/**
 * The same three values as in ACROSS under other names. Changing the direction from top to bottom
 * to left to right keeps 'start' and merely shows it as Left instead of Top.
 */
const DOWN: readonly Option<LayerAlign>[] = [
  ['start', 'Top'],
  ['center', 'Middle'],
  ['end', 'Bottom'],
];

const CONNECTORS: readonly Option<RouteStyle | 'keep'>[] = [
  ['keep', "Don't change"],
  ['rightAngle', 'Right Angle'],
  ['straight', 'Straight'],
  ['curved', 'Curved'],
];

/**
 * In inches, like the other lengths of the model.
 */
const LEAST_SPACING = 0.05;

/** The name of a layout that has a direction ends in it; a compact tree goes down by itself. */
export function layoutName(style: Style, direction: Direction): string {
  // 'flow' with 'lr' gives 'flow-lr'. 'compact' with 'tb' stays 'compact', but with 'bt' it is
  // 'compact-bt'. For 'radial', 'circular' and 'grid' the direction is ignored, though it is still
  // kept in the dialog for when another style is chosen.
  if (style === 'flow' || style === 'tree') return `${style}-${direction}`;
  return style === 'compact' && direction !== 'tb' ? `compact-${direction}` : style;
}

function ConfigureLayout() {
  const [style, setStyle] = useState<Style>('flow');
  const [direction, setDirection] = useState<Direction>('tb');
  // The function itself is passed, so it is called for the first render only.
  const [spacing, setSpacing] = useState(pageSpacing);
  const [align, setAlign] = useState<LayerAlign>('center');
  const [connectors, setConnectors] = useState<RouteStyle | 'keep'>('keep');
  const [grows, setGrows] = useState(store.docPage.autoSize);
  const hasDirection = style === 'flow' || style === 'tree' || style === 'compact';

  const layOut = () => {
    const { autoSize } = store.docPage;
    // Looked up before the layout, so that a spacing the user left alone is not written to the
    // page.
    const isNewSpacing = spacing !== pageSpacing();
    // The alignment goes along for a flowchart only, as its field is hidden for the other styles.
    // The callback writes the page settings within the step of the layout, so one undo takes back
    // both.
    layOutPage(layoutName(style, direction), { spacing, connectors, ...(style === 'flow' && { align }) }, page => {
      if (grows !== autoSize) page.autoSize = grows;
      if (isNewSpacing) page.layout.spacing = spacing;
    });
  };
  // The view is fitted after the layout, because the page may have grown in it. Apply leaves the
  // view alone.
  const ok = () => {
    layOut();
    fitPage();
  };

  return (
    <Dialog title="Configure Layout" width={440} onOk={ok} apply={layOut}>
      <GroupBox title="Placement">
        <FormRow label="Style">
          <Select value={style} options={STYLES} onChange={setStyle} width={190} testid="layout-style" />
        </FormRow>
        {hasDirection && (
          <FormRow label="Direction">
            <Select value={direction} options={DIRECTIONS} onChange={setDirection} width={190} />
          </FormRow>
        )}
        <FormRow label="Spacing">
          <LengthInput value={spacing} min={LEAST_SPACING} onChange={setSpacing} />
        </FormRow>
        {style === 'flow' && (
          <FormRow label="Alignment">
            <Select
              value={align}
              options={direction === 'lr' || direction === 'rl' ? ACROSS : DOWN}
              onChange={setAlign}
              width={190}
            />
          </FormRow>
        )}
      </GroupBox>
      <GroupBox title="Connectors">
        <FormRow label="Style">
          <Select value={connectors} options={CONNECTORS} onChange={setConnectors} width={190} />
        </FormRow>
      </GroupBox>
      <Checkbox label="Enlarge page to fit drawing" checked={grows} onChange={setGrows} />
    </Dialog>
  );
}

registerDialog('layout', ConfigureLayout);
