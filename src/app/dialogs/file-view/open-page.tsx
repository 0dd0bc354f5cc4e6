/*
 * Puts the Browse command above the kept unsaved drawings and the full list of recent files.
 */
import { ActionTile } from './action-tile.tsx';
import { KeptDrawings } from './kept-drawings.tsx';
import { RecentFiles } from './recent-files.tsx';

export function OpenPage() {
  return (
    <>
      <h1>Open</h1>
      <ActionTile icon="open" title="Browse" command="open" />
      <KeptDrawings />
      <RecentFiles />
    </>
  );
}
