/*
 * Makes the calendars, the events to lay on them, the moon phases and the small pictures. The
 * calendars are drawn by generators and start from `usualWeek()`, while events are plain
 * rectangles with a text. Moon phases and pictures come from the two tables, `PHASES` and
 * `PICTURES`, whose entries are turned into masters when `calendars` runs.
 */
import { genGeom, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { CharStyle, Master, QuickStyle, Style } from '../../../core/types/index.ts';
import { usualWeek } from '../../../generators/business/calendar-layout.ts';
import { iconMasters } from '../icon-master.ts';
import { iconStyle, textBelow } from '../master-parts.ts';

/** `char` is for a text that takes the place of the calendar's own title. */
const calendar = (key: string, name: string, generator: string, w: number, h: number, char: CharStyle): Master =>
  makeMaster(`cal.${key}`, name, genGeom(generator), w, h, {
    kw: `calendar ${name.toLowerCase()}`,
    quick: { c: 0, s: 3 },
    style: { char: { bold: true, ...char } },
    beh: { noAutoConnect: true },
    sol: { cal: usualWeek() },
  });

/**
 * The height is fixed at 0.2. A given `style` is spread over the default one key by key, so its
 * `char` replaces the default `char` as a whole: that is why Appointment says size 7 again beside
 * its color.
 */
const event = (key: string, name: string, text: string, w: number, quick: QuickStyle, style?: Style): Master =>
  makeMaster(`cal.${key}`, name, presetGeom('rect'), w, 0.2, {
    kw: `calendar event ${name.toLowerCase()}`,
    text,
    quick,
    style: { char: { size: 7 }, ...style },
  });

/**
 * The order is part of the data: the index becomes both the phase that is drawn and the end of the
 * id, so Full Moon is phase 4 and `cal.moon4`. An entry put in between would shift the ids after
 * it.
 */
const PHASES = [
  'New Moon',
  'Waxing Crescent',
  'First Quarter',
  'Waxing Gibbous',
  'Full Moon',
  'Waning Gibbous',
  'Last Quarter',
  'Waning Crescent',
];

/**
 * Called straight by `PHASES.map`, so the parameters must stay in the order name, index.
 */
const moon = (name: string, phase: number): Master =>
  makeMaster(`cal.moon${phase}`, name, genGeom('moonPhase', { phase }), 0.35, 0.35, {
    kw: `calendar moon phase ${name.toLowerCase()}`,
    style: { char: { size: 7, color: '@dk1' } },
    beh: { keepAspect: true },
  });

/** The names of the pictures by the names of their icons. */
const PICTURES = {
  Cake: 'Birthday',
  Gift: 'Gift',
  PartyPopper: 'Party',
  Heart: 'Anniversary',
  Star: 'Important',
  Flag: 'Deadline',
  Briefcase: 'Meeting',
  Presentation: 'Presentation',
  Phone: 'Call',
  Mail: 'Mail',
  Users: 'Team',
  Plane: 'Travel',
  Car: 'Road Trip',
  Bus: 'Field Trip',
  Palmtree: 'Vacation',
  Sun: 'Summer',
  Snowflake: 'Winter',
  Leaf: 'Autumn',
  Flower2: 'Spring',
  Umbrella: 'Rain',
  TreePine: 'Holiday Tree',
  Sparkles: 'Celebration',
  GraduationCap: 'Graduation',
  BookOpen: 'Class',
  Stethoscope: 'Doctor',
  Pill: 'Medicine',
  Dumbbell: 'Workout',
  Bike: 'Ride',
  Music: 'Concert',
  Ticket: 'Show',
  Trophy: 'Game',
  Camera: 'Photos',
  Utensils: 'Dinner',
  Coffee: 'Coffee',
  Pizza: 'Pizza Night',
  ShoppingCart: 'Shopping',
  PiggyBank: 'Payday',
  Hammer: 'Project',
  Tent: 'Camping',
  Church: 'Service',
  Baby: 'Baby',
  Bell: 'Reminder',
  Clock: 'Time',
  CalendarHeart: 'Special Day',
};

/**
 * Appointment starts as an ordinary event, and its rectangle is then replaced by a rounded one on
 * the finished master, because `event` takes no geometry.
 */
export const calendars = (): Master[] => {
  // `iconMasters` gives back a function that makes one master from an icon and a name. The style
  // of that master is replaced as a whole below.
  const picture = iconMasters('cal', 'calendar art clip art picture event');
  return [
    calendar('day', 'Day', 'calDay', 4, 6.5, { size: 14 }),
    calendar('week', 'Week', 'calWeek', 9, 3, { size: 14 }),
    calendar('month', 'Month', 'calMonth', 9, 6.5, { size: 16 }),
    calendar('year', 'Year', 'calYear', 9, 6.5, { size: 20, color: '#262626' }),
    calendar('thumb', 'Thumbnail Month', 'calThumb', 1.8, 1.5, { size: 10, color: '#262626' }),
    {
      ...event(
        'appointment',
        'Appointment',
        '9:00 AM Meeting',
        1.1,
        { c: 1, s: 2 },
        {
          char: { size: 7, color: '@dk1' },
          para: { align: 'left' },
        },
      ),
      geom: presetGeom('roundRect'),
      adj: { adj: 20000 },
    },
    event('allDay', 'All-Day Event', 'Event', 1.1, { c: 2, s: 3 }),
    event('multiDay', 'Multi-Day Event', 'Trip', 2.5, { c: 4, s: 3 }),
    makeMaster('cal.holiday', 'Holiday', presetGeom('star5'), 0.3, 0.3, {
      kw: 'calendar event holiday star',
      quick: { c: 2, s: 4 },
      ...textBelow({ char: { size: 7, color: '@dk1' } }),
    }),
    ...PHASES.map(moon),
    ...Object.entries(PICTURES).map(([icon, name]) => ({ ...picture(icon, name), style: iconStyle('@accent1', 8) })),
  ];
};
