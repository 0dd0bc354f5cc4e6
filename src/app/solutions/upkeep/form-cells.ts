import { typedData } from '../../core/cells/typed-data.ts';
import { cellRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Shape } from '../../core/types/index.ts';

/** What is typed in a field of a title block is the shape data that the field shows; its title is the shape's text. */
function fieldsOf(form: Shape) {
  if (!form.data?.length) return undefined;
  const items = shapeGeometry(store.doc, form).extra?.items;
  if (!items?.some(({ field }) => field !== undefined)) return undefined;
  const write = (shape: Shape, cell: number, text: string) => {
    const field = shape.data?.find(({ key }) => key === items[cell]?.field);
    if (field) field.value = typedData(field, text.trim());
  };
  return { write };
}

cellRules.push(fieldsOf);
