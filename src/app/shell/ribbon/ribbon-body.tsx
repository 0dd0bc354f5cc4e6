import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { clamp } from '../../core/geometry/rect.ts';
import { keepChoice, readChoice } from '../../lib/local-choices.ts';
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

/** Where the steps are kept after which the tabs fitted last, by tab: a new window tries those first. */
const KEPT = 'orvandel.ribbonSteps';

const keptSteps = () => Object(readChoice(KEPT)) as Record<string, unknown>;

/** The first step after which the tab fits, or one to be tried on the way there. */
function nextStep({ id, groups }: RibbonTab, known: readonly number[] | undefined): number {
  const last = GALLERY_STEPS + 2 * groups.length;
  if (!known) return clamp(Math.round(Number(keptSteps()[id])) || 0, 0, last);
  const fitting = known.findIndex(width => width <= room + TOLERANCE);
  if (fitting < 0) return Math.min(known.length, last);
  return fitting > 0 && known[fitting - 1] === undefined ? fitting - 1 : fitting;
}

/** The groups of a tab, as many steps shrunk as the window asks for; `over` lays them over what is below. */
export function RibbonBody({ tab, over = false }: { tab: RibbonTab; over?: boolean }) {
  const body = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [step, setStep] = useState(() => nextStep(tab, widths.get(tab)));
  const [fonts, setFonts] = useState(0);

  const shrink = () => {
    room = body.current!.clientWidth;
    const next = nextStep(tab, widths.get(tab));
    setStep(next);
    if (next === step && keptSteps()[tab.id] !== step) keepChoice(KEPT, { ...keptSteps(), [tab.id]: step });
  };
  const latest = useRef(shrink);
  latest.current = shrink;
  // Each try draws again before anything is painted.
  useLayoutEffect(() => {
    const known = widths.get(tab) ?? [];
    known[step] = content.current!.offsetWidth;
    widths.set(tab, known);
    shrink();
  }, [tab, step, fonts]);
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => latest.current());
    observer.observe(body.current!);
    const measureAgain = ({ fontfaces }: FontFaceSetLoadEvent) => {
      const { fontFamily } = getComputedStyle(body.current!);
      if (!fontfaces.some(({ family }) => fontFamily.includes(family))) return;
      widths = new WeakMap();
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
    <div ref={body} class={over ? 'rb-body over' : 'rb-body'} role="tabpanel" aria-label={`${label} tab`} data-tab={id}>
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
