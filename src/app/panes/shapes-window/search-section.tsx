/*
 * Turns typed words into a list of matching masters. The text belongs to the parent: each input
 * goes out through onChange and comes back as a prop, and the search runs again when the text, a
 * search setting, the drawing's masters or the user's stencils change. Of what is found, a limited
 * part goes to MasterList, while the notes and the spoken status count everything found.
 */
import { useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { searchMasters } from '../../core/catalogue/search.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Doc, Master } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { userStencils } from '../../library/user-stencils/user-stencil.ts';
import { fieldKeyGuard } from '../../ui/field-keys.ts';
import { Icon } from '../../ui/icon.tsx';
import { MasterList } from './master-list.tsx';

/**
 * Bounds the search itself, so the number in the status line cannot be relied on as a total once
 * it reaches 2000.
 */
const MOST_FOUND = 2000;
const USUALLY_SHOWN = 120;

export interface SearchSectionProps {
  text: string;
  onChange: (text: string) => void;
  /** Another number brings the keys to the text. */
  visit: number;
}

/** The drawing's own masters; copies of built-in ones are found there. */
const drawnMasters = (masters: Doc['masters']): Master[] =>
  Object.values(masters).filter(({ id }) => !builtinMaster(id));

/** Finds masters by their words: built-in ones, those of My Shapes and the drawing's own. */
export function SearchSection({ text, onChange, visit }: SearchSectionProps) {
  const field = useRef<HTMLInputElement>(null);
  // The next words take the place of the last ones.
  useLayoutEffect(() => {
    // Also runs on mount, so switching to the search puts the keys here without a click.
    field.current!.focus();
    field.current!.select();
  }, [visit]);
  const any = useStoreValue(store => store.settings.searchAny);
  const sort = useStoreValue(store => store.settings.searchSort);
  // A setting that is no number becomes 0, which turns the warning off rather than comparing with
  // NaN.
  const warnAbove = Number(useStoreValue(store => store.settings.searchWarn)) || 0;
  const masters = useStoreValue(store => store.doc.masters);
  const own = useStoreValue(userStencils);
  const found = useMemo(() => {
    const more = [...own, { name: 'Document Stencil', masters: drawnMasters(masters) }];
    return searchMasters(text, MOST_FOUND, { any, sort, more });
  }, [text, any, sort, masters, own]);
  // The warning limit can raise the number shown but not lower it: 100 still shows 120, while 150
  // shows 150.
  const shown = found.slice(0, Math.max(USUALLY_SHOWN, warnAbove));
  return (
    <>
      <div class="shape-search">
        <Icon name="search" size={14} />
        <input
          ref={field}
          type="text"
          class="field"
          placeholder="Search shapes"
          aria-label="Search shapes"
          spellcheck={false}
          value={text}
          data-testid="shape-search"
          onInput={event => onChange(event.currentTarget.value)}
          onKeyDown={event => {
            fieldKeyGuard(event);
            if (event.key !== 'ArrowDown') return;
            event.preventDefault();
            // Leads from the field into the results; with no results there is no .master and the
            // focus stays where it is.
            field.current!.closest('.shapes-pane')?.querySelector<HTMLElement>('.master')?.focus();
          }}
        />
      </div>
      <span class="sr-only" role="status">
        {text.trim() && `${counted(found.length, 'shape')} found`}
      </span>
      {text.trim() === '' && (
        <p class="search-note">
          Type what you need, such as "server" or "arrow". All built-in stencils, My Shapes and the Document Stencil are
          searched.
        </p>
      )}
      {text.trim() !== '' && shown.length === 0 && (
        <p class="search-note">No shapes match "{text}". Try fewer or more general words.</p>
      )}
      {warnAbove > 0 && found.length > warnAbove && (
        <p class="search-note">More than {warnAbove} shapes match. Type more words to narrow the search.</p>
      )}
      <MasterList masters={shown} source={text} label="Search results" />
    </>
  );
}
