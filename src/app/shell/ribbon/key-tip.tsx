import { useStoreValue } from '../../core/store/use-store.ts';
import { typedText } from '../keys/key-tips.ts';

export interface KeyTipProps {
  kt: string | undefined;
  /** The tip of a tab: these show first, those of the controls after a tab was chosen. */
  isTab?: boolean;
}

/** The letters that press a control, shown on it while the user works the ribbon with the keyboard. */
export function KeyTip({ kt, isTab = false }: KeyTipProps) {
  const shown = useStoreValue(
    ({ keyTips }) => Boolean(keyTips) && (keyTips === 'tabs') === isTab && kt?.startsWith(typedText()) === true,
  );
  return shown ? <span class="rb-key-tip">{kt}</span> : null;
}
