// Everything that the renderer can draw, on one page; `scripts/drawing-sheet.mjs` takes its picture.
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import { pageSvg } from '../../src/app/render/page-svg.tsx';
import { pagePng } from '../../src/app/render/picture-file.ts';
import { sampleDrawing } from '../../src/app/render/sample-drawing.ts';

await loadFonts();
const { doc } = sampleDrawing(true);
/**
 * Only the presence of `picture` counts, not its value: with it the page shows the PNG, without it
 * the SVG itself.
 */
const asPicture = new URLSearchParams(location.search).has('picture');
document.body.style.margin = '0';
if (asPicture) {
  const image = new Image();
  image.src = URL.createObjectURL(new Blob([await pagePng(doc, doc.pages[0]!)]));
  // An XML declaration has no place inside HTML, so it is cut off the start.
  document.body.append(image);
} else document.body.innerHTML = pageSvg(doc, doc.pages[0]!).svg.replace(/^<\?.*\?>/, '');
document.title = 'Ready';
