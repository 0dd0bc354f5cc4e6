import { store } from '../../../core/store/store.ts';
import { isOrgShape, managerOf, orgShapes } from '../positions.ts';
import { leadLines } from './layout.ts';

// A chart that is made larger or smaller by its corner keeps its lines in order, and the air between its cards in proportion.
store.afterCommit.push((label, ids) => {
  const now = store.docPage;
  const cards = ids.filter(id => isOrgShape(now.shapes[id]));
  if (label !== 'Resize' || !cards.some(id => cards.includes(managerOf(now, id) ?? ''))) return;
  const step = store.undoStack.at(-1);
  const was = step?.doc.pages.find(({ id }) => id === now.id)?.shapes[cards[0]!];
  const by = was ? now.shapes[cards[0]!]!.w / was.w : 1;
  const isWhole = orgShapes(now).every(id => cards.includes(id));
  store.exec(
    label,
    (doc, page) => {
      if (isWhole && by !== 1) page.layout.orgSpacing = (Number(now.layout.orgSpacing) || 1) * by;
      leadLines(doc, page);
    },
    { arranges: true, ...(step && { cause: step }) },
  );
});
