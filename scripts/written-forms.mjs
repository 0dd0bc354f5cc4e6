// Numbers and dates are written and read as in the region of the system, which the web engine doesn't know: one module asks.
import { readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { sources } from './floors.mjs';
import { ROOT } from './setup.mjs';

const ASKED = 'src/app/lib/region.ts';

/** Reckons with the clocks of time zones, and shows nothing. */
const RECKONS = 'src/app/schedule/calendar/ics/zones.ts';

const FORMS = [
  [/\.toLocale(?:Date|Time)?String\(/, 'toLocale…'],
  [/\bIntl\.(?:(?:DateTime|Number|RelativeTime|Duration)Format|Locale)\b/, 'Intl'],
  [/\btype="(?:date|time|month|week|datetime-local)"/, "the browser's own field"],
];

/** The files that write numbers or dates in the browser's language. */
export function formErrors() {
  return sources(join(ROOT, 'src', 'app')).flatMap(path => {
    const file = relative(ROOT, path).replaceAll('\\', '/');
    if (file === ASKED || file === RECKONS || /\.test\.tsx?$/.test(file)) return [];
    const text = readFileSync(path, 'utf8');
    return FORMS.filter(([form]) => form.test(text)).map(([, name]) => ({
      file,
      message: `${name} knows no region; ask lib/region.ts, or use ui/date-field.tsx`,
    }));
  });
}
