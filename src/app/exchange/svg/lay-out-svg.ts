/** The place of an element that the web engine lays out and nobody sees; no style of the window reaches it. */
const UNSEEN_PLACE = {
  all: 'initial',
  display: 'block',
  position: 'fixed',
  left: '-100000px',
  top: '0',
  width: '1px',
  height: '1px',
  overflow: 'hidden',
};

/**
 * Lays out a drawing unseen, apart from the window's own styles, as large as it is to be shown: texts are measured in
 * that size. Gives what takes it away again.
 */
export function layOutSvg(root: SVGSVGElement, { w, h }: { w: number; h: number }): () => void {
  for (const [name, inches] of Object.entries({ width: w, height: h }))
    root.style.setProperty(name, `${inches * 96}px`, 'important');
  // It is to lie on white paper, even where the system is dark.
  root.style.setProperty('color-scheme', 'only light', 'important');
  const host = document.createElement('div');
  for (const [name, value] of Object.entries(UNSEEN_PLACE)) host.style.setProperty(name, value, 'important');
  host.attachShadow({ mode: 'closed' }).append(root);
  document.body.append(host);
  return () => host.remove();
}
