import { takesPart } from '../../core/model/layers.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { componentsOf, groupOf, pidKind, tagOf } from './tags.ts';

/** The components of a page with a tag that another one there has already. The parts of a pipeline share theirs. */
export function doubledTags(page: Page): Shape[] {
  const seen = new Set<string>();
  return componentsOf(page).filter(shape => {
    if (pidKind(shape) === 'line' || tagOf(shape) === '' || !takesPart(page, shape)) return false;
    const key = `${groupOf(shape)} ${tagOf(shape).toLowerCase()}`;
    if (seen.has(key)) return true;
    seen.add(key);
    return false;
  });
}
