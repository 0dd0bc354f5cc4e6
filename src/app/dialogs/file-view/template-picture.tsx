import { useLayoutEffect, useReducer } from 'preact/hooks';
import type { Doc } from '../../core/types/index.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import type { Template } from '../../library/templates/template.ts';
import { pageSvg } from '../../render/page-svg.tsx';
import { Icon } from '../../ui/icon.tsx';
import type { StarterChoice } from './create-from.ts';
import { afterFrame } from './frame-queue.ts';

/** The SVG markup of first pages; empty for a drawing that can't be made. */
const pictures = new Map<string, string>();

function makePicture(template: Template, units: Doc['units'], starter: StarterChoice, key: string): string {
  try {
    const doc = makeFromTemplate(template, units, starter);
    const { svg } = pageSvg(doc, doc.pages[0]!, { prefix: `tp-${key}-` });
    return svg.slice(svg.indexOf('<svg'));
  } catch (error) {
    console.warn(`There is no picture of the template ${key}:`, error);
    return '';
  }
}

interface Props {
  template: Template;
  units: Doc['units'];
  starter: StarterChoice;
}

/** The first page that the template would make. An empty sheet stands in its place until there is time to draw it. */
export function TemplatePicture({ template, units, starter }: Props) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const key = `${template.id}-${starter}-${units}`;
  const picture = pictures.get(key);
  useLayoutEffect(() => {
    if (pictures.has(key)) return;
    return afterFrame(() => {
      if (!pictures.has(key)) pictures.set(key, makePicture(template, units, starter, key));
      redraw(undefined);
    });
  }, [key]);
  if (picture === '') return <Icon name="file" size={40} />;
  const sheet = template.landscape === false ? 'sheet upright' : 'sheet';
  return <span class={sheet} aria-hidden="true" dangerouslySetInnerHTML={{ __html: picture ?? '' }} />;
}
