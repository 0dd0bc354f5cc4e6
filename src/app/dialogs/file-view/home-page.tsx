/*
 * Builds the start page of the file view: a greeting, kept unsaved drawings, a short row of
 * featured templates and the recent files. A picked template goes to the caller through `pick`,
 * while "More templates" moves to the full gallery by setting `backstage` in the store.
 */
import { useMemo } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { offeredTemplates } from '../../library/templates/catalogue.ts';
import { Icon } from '../../ui/icon.tsx';
import { KeptDrawings } from './kept-drawings.tsx';
import { RecentFiles } from './recent-files.tsx';
import { type PickTemplate, TemplateTile } from './template-tile.tsx';

const FEATURED = 7;

/**
 * Takes an hour from 0 to 23: 11 still gives the morning text, 12 the afternoon one and 18 the
 * evening one.
 */
export function greeting(hour: number): string {
  return hour < 12 ? 'Good morning' : hour < 18 ? 'Good afternoon' : 'Good evening';
}

export function HomePage({ pick }: { pick: PickTemplate }) {
  const welcome = useMemo(() => greeting(new Date().getHours()), []);
  // Filtering comes before cutting, so the row holds the first seven featured templates in
  // catalogue order, or fewer when there are fewer.
  const featured = offeredTemplates()
    .filter(template => template.featured)
    .slice(0, FEATURED);
  return (
    <>
      <h1>{welcome}</h1>
      <KeptDrawings />
      <div class="template-row">
        {featured.map(template => (
          <TemplateTile key={template.id} template={template} pick={pick} />
        ))}
      </div>
      <button type="button" class="text-link more-templates" onClick={() => store.set('backstage', 'new')}>
        More templates <Icon name="chevronRight" size={12} />
      </button>
      <RecentFiles compact />
    </>
  );
}
