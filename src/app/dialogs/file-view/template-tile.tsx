/*
 * Shows a template as a button with a small picture and its name, and hands the template to the
 * callback on a click. The picture follows the units in the settings and asks for starter 0.
 */
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Template } from '../../library/templates/template.ts';
import { TemplatePicture } from './template-picture.tsx';

export type PickTemplate = (template: Template) => void;

export function TemplateTile({ template, pick }: { template: Template; pick: PickTemplate }) {
  const units = useStoreValue(store => store.settings.units);
  return (
    <button type="button" class="template-tile" title={template.desc} onClick={() => pick(template)}>
      <span class="tile-picture">
        <TemplatePicture template={template} units={units} starter={0} close />
      </span>
      <span class="tile-name">{template.name}</span>
    </button>
  );
}
