/*
 * Registers the commands that build, restyle and rearrange brainstorming maps, and hooks topics
 * into the canvas arrows and the own-layout registry. A topic hangs below another by a connector
 * between the two, not by nesting in the page. The commands read the current page from the store
 * first, then change the draft inside store.exec or store.execDoc. Adding subtopics, moving a
 * topic or choosing a layout ends with relayoutTopics in that same callback, so links and places
 * change in one step. After topics are added one at a time, nameTopic opens the new one for
 * typing.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { keepEnds } from '../../core/cells/new-outline.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { descendants, topAncestor } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { addPage } from '../../core/pages/page-list.ts';
import { arrowHooks } from '../../core/registries/canvas.ts';
import { ownLayouts } from '../../core/registries/own-layouts.ts';
import { store } from '../../core/store/store.ts';
import type { Master, Page } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { def, run } from '../../ui/commands.ts';
import { goToShape } from '../../ui/go-to.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { DIAGRAM_STYLES, dressTopics } from './diagram-styles.ts';
import { addSolution, addSubtopics, canMove, moveTopic } from './edit-topics.ts';
import { makeRoom, relayoutTopics } from './layout.ts';
import { isLayout, isTopic, parentTopic, rootTopics, subtree, topicText } from './topics.ts';

/** The topic that commands work on; a shape in a topic that is a group means the topic. */
const selectedTopic = (): string | undefined => {
  const id = store.primary && store.topOf(store.primary.id);
  return id !== undefined && isTopic(store.docPage.shapes[id]) ? id : undefined;
};

const hasTopic = () => selectedTopic() !== undefined;
/**
 * Looks at the selected shapes themselves, without climbing to the top as selectedTopic does, so a
 * part selected inside a grouped topic does not count here.
 */
const selectedTopics = () => store.selShapes.filter(isTopic);

/** Lets the user name a new topic. */
function nameTopic(id: string | undefined): void {
  // Does nothing when the selection is empty or its shape is not on the current page.
  if (id === undefined || !store.docPage.shapes[id]) return;
  goToShape(store.pageId, id);
  store.set('editing', { id, select: 'all' });
}

def('bsMainTopic', {
  label: 'Main Topic',
  icon: 'brainstorm',
  // The page as it was before the command supplies the boxes to keep clear of. The new topic is
  // therefore not among its own obstacles, and makeRoom gets its id separately.
  run: () => {
    const at = viewCenter();
    const now = store.docPage;
    const isMade = store.exec('Main Topic', (doc, page) => {
      addSolution(doc);
      const { id } = placeMaster(doc, page, builtinMaster('bs.main')!, at.x, at.y, { text: 'Main Topic' });
      const taken = rootTopics(now).flatMap(root =>
        subtree(now, root).map(topic => shapeBounds(now, now.shapes[topic]!)),
      );
      makeRoom(page, [id], taken);
      dressTopics(page, new Set([id]));
      return [id];
    });
    if (isMade) nameTopic(store.sel[0]);
  },
});

/**
 * A master with no text of its own, or no master, gives a topic reading "Topic"; without a master
 * addSubtopics falls back to bs.topic. Naming relies on the ids returned from the callback having
 * become the selection.
 */
function addSubtopic(parent: string, master?: Master): void {
  const isMade = store.exec(
    'Add Topic',
    (doc, page) => {
      const ids = addSubtopics(doc, page, parent, [master?.text || 'Topic'], master);
      relayoutTopics(doc, page, { edited: parent });
      return ids;
    },
    { arranges: true },
  );
  if (isMade) nameTopic(store.sel[0]);
}

// Laying out afresh here differs from adding a topic, which only names the edited parent.
ownLayouts.push({ has: isTopic, arrange: (doc, page) => relayoutTopics(doc, page, { afresh: true }) });

/** The arrows of a topic add one below it, which finds its place by itself. A main topic is only there when it is asked for. */
arrowHooks.push((shape, _, master, isAsked) => {
  // Returns false for a shape that is no topic, and for a master from outside brainstorming, so
  // that no subtopic is made from it.
  if (!isTopic(shape) || (master && !master.sol?.bs)) return false;
  // A master marked main is dropped unless it was asked for, so the new topic becomes an ordinary
  // bs.topic. Any other brainstorming master is used as it is.
  addSubtopic(shape.id, isAsked || master?.sol?.bs !== 'main' ? master : undefined);
  return true;
});

