/** The regions of the window in the order of F6, outermost element first. */
const REGIONS: readonly { region: string; outer: string }[] = [
  { region: '.file-nav .nav-entry[aria-current]', outer: '.file-nav' },
  { region: '.file-page', outer: '.file-page' },
  { region: '.tellme input', outer: '.tellme' },
  { region: '.rb-tabs .rb-tab.active', outer: '.ribbon' },
  { region: '.shapes-pane', outer: '.shapes-pane' },
  { region: '.canvas', outer: '.canvas' },
  { region: '.task-pane', outer: '.task-pane' },
  { region: '.statusbar', outer: '.statusbar' },
];

const WITHIN = [
  '.master[tabindex="0"]',
  'button:not(:disabled)',
  'input:not(:disabled)',
  'select:not(:disabled)',
  '[tabindex]:not([tabindex="-1"])',
];

const isShown = (element: HTMLElement) => element.getClientRects().length > 0;

function target(region: HTMLElement): HTMLElement | undefined {
  if (region.matches('input, button, .canvas')) return region;
  for (const selector of WITHIN) {
    const found = [...region.querySelectorAll<HTMLElement>(selector)].find(isShown);
    if (found) return found;
  }
  return undefined;
}

/** Frames the drawing for a while: it shows no focus of its own when nothing is selected. */
function frame(canvas: HTMLElement): void {
  const ring = { outline: '3px solid var(--focus)', outlineOffset: '-3px' };
  const shown = canvas.animate([ring, ring], 1500);
  canvas.addEventListener('focusout', () => shown.cancel(), { once: true });
}

/** Moves the focus to the next region of the window, or the one before; gives its selector. */
export function cycleRegion(backwards = false): string | undefined {
  // What lies over the window keeps the focus until it is closed.
  if (document.querySelector('[aria-modal="true"]')) return undefined;
  // Several panes may be open.
  const regions = REGIONS.flatMap(({ region, outer }) =>
    [...document.querySelectorAll<HTMLElement>(region)].filter(isShown).map(element => ({ region, outer, element })),
  );
  const count = regions.length;
  const focus = document.activeElement;
  const at = regions.findIndex(({ outer, element }) => element.closest(outer)?.contains(focus));
  const from = at < 0 && backwards ? count : at;
  for (let step = 1; step <= count; step++) {
    const { region, element } = regions[(from + (backwards ? -step : step) + 2 * count) % count]!;
    const focusable = target(element);
    if (!focusable) continue;
    focusable.focus();
    // The canvas hands it on to the element that listens to typing.
    if (!focusable.contains(document.activeElement)) continue;
    if (region === '.canvas') frame(focusable);
    return region;
  }
  return undefined;
}
