/*
 * Holds the topics about windows, files, printing and keys, and apart from them one about
 * recovered copies. Both exports go into HELP_TOPICS, but at different places: the array stands
 * before the special topics, and the single topic closes the list. The help pane finds the entries
 * by title and kw and calls a body when its topic is open. Moving the single topic into the array
 * would change its place in the list.
 */
import type { HelpTopic } from './help-topic.ts';
import { CommandLink, KeyChip } from './parts.tsx';

/**
 * The order counts when several topics match. "pdf" is in the kw of both "export2" and "print", so
 * "More ways to open and export" is listed above "Printing and exporting".
 */
export const FILE_TOPICS: readonly HelpTopic[] = [
  {
    id: 'panes',
    title: 'Task panes and windows',
    kw: 'pane dock float pin auto hide navigation reading order tab accessibility office theme dark black',
    // Choosing a window theme is explained here, which the title doesn't suggest. The words
    // "theme", "dark" and "black" in kw are what leads a search to it.
    body: () => (
      <ul>
        <li>
          Open panes with <b>View &gt; Task Panes</b>. The arrow in the title of a pane lets it float, hide itself while
          you work elsewhere, or share its place with others as tabs.
        </li>
        <li>
          <b>View &gt; New Window</b> shows the same drawing twice, such as two of its pages. Changes show in both.
        </li>
        <li>
          <b>Diagram Navigation</b> sets the order in which screen readers and the Tab key go through the shapes.
        </li>
        <li>
          A dark, black, white or high-contrast window is chosen in <b>File &gt; Options</b> under Office theme.
        </li>
      </ul>
    ),
  },
  {
    id: 'visio',
    title: 'Opening and saving Visio files',
    kw: 'visio vsdx vsd vdx vssx open save compatibility',
    // File types are in kw without their dot. "vssx" occurs there but not in the text, which
    // speaks of stencils in general.
    body: () => (
      <>
        <p>
          Visio drawings, stencils and templates open with <b>File &gt; Open</b>: the formats since 2013 (.vsdx and its
          kin) and the older ones (.vsd, .vdx and theirs). Stencils go to your own stencils in the Shapes window.
        </p>
        <p>
          A .vsdx drawing is saved as one again. To save any drawing for Visio, choose <b>File &gt; Save As</b> and
          Visio Drawing; templates and stencils are under <b>File &gt; Export</b>.
        </p>
      </>
    ),
  },
  {
    id: 'export2',
    title: 'More ways to open and export',
    kw: 'svg convert to shapes emf wmf picture json xml ods paste data word docx pdf bookmarks links properties template personal backup recover',
    // The id of this topic isn't shown to the user; it serves as list key and as the name by which
    // the topic is requested. "recover" is in this kw and in that of RECOVERY_TOPIC, so a search
    // for it offers both.
    body: () => (
      <ul>
        <li>
          SVG and DXF drawings and BPMN processes open as drawings. An SVG picture that you inserted becomes shapes with{' '}
          <b>Picture Format &gt; Convert to Shapes</b>.
        </li>
        <li>
          Data comes from Excel workbooks, ODS, CSV, JSON and XML files, or from cells that you copied:{' '}
          <b>Data &gt; Paste Data</b>.
        </li>
        <li>
          PDF files have a bookmark for each page and links that work; <b>Process &gt; Export to Word</b> describes each
          step of a process.
        </li>
        <li>
          Save a drawing as a template and it is offered under <b>File &gt; New &gt; Personal</b>.
        </li>
        <li>
          <b>File &gt; Options &gt; Save</b> can keep a backup of the previous version whenever you save.
        </li>
      </ul>
    ),
  },
  {
    id: 'print',
    title: 'Printing and exporting',
    kw: 'print pages printer paper size sheet a4 letter landscape portrait header footer page number copies range preview save as pdf png svg jpg picture image export tile web page',
    // The kw covers printing, page setup and export together, because the text treats all three.
    // Splitting the topic would mean dividing these words too, or searches would open the half
    // that doesn't answer them.
    body: () => (
      <>
        <p>
          <b>File &gt; Print</b> shows the sheets as they will be. A drawing larger than the paper can be shrunk to one
          sheet or spread over several; <b>View &gt; Page Breaks</b> shows where it is cut. Headers and footers, such as
          the page number, are set there too.
        </p>
        <p>
          <b>Design &gt; Size</b> sets the size of the page, and <b>Design &gt; Orientation</b> whether it stands
          upright.
        </p>
        <p>
          <b>File &gt; Export</b> makes PDF files, pictures, SVG, drawings for CAD programs, and a web page that anyone
          can open in a browser, with all pages and their shape data.
        </p>
      </>
    ),
  },
  {
    id: 'keys',
    title: 'Keyboard shortcuts',
    kw: 'keyboard shortcut keytips alt tell me f6 connect join shapes',
    // The fragment is needed because a list and a paragraph stand side by side. The keys are
    // written by hand here, while the link at the end runs the command that shows the shortcuts.
    body: () => (
      <>
        <ul>
          <li>
            Press <KeyChip k="Alt" /> and then the letters that appear to use the ribbon.
          </li>
          <li>
            <KeyChip k="Alt+Q" /> goes to the search box: type what you want to do.
          </li>
          <li>
            <KeyChip k="F6" /> goes from one part of the window to the next.
          </li>
          <li>Tab selects the next shape, and the arrow keys move it.</li>
          <li>
            <KeyChip k="Shift+Enter" /> keeps a shape selected while Tab goes on to another. <KeyChip k="Ctrl+3" /> and
            then Enter connects them; so does a connector chosen in the Shapes window.
          </li>
        </ul>
        <p>
          <CommandLink cmd="keyboardShortcuts">See all keyboard shortcuts</CommandLink>
        </p>
      </>
    ),
  },
];

/**
 * The id is "files", not a word from the constant's name: setting the help pane in the store to
 * "files" opens this topic.
 */
export const RECOVERY_TOPIC: HelpTopic = {
  id: 'files',
  title: 'AutoRecover and recent files',
  kw: 'autorecover recover recent pin',
  // No setting is read here. The text says "every few minutes" and points to the option, so it
  // stays right when the interval is changed.
  body: () => (
    <>
      <p>
        While you work, a copy of each unsaved drawing is kept every few minutes. If the program or the computer stops,
        you find these copies under <b>File &gt; Open</b>. How often they are made is set in{' '}
        <b>File &gt; Options &gt; Save</b>. When their disk is full, a bar above the page says so, and the copy is kept
        beside the drawing.
      </p>
      <p>
        <b>File &gt; Open</b> also lists the drawings that you used last. Pin one to keep it at the top.
      </p>
    </>
  ),
};
