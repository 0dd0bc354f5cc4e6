/*
 * Offers the tiles for saving the current drawing in another form. Most of them pass a command
 * name to ActionTile, some with an argument for the format; the last one switches the store's
 * backstage to the export page instead.
 */
import { store } from '../../core/store/store.ts';
import { canExport } from '../../exchange/export/export-types.ts';
import { ActionTile } from './action-tile.tsx';

/**
 * The PNG check decides about the whole tile for more file types, so without PNG the way from here
 * to the export page is gone too.
 */
export function SaveAsPage() {
  return (
    <>
      <h1>Save As</h1>
      <div class="action-tiles">
        <ActionTile
          icon="file"
          title="Orvandel Drawing (*.orvandel)"
          text="Keeps everything exactly as you made it."
          command="saveAs"
          arg="orvandel"
        />
        <ActionTile
          icon="fileImage"
          title="Visio Drawing (*.vsdx)"
          text="Opens in Microsoft Visio 2013 and later."
          command="saveAs"
          arg="vsdx"
        />
        <ActionTile
          icon="fileImage"
          title="Template (*.vstx)"
          text="Start new drawings from this one. Saved to your personal templates, under File > New > Personal."
          command="saveAsTemplate"
        />
        {canExport('pdf') && (
          <ActionTile icon="fileDown" title="PDF (*.pdf)" text="For sharing and printing." command="exportPdf" />
        )}
        {canExport('png') && (
          <ActionTile
            icon="export"
            title="More file types"
            text="Pictures, SVG, a web page and more."
            onClick={() => store.set('backstage', 'export')}
          />
        )}
      </div>
    </>
  );
}
