import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { officeRelType } from '../../../lib/namespaces.ts';
import { extrasRenderer } from '../../../render/extras.ts';
import type { PrivateRow } from '../private-rows.ts';
import type { MediaPart, Pictures } from './pictures.tsx';
import type { Relationship } from './relationships.ts';
import { fitsRow } from './structure.ts';
import type { StyleSheets } from './style-sheets.ts';
import type { TextJob } from './text.ts';
import type { Around } from './ties.ts';

/** What the shapes of one page share while they are written. */
export class PageJob {
  readonly relationships: Relationship[] = [];
  /** What connectors are glued to. */
  readonly connects: string[] = [];
  /** What other parts of the program draw on the page's shapes, as these are on paper. */
  readonly extras: ReturnType<typeof extrasRenderer>;
  /** Ids of the shapes that are hidden by themselves or with their group. */
  readonly hidden = new Set<string>();
  constructor(
    readonly doc: Doc,
    /** With lengths as they are on paper: drawing procedures ask for these. */
    readonly paper: Page,
    /** The same page with the lengths of what is drawn, which files hold. */
    readonly page: Page,
    /** Shapes by id. */
    readonly numbers: ReadonlyMap<string, number>,
    readonly callouts: ReadonlyMap<string, readonly string[]>,
    readonly text: TextJob,
    readonly sheets: StyleSheets,
    readonly pictures: Pictures,
    /** Names of what found no place in the file. */
    readonly leftOut: Set<string>,
    /** The file has the masters of these shapes. */
    readonly hasMasters = false,
    /** The shapes only stand for what one of the drawing draws. */
    readonly isExtra = false,
    /** The last number that was given away. */
    private readonly count = { last: numbers.size + page.guides.length },
  ) {
    this.extras = isExtra ? undefined : extrasRenderer(doc, paper);
    const hide = (id: string) => {
      this.hidden.add(id);
      page.shapes[id]?.children?.forEach(hide);
    };
    for (const { id, hidden } of Object.values(page.shapes)) if (hidden) hide(id);
  }

  /** Drawn length by length on paper. */
  get scale(): number {
    return this.page.w / this.paper.w || 1;
  }

  /** The group that a shape is a member of. */
  around({ parent = '' }: Shape): Around | undefined {
    const group = this.page.shapes[parent];
    const number = this.numbers.get(parent);
    return group && number !== undefined ? { number, w: group.w, h: group.h } : undefined;
  }

  /** The number of a shape that the drawing doesn't have. */
  nextNumber(): number {
    return ++this.count.last;
  }

  /** The same for shapes that stand in the place of one of the page's. */
  inside({ doc, page }: { doc: Doc; page: Page }): PageJob {
    const numbers = new Map(page.root.map(id => [id, this.nextNumber()]));
    const { text, sheets, pictures, leftOut, count } = this;
    return new PageJob(doc, page, page, numbers, new Map(), text, sheets, pictures, leftOut, false, true, count);
  }

  /** The id of a new relationship to a picture. */
  picture({ name }: MediaPart): string {
    const id = `rId${this.relationships.length + 1}`;
    this.relationships.push({ id, type: officeRelType('image'), target: `../media/${name}` });
    return id;
  }

  /** The text of a private row, once it is noted what that lacks. */
  rowText({ value, leftOut }: PrivateRow, owner: string): string | undefined {
    if (leftOut.length) this.leftOut.add(owner);
    return value;
  }

  /** The text when it is short enough for a row, else nothing. */
  fitting(text: string | undefined, owner: string): string | undefined {
    if (text === undefined || fitsRow(text)) return text;
    this.leftOut.add(owner);
    return undefined;
  }
}
