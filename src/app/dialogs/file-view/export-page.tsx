import { ActionTile } from './action-tile.tsx';

export function ExportPage() {
  return (
    <>
      <h1>Export</h1>
      <h2 class="section-label">Drawing File Types</h2>
      <div class="action-tiles">
        <ActionTile
          icon="file"
          title="Orvandel Drawing"
          text="Keeps everything exactly as you made it."
          command="saveAs"
          arg="orvandel"
        />
        <ActionTile
          icon="fileImage"
          title="Visio Drawing"
          text="Opens in Microsoft Visio 2013 and later."
          command="saveAs"
          arg="vsdx"
        />
      </div>
    </>
  );
}
