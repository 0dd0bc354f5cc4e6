// A page of all form controls, pickers and icons; `scripts/control-sheets.mjs` takes its picture in every window theme.
import { render } from 'preact';
import { useState } from 'preact/hooks';
import '../../src/app/ui/base.css';
import { store } from '../../src/app/core/store/store.ts';
import { ColorButton, type ColorButtonProps } from '../../src/app/ui/color-button.tsx';
import { colorMenu } from '../../src/app/ui/color-grid.tsx';
import { def } from '../../src/app/ui/commands.ts';
import { Dialog } from '../../src/app/ui/dialog.tsx';
import { DialogHost } from '../../src/app/ui/dialog-host.tsx';
import { registerDialog } from '../../src/app/ui/dialog-registry.ts';
import { NumberField, TextField } from '../../src/app/ui/fields.tsx';
import { FontBox, FontSizeBox } from '../../src/app/ui/font-box.tsx';
import { Checkbox, FormRow, GroupBox, RadioGroup, Select, TabStrip } from '../../src/app/ui/form-controls.tsx';
import { Gallery } from '../../src/app/ui/gallery.tsx';
import { Icon } from '../../src/app/ui/icon.tsx';
import * as LIBRARY_ICONS from '../../src/app/ui/icons/library.ts';
import { OWN_ICONS } from '../../src/app/ui/icons/own.ts';
import { LengthInput } from '../../src/app/ui/length-input.tsx';
import { ListBox } from '../../src/app/ui/list-box.tsx';
import { MenuHost } from '../../src/app/ui/menu.tsx';
import { openMenu } from '../../src/app/ui/menu-state.ts';
import '../../src/app/ui/theme.css';

const query = new URLSearchParams(location.search);
// `?theme=` picks the theme, and without it the page is 'colorful'. The name goes on the root
// element, so it holds for dialogs and menus as well.
document.documentElement.dataset.theme = query.get('theme') ?? 'colorful';

// The three commands do nothing when run. They are here so that `menu` can name them by id and
// show one plain, one disabled and one checked entry.
def('copy', { label: 'Copy', icon: 'copy', keys: 'Ctrl+C', run: () => undefined });
def('paste', { label: 'Paste', icon: 'paste', keys: 'Ctrl+V', enabled: () => false, run: () => undefined });
def('grid', { label: 'Grid', icon: 'grid', checked: () => true, run: () => undefined });

/**
 * Each color is also the id of its gallery item, so no color may stand here twice.
 */
const swatches = ['#4472c4', '#ed7d31', '#a5a5a5', '#ffc000', '#5b9bd5', '#70ad47', '#264478', '#9e480e'];

/**
 * Keeps its own value, so the two pickers in the dialog change independently of each other. It
 * starts with a reference to a theme color instead of a fixed one, and the value may become null.
 */
function Color(props: Pick<ColorButtonProps, 'none'>) {
  const [value, setValue] = useState<string | null>('@accent1');
  return <ColorButton value={value} onPick={setValue} {...props} />;
}

/**
 * All values live in the state of this component and nothing is written to the store, so the
 * controls can be tried without changing a drawing. The fonts, the description and the second
 * checkbox have fixed values.
 */
function Controls() {
  const [tab, setTab] = useState('text');
  const [name, setName] = useState('Check the order');
  const [size, setSize] = useState(75);
  // Only the first checkbox shows this value. The second one shares the setter but is disabled and
  // stays unchecked.
  const [on, setOn] = useState(true);
  // Shared by the direction list and the radio buttons, whose options therefore use the same two
  // keys: choosing 'Left to Right' in the list also marks 'Current page'.
  const [way, setWay] = useState('down');
  // The key of a list entry, not its text: 'b' marks 'Order to delivery'.
  const [page, setPage] = useState('b');
  const [length, setLength] = useState(1.5);
  return (
    <>
      <TabStrip
        tabs={[
          ['text', 'Text'],
          ['line', 'Line'],
          ['long', 'Size and Position'],
        ]}
        value={tab}
        onChange={setTab}
      />
      <FormRow label="Name">
        <TextField value={name} onChange={setName} width="100%" autofocus testid="name" />
      </FormRow>
      <FormRow label="Transparency">
        <NumberField value={size} onChange={setSize} min={0} max={100} suffix="%" />
        <LengthInput value={length} onChange={setLength} testid="length" />
      </FormRow>
      <FormRow label="Color">
        <Color none />
        <Color />
      </FormRow>
      <FormRow label="Direction of the first line">
        <Select
          value={way}
          options={[
            ['down', 'Top to Bottom'],
            ['right', 'Left to Right'],
          ]}
          onChange={setWay}
        />
      </FormRow>
      <FormRow label="Font">
        <FontBox value="Calibri" onPick={() => undefined} />
        <FontSizeBox value={12} sizes={[8, 10, 12, 18]} onPick={() => undefined} />
      </FormRow>
      <GroupBox title="Pages">
        <div style={{ display: 'flex', gap: '20px' }}>
          <div>
            <RadioGroup
              value={way}
              options={[
                ['down', 'All pages'],
                ['right', 'Current page'],
              ]}
              onChange={setWay}
            />
            <Checkbox label="Include hidden shapes" checked={on} onChange={setOn} testid="hidden" />
            <br />
            <Checkbox label="Keep the aspect ratio" checked={false} onChange={setOn} disabled />
          </div>
          <div style={{ flex: 1 }}>
            <ListBox
              value={page}
              onChange={setPage}
              height={92}
              options={[
                ['a', 'Overview'],
                ['b', 'Order to delivery'],
                ['c', 'Returns'],
                ['d', 'Accounting'],
              ]}
            />
          </div>
        </div>
      </GroupBox>
      <FormRow label="Description" wide>
        <TextField value={'Two lines of text\nthat say what it shows.'} onChange={() => undefined} multiline rows={2} />
      </FormRow>
    </>
  );
}

