/*
 * Edits the bullet of the chosen paragraphs, its size and font, and where the text begins. The
 * buttons and the custom field both go through withBullet, which sets the bullet together with its
 * indents, and the position field goes through textPosition. Each change is handed to `set` as a
 * partial paragraph style, and the values shown come back through `look`.
 */
import { clamp } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { listPara, noList } from '../../core/text/list-para.ts';
import type { ParaStyle } from '../../core/types/index.ts';
import { TextField } from '../../ui/fields.tsx';
import { FontBox } from '../../ui/font-box.tsx';
import { FormRow, type Option } from '../../ui/form-controls.tsx';
import { PaperLength } from '../../ui/paper-length.tsx';
import { Percent } from './font-tab.tsx';
import { toPoints } from './tab-stops-tab.tsx';
import type { TextTabProps } from './text-look.ts';

const BULLETS: readonly Option<string>[] = [
  ['', 'None'],
  ...[...'•○■◆➢✓–'].map(sign => [sign, sign] as const),
  ['#', '1.'],
];

/** What goes with a bullet: room for it at the left. */
function withBullet(bullet: string, para: ParaStyle): ParaStyle {
  if (!bullet) return noList(para);
  const item = listPara(bullet, para);
  // A wider indent that is already there is kept: with 36 points in the paragraph and 18 from the
  // list item, the text stays at 36.
  return { ...item, indentLeft: Math.max(para.indentLeft ?? 0, item.indentLeft ?? 0) };
}

/** Where the text begins, in inches; the bullet stays in front of it. */
function textPosition(inches: number, { bullet, indentFirst = -10 }: ParaStyle): ParaStyle {
  const indentLeft = toPoints(clamp(inches, 0, 5));
  // The first line hangs back by no more than the indent, or the bullet would stand left of the
  // text area. With an indent of 6 points and a hang of 10, the hang becomes 6. Without a bullet
  // the first line is left alone.
  return bullet ? { indentLeft, indentFirst: -Math.min(indentLeft, Math.abs(indentFirst)) } : { indentLeft };
}

export function BulletsTab({ look: { char, para }, set }: TextTabProps) {
  const { bullet, bulletSize, bulletFont, indentLeft } = para;
  // An undefined bullet is not the paragraph's own sign, so the custom field stays empty and no
  // button is pressed.
  const isOwn = typeof bullet === 'string' && BULLETS.every(([known]) => known !== bullet);
  return (
    <>
      <div class="bullet-grid" role="group" aria-label="Bullet">
        {BULLETS.map(([sign, caption]) => (
          <button
            type="button"
            key={sign}
            aria-pressed={bullet !== undefined && (bullet ?? '') === sign}
            onClick={() => set('para', withBullet(sign, para))}
          >
            {caption}
          </button>
        ))}
      </div>
      <FormRow label="Custom bullet">
        <TextField
          value={isOwn ? bullet : ''}
          width={60}
          onChange={text => set('para', withBullet([...text].slice(0, 2).join(''), para))}
        />
      </FormRow>
      <FormRow label="Font size">
        <Percent value={bulletSize} min={25} max={400} step={5} onChange={to => set('para', { bulletSize: to })} />
      </FormRow>
      <FormRow label="Bullet font">
        <FontBox
          value={bulletFont ?? char.font ?? store.theme.font}
          onPick={to => set('para', { bulletFont: to })}
          width={180}
        />
      </FormRow>
      <FormRow label="Text position">
        <PaperLength
          value={indentLeft === undefined ? null : indentLeft / 72}
          onChange={to => set('para', textPosition(to, para))}
        />
      </FormRow>
    </>
  );
}
