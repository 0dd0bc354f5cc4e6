/*
 * Provides the maker for wireframe stencils whose figures come from the `wfCtl` generator. It is
 * called in two steps: first with what a stencil has in common, then for each control.
 */
import { genGeom, type MasterOptions, makeMaster } from '../../../core/catalogue/master.ts';
import { runGenerator } from '../../../core/presets/generator.ts';
import type { BlockStyle, CharStyle, Master, ParaStyle, SolutionData } from '../../../core/types/index.ts';
import { controlFace } from '../../../generators/software/wireframe/control.ts';
import { WF_BORDER, WF_TEXT } from '../../../generators/software/wireframe/kit.ts';
import { keywords } from '../master-parts.ts';

/**
 * What a control may change; `char`, `para`, `block` and `sol` are merged field by field over the
 * defaults.
 */
interface Options {
  text?: string;
  char?: CharStyle;
  para?: ParaStyle;
  block?: BlockStyle;
  sol?: SolutionData;
  kw?: string;
  /** Without a fill and a line until somebody gives it one. */
  isBare?: boolean;
}

/** No room around a text that takes the place of a drawn line. */
export const IN_PLACE: BlockStyle = { marginL: 0, marginR: 0, marginT: 0, marginB: 0 };

/** Makes the masters of a wireframe stencil that its drawing procedure draws. */
export const wireframeControls =
  (prefix: string, words: string, usual: BlockStyle = {}) =>
  (key: string, name: string, kind: string, w: number, h: number, options: Options = {}): Master => {
    const { text, char, para, block, sol, kw, isBare } = options;
    const geom = genGeom('wfCtl', { kind });
    // A trial drawing with a made-up shape, needed only to learn where the text will stand.
    const drawn = runGenerator(geom.g, { id: '', kind: 'shape', name, x: 0, y: 0, w, h }, w, h, { kind });
    // A text that starts at or below the lower edge, say at 0.4 for a height of 0.4, is a caption.
    // It is then aligned to the top, close to the figure, unless `block` says otherwise.
    const isCaptioned = drawn.text.t >= h;
    const master: MasterOptions = {
      kw: kw ?? keywords(words, name),
      style: {
        fill: isBare ? { type: 'none' } : { type: 'solid', color: controlFace(kind) },
        line: isBare ? { pattern: 0 } : { color: WF_BORDER, weight: 0.75 },
        char: { color: WF_TEXT, size: 9, ...char },
        para: { align: 'left', ...para },
        block: { ...usual, ...(isCaptioned && { vAlign: 'top', marginL: 0 }), ...block },
      },
      sol: { wfState: 'normal', ...sol },
      beh: { noAutoConnect: true },
    };
    if (text !== undefined) master.text = text;
    return makeMaster(`${prefix}.${key}`, name, geom, w, h, master);
  };
