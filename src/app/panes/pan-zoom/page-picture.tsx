import { useEffect, useRef, useState } from 'preact/hooks';
import { DrawnPage } from '../../canvas/view/drawn-page.tsx';
import type { PageView } from '../../canvas/view/item.ts';
import { EVERYWHERE } from '../../canvas/view/reach.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { backPages } from '../../render/back-pages.ts';

/** A page with more top-level shapes is pictured anew only when nothing has changed for a moment. */
const SMALL_PAGE = 300;
const REST = 250;

/** The document to picture: at once while the page is small. */
function useRestingDoc(isSmall: boolean): Doc {
  const doc = useStoreValue(store => store.renderDoc);
  const [resting, setResting] = useState(doc);
  useEffect(() => {
    if (isSmall) return;
    const timer = setTimeout(() => setResting(doc), REST);
    return () => clearTimeout(timer);
  }, [doc, isSmall]);
  return isSmall ? doc : resting;
}

/** The shapes of a page. */
function Shapes(view: PageView & { prefix: string }) {
  const drawn = useRef<DrawnPage | null>(null);
  drawn.current ??= new DrawnPage(view.prefix);
  drawn.current.update(view);
  const { still, shift } = drawn.current;
  return <g transform={`translate(${shift.x * PPI} ${shift.y * PPI})`}>{still}</g>;
}

/** The current page in small, with what lies behind it. */
export function PagePicture() {
  const pageId = useStoreValue(store => store.page.id);
  const fileName = useStoreValue(store => store.fileName);
  const doc = useRestingDoc(useStoreValue(store => store.page.root.length <= SMALL_PAGE));
  const page = doc.pages.find(({ id }) => id === pageId);
  if (!page) return null;
  const [w, h] = [page.w * PPI, page.h * PPI];
  return (
    <svg viewBox={`0 0 ${w} ${h}`} aria-hidden="true">
      <rect width={w} height={h} fill={resolveColor(page.fill || '#ffffff', themeOf(doc, page))} />
      {[...backPages(doc, page), page].map(one => (
        <Shapes key={one.id} prefix={`pz-${one.id}-`} page={one} doc={doc} fileName={fileName} near={EVERYWHERE} />
      ))}
    </svg>
  );
}
