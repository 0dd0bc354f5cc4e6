/*
 * Registers the web page export on import: it asks for options if there are none yet, and opens
 * the saved file on request where a bridge exists.
 */
import { bridge } from '../../lib/bridge.ts';
import { baseName } from '../../ui/selection.ts';
import { chosenPages } from '../export/chosen-pages.ts';
import { registerExport } from '../export/export-types.ts';
import { webPage } from './web-page.ts';

registerExport('html', {
  asks: ({ web }) => (web ? undefined : { dialog: 'webOptions' }),
  write: ({ doc, options: { web } }) => webPage(doc, web?.title || doc.props.title || baseName(), web),
  shows: ({ doc, options: { web = {} } }) => chosenPages(doc, web),
  saved: (path, { options: { web } }) => {
    if (web?.open) bridge?.openPath(path);
  },
});
