import { store } from '../../../core/store/store.ts';
import type { Shape } from '../../../core/types/index.ts';
import { editSelected, someSelected } from '../../../solutions/edit-selected.ts';
import { def } from '../../../ui/commands.ts';
import { hasType } from '../current.ts';
import { INTERVAL_TYPES, isTimeline, isTimelineMarker, MILESTONE_TYPES, TIMELINE_TYPES } from '../record.ts';

/** The type that an item of a timeline shows. */
export const typeOfItem = (shape: Shape): number =>
  Number((isTimeline(shape) ? shape.sol!.timeline!.style : shape.geom?.t === 'gen' && shape.geom.p?.style) || 0);

const MOST = MILESTONE_TYPES.length - 1;

def('timelineType', {
  label: 'Type',
  icon: 'timeline',
  search: 'timeline milestone interval',
  needs: 'choice',
  enabled: () => someSelected(hasType),
  run: (type?: unknown) => {
    if (typeof type !== 'number' || !Number.isInteger(type) || type < 0 || type > MOST) return;
    editSelected('Change Type', hasType, shape => {
      const { sol, geom } = shape;
      if (sol!.timeline) {
        if (type < TIMELINE_TYPES.length) sol!.timeline.style = type;
      } else if (geom?.t === 'gen') {
        const most = sol!.kind === 'interval' ? INTERVAL_TYPES.length - 1 : MOST;
        geom.p = { ...geom.p, style: Math.min(type, most) };
      }
    });
  },
});

def('timelineDateFormat', {
  label: 'Date Format',
  icon: 'calendar',
  needs: 'argument',
  enabled: () => someSelected(hasType),
  run: (format?: unknown) => {
    if (typeof format !== 'string' || !/^[a-z]{1,6}$/.test(format)) return;
    editSelected('Date Format', hasType, ({ sol }) => {
      if (sol!.timeline) sol!.timeline.endFmt = format;
      else sol!.fmt = format;
    });
  },
});

const showsDate = ({ sol }: Shape): boolean => sol?.showDate !== false;

def('timelineShowDate', {
  label: 'Show Date',
  icon: 'calendar',
  search: 'timeline milestone interval',
  enabled: () => someSelected(isTimelineMarker),
  checked: () => store.selShapes.some(shape => isTimelineMarker(shape) && showsDate(shape)),
  run: () => {
    const first = store.selShapes.find(isTimelineMarker);
    if (!first) return;
    const showDate = !showsDate(first);
    editSelected('Show Date', isTimelineMarker, ({ sol }) => {
      sol!.showDate = showDate;
    });
  },
});
