/*
 * Shows a search box above either the matching topics or one open topic. Other code asks for help
 * by putting a string into store.panes.help: a topic id, or "search:" followed by words. An effect
 * takes the request over into local state and sets the store back to true. Loading the module
 * registers the pane and puts the topic list into slots.
 */
import { useEffect, useState } from 'preact/hooks';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { bridge } from '../../lib/bridge.ts';
import { TextField } from '../../ui/fields.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import './help-pane.css';
import { findTopics, type HelpTopic } from './help-topic.ts';
import { allHelpTopics } from './topics.ts';

const SEARCH = 'search:';

const topicById = (id: string) => allHelpTopics().find(topic => topic.id === id);

function HelpPane() {
  const [search, setSearch] = useState('');
  const [open, setOpen] = useState<HelpTopic>();
  const asked = useStoreValue(store => store.panes.help);
  useEffect(() => {
    if (typeof asked !== 'string') return;
    const words = asked.startsWith(SEARCH) ? asked.slice(SEARCH.length) : '';
    const topic = topicById(asked);
    // "layers" opens that topic and empties the search box. "search:glue" matches no id, so the
    // box gets "glue" and an open topic closes. A string that is neither leaves the pane as it
    // was.
    if (topic || words) {
      setSearch(words);
      setOpen(topic);
    }
    // So that the same topic can be asked for again.
    store.setPane('help', true);
  }, [asked]);

  // An open topic takes the place of the list, so no search is made meanwhile.
  const found = open ? [] : findTopics(allHelpTopics(), search);
  const list = (topics: HelpTopic[]) => (
    <ul class="pane-list">
      {topics.map(topic => (
        <li key={topic.id}>
          <button type="button" class="pane-row" onClick={() => setOpen(topic)}>
            {topic.title}
          </button>
        </li>
      ))}
    </ul>
  );
  const onRibbon = found.filter(({ ribbon }) => ribbon);
  return (
    <TaskPane id="help" title="Help">
      <div class="help-search">
        <TextField
          value={search}
          onChange={text => {
            setSearch(text);
            // Typing closes the open topic; otherwise the matches would stay hidden behind it.
            setOpen(undefined);
          }}
          placeholder="Search help"
          label="Search help"
          width="100%"
          testid="help-search"
        />
      </div>
      {open ? (
        <article class="help-topic" data-testid="help-topic">
          <button type="button" class="link" onClick={() => setOpen(undefined)}>
            &lt; All topics
          </button>
          <h2>{open.title}</h2>
          {open.body()}
        </article>
      ) : (
        <>
          {list(found.filter(({ ribbon }) => !ribbon))}
          {onRibbon.length > 0 && <h3 class="help-heading">The ribbon</h3>}
          {list(onRibbon)}
          {found.length === 0 && <p class="pane-hint">No help topics match.</p>}
        </>
      )}
      <OnlineHelp />
    </TaskPane>
  );
}

function OnlineHelp() {
  const [address, setAddress] = useState('');
  useEffect(() => {
    // Without a bridge or a website the address stays empty and nothing is shown. The check of
    // website keeps an empty one from becoming "/help".
    bridge?.info().then(({ website }) => setAddress(website && `${website}/help`), console.error);
  }, []);
  if (!address) return null;
  return (
    <p class="pane-hint">
      More help at{' '}
      <button type="button" class="link" onClick={() => bridge?.openExternal(address)}>
        {address}
      </button>
    </p>
  );
}

slots.helpTopics = allHelpTopics;
registerPane({ id: 'help', title: 'Help', icon: 'help', view: HelpPane });
