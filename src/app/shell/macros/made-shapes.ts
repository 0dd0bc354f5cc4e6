import { renameSheets } from '../../core/formula/rename-sheets.ts';
import { shapeByName, sheetName } from '../../core/model/sheet.ts';
import { store } from '../../core/store/store.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** The shapes that one step made, and which of them stand in no group. */
interface Step {
  all: string[];
  tops: string[];
}

/**
 * The shapes that a macro makes. They have other ids each time it runs, so its steps name them by their order: "new 2/1"
 * is the first shape of the second step that made some. Parts of groups are counted apart, since a master may have got
 * others when the macro runs: "new 2.1" is the first shape of all.
 */
export class MadeShapes {
  private next = store.doc.nextId;
  private steps: readonly Step[] = [];

  /** The shapes that are new since the last call were made by one step. */
  note(): void {
    const { next } = this;
    this.pass();
    if (this.next <= next) return;
    const { shapes } = store.docPage;
    const all = Object.keys(shapes).filter(id => Number(/^s(\d+)$/.exec(id)?.[1]) >= next);
    const tops = all.filter(id => shapes[id]!.parent === undefined);
    if (all.length > 0) this.steps = [...this.steps, { all, tops }];
  }

  /** What is new was made by no step. */
  pass(): void {
    this.next = store.doc.nextId;
  }

  /** The same for a drawing that comes back to how it is now. */
  copy(): MadeShapes {
    return Object.assign(new MadeShapes(), this);
  }

  /** The name for an id; the id itself when no step made the shape. */
  nameOf(id: string): string {
    const at = this.steps.findLastIndex(({ all }) => all.includes(id));
    const step = this.steps[at];
    if (!step) return id;
    const top = step.tops.indexOf(id);
    return `new ${at + 1}${top < 0 ? `.${step.all.indexOf(id) + 1}` : `/${top + 1}`}`;
  }

  /** The id that a name stands for now; other words stay as they are. */
  idOf(name: unknown): unknown {
    const [, step, sign, at] = /^new (\d+)([./])(\d+)$/.exec(String(name)) ?? [];
    return step ? this.steps[Number(step) - 1]?.[sign === '/' ? 'tops' : 'all'][Number(at) - 1] : name;
  }

  /**
   * An argument that calls the shapes which the macro makes by these names. The selected one goes unnamed: the command means
   * the one that is selected when the macro runs.
   */
  withNames(arg: unknown): unknown {
    return withFormula(
      withShape(arg, id => (id === store.sel[0] ? undefined : this.nameOf(id))),
      sheet => {
        const id = shapeByName(store.docPage, sheet)?.id;
        const name = id && this.nameOf(id);
        return name === id ? undefined : `'${name}'`;
      },
    );
  }

  /** The same argument for the shapes that have the names now. */
  withIds(arg: unknown): unknown {
    return withFormula(
      withShape(arg, name => this.idOf(name)),
      sheet => {
        const id = this.idOf(sheet);
        return typeof id === 'string' && id !== sheet ? sheetName({ id }) : undefined;
      },
    );
  }
}

/** The argument of a command that does something to one `shape`. */
function withShape(arg: unknown, rename: (shape: string) => unknown): unknown {
  if (!isRecord(arg)) return arg;
  const { shape, ...others } = arg;
  if (typeof shape !== 'string') return arg;
  const renamed = rename(shape);
  return renamed === undefined ? others : { ...others, shape: renamed };
}

function withFormula(arg: unknown, rename: (sheet: string) => string | undefined): unknown {
  if (!isRecord(arg) || typeof arg.formula !== 'string') return arg;
  return { ...arg, formula: renameSheets(arg.formula, rename) };
}
