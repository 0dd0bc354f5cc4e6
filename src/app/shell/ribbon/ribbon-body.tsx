import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { type GroupForm, RibbonGroupView } from './ribbon-group.tsx';
import type { RibbonTab } from './ribbon-tab.ts';

/*
 * A tab that is too wide shrinks in steps. The first steps take columns from its galleries, the next ones make its
 * groups compact, one by one from the last, and the ones after that collapse them in the same order.
 */
const GALLERY_STEPS = 3;

/** The form of a group, counted from 0, after some steps. */
function groupForm(step: number, groups: number, index: number): GroupForm {
  const further = Math.max(0, step - GALLERY_STEPS);
  if (further >= 2 * groups - index) return 'collapsed';
  return further >= groups - index ? 'compact' : 'normal';
}

/** Pixels by which the content may be too wide. */
const TOLERANCE = 2;

/** How wide a tab is after each step, as far as it was ever shown so, in pixels. */
let widths = new WeakMap<RibbonTab, number[]>();

/** The room that the last shown tab had. */
let room = 0;

/** The first step after which the tab fits; the first untried one when none of the known does. */
function firstFitting(tab: RibbonTab): number {
  const known = widths.get(tab) ?? [];
  const found = known.findIndex(width => width <= room + TOLERANCE);
  return Math.min(found < 0 ? known.length : found, GALLERY_STEPS + 2 * tab.groups.length);
}

/** The groups of a tab, as many steps shrunk as the window asks for. */
export function RibbonBody({ tab }: { tab: RibbonTab }) {
  const body = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [step, setStep] = useState(() => firstFitting(tab));
  const [fonts, setFonts] = useState(0);

  const shrink = () => {
    room = body.current!.clientWidth;
    setStep(firstFitting(tab));
  };
  // Each try draws again before anything is painted.
  useLayoutEffect(() => {
    const known = widths.get(tab) ?? [];
    known[step] = content.current!.offsetWidth;
    widths.set(tab, known);
    shrink();
  }, [step, fonts]);
  useLayoutEffect(() => {
    const observer = new ResizeObserver(shrink);
    observer.observe(body.current!);
    const measureAgain = ({ fontfaces }: FontFaceSetLoadEvent) => {
      const { fontFamily } = getComputedStyle(body.current!);
      if (!fontfaces.some(({ family }) => fontFamily.includes(family))) return;
      widths = new WeakMap();
      setStep(0);
      setFonts(count => count + 1);
    };
    document.fonts.addEventListener('loadingdone', measureAgain);
    return () => {
      observer.disconnect();
      document.fonts.removeEventListener('loadingdone', measureAgain);
    };
  }, []);

  const { id, label, groups } = tab;
  return (
    <div ref={body} class="rb-body" role="tabpanel" aria-label={`${label} tab`} data-tab={id}>
      <div ref={content} class="rb-groups">
        {groups.map((group, index) => (
          <RibbonGroupView
            key={group.id}
            group={group}
            form={groupForm(step, groups.length, index)}
            cut={Math.min(step, GALLERY_STEPS)}
          />
        ))}
      </div>
    </div>
  );
}
