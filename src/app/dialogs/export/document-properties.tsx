/*
 * Shows facts about the open document on three tabs and edits its descriptive texts. Edits gather
 * in the parent component, so they survive a change of tab, and reach the store together on OK.
 * The General tab asks the desktop bridge for the file's size and time, while the Contents tab is
 * worked out from the document alone. Loading the module registers the dialog.
 */
import { useEffect, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { DocProps, Page } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { folderOf } from '../../lib/file-name.ts';
import { longNumberText, momentText } from '../../lib/region.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, TabStrip } from '../../ui/form-controls.tsx';
import './document-properties.css';

const TABS = [
  ['general', 'General'],
  ['summary', 'Summary'],
  ['contents', 'Contents'],
] as const;

/**
 * The properties that are typed as text; the two times and the flag are left out, so SUMMARY can't
 * list them by mistake.
 */
type TextProp = Exclude<keyof DocProps, 'created' | 'modified' | 'noPersonal'>;

const SUMMARY: readonly (readonly [TextProp, label: string])[] = [
  ['title', 'Title'],
  ['subject', 'Subject'],
  ['author', 'Author'],
  ['manager', 'Manager'],
  ['company', 'Company'],
  ['language', 'Language'],
  ['category', 'Category'],
  ['keywords', 'Tags'],
  ['comments', 'Comments'],
  ['hyperlinkBase', 'Hyperlink base'],
];

const NOT_SAVED = 'Not saved yet';

function DocumentProperties() {
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('summary');
  // Holds just the fields that were typed in. An emptied field is kept as an empty string, which
  // the ?? in the field's value respects, so the stored text doesn't come back while editing.
  const [texts, setTexts] = useState<Partial<Record<TextProp, string>>>({});
  const ok = () => {
    // Untouched properties are never visited. If every text equals what is stored, nothing is
    // written and the store keeps the same document.
    store.execDoc('Properties', ({ props }) => {
      for (const [key, text] of Object.entries(texts) as [TextProp, string][]) {
        const value = text.trim();
        // An absent property counts as empty, so typing spaces into a blank field changes nothing.
        // Text that is blank after trimming removes the property instead of storing an empty
        // string.
        if (value === (props[key] ?? '')) continue;
        if (value) props[key] = value;
        else delete props[key];
      }
    });
  };
  return (
    <Dialog title={`${store.fileName} Properties`} width={480} onOk={ok}>
      <TabStrip tabs={TABS} value={tab} onChange={setTab} />
      <div class="document-properties">
        {tab === 'general' && <General />}
        {tab === 'summary' &&
          SUMMARY.map(([key, label]) => (
            <FormRow key={key} label={label}>
              <TextField
                value={texts[key] ?? store.doc.props[key] ?? ''}
                width="100%"
                multiline={key === 'comments'}
                rows={3}
                onChange={text => setTexts({ ...texts, [key]: text })}
              />
            </FormRow>
          ))}
        {tab === 'contents' && <Contents />}
      </div>
    </Dialog>
  );
}

const timeOf = (time: string | undefined): string => (time ? momentText(new Date(time)) : '—');

function General() {
  const { filePath: path, fileFormat, fileName, doc } = store;
  // The dash stays while the bridge is being asked, and for good where there is no bridge.
  const [size, setSize] = useState(path === null ? NOT_SAVED : '—');
  // The drawing knows of its last save only once it is opened again.
  const [savedAt, setSavedAt] = useState<Date | null>(null);
  useEffect(() => {
    if (path === null) return;
    // 1536 bytes give 1.5 as the KB figure with the exact count behind it. Called without a size,
    // it says that the file isn't saved yet.
    const show = (bytes?: number) =>
      setSize(bytes ? `${longNumberText(bytes / 1024, 1)} KB (${longNumberText(bytes, 0)} bytes)` : NOT_SAVED);
    // The second callback handles a failed query, so that a file that can't be read shows the same
    // text as one with no size and no rejection goes unhandled.
    bridge?.stat(path).then(
      file => {
        show(file?.size);
        if (file) setSavedAt(new Date(file.mtime));
      },
      () => show(),
    );
  }, [path]);
  // The file's own time wins over the one in the document, which is only the fallback. It is
  // turned into an ISO string because timeOf takes the stored text form.
  const facts = [
    ['Name', <b key="name">{fileName}</b>],
    ['Location', path === null ? NOT_SAVED : folderOf(path)],
    ['Type', fileFormat === 'vsdx' ? 'Visio Drawing (.vsdx)' : 'Orvandel Drawing (.orvandel)'],
    ['Size', size],
    ['Created', timeOf(doc.props.created)],
    ['Modified', timeOf(savedAt?.toISOString() ?? doc.props.modified)],
  ] as const;
  return (
    <dl>
      {facts.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

const shapesOn = ({ shapes }: Page): number => Object.keys(shapes).length;

function Contents() {
  const { pages: all, masters } = store.doc;
  // Pages marked masterEdit are left out of the lists and of the total at the end.
  const pages = all.filter(page => !page.masterEdit);
  // Masters whose id begins with two underscores are neither named nor counted.
  const names = Object.values(masters)
    .filter(({ id }) => !id.startsWith('__'))
    .map(({ name }) => name)
    .sort((a, b) => a.localeCompare(b));
  const list = (title: string, listed: readonly Page[]) => (
    <>
      <h3>{`${title} (${listed.length})`}</h3>
      <ul>
        {listed.map(page => (
          <li key={page.id}>{`${page.name} (${counted(shapesOn(page), 'shape')})`}</li>
        ))}
      </ul>
    </>
  );
  // Background pages get their own heading, and only if there are any. Their shapes still count in
  // the total, which runs over both kinds of page.
  const background = pages.filter(page => page.bg);
  return (
    <>
      {list(
        'Pages',
        pages.filter(page => !page.bg),
      )}
      {background.length > 0 && list('Background pages', background)}
      <h3>{`Masters (${names.length})`}</h3>
      {names.length > 0 && <p>{names.join(', ')}</p>}
      <p>{`${counted(
        pages.reduce((count, page) => count + shapesOn(page), 0),
        'shape',
      )} in all.`}</p>
    </>
  );
}

registerDialog('docProperties', DocumentProperties);