def('bsSubtopic', {
  label: 'Subtopic',
  icon: 'plus',
  enabled: hasTopic,
  run: () => addSubtopic(selectedTopic()!),
});

def('bsPeer', {
  label: 'Peer Topic',
  icon: 'plus',
  enabled: hasTopic,
  run: () => {
    const parent = parentTopic(store.docPage, selectedTopic()!);
    // A main topic has no parent to share, so its peer is another main topic.
    if (parent === undefined) run('bsMainTopic');
    else addSubtopic(parent);
  },
});

const MOST_AT_ONCE = 100;

def('bsMultipleSubtopics', {
  label: 'Add Multiple Subtopics...',
  icon: 'plus',
  enabled: hasTopic,
  // Works in two passes: without text it opens the dialog, and with text it adds one subtopic per
  // line. Trimming drops indentation, so all of them hang directly below the selected topic. Blank
  // lines go before the cut, so they do not use up the limit: 130 filled lines give the first 100.
  run: (text?: unknown) => {
    if (typeof text !== 'string') return store.openDialog('bsMultiple');
    const lines = text
      .split('\n')
      .map(line => line.trim())
      .filter(Boolean)
      .slice(0, MOST_AT_ONCE);
    const parent = selectedTopic()!;
    if (lines.length === 0) return;
    store.exec(
      'Add Multiple Subtopics',
      (doc, page) => {
        const ids = addSubtopics(doc, page, parent, lines);
        relayoutTopics(doc, page, { edited: parent });
        return ids;
      },
      { arranges: true },
    );
  },
});

def('bsLayout', {
  label: 'Layout',
  needs: 'choice',
  run: (style?: unknown) => {
    if (!isLayout(style)) return;
    store.exec(
      'Brainstorming Layout',
      (doc, page) => {
        // The style is passed along because page.layout.bs still holds the former layout while
        // this runs.
        relayoutTopics(doc, page, { edited: selectedTopic(), style, afresh: true });
        page.layout.bs = style;
      },
      { arranges: true },
    );
  },
});

def('bsDiagramStyle', {
  label: 'Diagram Style',
  tip: 'Change the look of every topic in the diagram at once.',
  needs: 'choice',
  enabled: () => rootTopics(store.docPage).length > 0,
  run: (index?: unknown) => {
    // Index 0 is a valid style, so the entry is tested rather than the number; 7, -1 or 1.5 find
    // no entry and change nothing.
    if (typeof index !== 'number' || !DIAGRAM_STYLES[index]) return;
    // The state before the change is kept for keepEnds, which runs once the outlines have changed.
    const before = { doc: store.doc, page: store.docPage };
    store.exec('Diagram Style', (doc, page) => {
      // Must come before dressTopics, which reads the style from the page's layout.
      page.layout.bsStyle = index;
      dressTopics(page);
      keepEnds(before, doc, page, new Set(Object.keys(before.page.shapes)));
    });
  },
});

const TOPIC_SHAPES = ['rect', 'roundRect', 'ellipse', 'cloud', 'hexagon', 'plaque'];

def('bsTopicShape', {
  label: 'Change Topic Shape',
  needs: 'choice',
  enabled: () => selectedTopics().length > 0,
  run: (preset?: unknown) => {
    if (typeof preset !== 'string' || !TOPIC_SHAPES.includes(preset)) return;
    const topics = selectedTopics();
    const before = { doc: store.doc, page: store.docPage };
    store.exec('Change Topic Shape', (doc, page) => {
      for (const { id } of topics) {
        const shape = page.shapes[id]!;
        shape.geom = { t: 'preset', p: preset };
        // The adjustment was set for the former preset, so it must not carry over to the new one.
        if (shape.adj) delete shape.adj;
      }
      keepEnds(before, doc, page, new Set(topics.map(({ id }) => id)));
    });
  },
});

