import type { CharStyle, ColorRef, ParaStyle } from '../../core/types/index.ts';

/** A run's own format, and what the editor's markup shows of it. */
export interface OriginalRun {
  s: CharStyle;
  shown: CharStyle;
}

let edits = 0;

/**
 * What the texts in the editor were before: the markup holds only a part of a format, and colours only as they look.
 * Elements name their records by attribute, and keep them when the web engine splits or copies them. Names from another
 * edit, or from a page that something was copied from, lead nowhere.
 */
export class Originals {
  private readonly prefix = `${++edits}-`;
  private readonly runs = new Map<string, OriginalRun>();
  private readonly paras = new Map<string, ParaStyle>();
  private readonly colors = new Map<string, ColorRef>();

  markRun(element: HTMLElement, run: OriginalRun): void {
    const key = this.prefix + this.runs.size;
    this.runs.set(key, run);
    element.dataset.run = key;
  }

  markPara(element: HTMLElement, style: ParaStyle): void {
    const key = this.prefix + this.paras.size;
    this.paras.set(key, style);
    element.dataset.para = key;
  }

  /** What a colour was picked as, by how it looks. */
  markColor(hex: string, ref: ColorRef): void {
    this.colors.set(hex, ref);
  }

  colorRef(hex: string): ColorRef {
    return this.colors.get(hex) ?? hex;
  }

  run(element: Element): OriginalRun | undefined {
    return this.runs.get(element.getAttribute('data-run') ?? '');
  }

  para(element: Element): ParaStyle | undefined {
    return this.paras.get(element.getAttribute('data-para') ?? '');
  }
}
