import { stencilById } from '../../core/catalogue/catalogue.ts';
import { pipedTemplates } from '../../core/registries/pair-lines.ts';
import { GENERAL_TEMPLATES } from './general.ts';
import { SPECIALTY_TEMPLATES } from './specialties.ts';
import { SUBJECT_TEMPLATES } from './subjects.ts';
import { startersOf, type Template } from './template.ts';

/** The categories of the gallery in order. "Featured" gathers the featured templates of all others. */
export const TEMPLATE_CATEGORIES: readonly string[] = [
  'Featured',
  'General',
  'Flowchart',
  'Business',
  'Schedule',
  'Network',
  'Software and Database',
  'Maps and Floor Plans',
  'Engineering',
];

/** All templates in the order of the gallery; the first is the blank drawing. Only `addTemplates` adds to them. */
export const TEMPLATES: Template[] = [];

/** Appends templates; one whose id is taken is left out. */
export function addTemplates(templates: readonly Template[]): void {
  for (const template of templates) if (!TEMPLATES.some(({ id }) => id === template.id)) TEMPLATES.push(template);
}

addTemplates([...GENERAL_TEMPLATES, ...SUBJECT_TEMPLATES, ...SPECIALTY_TEMPLATES]);

for (const id of ['pid', 'pfd', 'fluidPower', 'plumbingPlan', 'hvacPlan', 'electricalPlan']) pipedTemplates.add(id);

/** The template with an id; the blank drawing for an id that none has. */
export function templateById(id: string): Template {
  return TEMPLATES.find(template => template.id === id) ?? TEMPLATES[0]!;
}

/** The templates whose own shapes are there and whose starter drawing can be made, and the blank one, in the order of the gallery. */
export const offeredTemplates = (): Template[] =>
  TEMPLATES.filter((template, i) => stencilById(template.stencils[0]!) && (startersOf(template).length > 0 || i === 0));
