import { Dialog } from '../ui/dialog.tsx';

/** What a dialog about the selected shapes shows when there are none. */
export function SelectFirst({ title, width }: { title: string; width: number }) {
  return (
    <Dialog title={title} width={width} noOk>
      <p>Select a shape first.</p>
    </Dialog>
  );
}
