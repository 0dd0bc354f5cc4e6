/*
 * Holds the help texts on kinds of diagrams and on what can be done with them. Each topic joins an
 * id, a title and a string of words to a function that returns its text as JSX. Nothing is looked
 * up from the commands themselves: tabs, buttons and templates are named in plain text, so a
 * command that is renamed elsewhere has to be renamed here by hand.
 */
import type { HelpTopic } from './help-topic.ts';
import { KeyChip } from './parts.tsx';

/**
 * The ids differ from one another and don't follow from the titles: "solutions" is the topic on
 * org charts. A title can therefore be reworded without touching its id. The words in kw are lower
 * case with spaces between them, and include terms that the title and the text don't use.
 */
export const DIAGRAM_TOPICS: readonly HelpTopic[] = [
  {
    id: 'data',
    title: 'Shape data and data linking',
    kw: 'shape data import excel link data graphic report',
    // The text is built when the function is called, not when the list is. A fragment holds it, as
    // a paragraph and a list stand side by side. JSX drops white space that contains a line break,
    // so the explicit space after Custom Import is needed to keep it apart from "you". The
    // greater-than signs in the command paths are escaped because JSX text can't hold them bare.
    body: () => (
      <>
        <p>
          Every shape can hold data, such as an owner or a cost. See and change it in the <b>Shape Data</b> window on
          the <b>Data</b> tab; <b>Define Shape Data</b> adds fields.
        </p>
        <ul>
          <li>
            <b>Data &gt; Quick Import</b> links the shapes on the page to a table in one step. With <b>Custom Import</b>{' '}
            you choose the rows and columns, and drag rows onto shapes yourself.
          </li>
          <li>
            <b>Refresh All</b> reads the tables again. <b>Configure Refresh</b> does it at set times.
          </li>
          <li>
            <b>Data Graphics</b> show values on the shapes as text, bars, icons or colors.
          </li>
          <li>
            <b>Review &gt; Shape Reports</b> lists shapes with their data and adds them up.
          </li>
        </ul>
      </>
    ),
  },
  {
    id: 'solutions',
    title: 'Org charts',
    kw: 'org chart organization layout synchronized copy expand subordinates best fit position import excel wizard options fields dotted line',
    // The paragraph covers what happens by dragging, the list what the commands do. The last item
    // has no bold name because it is about a shape from the stencil. The text writes "Dotted-line"
    // with a hyphen, so the two separate words are found only in kw.
    body: () => (
      <>
        <p>
          Start from the <b>Organization Chart</b> template. Drop a position onto a manager and it is connected and put
          in its place. Drag people onto another manager and they report there, with their teams.
        </p>
        <ul>
          <li>
            <b>Org Chart &gt; Import</b> builds the chart from a table of names and managers.
          </li>
          <li>
            <b>Layout</b> changes how the team of the selected manager is arranged; <b>Best Fit to Page</b> shrinks the
            chart until it fits.
          </li>
          <li>
            <b>Options</b> sets the size of positions and which shape data they show.
          </li>
          <li>
            <b>Create Synchronized Copy</b> shows a team on another page too; changed names show in both places.
          </li>
          <li>For someone who also reports to another manager, draw a Dotted-line Report from the stencil.</li>
        </ul>
      </>
    ),
  },
  {
    id: 'schedules',
    title: 'Timelines, Gantt charts, calendars and PERT',
    kw: 'timeline milestone interval today expanded gantt task link working time project xml calendar appointment event moon ical ics pert critical path',
    // A single list needs no fragment around it. Each kind of diagram has one item that starts
    // with its name, and the last item, on exchanging files, spans several kinds and so has none.
    // The text speaks of iCalendar files; the short forms "ical" and "ics" are only in kw.
    body: () => (
      <ul>
        <li>
          <b>Timelines:</b> drop milestones and intervals onto a timeline and drag them to their dates. Double-click
          anything to type exact ones. Expand Timeline shows a part of it at large.
        </li>
        <li>
          <b>Gantt charts:</b> type into the cells, to which Enter leads from the chart, or drag and stretch the bars.
          Linked tasks follow each other over the days on which people work.
        </li>
        <li>
          <b>Calendars:</b> add appointments and events, and drag them to other days.
        </li>
        <li>
          <b>PERT charts:</b> right-click a box and choose Calculate Critical Path.
        </li>
        <li>
          Projects are exchanged as Microsoft Project XML or tables, appointments as iCalendar files: look for Import
          and Export on the tab of the diagram.
        </li>
      </ul>
    ),
  },
  {
    id: 'diagrams',
    title: 'Brainstorming, swimlanes and process',
    kw: 'brainstorm topic subtopic diagram style outline swimlane cross functional function phase separator bpmn validate',
    // BPMN has an item of its own though the title doesn't name it. Some terms are only in kw,
    // where the text has other words: "validate" for what Check Diagram does, and "phase" beside
    // the separators of swimlanes.
    body: () => (
      <ul>
        <li>
          <b>Brainstorming:</b> add subtopics and peers from the Brainstorming tab; they find their places by
          themselves. The Outline Window shows all topics as a list, which you can also import and export.
        </li>
        <li>
          <b>Swimlanes:</b> the Swimlanes tab adds lanes and separators, and turns the chart.
        </li>
        <li>
          <b>Process:</b> Check Diagram finds steps that lead nowhere and other breaches of the rules. Create New puts
          the details of a step on a page of their own.
        </li>
        <li>
          <b>BPMN:</b> processes are exchanged with other modelers as BPMN XML from the Process tab.
        </li>
      </ul>
    ),
  },
  {
    id: 'engineering',
    title: 'Engineering and process diagrams',
    kw: 'p&id pid piping instrumentation process flow tag renumber component list valve fluid power logic circuit ladder industrial control title block gdt weld',
    // The opening paragraph holds for pipes and wires alike, so it stands before the list and not
    // in one of its items. The space before Process Engineering is written out because the line
    // breaks there. In kw, an ordinary string, "p&id" has a bare ampersand: an escape would stay
    // as typed and not be turned into the sign.
    body: () => (
      <>
        <p>
          Symbols have connection points where their leads are, so wires and pipes stay on them when you move the
          symbols.
        </p>
        <ul>
          <li>
            <b>Piping:</b> equipment, valves, instruments and pipelines get tags that number themselves. The{' '}
            <b>Process Engineering</b> tab numbers them anew, sets how tags are written and saves a list of all
            components.
          </li>
          <li>
            <b>Circuits:</b> draw wires with the connectors from Transmission Paths; a junction dot shows where they
            meet.
          </li>
          <li>
            <b>Part drawings:</b> title blocks and labels are filled in through their shape data, tolerance frames also
            by a double-click on a cell.
          </li>
        </ul>
      </>
    ),
  },
  {
    id: 'wireframes',
    title: 'Wireframes and web sites',
    kw: 'wireframe mockup control dialog toolbar cursor web media state checked disabled site map conceptual web',
    // Two separate tasks, each with a paragraph: drawing the windows of an app, and mapping the
    // pages of a site. The second tells its two templates apart by whether the site exists yet.
    // Words such as "mockup", "toolbar" and "cursor" are only in kw.
    body: () => (
      <>
        <p>
          The <b>Website Wireframe</b> template opens windows, controls and placeholders for pages and apps. Right-click
          a control to show it as checked or disabled, and double-click a menu, list or tree to type its items.
        </p>
        <p>
          For the pages of a planned site and the ways between them, start from <b>Conceptual Web Site</b>; for a map of
          one that exists, from <b>Website Map</b>.
        </p>
      </>
    ),
  },
  {
    id: 'shapesheet',
    title: 'ShapeSheet, macros and smart shapes',
    kw: 'shapesheet formula cell guard macro record action event developer docmd master edit control handle',
    // The first formula makes a shape that is 4 in wide 2 in high, and the height follows when the
    // width changes. Formulas can stand in the text as they are as long as they have no braces,
    // which would begin an expression in JSX. The key chips get fixed strings, so a changed
    // shortcut must be changed here as well, and so must the sentence on when macros from others
    // may run.
    body: () => (
      <>
        <p>
          Behind every shape there are cells with its width, colors and texts. See them with{' '}
          <b>Developer &gt; Show ShapeSheet</b>, and type a formula in place of a value: <code>Width*0.5</code> as the
          height keeps a shape half as high as it is wide, <code>GUARD(1 in)</code> holds a value against dragging.
          Actions add commands to the menu of a shape.
        </p>
        <p>
          <b>Developer &gt; Record Macro</b> records the commands that you use. Run and edit macros with{' '}
          <KeyChip k="Alt+F8" /> or <KeyChip k="Alt+F11" />. Macros from drawings of others run only when you allow it.
        </p>
        <p>
          To change all shapes of one kind, open the <b>Document Stencil</b>, right-click the master and choose Edit
          Master Shape. The Developer tab shows when developer mode is on in <b>File &gt; Options &gt; Advanced</b>.
        </p>
      </>
    ),
  },
  {
    id: 'plans',
    title: 'Floor plans and dimensions',
    kw: 'wall room door window floor plan dimension measure scale area space category home hvac plumbing electrical reflected ceiling security plant layout stairs legend',
    // Most items tell what shapes do by themselves, so only the one on converting to walls starts
    // with a command in bold. The text stays with walls, dimensions and legends; "hvac",
    // "plumbing", "electrical" and "security" are only in kw.
    body: () => (
      <>
        <p>
          Plans are drawn to scale: type lengths as they are in the building. Drop rooms or draw walls from the stencil{' '}
          <b>Walls, Doors and Windows</b>; walls that meet join by themselves.
        </p>
        <ul>
          <li>Doors and windows dropped onto a wall set themselves into it and move with it.</li>
          <li>
            <b>Plan &gt; Convert to Walls</b> turns lines, rectangles and spaces into walls.
          </li>
          <li>Dimensions from their stencil measure what they are attached to and follow it.</li>
          <li>A symbol legend counts the symbols on the page; right-click it to count again.</li>
        </ul>
      </>
    ),
  },
  {
    id: 'business',
    title: 'Charts and business diagrams',
    kw: 'chart scatter radar combo fishbone cause effect fault tree value stream vsm slide snippets powerpoint',
    // The first paragraph groups diagrams by how they are edited, which is why the timeline of a
    // value stream map stands beside charts. "Fishbone", another name for the cause and effect
    // diagram, is only in kw. Slide snippets work on a drawing of whatever kind, yet this is the
    // topic in the list that explains them.
    body: () => (
      <>
        <p>
          <b>Insert &gt; Chart</b> adds a chart; double-click it to change its numbers. Cause and effect diagrams and
          the timeline of a value stream map are edited in the same way.
        </p>
        <p>
          To show a drawing in a presentation, mark parts of it as slides in <b>View &gt; Slide Snippets</b> and export
          them to PowerPoint.
        </p>
      </>
    ),
  },
];
