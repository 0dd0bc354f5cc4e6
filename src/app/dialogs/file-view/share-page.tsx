/*
 * Offers ways to pass the drawing on, by email or as a web page. The email tiles give ActionTile a
 * command name, while the web page tile calls exportAs directly. Emailing the drawing itself is
 * offered in any case; the PDF and HTML tiles depend on canExport.
 */
import { exportAs } from '../../exchange/export/export-as.ts';
import { canExport } from '../../exchange/export/export-types.ts';
import { ActionTile } from './action-tile.tsx';

export function SharePage() {
  return (
    <>
      <h1>Share</h1>
      <div class="action-tiles">
        {canExport('pdf') && (
          <ActionTile
            icon="mail"
            title="Email as PDF"
            text="Save a PDF and start an email in your mail app; attach the PDF from the folder that opens."
            command="emailPdf"
          />
        )}
        <ActionTile
          icon="mail"
          title="Email the Drawing"
          text="Save the drawing and start an email; attach it from the folder that opens."
          command="emailDrawing"
        />
        {canExport('html') && (
          <ActionTile
            icon="globe"
            title="Save as Web Page"
            text="A single HTML file anyone can open in a browser, with page tabs and shape data."
            onClick={() => exportAs('html')}
          />
        )}
      </div>
    </>
  );
}
