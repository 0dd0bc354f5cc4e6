import { pointsBounds } from '../../core/geometry/rect.ts';
import { cornerPoints, shapeBounds } from '../../core/model/frame.ts';
import { indexOf } from '../../core/model/page-index.ts';
import { withHidden, withoutContents } from '../../core/pages/contents.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { containerAt, listInsertBar } from '../../core/pages/drop-target.ts';
import { moveFreely, withContainerMembers } from '../../core/pages/move.ts';
import { type Drag, type Keys, placeName } from '../../core/registries/canvas.ts';
import { slideRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Doc, Glue2D, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { noteStep } from '../../ui/commands.ts';
import { addAsParts } from '../clipboard/copied-parts.ts';
import { selectionPayload } from '../clipboard/payload.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';
import { gridPoint, snapBox } from '../snap/snap-box.ts';
import { keepsToWalls } from '../snap/wall-faces.ts';
import { openLine, putIntoLine } from './into-line.ts';
import { type LineToEnter, lineToEnter } from './line-to-enter.ts';
import { findPointGlue, gluedFollowers } from './point-glue.ts';

/** So many shapes that are dragged together lie in line with others one by one. */
const MOST_PARTS = 100;

const NONE: ReadonlySet<string> = new Set();

const isStuck = ({ prot }: Shape) => Boolean(prot?.x && prot.y);

/** The shapes around which the moved box lies: doors and windows reach out of the walls that are to be aligned. */
function framing({ shapes }: Page, ids: readonly string[]): Shape[] {
  const isInWall = (id: string) => shapes[id]?.sol?.inWall !== undefined;
  const frames = ids.flatMap(id => {
    const { children } = shapes[id]!;
    return children?.some(isInWall) ? children : id;
  });
  const walls = frames.filter(id => !isInWall(id));
  return (walls.length > 0 ? walls : frames).map(id => shapes[id]!);
}

/** The connection points of a shape that was moved by so much. */
const pointsAt = (page: Page, shape: Shape, by: Point): PagePoint[] =>
  connPoints(dragBaseDoc(), page, shape).map(point => ({ ...point, p: { x: point.p.x + by.x, y: point.p.y + by.y } }));

function noteMove(by: { dx: number; dy: number; copies?: number }): void {
  noteStep('moveShapes', { ...by, dx: rounded(by.dx, 4), dy: rounded(by.dy, 4) });
  store.lastCommand = { id: 'moveShapes', arg: by };
}

/** Moves shapes, or copies of them while Ctrl is held. */
export class MoveDrag implements Drag {
  readonly kind = 'move';
  private readonly moved: string[];
  /** The box around it all before it moves. */
  private readonly box: Rect;
  /** The boxes of the shapes in it, lines left out; none of very many. */
  private readonly parts: readonly Rect[];
  /** What moves along, and so aligns with nothing; copies do align with what they are copies of. */
  private readonly along: ReadonlySet<string>;
  /** All that moves has places of its own. */
  private readonly isPlaced: boolean;
  private by: Point = { x: 0, y: 0 };
  private isCopy = false;
  private copies: string[] = [];
  /** The connector that takes the shape in where it is now. */
  private into: LineToEnter | undefined;
  private showAgain = () => {};

  constructor(
    private readonly start: Point,
    private readonly ids: readonly string[] = store.sel,
    /** What a press means that moves nothing. */
    readonly click?: () => void,
  ) {
    const page = store.docPage;
    this.moved = ids.filter(id => page.shapes[id] && !isStuck(page.shapes[id]));
    this.box = pointsBounds(framing(page, this.moved).flatMap(shape => cornerPoints(page, shape)));
    const boxes = this.moved.map(id => page.shapes[id]!).filter(({ kind }) => kind !== 'line');
    this.parts = boxes.length > MOST_PARTS ? [] : boxes.map(shape => shapeBounds(page, shape));
    this.isPlaced = this.moved.every(id => placeName(page, page.shapes[id]) !== undefined);
    const all = withContainerMembers(page, this.moved);
    this.along = new Set([...all, ...indexOf(page).linesOf(all), ...gluedFollowers(page, all)]);
  }

  move(q: Point, keys: Keys): void {
    if (this.moved.length === 0) return;
    const page = dragBasePage();
    const { shapes } = page;
    const single = this.moved.length === 1 ? shapes[this.moved[0]!] : undefined;
    const d = { x: q.x - this.start.x, y: q.y - this.start.y };
    const held = { x: Boolean(single?.prot?.x), y: Boolean(single?.prot?.y) };
    if (keys.shiftKey) held[Math.abs(d.x) >= Math.abs(d.y) ? 'y' : 'x'] = true;
    const slide = single && slideRules.map(rule => rule(page, single)).find(Boolean);
    if (slide && Math.abs(d[slide.away]) < slide.least) held[slide.away] = true;
    if (held.x) d.x = 0;
    if (held.y) d.y = 0;

    this.isCopy = keys.ctrlKey || keys.metaKey;
    const { box } = this;
    const isFree = keys.altKey || this.isPlaced;
    if (!isFree) {
      const moved = { ...box, x: box.x + d.x, y: box.y + d.y };
      const { dx, dy, lines, point } = snapBox(page, moved, this.isCopy ? NONE : this.along, {
        gridPoint: gridPoint(page, box, single && pointsAt(page, single, { x: 0, y: 0 })),
        points: single && pointsAt(page, single, d),
        parts: this.parts.map(part => ({ ...part, x: part.x + d.x, y: part.y + d.y })),
        isWallPart: this.moved.some(id => keepsToWalls(shapes[id])),
        isWall: this.moved.some(id => isWall(shapes[id])),
      });
      if (!held.x) d.x += dx;
      if (!held.y) d.y += dy;
      // An axis that is held stays beside what it could have been brought onto.
      const isOff = { x: held.x && Math.abs(dx) > 1e-9, y: held.y && Math.abs(dy) > 1e-9 };
      overlay.guides = lines.filter(({ kind, x1, x2 }) => !isOff[kind === 'space' || x1 === x2 ? 'x' : 'y']);
      if (point && !isOff.x && !isOff.y) overlay.snap = { p: point, label: 'Point' };
    }
    this.showContainer(page, single, { x: box.x + box.w / 2 + d.x, y: box.y + box.h / 2 + d.y });
    const glue = single && !isFree ? this.glueToPoint(page, single, d) : undefined;
    this.by = d;
    const isLoose = single && !isFree && !glue && !held.x && !held.y;
    const pin = single && { x: single.x + d.x, y: single.y + d.y };
    this.into = isLoose ? lineToEnter(page, single, pin!, this.isCopy) : undefined;
    if (this.into) {
      // There it aligns with the line, and with nothing else.
      overlay.dropConnector = this.into.line.id;
      overlay.guides = [];
      delete overlay.snap;
    }
    this.showAgain = () => this.preview(page, single, glue);
    this.showAgain();
    if (!this.isPlaced) return;
    const { docPage } = store;
    overlay.tip = placeName(docPage, docPage.shapes[(this.isCopy ? this.copies : this.moved)[0]!]);
  }

  private preview(base: Page, single: Shape | undefined, glue: Glue2D | undefined): void {
    store.preview((doc, page) => {
      const shape = this.place(doc, page, base);
      if (single && glue) shape.glue2d = glue;
      else if (single && shape.glue2d) delete shape.glue2d;
      // The line opens for the shape, and closes when that has passed.
      if (this.into) openLine(doc, page, this.into.line, this.into.at, shape);
    });
  }

  /** Brings what is dragged, or copies of it, to its place on a draft page; gives the first. */
  private place(doc: Doc, page: Page, base: Page): Shape {
    this.copies = this.isCopy ? copyShapes(doc, base, page, withHidden(base, this.moved, page)) : [];
    const ids = this.isCopy ? this.copies : this.moved;
    moveFreely(page, ids, this.by.x, this.by.y);
    const first = page.shapes[ids[0]!]!;
    if (this.into) Object.assign(first, this.into.at);
    return first;
  }

  private showContainer(page: Page, shape: Shape | undefined, center: Point): void {
    if (!shape || shape.cont || shape.kind === 'line') return;
    const container = containerAt(page, center, this.along, shape);
    if (!container) return;
    overlay.container = container.id;
    overlay.listBar = listInsertBar(page, container.id, center, this.along) ?? undefined;
  }

  /** Brings a connection point that leads out of the shape onto one of another shape when they are near. */
  private glueToPoint(page: Page, shape: Shape, d: Point): Glue2D | undefined {
    if (shape.kind === 'line' || shape.prot?.x || shape.prot?.y) return undefined;
    const found = findPointGlue(dragBaseDoc(), page, pointsAt(page, shape, d), this.isCopy ? NONE : this.along);
    if (!found) return undefined;
    d.x += found.by.x;
    d.y += found.by.y;
    overlay.glue = { point: found.at };
    overlay.guides = [];
    return found.glue;
  }

  drop(): void {
    // A copy that is dragged back would lie hidden on its shape.
    if (this.isCopy && !rounded(this.by.x, 4) && !rounded(this.by.y, 4)) {
      store.cancelPreview();
      store.select(this.ids);
      return;
    }
    if (this.isCopy && this.becameParts()) return;
    this.note();
    if (this.into) {
      this.enterLine(this.into);
      return;
    }
    const placed = this.isCopy ? this.copies : this.moved;
    store.commitPreview(
      this.isCopy ? 'Duplicate' : 'Move',
      this.isCopy ? withoutContents(store.docPage, placed).filter(id => !store.docPage.shapes[id]!.hidden) : this.ids,
    );
  }

  private enterLine({ line, at }: LineToEnter): void {
    store.cancelPreview();
    const base = store.docPage;
    const label = this.isCopy ? 'Duplicate' : 'Move';
    const id = putIntoLine(label, line, at, (doc, page) => this.place(doc, page, base));
    if (store.docPage.shapes[id]?.parent) store.select([store.topOf(id)]);
  }

  /** Whether the copies become something else, such as tasks of the chart whose bars they are copies of. */
  private becameParts(): boolean {
    const { shapes } = dragBasePage();
    if (!this.moved.some(id => shapes[id]?.parent)) return false;
    const { by } = this;
    store.cancelPreview();
    store.select(this.ids);
    const copied = selectionPayload();
    if (copied && addAsParts(copied, by)) {
      noteMove({ dx: by.x, dy: by.y, copies: 1 });
      return true;
    }
    this.showAgain();
    return false;
  }

  /** Tells macros what was done, and lets Repeat do it again. */
  private note(): void {
    const [first] = this.moved;
    const before = first && dragBasePage().shapes[first];
    const after = store.docPage.shapes[(this.isCopy ? this.copies[0] : first) ?? ''];
    if (!before || !after) return;
    const by = (dx: number, dy: number) => (this.isCopy ? { dx, dy, copies: 1 } : { dx, dy });
    const [dx, dy] = [after.x - before.x, after.y - before.y];
    if (!this.isCopy && !rounded(dx, 4) && !rounded(dy, 4)) return;
    noteMove(by(dx, dy));
  }
}