// The name must match the one that the Dialog button in `Sheet` passes to `store.openDialog`. OK
// and Apply have empty handlers, since there is nothing to carry out.
registerDialog('controls', () => (
  <Dialog
    title="Format Text"
    apply={() => undefined}
    help="text"
    extra={<a href="#help">Reset</a>}
    onOk={() => undefined}
  >
    <Controls />
  </Dialog>
));

/**
 * A function, so each click on the Menu button gets fresh entries. The first three name commands
 * and leave label, icon and state to them; the others bring their own. Thus 'paste' is off through
 * the `enabled` of its command, but 'Group' through its own `disabled`.
 */
const menu = () => [
  { cmd: 'copy' },
  { cmd: 'paste' },
  { cmd: 'grid' },
  { sep: true },
  { header: 'Arrange' },
  { label: 'Order', icon: 'layers', sub: [{ label: 'Bring to Front', icon: 'bringFront' }, { label: 'Send to Back' }] },
  { label: 'Group', icon: 'group', keys: 'Ctrl+G', disabled: true },
  { label: 'Format Shape...', icon: 'fill' },
];

/**
 * The buttons at the top open the dialog and the two menus, which appear in the hosts at the end
 * of the sheet; without these hosts a click would show nothing. Both menus get the rectangle of
 * the clicked button as the place to open at.
 */
function Sheet() {
  // Own icons come first, then the exports of the library module by their names. The name is also
  // the key of a cell below, so it has to be unique across both sets.
  const icons = [...Object.keys(OWN_ICONS), ...Object.keys(LIBRARY_ICONS)];
  return (
    <div style={{ height: '100%', overflow: 'auto', padding: '16px', background: 'var(--surface)' }}>
      <p>
        <button type="button" class="button" onClick={() => store.openDialog('controls', {})}>
          Dialog
        </button>{' '}
        <button
          type="button"
          class="button"
          onClick={event => openMenu(menu(), event.currentTarget.getBoundingClientRect())}
        >
          Menu
        </button>{' '}
        <button
          type="button"
          class="button"
          onClick={event =>
            openMenu(
              colorMenu(() => undefined, { none: true }),
              event.currentTarget.getBoundingClientRect(),
            )
          }
        >
          Colors
        </button>{' '}
        <button type="button" class="button" disabled>
          Disabled
        </button>
      </p>
      <Gallery
        label="Styles"
        testid="styles"
        itemW={48}
        itemH={44}
        inlineCols={6}
        popCols={4}
        footer={[{ label: 'Clear the style', icon: 'eraser' }]}
        items={swatches.map((color, index) => ({
          id: color,
          label: color,
          selected: index === 1,
          group: index < 4 ? 'Theme' : 'Others',
          // The swatch measures 34 by 26 pixels and so leaves a rim within the cell of 48 by 44.
          render: () => <div style={{ width: '34px', height: '26px', background: color, borderRadius: '3px' }} />,
          apply: () => undefined,
        }))}
      />
      <div
        style={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fill, 86px)', gap: '10px 4px', marginTop: '16px' }}
      >
        {icons.map(name => (
          <div key={name} style={{ display: 'flex', gap: '8px', flexWrap: 'wrap', alignItems: 'end', fontSize: '9px' }}>
            <Icon name={name} />
            <Icon name={name} size={32} />
            <span style={{ width: '100%', overflow: 'hidden' }}>{name}</span>
          </div>
        ))}
      </div>
      <DialogHost />
      <MenuHost />
    </div>
  );
}

render(<Sheet />, document.body);
// Set last: `render` has put the controls into the document by now, so whoever waits for this
// title finds them there.
document.title = 'Ready';
