import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { hasFont } from '../core/text/installed.ts';
import { cssFontFamily } from '../core/text/measure.ts';
import { ComboBox } from './combo-box.tsx';
import { type Limits, outsideLimits, unreadable } from './field-problem.ts';
import { FALLBACK_FONTS, localFonts } from './fonts.ts';
import './font-box.css';
import { FONT_SIZES, fontSizeLabel, parseFontSize } from './font-size.ts';
import { closeMenu } from './menu-state.ts';

export interface FontBoxProps {
  value: string | null | undefined;
  onPick: (font: string) => void;
  width?: number;
  disabled?: boolean;
}

/** Stands in the box behind the name of a font that the machine lacks. */
const REPLACED = ' (replaced)';

/** A font name, typed or chosen from a list in which every name is written in its own font. */
export function FontBox({ value, onPick, width = 140, disabled }: FontBoxProps) {
  return (
    <ComboBox
      text={!value || hasFont(value) ? (value ?? '') : value + REPLACED}
      title="Font"
      testid="font-name"
      width={width}
      disabled={disabled}
      onEnter={typed => {
        const font = typed.replace(REPLACED, '').trim();
        if (font) onPick(font);
      }}
      items={leave => {
        const pick = (font: string) => {
          onPick(font);
          leave();
        };
        return [{ render: () => <FontList current={value} onPick={pick} /> }];
      }}
    />
  );
}

/** Fonts whose letters are signs and pictures: their names couldn't be read in them. */
const SIGNS =
  /dings|^symbol|symbols?\b|marlett|emoji|\bicons?\b|^mt extra|specialty|barcode|music|mdl2|outlook|^d050000l/i;

interface FontListProps {
  current: string | null | undefined;
  onPick: (font: string) => void;
}

function FontList({ current, onPick }: FontListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [fonts, setFonts] = useState(FALLBACK_FONTS);
  useEffect(() => void localFonts().then(setFonts), []);
  useLayoutEffect(() => {
    // The last one stands in the list of all, the first one perhaps among the theme's.
    [...list.current!.querySelectorAll('[aria-checked=true]')].at(-1)?.scrollIntoView({ block: 'center' });
  }, [fonts]);
  const entry = (font: string) => (
    <button
      type="button"
      role="menuitemradio"
      key={font}
      class="menu-button"
      tabIndex={-1}
      aria-checked={font === current}
      style={SIGNS.test(font) ? undefined : { fontFamily: cssFontFamily(font) }}
      onClick={() => {
        closeMenu();
        onPick(font);
      }}
    >
      {font}
    </button>
  );
  return (
    <div ref={list} class="font-list">
      <div class="menu-header">Theme Fonts</div>
      {entry(store.theme.font)}
      <div class="menu-header">All Fonts</div>
      {fonts.map(entry)}
    </div>
  );
}

/** Limits are in points. */
export interface FontSizeBoxProps extends Limits {
  /** Points. */
  value: number | null | undefined;
  onPick: (points: number) => void;
  /** Offered in the list, in points; the usual ones when missing. */
  sizes?: readonly number[];
  width?: number;
  disabled?: boolean;
}

/** A font size, typed in any unit or chosen from a list. */
export function FontSizeBox({ value, onPick, sizes = FONT_SIZES, width, disabled, ...limits }: FontSizeBoxProps) {
  const unit = useStoreValue(store => store.settings.unitText);
  const room = unit === 'mm' ? 84 : 72;
  const problemOf = (text: string) => {
    const points = parseFontSize(text);
    return points === null ? unreadable(text, 'font size') : outsideLimits(points, limits, 'font size', fontSizeLabel);
  };
  return (
    <ComboBox
      text={value ? fontSizeLabel(value) : ''}
      title="Font Size"
      testid="font-size"
      width={width ?? room}
      disabled={disabled}
      problemOf={problemOf}
      onEnter={text => onPick(parseFontSize(text)!)}
      items={leave =>
        sizes.map(size => ({
          label: fontSizeLabel(size),
          checked: size === value,
          action: () => {
            onPick(size);
            leave();
          },
        }))
      }
    />
  );
}
