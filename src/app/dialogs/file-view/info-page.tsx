/*
 * Shows the facts and properties of the open drawing beside cards whose buttons run commands on
 * it. The cards and the property list are plain tables that the page walks through, so a new entry
 * needs no new markup. Document, path and properties are read from the store; an edited property
 * goes back through `setProperty` as a document change, which brings the new value to the field
 * again. Text that is still being typed lives in the field alone.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { DocProps } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { momentText } from '../../lib/region.ts';
import { enabled, run } from '../../ui/commands.ts';
import { DIALOGS } from '../../ui/dialog-registry.ts';
import { fieldKeyGuard } from '../../ui/field-keys.ts';
import { Icon } from '../../ui/icon.tsx';

interface Card {
  icon: string;
  title: string;
  text: string;
  /**
   * The command name is what `enabled` and `run` are asked with and also the key of the button, so
   * a card must not hold the same command twice.
   */
  buttons: readonly (readonly [label: string, command: string])[];
}

/**
 * Titles serve as keys of the drawn cards, so they must differ from each other.
 */
const CARDS: readonly Card[] = [
  {
    icon: 'lock',
    title: 'Protect Document',
    text: 'Lock styles, shapes, backgrounds and masters against changes.',
    buttons: [['Protect Document', 'protectDocument']],
  },
  {
    icon: 'checkCheck',
    title: 'Check for Issues',
    text: 'Check the drawing for accessibility problems, or remove personal information before you share it.',
    buttons: [
      ['Check Accessibility', 'checkAccessibility'],
      ['Remove Personal Information', 'removePersonalInfo'],
    ],
  },
  {
    icon: 'archive',
    title: 'Reduce File Size',
    text: 'Remove masters, pictures and data that nothing in the drawing uses.',
    buttons: [['Reduce File Size', 'reduceFileSize']],
  },
];

type TextProp = 'title' | 'subject' | 'author' | 'manager' | 'company' | 'category' | 'keywords' | 'comments';

/**
 * The order here is the order on the page. `comments` is the one name that gets a field of several
 * lines.
 */
const PROPERTIES: readonly (readonly [TextProp, label: string])[] = [
  ['title', 'Title'],
  ['subject', 'Subject'],
  ['author', 'Author'],
  ['manager', 'Manager'],
  ['company', 'Company'],
  ['category', 'Category'],
  ['keywords', 'Tags'],
  ['comments', 'Comments'],
];

/**
 * Emptied text deletes the key instead of storing an empty string, so a cleared property is absent
 * from `props`. Text of spaces counts as text and is stored. The change goes through `execDoc`
 * under the name "Properties", not by writing to the document directly.
 */
function setProperty(key: TextProp, text: string): void {
  store.execDoc('Properties', ({ props }) => {
    if (text) props[key] = text;
    else delete props[key];
  });
}

/**
 * The issues are read after the command has been called. With none in the store the view stays
 * open.
 */
function act(command: string): void {
  run(command);
  // What the check finds is listed beside the page.
  if (command === 'checkAccessibility' && store.issues.length > 0) store.set('backstage', null);
}

export function InfoPage() {
  const doc = useStoreValue(store => store.doc);
  const path = useStoreValue(store => store.filePath);
  const { created } = doc.props;
  // A master that is being edited lies on a page of its own for the time.
  const pages = doc.pages.filter(page => !page.masterEdit);
  // Two pages with 3 and 5 shapes give 2 pages and 8 shapes. A missing creation time shows a dash,
  // and a null path the words "Not saved yet"; the same null hides the link to the file's folder
  // below.
  const facts = [
    ['Pages', pages.length],
    ['Shapes', pages.reduce((count, page) => count + Object.keys(page.shapes).length, 0)],
    ['Created', created ? momentText(new Date(created)) : '—'],
    ['Location', path ?? 'Not saved yet'],
  ] as const;
  return (
    <>
      <h1>Info</h1>
      <div class="info-columns">
        <div class="info-cards">
          {CARDS.map(({ icon, title, text, buttons }) => (
            <section key={title} class="info-card">
              <Icon name={icon} size={28} />
              <div>
                <h2>{title}</h2>
                <p>{text}</p>
                {buttons.map(([label, command]) => (
                  <button
                    type="button"
                    key={command}
                    class="button"
                    disabled={!enabled(command)}
                    onClick={() => act(command)}
                  >
                    {label}
                  </button>
                ))}
              </div>
            </section>
          ))}
        </div>
        <section class="info-properties">
          <h2>Properties</h2>
          {PROPERTIES.map(([key, label]) => (
            <Property key={key} name={key} label={label} value={doc.props[key]} />
          ))}
          <dl>
            {facts.map(([label, value]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
          {path !== null && (
            <button type="button" class="text-link" onClick={() => bridge?.showItem(path)}>
              Open File Location
            </button>
          )}
          <button
            type="button"
            class="text-link"
            disabled={!DIALOGS.docProperties}
            onClick={() => store.openDialog('docProperties')}
          >
            Advanced Properties
          </button>
        </section>
      </div>
    </>
  );
}

/** A field that sets its property when it is left or Enter is pressed. */
function Property({ name, label, value = '' }: { name: TextProp; label: string; value?: DocProps[TextProp] }) {
  // Null means that nobody is typing and the stored value shows. An empty string is different: the
  // user has cleared the field, and `??` keeps it empty instead of bringing the old value back.
  const [typed, setTyped] = useState<string | null>(null);
  const shared = {
    class: 'field',
    value: typed ?? value,
    onInput: (event: Event) => setTyped((event.currentTarget as HTMLInputElement).value),
    // The text is stored before the draft is dropped, so that the field falls back to the new
    // value and not to the one before the edit.
    onChange: (event: Event) => {
      setProperty(name, (event.currentTarget as HTMLInputElement).value);
      setTyped(null);
    },
    onKeyDown: fieldKeyGuard,
  };
  return (
    <label class="property">
      <span>{label}</span>
      {name === 'comments' ? <textarea {...shared} rows={3} /> : <input type="text" {...shared} placeholder="Add" />}
    </label>
  );
}
