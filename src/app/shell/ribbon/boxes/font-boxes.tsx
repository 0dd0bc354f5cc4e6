/*
 * Two ribbon boxes show the font and size of the selected text as the store has them now; a pick
 * goes out as a command, and the box follows once the store changes.
 */
import { store } from '../../../core/store/store.ts';
import { useStoreValue } from '../../../core/store/use-store.ts';
import { enabled, run } from '../../../ui/commands.ts';
import { FontBox, FontSizeBox } from '../../../ui/font-box.tsx';
import { FONT_SIZES } from '../../../ui/font-size.ts';
import { shownChar } from '../../edit/targets.ts';

export function SelectionFont() {
  const font = useStoreValue(() => shownChar().font ?? store.theme.font);
  const disabled = useStoreValue(() => !enabled('fontName'));
  return <FontBox value={font} disabled={disabled} onPick={picked => run('fontName', picked)} />;
}

export function SelectionFontSize() {
  // Text without a size of its own shows as 12, whereas a missing font falls back to the theme's.
  const size = useStoreValue(() => shownChar().size ?? 12);
  const disabled = useStoreValue(() => !enabled('fontSize'));
  return <FontSizeBox value={size} sizes={FONT_SIZES} disabled={disabled} onPick={points => run('fontSize', points)} />;
}
