import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { dblClickHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Shape, SolutionData } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import '../dialogs.css';

type Key = 'fishbone' | 'vsmTimeline' | 'chart' | 'sipoc' | 'hoq';

/** Whether a shape is drawn from the data that it keeps under a key, by the procedure of the same name. */
function isFigure(shape: Shape | undefined, key: Key): shape is Shape {
  const geom = shape && geomOf(store.doc, shape);
  return geom?.t === 'gen' && geom.g === key;
}

interface FigureDialogProps<K extends Key> {
  figure: K;
  title: string;
  width: number;
  /** What the user is told who has selected no such shape. */
  missing: string;
  /** The name of the undo step. */
  step: string;
  id?: string;
  /** The figure was inserted just now: Cancel takes it away again. */
  isNew?: boolean;
  /** The data as they stand, to be written by OK and Apply. */
  data: () => SolutionData[K];
  /** The data hold what was typed on the shape. */
  takesText?: boolean;
  /** What the figure itself says from now on. */
  titleText?: string;
  /** What the user should know of the figure as it is drawn now. */
  remark?: (shape: Shape) => string | undefined;
  extra?: ComponentChildren;
  children?: ComponentChildren;
}

/** The figure that a dialog edits: the one it was opened for, else the selected one. */
export const editedFigure = (key: Key, id?: string): Shape | undefined => {
  const shape = id === undefined ? store.primary : store.docPage.shapes[id];
  return isFigure(shape, key) ? shape : undefined;
};

/** A dialog that edits the data of one figure. */
export function FigureDialog<K extends Key>(props: FigureDialogProps<K>) {
  const { figure, title, width, missing, step, id, isNew, data, takesText, titleText, remark, extra, children } = props;
  const [shape] = useState(() => editedFigure(figure, id));
  const [before] = useState(store.doc);
  if (!shape) {
    return (
      <Dialog title={title} width={width} noOk>
        <p>{missing}</p>
      </Dialog>
    );
  }
  const write = () => {
    const next = data();
    store.exec(step, (_, page) => {
      const target = page.shapes[shape.id];
      if (!target) return;
      target.sol = { ...target.sol, [figure]: next };
      if (takesText && target.text) delete target.text;
      // The same words keep their look.
      if (titleText !== undefined && titleText !== plainTextOf(plain(target))) target.text = textOf(titleText);
    });
    const now = store.docPage.shapes[shape.id];
    const told = now && remark?.(now);
    if (told) store.showToast(told);
  };
  const cancel = () => {
    if (isNew && store.doc === before) store.undo();
  };
  return (
    <Dialog title={title} width={width} onOk={write} onCancel={cancel} apply={write} extra={extra}>
      {children}
    </Dialog>
  );
}

/** Makes a double-click on such figures open their dialog. */
export function registerFigure(key: Key, dialog: string, view: (props: { id?: string }) => ComponentChildren): void {
  registerDialog(dialog, view);
  dblClickHooks.add(shape => {
    if (!isFigure(shape, key)) return undefined;
    store.select([shape.id]);
    store.openDialog(dialog, { id: shape.id });
    return true;
  });
}
