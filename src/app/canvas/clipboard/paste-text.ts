import { placeBasic } from '../../core/masters/place.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Point, RichText } from '../../core/types/index.ts';
import { viewCenter } from '../../ui/view-area.ts';

/** The guess at a character's width and a line's height in inches, for text of 11 points. */
const CHARACTER = 0.085;
const LINE = 0.2;

/** Puts a text box with the text on the page. */
export function pasteText(plain: string, at: Point = viewCenter(), rich?: RichText): void {
  const text = rich ?? textOf(plain.replace(/\r\n?/g, '\n'));
  const sizes = rich?.paras.flatMap(({ runs }) => runs.map(({ s }) => s?.size ?? 11)) ?? [];
  const scale = Math.max(1, ...sizes.map(size => size / 11));
  const lengths = text.paras.map(({ runs }) => runs.reduce((sum, { t }) => sum + t.length, 0));
  const w = Math.min(6, Math.max(1, Math.max(...lengths) * CHARACTER * scale));
  const h = Math.max(0.3, lengths.length * LINE * scale + 0.1);
  store.exec('Paste', (doc, page) => {
    const box = placeBasic(doc, page, 'text', at.x, at.y, w, h);
    box.text = text;
    box.style = { ...box.style, para: { ...box.style?.para, align: 'left' } };
    return [box.id];
  });
}
