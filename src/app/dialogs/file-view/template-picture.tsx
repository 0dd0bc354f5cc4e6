import { useLayoutEffect, useReducer } from 'preact/hooks';
import { clamp } from '../../core/geometry/rect.ts';
import type { Doc, Page, Rect } from '../../core/types/index.ts';
import { todayIso } from '../../lib/days.ts';
import { keepText, keptText } from '../../lib/kept-texts.ts';
import { dayText } from '../../lib/region.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import type { Template } from '../../library/templates/template.ts';
import { exportBounds, pageSvg } from '../../render/page-svg.tsx';
import { Icon } from '../../ui/icon.tsx';
import type { StarterChoice } from './create-from.ts';
import { afterFrame } from './frame-queue.ts';

interface Picture {
  /** SVG markup of the whole page. */
  page: string;
  /** The part of the page that holds what is drawn on it. */
  close: string;
}

/** Null for a drawing that can't be made. */
const pictures = new Map<string, Picture | null>();

function makePicture(template: Template, units: Doc['units'], starter: StarterChoice, key: string): Picture | null {
  try {
    const doc = makeFromTemplate(template, units, starter);
    const [page] = doc.pages;
    const { svg } = pageSvg(doc, page!, { prefix: `tp-${key}-` });
    const whole = svg.slice(svg.indexOf('<svg'));
    const { x, y, w, h } = closeView(page!, exportBounds(doc, page!, { area: 'drawing', margin: 0.4 }));
    return { page: whole, close: `${x} ${y} ${w} ${h}` };
  } catch (error) {
    console.warn(`There is no picture of the template ${key}:`, error);
    return null;
  }
}

/** Some drawings show the month, written as the user writes dates. */
const shelfKey = (key: string) => `${key} ${dayText(`${todayIso().slice(0, 8)}01`)}`;

/** The part of a page, in the page's proportions, that holds the given rectangle. */
function closeView(page: Page, around: Rect): Rect {
  const scale = Math.min(1, Math.max(around.w / page.w, around.h / page.h));
  const w = page.w * scale;
  const h = page.h * scale;
  const x = clamp(around.x + (around.w - w) / 2, 0, page.w - w);
  const y = clamp(around.y + (around.h - h) / 2, 0, page.h - h);
  return { x, y, w, h };
}

interface Props {
  template: Template;
  units: Doc['units'];
  starter: StarterChoice;
  /** A small picture, that shows the drawing rather than the page. */
  close?: boolean;
}

/** The first page that the template would make. An empty sheet stands in its place until there is time to draw it. */
export function TemplatePicture({ template, units, starter, close }: Props) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const key = `${template.id}-${starter}-${units}`;
  const picture = pictures.get(key);
  useLayoutEffect(() => {
    if (pictures.has(key)) return;
    let isGone = false;
    let leaveQueue = () => {};
    const show = (picture: Picture | null) => {
      pictures.set(key, picture);
      redraw(undefined);
    };
    const make = () => {
      const picture = pictures.get(key) ?? makePicture(template, units, starter, key);
      show(picture);
      if (picture) keepText(shelfKey(key), JSON.stringify(picture));
    };
    keptText(shelfKey(key)).then(kept => {
      if (isGone) return;
      if (kept) show(JSON.parse(kept));
      else leaveQueue = afterFrame(make);
    });
    return () => {
      isGone = true;
      leaveQueue();
    };
  }, [key]);
  if (picture === null) return <Icon name="file" size={40} />;
  const whole = picture?.page ?? '';
  const markup = close ? whole.replace(/viewBox="[^"]*"/, `viewBox="${picture?.close}"`) : whole;
  /** How many inches of the page are seen. */
  const across = /viewBox="\S+ \S+ ([\d.]+)/.exec(markup)?.[1] ?? 11;
  const ratio = template.landscape === false ? 8.5 / 11 : 11 / 8.5;
  return (
    <span
      class="paper-sheet"
      aria-hidden="true"
      style={{ '--ratio': ratio, '--across': across }}
      dangerouslySetInnerHTML={{ __html: markup }}
    />
  );
}