def('bsMoveTopic', {
  label: 'Move Topic',
  needs: 'argument',
  run: (arg?: { id?: unknown; parent?: unknown }) => {
    const { id, parent } = arg ?? {};
    // A missing or null parent makes the topic a main topic, while a parent of another type, such
    // as a number, stops the command.
    const to = typeof parent === 'string' ? parent : undefined;
    if (typeof id !== 'string' || (parent !== undefined && parent !== null && to === undefined)) return;
    const now = store.docPage;
    // Turns down a move below the topic itself or its own subtopics, and one to the parent it
    // already has.
    if (!canMove(now, id, to)) return;
    // Read before the move, since moveTopic removes the connector that tells the old parent.
    const left = parentTopic(now, id);
    store.exec(
      'Move Topic',
      (doc, page) => {
        moveTopic(doc, page, id, to);
        // The map that a topic leaves stays where it is.
        relayoutTopics(doc, page, { edited: to ?? left, coming: to === undefined ? id : undefined });
        return [id];
      },
      { arranges: true },
    );
  },
});

/** The topics below one, with all in them and the connectors between them; and the connectors that leave them. */
function cutOut(page: Page, root: string): { inside: Set<string>; torn: string[] } {
  // With A above B and B above C, cutting at B takes B, C and the line between them, while the
  // line from A to B is torn.
  const topics = new Set(subtree(page, root));
  const inside = new Set([...topics].flatMap(id => [id, ...descendants(page, id)]));
  const torn: string[] = [];
  // Climbs to the top shape, so a connector attached to a part of a grouped topic counts as
  // attached to the topic.
  const isIn = (id: string | undefined) => id !== undefined && topics.has(topAncestor(page, id));
  for (const { id, kind, conn } of Object.values(page.shapes)) {
    if (kind !== 'line' || !conn) continue;
    // A loose end counts as outside, so a line with one end in the branch and the other free is
    // torn too.
    const ends = [isIn(conn.begin?.shape), isIn(conn.end?.shape)];
    if (ends.every(Boolean)) inside.add(id);
    else if (ends.some(Boolean)) torn.push(id);
  }
  return { inside, torn };
}

def('bsMoveToNewPage', {
  label: 'Move Topic to New Page',
  icon: 'filePlus',
  // A main topic has nothing above it to be cut from, so it cannot be moved this way.
  enabled: () => {
    const topic = selectedTopic();
    return topic !== undefined && parentTopic(store.docPage, topic) !== undefined;
  },
  run: () => {
    const root = selectedTopic()!;
    const now = store.docPage;
    const { inside, torn } = cutOut(now, root);
    const text = topicText(now.shapes[root]).slice(0, 40);
    const name = text === '(no text)' ? 'Topic' : text;
    // Chosen before the change, so that the new page and the selection options below can both name
    // it.
    const pageId = newId('pg');
    const isMoved = store.execDoc(
      'Move Topic to New Page',
      doc => {
        const fresh = addPage(doc, now.id, { name, grows: true });
        fresh.id = pageId;
        fresh.layers = deepCopy(now.layers);
        // Filtering the old root list keeps the stacking order of the shapes that move.
        fresh.root = now.root.filter(id => inside.has(id));
        for (const id of inside) fresh.shapes[id] = deepCopy(now.shapes[id]!);
        for (const id of inside) if (fresh.shapes[id]!.memberOf) delete fresh.shapes[id]!.memberOf;
        const main = fresh.shapes[root]!;
        // Nothing is above the topic on the new page, so it becomes the main topic there.
        main.sol = { ...main.sol, bs: 'main' };
        // Shifts everything by the same distance, which brings the topic to the middle: at (2, 3)
        // on a page of 11 by 8 the shift is (3.5, 1).
        moveShapes(fresh, fresh.root, fresh.w / 2 - main.x, fresh.h / 2 - main.y);
        fresh.comments = deepCopy(now.comments.filter(({ shape }) => shape !== undefined && inside.has(shape)));

        // The page in the draft has to be looked up by id, as now is the state that the copies are
        // read from.
        const page = doc.pages.find(({ id }) => id === now.id)!;
        // The torn connectors go as well, since one of their ends has left the page.
        deleteShapes(page, [...inside, ...torn], { connectors: false, ofItself: true });
        relayoutTopics(doc, page);
        relayoutTopics(doc, fresh);
      },
      { pageId, select: [root] },
    );
    if (isMoved) store.showToast('Moved the topic to a new page.');
  },
});
