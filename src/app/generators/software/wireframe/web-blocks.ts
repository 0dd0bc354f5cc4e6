/*
 * Draws blocks of web pages as simple pictures with sample texts. Each function paints onto the
 * Control it is given, with later shapes covering earlier ones, and returns the area for typed
 * text. Where `hasText` is checked, sample content gives way to what was typed. Many distances are
 * fixed in inches, so these blocks rely on the least sizes in index.ts, below which a block is
 * scaled down as a whole.
 */
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import { textRect } from '../../drawing.ts';
import type { DrawControl } from './control.ts';
import { circle, lineThrough, WF_ACCENT, WF_BORDER, WF_TEXT, WF_WHITE, wfChevron, wfListLines } from './kit.ts';

const { rect, rrect } = PATH_KIT;

/**
 * `as const` keeps `align` a literal type instead of a plain string.
 */
const CENTER = { align: 'center', color: WF_WHITE } as const;

const diagonals = (w: number, h: number) => [...lineThrough([0, 0], [w, h]), ...lineThrough([w, 0], [0, h])];

export const WEB_BLOCKS: Record<string, DrawControl> = {
  video(c) {
    const { w, h } = c;
    // Center of the picture above the control bar, which is 0.25 high.
    const middle = (h - 0.25) / 2;
    c.face(rect(0, 0, w, h));
    c.fill(circle(w / 2, middle, 0.22), '#4a4f57', WF_WHITE, 1);
    // Moved right by a sixth of its size, which brings the triangle's center of gravity onto the
    // center of the circle.
    c.fill(wfChevron(w / 2 + 0.015, middle, 0.09, 'right'), WF_WHITE);
    c.fill(rect(0, h - 0.25, w, 0.25), '#2d323a');
    c.fill(rect(0.35, h - 0.14, w - 0.7, 0.03), '#5c6370');
    c.fill(rect(0.35, h - 0.14, 0.35 * (w - 0.7), 0.03), '#d63b2f');
    c.fill(wfChevron(0.17, h - 0.125, 0.05, 'right'), WF_WHITE);
    return c.below;
  },
  audio(c) {
    const { w, h } = c;
    c.face(rrect(0, 0, w, h, h / 2), undefined, WF_BORDER);
    c.fill(circle(h / 2, h / 2, 0.32 * h), WF_ACCENT);
    c.fill(wfChevron(h / 2 + 0.01, h / 2, 0.12 * h, 'right'), WF_WHITE);
    // This kind has no least size in index.ts, so a box narrower than 1.6 times its height would
    // otherwise give a negative length. At 3 by 0.5 the track is 2.2 long and its colored part
    // 0.88.
    const track = Math.max(0, w - 1.6 * h);
    c.fill(rect(h + 0.05, h / 2 - 0.015, track, 0.03), '#c9ccd2');
    c.fill(rect(h + 0.05, h / 2 - 0.015, 0.4 * track, 0.03), WF_ACCENT);
    return c.below;
  },
  carousel(c) {
    const { w, h } = c;
    const bottom = h - 0.2;
    c.face(rect(0, 0, w, bottom));
    c.stroke(diagonals(w, bottom), '#c9ccd2');
    c.fill([...circle(0.2, bottom / 2, 0.12), ...circle(w - 0.2, bottom / 2, 0.12)], WF_WHITE, WF_BORDER);
    c.fill([...wfChevron(0.19, bottom / 2, 0.05, 'left'), ...wfChevron(w - 0.19, bottom / 2, 0.05, 'right')], WF_TEXT);
    // Four dots 0.12 apart, from 0.18 left of the middle to 0.18 right of it.
    const dot = (i: number) => circle(w / 2 - 0.18 + 0.12 * i, h - 0.08, 0.035);
    c.fill(dot(0), WF_ACCENT);
    // `flatMap` joins the three outlines into one path.
    c.fill([1, 2, 3].flatMap(dot), '#c9ccd2');
    return c.below;
  },
  map(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, WF_BORDER);
    c.fill(rect(0.6 * w, 0.1 * h, 0.25 * w, 0.25 * h), '#cfe0f2');
    const across = lineThrough([0, 0.6 * h], [0.4 * w, 0.55 * h], [0.7 * w, 0.7 * h], [w, 0.65 * h]);
    c.stroke([...across, ...lineThrough([0.3 * w, 0], [0.35 * w, h])], WF_WHITE, 3);
    // Tip of the pin. The pin has a fixed height of 0.3 while the map stretches, so at the least
    // height of 0.7 the tip is at 0.315 and the pin just stays inside.
    const [x, y] = [0.52 * w, 0.45 * h];
    c.fill(
      [
        [0, x, y],
        [2, x - 0.12, y - 0.12, x - 0.12, y - 0.3, x, y - 0.3],
        [2, x + 0.12, y - 0.3, x + 0.12, y - 0.12, x, y],
        [3],
      ],
      '#d63b2f',
    );
    c.fill(circle(x, y - 0.21, 0.035), WF_WHITE);
    return c.below;
  },
  comment(c) {
    const { w, h } = c;
    // Head and shoulders.
    c.fill(circle(0.2, 0.2, 0.17), '#c9d6ea');
    c.fill(circle(0.2, 0.155, 0.055), WF_WHITE);
    c.fill(
      [[0, 0.1, 0.305], [2, 0.1, 0.19, 0.3, 0.19, 0.3, 0.305], [2, 0.25, 0.36, 0.15, 0.36, 0.1, 0.305], [3]],
      WF_WHITE,
    );
    c.face(rrect(0.45, 0, w - 0.45, h, 0.05), undefined, WF_BORDER);
    // At least one line, even in a low box. A height of 0.85 gives floor(0.49 / 0.14) = 3 lines.
    const lines = Math.max(1, Math.floor((h - 0.36) / 0.14));
    c.add(wfListLines(0.55, 0.36, w - 0.7, lines, 0.14));
    return c.title(0.55, 0.04, w - 0.6, 0.2, 'User name', 8);
  },
  hero(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h));
    c.fill(rrect(w / 2 - 0.6, 0.65 * h, 1.2, 0.32, 0.05), WF_ACCENT);
    // Only the supporting text depends on this; the button is drawn in either case.
    if (!c.hasText)
      c.text(0, 0.42 * h, w, 0.25, 'Supporting text for the page', 10, { align: 'center', color: '#c9d1de' });
    c.text(w / 2 - 0.6, 0.65 * h, 1.2, 0.32, 'Get started', 9, { ...CENTER, bold: true });
    return c.title(0, 0.2 * h, w, 0.4, 'Headline', 20, CENTER);
  },
  footer(c) {
    const { w, h } = c;
    const width = (w - 0.6) / 4;
    c.face(rect(0, 0, w, h));
    // Typed text takes the place of all four columns. `textRect` is given the right and lower
    // edges, whereas `c.text` takes a width and a height.
    if (c.hasText) return textRect(0.3, 0, w - 0.3, h);
    for (const [i, text] of ['Company', 'Products', 'Support', 'Follow'].entries()) {
      const x = 0.3 + i * width;
      c.text(x, 0.12, width, 0.2, text, 8, { bold: true, color: WF_WHITE });
      c.add(wfListLines(x, 0.42, width - 0.4, 3, 0.16, '#6b7280'));
    }
    return c.below;
  },
  pricing(c) {
    const { w, h } = c;
    const width = w / 3;
    const plans = [
      ['Basic', '$0'],
      ['Standard', '$9'],
      ['Premium', '$19'],
    ] as const;
    for (const [i, [name, price]] of plans.entries()) {
      const x = i * width;
      const isFeatured = i === 1;
      const center = { align: 'center', bold: true } as const;
      const color = isFeatured ? WF_ACCENT : WF_TEXT;
      // The middle plan uses the full height and the others are 0.1 shorter at both ends, which
      // makes it stand out.
      if (isFeatured) c.fill(rrect(x + 0.05, 0, width - 0.1, h, 0.06), '#eef3fb', WF_ACCENT, 1.25);
      else c.face(rrect(x + 0.05, 0.1, width - 0.1, h - 0.2, 0.06), undefined, WF_BORDER);
      c.text(x + 0.05, 0.25, width - 0.1, 0.22, name, 9, center);
      c.text(x + 0.05, 0.5, width - 0.1, 0.35, price, 18, { ...center, color });
      // The third line lies at 1.05 + 2 * 0.18 = 1.41. At the least height of 2 the button starts
      // at 1.45, right below it.
      c.add(wfListLines(x + 0.25, 1.05, width - 0.5, 3, 0.18));
      c.fill(
        rrect(x + 0.2, h - 0.55, width - 0.4, 0.28, 0.04),
        isFeatured ? WF_ACCENT : '#f7f8fa',
        isFeatured ? '' : WF_BORDER,
      );
    }
    return c.below;
  },
  productTile(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, WF_BORDER);
    c.fill(rect(0.1, 0.1, w - 0.2, 0.55 * h), '#e9ebef');
    // A small picture of hills.
    const [x, y, a] = [w / 2, 0.1 + 0.3 * h, 0.12 * Math.min(w, h)];
    c.stroke(
      [
        ...rrect(x - 1.2 * a, y - a, 2.4 * a, 2 * a, 0.15 * a),
        ...lineThrough([x - 1.2 * a, y + 0.6 * a], [x - 0.4 * a, y - 0.1 * a], [x + 0.2 * a, y + 0.5 * a]),
        ...lineThrough([x, y + 0.3 * a], [x + 0.5 * a, y - 0.2 * a], [x + 1.2 * a, y + 0.5 * a]),
      ],
      '#b8bcc4',
      1,
    );
    // Typed text gets the whole area below the picture, so the sample name and price are both left
    // out.
    if (c.hasText) return textRect(0.1, 0.68 * h, w - 0.1, h - 0.02);
    c.text(0.1, 0.8 * h, w - 0.2, 0.2, '$29.99', 9, { bold: true, color: WF_ACCENT });
    return c.title(0.1, 0.68 * h, w - 0.2, 0.2, 'Product name', 8);
  },
  cookie(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, WF_BORDER);
    c.fill(rrect(w - 1, h / 2 - 0.14, 0.85, 0.28, 0.04), WF_ACCENT);
    c.text(w - 1, h / 2 - 0.14, 0.85, 0.28, 'Accept', 8, CENTER);
    // Ends 0.1 before the button, so that long text wraps beside it.
    return textRect(0.15, 0, w - 1.1, h);
  },
  newsletter(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h));
    c.fill(rect(0.2, h - 0.5, w - 1.4, 0.3), WF_WHITE, WF_BORDER);
    c.text(0.28, h - 0.5, w - 1.5, 0.3, 'Email address', 8, { color: '#9a9a9a' });
    c.fill(rrect(w - 1.1, h - 0.5, 0.9, 0.3, 0.04), WF_ACCENT);
    c.text(w - 1.1, h - 0.5, 0.9, 0.3, 'Subscribe', 8, { ...CENTER, bold: true });
    // Ends 0.05 above the address field.
    return textRect(0.2, 0.05, w - 0.2, h - 0.55);
  },
  adPlaceholder(c) {
    const { w, h } = c;
    c.face(rect(0, 0, w, h), undefined, '#b8bcc4');
    c.stroke(diagonals(w, h), '#dcdfe4');
    // With no area given, `drawControl` uses the whole box for text.
    return undefined;
  },
  chartWidget(c) {
    const { w, h } = c;
    c.fill(rect(0, 0, w, h), WF_WHITE, WF_BORDER);
    // Each bar fills 0.7 of its slot, with 0.15 free on both sides. A width of 1.6 gives slots of
    // 0.2 and bars of 0.14.
    const slot = (w - 0.4) / 6;
    // Keeps 0.2 free below the bars and 0.3 above them for the title. At a height of 1.5 the
    // tallest bar runs from 0.4 to 1.3.
    const room = Math.max(0, h - 0.5);
    const bars = [0.4, 0.7, 0.5, 0.9, 0.6, 0.75].flatMap((part, i) =>
      rect(0.2 + (i + 0.15) * slot, h - 0.2 - part * room, 0.7 * slot, part * room),
    );
    // Here the bars are the face and the box is a plain white fill, the other way round than in
    // blocks whose box is the face.
    c.face(bars);
    return textRect(0.1, 0.03, w - 0.1, 0.25);
  },
};
