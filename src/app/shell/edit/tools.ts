/*
 * Registers a command for each drawing tool, with a table supplying name, label, icon and keys.
 * Choosing a tool sets it in the store, where the checked state is read from as well. The text and
 * connector tools are also announced with what the Enter key will do, for people who work without
 * a pointer.
 */
import { canJoin } from '../../canvas/tools/join-shapes.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';
import { say } from '../../ui/say.ts';

export const TEXT_BY_KEYS = 'Text tool: press Enter to write on the page';

/** What the Connector tool waits for, for those who have no pointer. */
export const connectorByKeys = (): string =>
  canJoin()
    ? 'Connector tool: press Enter to connect the selected shapes'
    : 'Connector tool: select the shapes, then press Enter to connect them';

def('pointer', {
  label: 'Pointer Tool',
  icon: 'pointer',
  keys: 'Ctrl+1',
  checked: () => store.tool === 'pointer',
  run: () => store.setTool('pointer'),
});

/** Drawing tools; choosing the current one again goes back to the pointer. */
const TOOLS: readonly [tool: string, label: string, icon: string, keys?: string][] = [
  ['connector', 'Connector', 'connector', 'Ctrl+3'],
  ['text', 'Text', 'text', 'Ctrl+2'],
  ['rect', 'Rectangle', 'rect', 'Ctrl+8'],
  ['ellipse', 'Ellipse', 'ellipse', 'Ctrl+9'],
  ['line', 'Line', 'line', 'Ctrl+6'],
  ['freeform', 'Freeform', 'freeform', 'Ctrl+5'],
  ['arc', 'Arc', 'arcTool', 'Ctrl+7'],
  ['pencil', 'Pencil', 'pencil', 'Ctrl+4'],
  ['connPoint', 'Connection Point', 'connPoint', 'Ctrl+Shift+1'],
  ['textBlock', 'Text Block', 'textBlock', 'Ctrl+Shift+4'],
  ['crop', 'Crop Tool', 'crop', 'Ctrl+Shift+2'],
  ['area', 'Area Select', 'select'],
  ['lasso', 'Lasso Select', 'lasso'],
  ['pan', 'Pan', 'hand'],
];

for (const [tool, label, icon, keys] of TOOLS) {
  def(`tool.${tool}`, {
    label,
    icon,
    keys,
    checked: () => store.tool === tool,
    run: () => {
      // Choosing 'rect' while it is the current tool sets 'pointer'.
      store.setTool(store.tool === tool ? 'pointer' : tool);
      // Asks the store after the change, so leaving the tool by choosing it again says nothing.
      if (store.tool === 'text') say(TEXT_BY_KEYS);
      if (store.tool === 'connector') say(connectorByKeys());
    },
  });
}
