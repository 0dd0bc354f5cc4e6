import { store } from '../../../core/store/store.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import type { CharStyle } from '../../../core/types/index.ts';
import { run } from '../../../ui/commands.ts';
import { FontBox, FontSizeBox } from '../../../ui/font-box.tsx';
import { FONT_SIZES } from '../../../ui/font-size.ts';
import { shownChar } from '../../edit/targets.ts';

/** The character format of the first selected shape, or at the caret in its text. */
export const selectionCharStyle = (): CharStyle | undefined => (store.primary ? shownChar() : undefined);

export function SelectionFont() {
  const font = useStoreValue(() => selectionCharStyle()?.font ?? store.theme.font);
  return <FontBox value={font} onPick={picked => run('fontName', picked)} />;
}

export function SelectionFontSize() {
  const size = useStoreValue(() => selectionCharStyle()?.size ?? 12);
  return <FontSizeBox value={size} sizes={FONT_SIZES} onPick={points => run('fontSize', points)} />;
}
