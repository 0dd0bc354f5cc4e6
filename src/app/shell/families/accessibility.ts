/*
 * Walks the shape tree of the foreground pages and gathers what could shut some readers out:
 * pictures and shapes without words, faint text, default page names and a reading order that
 * zigzags. The helpers return a message or undefined, and what they report becomes an entry with
 * an id built from page, shape and rule. That id is what the document's ignore list is matched
 * against. The command stores the result, opens the issues pane and sums up in a toast.
 */
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { shapesInReadingOrder } from '../../core/pages/reading-order.ts';
import type { Issue } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { LEAST_CONTRAST } from '../../core/style/readable-ink.ts';
import { ownWords } from '../../core/style/spoken-name.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { contrast, isHexColor } from '../../lib/color.ts';
import { groundOfLetters } from '../../render/ground-at.ts';
import { styleOverBackground } from '../../render/over-background.ts';
import { def } from '../../ui/commands.ts';

/**
 * The id holds no running number, so a finding keeps it from one check to the next and stays
 * ignored: contrast on shape s3 of page p1 gives "p1:s3:contrast", a page-wide finding
 * "p1::pageName". A changed rule name would bring ignored issues back.
 */
const issue = (page: Page, shape: Shape | undefined, rule: string, text: string): Issue => ({
  id: `${page.id}:${shape?.id ?? ''}:${rule}`,
  page: page.id,
  ...(shape && { shape: shape.id }),
  rule,
  text,
  ruleSet: 'accessibility',
});

/** What is missing for people who can't see the shape. */
function missingText(doc: Doc, page: Page, shape: Shape): string | undefined {
  if (ownWords(doc, page, shape)) return undefined;
  // Pictures are reported whether or not they have a master; the exemptions below don't reach
  // them.
  if (shape.image || shape.kind === 'image') return 'Picture is missing alternative text.';
  const speaksForItself = isScenery(shape) || shape.cont || shape.kind === 'group';
  // A shape drawn without a master is never reported here, however wordless it is.
  return shape.master && !speaksForItself ? 'Shape has no text and no alternative text.' : undefined;
}

/** Points from which on text is large enough to be read with less contrast. */
const LARGE_TEXT = 18;

function lowContrast(doc: Doc, page: Page, shape: Shape): string | undefined {
  if (!plainTextOf(shape).trim()) return undefined;
  const theme = themeOf(doc, page);
  const { char } = styleOverBackground({ doc, page, theme }, shape, effectiveStyle(doc, shape, theme));
  // Text without a size of its own counts as 12 points, so it is held to the full contrast.
  if ((char.size ?? 12) >= LARGE_TEXT) return undefined;
  const [text, ground = ''] = [resolveColor(char.color, theme), groundOfLetters(doc, page, shape)];
  // The ratio can be computed only from two hex colors; with anything else the shape passes
  // without an issue.
  if (!isHexColor(text) || !isHexColor(ground)) return undefined;
  const ratio = contrast(text, ground);
  if (ratio >= LEAST_CONTRAST) return undefined;
  return `Text contrast is low (${ratio.toFixed(1)}:1). Aim for at least ${LEAST_CONTRAST}:1.`;
}

/** Inches by which the next shape may lie before the last one without being out of order. */
const SLACK = 0.25;

/** Whether the order in which shapes are read leads back and forth over the page. */
function jumpsAround(page: Page): boolean {
  const boxes = shapesInReadingOrder(page)
    .map(id => page.shapes[id]!)
    .filter(shape => shape.kind !== 'line' && plainTextOf(shape).trim())
    .map(shape => shapeBounds(page, shape));
  if (boxes.length < 4) return false;
  // As the list starts at the second box, index i in the full list is the box read just before
  // this one.
  const jumps = boxes.slice(1).filter(({ x, y, h }, i) => {
    const last = boxes[i]!;
    // The middle of the next box has to lie above the top of the last. With the last at y 3, a box
    // at y 1 and 1 high has its middle at 1.5, less than 2.75, and counts as a jump.
    const isAbove = y + h / 2 < last.y - SLACK;
    const isBefore = Math.abs(y - last.y) <= SLACK && x < last.x - SLACK;
    return isAbove || isBefore;
  });
  // Four boxes make three steps, and two of them must be jumps (2 > 1.33); with six boxes two are
  // still accepted and three are not.
  return jumps.length > boxes.length / 3;
}

/** The issues of shapes and of what is grouped in them, which a group or a master with words of its own speaks for. */
function shapeIssues(doc: Doc, page: Page, ids: readonly string[], isSpokenFor = false): Issue[] {
  return ids.flatMap(id => {
    const shape = page.shapes[id];
    // Returning here also leaves out everything grouped in the skipped shape.
    if (!shape || shape.kind === 'line' || !takesPart(page, shape)) return [];
    // Being spoken for silences only the missing text; contrast is still checked at every depth,
    // since the letters are seen either way.
    const missing = isSpokenFor ? undefined : missingText(doc, page, shape);
    const low = lowContrast(doc, page, shape);
    const speaks = isSpokenFor || shape.master !== undefined || Boolean(shape.alt?.title || shape.alt?.desc);
    return [
      ...(missing ? [issue(page, shape, 'altText', missing)] : []),
      ...(low ? [issue(page, shape, 'contrast', low)] : []),
      ...shapeIssues(doc, page, shape.children ?? [], speaks),
    ];
  });
}

/** What people with disabilities could have trouble with, except what the user has chosen to ignore. */
export function accessibilityIssues(doc: Doc): Issue[] {
  const pages = doc.pages.filter(isForeground);
  const issues: Issue[] = [];
  for (const page of pages) {
    // A lone foreground page may keep its default name, as there is no other to confuse it with.
    if (pages.length > 1 && /^Page-\d+$/.test(page.name)) {
      const text = `Page "${page.name}" has a default name. Give pages meaningful names.`;
      issues.push(issue(page, undefined, 'pageName', text));
    }
    issues.push(...shapeIssues(doc, page, page.root));
  }
  for (const page of pages.filter(jumpsAround)) {
    const text =
      `The reading order of page "${page.name}" jumps around the page. ` +
      'Check it in View > Task Panes > Diagram Navigation.';
    issues.push(issue(page, undefined, 'readingOrder', text));
  }
  const ignored = doc.validation?.ignored ?? [];
  return issues.filter(({ id }) => !ignored.includes(id));
}

def('checkAccessibility', {
  label: 'Check Accessibility',
  icon: 'accessibility',
  run: () => {
    const issues = accessibilityIssues(store.doc);
    store.issues = issues;
    store.setPane('issues', true);
    const { length } = issues;
    store.showToast(
      length
        ? `The accessibility check found ${length} issue${length === 1 ? '' : 's'}.`
        : 'No accessibility issues found.',
    );
  },
});
