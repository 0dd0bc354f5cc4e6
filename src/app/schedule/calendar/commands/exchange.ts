/*
 * Registers two commands that carry calendar entries in and out as iCalendar text. An import takes
 * its text from the argument or from a chosen file, parses it, asks how many months to make and
 * hands the events on. One `notes` list goes through both the parser and the import, and its lines
 * are shown together at the end. An export writes the page that is shown and confirms with a toast
 * once a file was saved.
 */
import { shownPage } from '../../../core/model/shown-page.ts';
import { store } from '../../../core/store/store.ts';
import { bridge } from '../../../lib/bridge.ts';
import { decodeText } from '../../../lib/decode-text.ts';
import { base } from '../../../lib/file-name.ts';
import { readUserFile } from '../../../lib/user-files.ts';
import { def } from '../../../ui/commands.ts';
import { info } from '../../../ui/message.ts';
import { saveFile } from '../../../ui/save-file.ts';
import { baseName } from '../../../ui/selection.ts';
import { importCalendarEvents } from '../ics/import.ts';
import { askHowMany } from '../ics/months.ts';
import { parseIcs } from '../ics/read.ts';
import { calendarIcs } from '../ics/write.ts';
import { calendarParts, isAppointment, isEvent } from '../record.ts';

const ICS = { name: 'iCalendar', extensions: ['ics', 'ical', 'ifb', 'icalendar'] };

async function chosenText(): Promise<string | undefined> {
  const path = await bridge?.openDialog({ title: 'Import Calendar', filters: [ICS] });
  return bridge && path ? decodeText(await readUserFile(path)) : undefined;
}

def('calImportIcs', {
  label: 'Import Calendar',
  icon: 'fileInput',
  tip: 'Make month calendars from an iCalendar (.ics) file exported from Outlook, Google Calendar or another calendar program.',
  search: 'ics icalendar',
  run: async (arg?: unknown) => {
    // A string argument is the calendar text itself and skips the file dialog. Any other value
    // except undefined ends the command.
    if (arg !== undefined && typeof arg !== 'string') return;
    const text = arg ?? (await chosenText());
    if (text === undefined) return;
    const notes: string[] = [];
    const events = parseIcs(text, notes);
    if (events.length === 0) {
      await info('No events found.', 'The file has no events (VEVENT) with a start date.');
      return;
    }
    const most = await askHowMany(events);
    // An answer of 0 skips the import, so `count` is 0 and no closing message appears, even if the
    // parser left notes.
    const count = most === 0 ? 0 : importCalendarEvents(events, notes, most);
    if (count > 0 && notes.length > 0)
      await info(`${count} ${count === 1 ? 'month' : 'months'} imported.`, notes.join('\n'));
  },
});

def('calExportIcs', {
  label: 'Export Calendar',
  icon: 'export',
  tip: 'Save the appointments and events on this page as an iCalendar (.ics) file.',
  search: 'ics icalendar',
  enabled: () => {
    const { committedPage: page } = store;
    return calendarParts(page).some(id => isAppointment(page.shapes[id]) || isEvent(page.shapes[id]));
  },
  run: async () => {
    // Opening accepts four extensions, but the spread is followed by a narrower list, so saving
    // offers `ics` alone.
    const saved = await saveFile(`${baseName() || 'Calendar'}.ics`, calendarIcs(shownPage(store.docPage)), {
      ...ICS,
      extensions: ['ics'],
    });
    if (saved) store.showToast(`Saved ${base(saved)}.`);
  },
});
