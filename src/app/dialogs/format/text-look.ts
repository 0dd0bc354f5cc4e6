import { commonFields } from '../../core/fields.ts';
import { pageOf } from '../../core/model/page-of.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { runsOfPart } from '../../core/store/text-part.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { BlockStyle, CharStyle, ParaStyle, Shape, TabStop } from '../../core/types/index.ts';
import { editing, util } from '../../ui/commands.ts';

export interface TextFormats {
  char: CharStyle;
  para: ParaStyle;
  block: BlockStyle;
}

/** What each tab of the dialog gets. */
export interface TextTabProps {
  /** What all texts agree in, with what was set since; where they differ there is nothing. */
  look: TextFormats;
  set: <Part extends keyof TextFormats>(part: Part, values: TextFormats[Part]) => void;
  /** A tab stop that was typed and not added yet: it counts, too. */
  typedStop: { current: TabStop | null };
}

const CHAR: CharStyle = { transparency: 0, spacing: 0, highlight: null };
const PARA: ParaStyle = { tabs: [], defaultTab: 36, bulletSize: 1 };
const BLOCK: BlockStyle = { background: null, bgTransparency: 0, direction: 'horizontal' };

/** What all the texts agree in that the dialog formats: those of the selected shapes, or the selected part of one. */
export function commonLook(): TextFormats {
  const doc = (editing() && slots.withEditedText?.(store.doc)) || store.doc;
  const page = pageOf(doc, store.pageId);
  const all = [...new Set(util.withKids(page))].flatMap(id => page.shapes[id] ?? []);
  const written = all.filter(hasText);
  const shapes = written.length > 0 ? written : all;
  const part = editing() ? slots.selectedText?.() : undefined;
  const caretPara = editing() ? slots.caretPara?.() : undefined;

  const looks = shapes.map(shape => {
    const { char, para, block } = effectiveStyle(doc, shape, store.theme);
    const runs = part ? runsOfPart(part).flat() : (shape.text?.paras.flatMap(({ runs }) => runs) ?? []);
    const paras = part
      ? part.text.paras.slice(part.from[0], part.to[0] + 1)
      : caretPara
        ? [{ s: caretPara }]
        : parasOf(shape);
    return {
      chars: (runs.length > 0 ? runs : [{ s: undefined }]).map(({ s }) => ({ ...CHAR, ...char, ...s })),
      paras: paras.map(({ s }) => ({ ...PARA, ...para, ...s })),
      block: { ...BLOCK, ...block },
    };
  });
  return {
    char: commonFields(looks.flatMap(({ chars }) => chars)),
    para: commonFields(looks.flatMap(({ paras }) => paras)),
    block: commonFields(looks.map(({ block }) => block)),
  };
}

const parasOf = ({ text }: Shape): { s?: ParaStyle }[] => (text?.paras.length ? text.paras : [{}]);
