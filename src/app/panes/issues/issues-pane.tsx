/*
 * Lists the issues that the store holds and lets the user go to one, ignore it or check again. A
 * click makes an issue active and goes to its shape, or to its page if that fails. A right click
 * makes it active too and opens a menu whose commands get the id of the issue or of its rule. The
 * rows are drawn from the store, so the pane keeps no state of its own.
 */
import { RULE_SETS } from '../../core/process/rule-sets.ts';
import type { Issue } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
import type { Doc } from '../../core/types/index.ts';
import { enabled, run } from '../../ui/commands.ts';
import { goToShape } from '../../ui/go-to.ts';
import { Icon } from '../../ui/icon.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';

/** Where an issue is and which rules it breaks. */
function placeOf(doc: Doc, { page: pageId, shape: shapeId, ruleSet }: Issue): string {
  const page = doc.pages.find(({ id }) => id === pageId);
  const shape = shapeId === undefined ? undefined : page?.shapes[shapeId];
  const rules = RULE_SETS.find(({ id }) => id === ruleSet)?.label ?? ruleSet;
  // A page or shape that is no longer there comes out as undefined and is filtered away, so the
  // separators stand only between parts that exist. An unknown rule set shows its id.
  return [page && shape && spokenName(doc, page, shape), page?.name, rules].filter(Boolean).join(' · ');
}

function goTo({ id, page, shape }: Issue): void {
  store.set('activeIssue', id);
  // Falls through to the page when the issue has no shape or goToShape reports no success. If the
  // page is gone too, the issue just becomes active.
  if (shape !== undefined && goToShape(page, shape)) return;
  if (store.doc.pages.some(other => other.id === page)) store.setPage(page);
}

function openIssueMenu(event: MouseEvent, { id, rule }: Issue): void {
  // Keeps the browser's own context menu from opening as well.
  event.preventDefault();
  store.set('activeIssue', id);
  const items = [
    { label: 'Ignore This Issue', cmd: 'ignoreIssue', arg: id },
    { label: 'Ignore This Rule', cmd: 'ignoreRule', arg: rule },
  ];
  openMenu(items, { x: event.clientX, y: event.clientY });
}

function IssuesPane() {
  const issues = useStoreValue(store => store.issues);
  const active = useStoreValue(store => store.activeIssue);
  // Places are named from the committed document, while goTo looks for the page in store.doc at
  // the moment of the click.
  const doc = useStoreValue(store => store.committedDoc);
  // The check that has found them.
  const check = issues.some(({ ruleSet }) => ruleSet === 'accessibility') ? 'checkAccessibility' : 'checkDiagram';
  return (
    <TaskPane
      id="issues"
      title="Issues"
      tools={<IconButton icon="refresh" tip="Check again" disabled={!enabled(check)} onClick={() => run(check)} />}
    >
      {issues.length === 0 && (
        <p class="pane-hint">No issues. Click Process &gt; Check Diagram to check your drawing.</p>
      )}
      <ul class="pane-list">
        {issues.map(issue => (
          <li key={issue.id}>
            <button
              type="button"
              class="pane-row"
              aria-pressed={issue.id === active}
              onClick={() => goTo(issue)}
              onContextMenu={event => openIssueMenu(event, issue)}
            >
              <Icon name="warning" size={16} />
              <span>
                {issue.text}
                <small>{placeOf(doc, issue)}</small>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </TaskPane>
  );
}

registerPane({ id: 'issues', title: 'Issues', icon: 'listChecks', view: IssuesPane });
