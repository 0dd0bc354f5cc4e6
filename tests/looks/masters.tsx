// The preview of every built-in master, as galleries and the Shapes window show it.
import { render } from 'preact';
import { allStencils } from '../../src/app/core/catalogue/catalogue.ts';
import { newDoc } from '../../src/app/core/model/create.ts';
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import { themeOf } from '../../src/app/core/theme/resolve.ts';
import '../../src/app/generators/index.ts';
import '../../src/app/library/stencils/index.ts';
import { masterPreview } from '../../src/app/render/master-preview.tsx';

await loadFonts();
/**
 * An empty drawing that only supplies the theme and the context for the previews.
 */
const doc = newDoc();
const theme = themeOf(doc);
/**
 * `||` instead of `??`, so a missing size, zero and text that is no number all become 40.
 */
const size = Number(new URLSearchParams(location.search).get('size')) || 40;
/**
 * The clock starts after the fonts have loaded. Up to the title it covers making the previews and
 * putting them into the document, but not the painting that follows.
 */
const started = performance.now();
render(
  <div style={{ font: '9px sans-serif', color: '#666' }}>
    {allStencils().map(stencil => (
      <div
        key={stencil.id}
        style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', borderBottom: '1px solid #ddd' }}
      >
        <span style={{ width: 90 }}>{stencil.name}</span>
        {stencil.masters.map(master => (
          <span key={master.id} title={master.id} style={{ margin: 4 }}>
            {masterPreview(doc, theme, master, size)}
          </span>
        ))}
      </div>
    ))}
  </div>,
  document.body,
);
document.title = `Ready after ${Math.round(performance.now() - started)} ms`;
