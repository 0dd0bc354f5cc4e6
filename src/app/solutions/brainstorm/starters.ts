/*
 * Registers a starter diagram with a main topic amid the page and six subtopics laid out around
 * it.
 */
import { addStarters } from '../../library/templates/template.ts';
import { addSubtopics } from './edit-topics.ts';
import { relayoutTopics } from './layout.ts';

/**
 * The ids of these six are taken apart by position below, so another count needs another reading
 * order too.
 */
const TOPICS = ['Customers', 'Features', 'Pricing', 'Marketing', 'Timeline', 'Risks'];

addStarters('brainstorm', [
  {
    name: 'Starter diagram',
    build: b => {
      const main = b.add('bs.main', b.page.w / 2, b.page.h / 2, 'New Product');
      const [ne = '', e = '', se = '', sw = '', w = '', nw = ''] = addSubtopics(b.doc, b.page, main.id, TOPICS);
      relayoutTopics(b.doc, b.page);
      // They go round the main topic, and are read row by row.
      b.page.readingOrder = [main.id, nw, ne, w, e, sw, se];
    },
  },
]);
