import { useEffect, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../dialog.tsx';
import { registerDialog } from '../dialog-registry.ts';
import { closeDialog } from '../dialog-stack.ts';
import './progress.css';

interface ProgressProps {
  title: string;
  cancelLabel: string;
  /** How far the work is; asked again and again. */
  lines: () => readonly string[];
  /** The user doesn't want to wait for the end. */
  onCancel: () => void;
}

/** Milliseconds. */
const REFRESH = 200;

function Progress({ title, cancelLabel, lines, onCancel }: ProgressProps) {
  const [, setTurn] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setTurn(turn => turn + 1), REFRESH);
    return () => clearInterval(timer);
  }, []);
  return (
    <Dialog title={title} cancelLabel={cancelLabel} onCancel={onCancel} noOk testid="progress">
      {lines().map((line, i) => (
        <p key={i} class="progress-line" title={line}>
          {line}
        </p>
      ))}
    </Dialog>
  );
}

registerDialog('progress', Progress);

/** Shows how far some long work is, with a button that stops it. Gives what closes the dialog. */
export function showProgress(props: ProgressProps): () => void {
  store.openDialog('progress', { ...props });
  const { dialog } = store;
  return () => closeDialog(dialog);
}
