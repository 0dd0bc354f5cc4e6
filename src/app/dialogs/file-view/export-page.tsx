/*
 * Lists the file types that can be exported, in sections ordered by `GROUPS`. A type's tile
 * exports at once, while two further tiles select a part of the drawing: one runs a command, the
 * other leads to the snippets pane.
 */
import { store } from '../../core/store/store.ts';
import { exportAs } from '../../exchange/export/export-as.ts';
import { canExport, EXPORT_TYPES } from '../../exchange/export/export-types.ts';
import { ActionTile } from './action-tile.tsx';

/**
 * The first word must equal the `group` of an export type; the second is the heading.
 */
const GROUPS = [
  ['Other', 'For Reading and Showing'],
  ['Drawing', 'Drawing File Types'],
  ['Graphic', 'Graphic File Types'],
] as const;

function showSnippets(): void {
  // The File view covers the drawing, so it has to go for the pane to be seen.
  store.set('backstage', null);
  store.setPane('snippets', true);
}

export function ExportPage() {
  // A group without exportable types vanishes whole, along with the extra tile in its section.
  const groups = GROUPS.flatMap(([group, label]) => {
    const types = EXPORT_TYPES.filter(({ id, group: of }) => of === group && canExport(id));
    return types.length > 0 ? [{ group, label, types }] : [];
  });
  return (
    <>
      <h1>Export</h1>
      {groups.map(({ group, label, types }) => (
        <section key={label}>
          <h2 class="section-label">{label}</h2>
          <div class="action-tiles">
            {types.map(({ id, icon, name, desc }) => (
              <ActionTile key={id} icon={icon} title={name} text={desc} onClick={() => exportAs(id)} />
            ))}
            {group === 'Graphic' && (
              <ActionTile
                icon="fileImage"
                title="Selection as Picture"
                text="A picture of the selected shapes alone."
                command="exportSelection"
              />
            )}
            {group === 'Other' && (
              <ActionTile
                icon="presentation"
                title="PowerPoint Slides"
                text="Mark parts of your pages as slides, then export them."
                onClick={showSnippets}
              />
            )}
          </div>
        </section>
      ))}
    </>
  );
}
