/*
 * Shows the general options and writes changes at once into the dialog's copy through `set`, which
 * keepOptions compares with the old settings on OK. Plain flags go through Switch, which gets the
 * whole page and the name of the setting; choices and text fields read and set their values here.
 */
import { store } from '../../core/store/store.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, GroupBox } from '../../ui/form-controls.tsx';
import { themeSetting } from '../../ui/theme-setting.ts';
import { Choice, Switch } from './controls.tsx';
import type { OptionsPage } from './page.ts';

/**
 * Takes the whole page and passes it on, so it can stand on any page that has the same settings
 * and `set`.
 */
export const UpdatesSwitch = (page: OptionsPage) => (
  <Switch {...page} name="updates" label="Look on the Orvandel web site for a newer version" />
);

export function General(page: OptionsPage) {
  const { settings, set } = page;
  // Two settings describe the ScreenTips. The style wins where it is set; otherwise the flag
  // decides, true giving "full" and false "short". A choice writes both so that they agree: "none"
  // also sets the flag to false.
  const { userName, initials, screenTips, screenTipStyle } = settings;
  // A copy from the Store shows a sentence in place of the switch for updates.
  return (
    <>
      <GroupBox title="User interface options">
        <Switch {...page} name="miniToolbar" label="Show Mini Toolbar on right-click" />
        <Switch {...page} name="livePreview" label="Enable Live Preview" />
        <Choice
          label="ScreenTip style"
          value={screenTipStyle ?? (screenTips ? 'full' : 'short')}
          options={[
            ['full', 'Show feature descriptions in ScreenTips'],
            ['short', "Don't show feature descriptions in ScreenTips"],
            ['none', "Don't show ScreenTips"],
          ]}
          onChange={style => set({ screenTipStyle: style, screenTips: style === 'full' })}
        />
        <Switch {...page} name="keyTips" label="Show KeyTips when Alt is pressed" />
        <Switch {...page} name="startScreen" label="Show the Start screen when Orvandel starts" />
      </GroupBox>
      <GroupBox title="Personalize">
        <FormRow label="User name">
          <TextField
            value={userName}
            onChange={text => set({ userName: text })}
            width="100%"
            testid="option-userName"
          />
        </FormRow>
        <FormRow label="Initials">
          <TextField value={initials} onChange={text => set({ initials: text })} width={80} testid="option-initials" />
        </FormRow>
        <Choice
          label="Office theme"
          value={themeSetting(settings)}
          options={[
            ['colorful', 'Colorful'],
            ['dark', 'Dark Gray'],
            ['black', 'Black'],
            ['white', 'White'],
            ['contrast', 'High Contrast'],
            ['system', 'Use system setting'],
          ]}
          onChange={value => set({ theme: value })}
        />
      </GroupBox>
      <GroupBox title="Updates">
        {store.storeCopy ? <p>The Microsoft Store keeps Orvandel up to date.</p> : <UpdatesSwitch {...page} />}
      </GroupBox>
    </>
  );
}
