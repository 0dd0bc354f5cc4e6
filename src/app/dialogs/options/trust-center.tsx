/*
 * Draws the security and privacy choices of the options dialog over one settings object that the
 * caller owns. No state is held here: a choice goes out through the page's `set`, and the new
 * value comes back with the next `settings`.
 */
import { store } from '../../core/store/store.ts';
import { GroupBox, RadioGroup } from '../../ui/form-controls.tsx';
import { Switch } from './controls.tsx';
import { UpdatesSwitch } from './general.tsx';
import type { OptionsPage } from './page.ts';

/**
 * `Switch` and `UpdatesSwitch` get the whole page spread into them, while the radio group sees
 * only its value and a callback. With `store.storeCopy` set, the updates switch isn't drawn.
 */
export function TrustCenter(page: OptionsPage) {
  const { settings, set } = page;
  return (
    <>
      <GroupBox title="Macro Settings">
        <RadioGroup
          value={settings.macroSecurity}
          options={[
            ['notify', 'Disable macros from drawings I open, with a message bar to enable them'],
            ['disable', 'Disable all macros from drawings I open, without notification'],
            ['enable', 'Enable all macros (not recommended)'],
          ]}
          onChange={macroSecurity => set({ macroSecurity })}
        />
        <p class="muted">
          Macros in Orvandel are recorded steps that run Orvandel's own commands. Drawings you create, and new macros
          you record, are always trusted.
        </p>
      </GroupBox>
      <GroupBox title="Privacy Options">
        <Switch
          {...page}
          name="onlineFeatures"
          label="Allow online features: online pictures, the online thesaurus, Web Site Map, and dictionary and thesaurus downloads"
        />
        {!store.storeCopy && <UpdatesSwitch {...page} />}
        <p class="muted">
          Orvandel sends no usage data. It goes online only for the features above, and only when you use them.
        </p>
      </GroupBox>
    </>
  );
}
