/*
 * Lays out the settings for editing, display, units, the Shapes window and developer mode. It
 * keeps no state: values come in through settings, and each change goes out through set as an
 * object with just the changed setting. Switch and Amount receive the whole page and find their
 * setting by name, while a Choice is given its value and writes its own call to set. What is shown
 * for a setting with nothing stored is decided in those controls, apart from the usual text size
 * passed here.
 */
import { READABLE } from '../../core/view/text-zoom.ts';
import { GroupBox } from '../../ui/form-controls.tsx';
import { Amount, Choice, Switch } from './controls.tsx';
import type { OptionsPage } from './page.ts';

/**
 * A new flag needs a name that FlagSetting allows, and a new number an entry in LIMITS, which also
 * gives its range. For a choice, the value, the options and the callback share one type. The name
 * of a switch or an amount also makes its test id, as in option-undoLevels, so renaming a setting
 * changes that too.
 */
export function Advanced(page: OptionsPage) {
  // Taken apart for the Choice rows: picking Metric calls set with units as metric and mentions no
  // other setting.
  const { settings, set } = page;
  return (
    <>
      <GroupBox title="Editing options">
        <Switch {...page} name="selectPartial" label="Select shapes partially within the area" />
        <Switch {...page} name="autoZoomText" label="Zoom in to edit text smaller than:" />
        <Amount {...page} name="autoZoomBelow" label="Text size on screen" usual={READABLE} suffix="pt" />
        <Switch {...page} name="deleteConnectors" label="Delete connectors when deleting shapes" />
        <Switch {...page} name="liveDynamics" label="Enable live dynamics" />
        <Switch {...page} name="splitConnectors" label="Enable connector splitting" />
        <Amount {...page} name="undoLevels" label="Maximum number of undos" />
      </GroupBox>
      <GroupBox title="Display">
        <Switch {...page} name="showStatusBar" label="Show status bar" />
        <Choice
          label="Measurement units for new drawings"
          value={settings.units}
          options={[
            ['us', 'US Units (inches)'],
            ['metric', 'Metric (millimeters)'],
          ]}
          onChange={units => set({ units })}
        />
      </GroupBox>
      <GroupBox title="Units">
        <Choice
          label="Text"
          value={settings.unitText}
          options={[
            ['pt', 'Points'],
            ['mm', 'Millimeters'],
          ]}
          onChange={unitText => set({ unitText })}
        />
        <Choice
          label="Angle"
          value={settings.unitAngle}
          options={[
            ['deg', 'Degrees'],
            ['rad', 'Radians'],
          ]}
          onChange={unitAngle => set({ unitAngle })}
        />
        <Choice
          label="Duration"
          value={settings.unitDuration}
          options={[
            ['d', 'Days'],
            ['dh', 'Days and hours'],
            ['w', 'Weeks'],
            ['h', 'Hours'],
            ['ed', 'Elapsed days'],
          ]}
          onChange={unitDuration => set({ unitDuration })}
        />
      </GroupBox>
      <GroupBox title="Shapes window">
        <Choice
          label="Stencil text size"
          value={settings.stencilTextSize}
          options={[
            ['small', 'Small'],
            ['normal', 'Normal'],
            ['large', 'Large'],
          ]}
          onChange={stencilTextSize => set({ stencilTextSize })}
        />
        <Choice
          label="Shape search: find"
          value={settings.searchAny}
          options={[
            [false, 'All of the words (AND)'],
            [true, 'Any of the words (OR)'],
          ]}
          onChange={searchAny => set({ searchAny })}
        />
        <Choice
          label="Sort results"
          value={settings.searchSort}
          options={[
            ['relevance', 'Best match first'],
            ['alpha', 'Alphabetically'],
          ]}
          onChange={searchSort => set({ searchSort })}
        />
        <Amount {...page} name="searchWarn" label="Warn when more than" step={10} suffix="results" />
      </GroupBox>
      <GroupBox title="General">
        <Switch {...page} name="showDeveloper" label="Run in developer mode" />
      </GroupBox>
    </>
  );
}
