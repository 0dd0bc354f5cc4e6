/*
 * Offers templates to start a drawing from, either the catalogue's or the user's own. The gallery
 * holds the chosen category and the search text, and on each render `galleryOf` turns the two into
 * the list of tiles. A search looks through the whole catalogue and sets the category aside until
 * it is cleared.
 */
import { useState } from 'preact/hooks';
import { counted } from '../../lib/counted.ts';
import { holdsWords, searchWords } from '../../lib/search-words.ts';
import { offeredTemplates, TEMPLATE_CATEGORIES } from '../../library/templates/catalogue.ts';
import type { Template } from '../../library/templates/template.ts';
import { TabStrip } from '../../ui/form-controls.tsx';
import { PersonalTemplates } from './personal-templates.tsx';
import { SearchField } from './search-field.tsx';
import { type PickTemplate, TemplateTile } from './template-tile.tsx';

const FEATURED = 'Featured';

/**
 * The templates of a category, or those that hold the searched words when there are any: first those that are called so, then
 * those that one makes such things with.
 */
export function galleryOf(templates: readonly Template[], category: string, search: string): Template[] {
  if (search.trim()) {
    const words = searchWords(search);
    // Gives the rank of a match: 0 when the name alone holds the words, 1 when the keywords are
    // needed, 2 when description or category are, and -1 for no match.
    const told = ({ name, desc, category, keywords = '' }: Template) =>
      [name, `${name} ${keywords}`, `${name} ${desc} ${category} ${keywords}`].findIndex(text =>
        holdsWords(text.toLowerCase(), words),
      );
    const found = templates.filter(template => told(template) >= 0);
    // Sorting changes only the new array from `filter`, not the catalogue. Templates of equal rank
    // keep their catalogue order.
    return found.sort((a, b) => told(a) - told(b));
  }
  return templates.filter(template => (category === FEATURED ? template.featured : template.category === category));
}

export function NewPage({ pick }: { pick: PickTemplate }) {
  // Switching tabs unmounts the gallery, so its category and search start afresh on return.
  const [kind, setKind] = useState<'featured' | 'personal'>('featured');
  return (
    <>
      <h1>New</h1>
      <TabStrip
        label="Templates"
        tabs={[
          ['featured', 'Featured'],
          ['personal', 'Personal'],
        ]}
        value={kind}
        onChange={setKind}
      />
      {kind === 'featured' ? <Gallery pick={pick} /> : <PersonalTemplates />}
    </>
  );
}

function Gallery({ pick }: { pick: PickTemplate }) {
  const [category, setCategory] = useState(FEATURED);
  const [search, setSearch] = useState('');
  const templates = offeredTemplates();
  // Categories without an offered template get no button; "Featured" stays, since it goes by a
  // flag and not by a category name.
  const categories = TEMPLATE_CATEGORIES.filter(
    name => name === FEATURED || templates.some(template => template.category === name),
  );
  const found = galleryOf(templates, category, search);
  return (
    <>
      <SearchField
        value={search}
        onChange={setSearch}
        placeholder="Search for templates"
        found={counted(found.length, 'template')}
      />
      <div class="category-row">
        {categories.map(name => (
          <button
            type="button"
            key={name}
            aria-pressed={name === category && !search}
            onClick={() => {
              // The search must be cleared too, as it would otherwise outrank the category just
              // chosen.
              setCategory(name);
              setSearch('');
            }}
          >
            {name}
          </button>
        ))}
      </div>
      <div class="template-gallery">
        {found.map(template => (
          <TemplateTile key={template.id} template={template} pick={pick} />
        ))}
      </div>
      {found.length === 0 && <p class="muted">No templates match "{search}".</p>}
    </>
  );
}
