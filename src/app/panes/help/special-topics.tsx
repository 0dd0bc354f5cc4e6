/*
 * Holds the topics about particular kinds of diagrams and the tools that come with them, such as
 * maps, pivot diagrams and racks. The bodies are plain markup without command links or key chips,
 * so they run nothing and look the same whatever is selected. As elsewhere, the pane searches
 * title and kw and calls the body once a topic is open.
 */
import type { HelpTopic } from './help-topic.ts';

/**
 * Stands between the file topics and the recovery topic in HELP_TOPICS. Matches keep this order,
 * so a search that hits "3-d" lists the maps before the blocks with perspective.
 */
export const SPECIAL_TOPICS: readonly HelpTopic[] = [
  {
    id: 'maps',
    title: 'Directional maps, roads and metro maps',
    kw: 'map road street highway bridge railway river roundabout curve junction metro transit station line 3-d directional isometric town',
    // "bridge", "roundabout" and "junction" are in kw alone; the text doesn't mention them.
    body: () => (
      <ul>
        <li>Roads from the stencil join where they meet: drag the end of one onto another.</li>
        <li>
          <b>Map &gt; Convert to Roads</b> turns lines into roads, <b>Curve / Straighten</b> bends them, and{' '}
          <b>Road Type</b> makes them streets, highways, railways or rivers.
        </li>
        <li>Metro lines and stations are in the stencil Metro and Transportation Shapes.</li>
        <li>
          The tiles of the <b>3-D Directional Map</b> find each other when you drop one beside another.
        </li>
      </ul>
    ),
  },
  {
    id: 'sitemap',
    title: 'Web site maps',
    kw: 'web site map sitemap generate crawl links broken robots levels',
    // The kw has "site map" and "sitemap", so that either spelling is found.
    body: () => (
      <>
        <p>
          Start from the <b>Website Map</b> template and choose <b>Web Site &gt; Generate Site Map</b>. Type the address
          of a site and how many levels of links to follow; pages that the site keeps from robots are left out.
        </p>
        <p>
          <b>Refresh Map</b> looks at the site again, and <b>Links with Errors</b> finds the broken links.
        </p>
      </>
    ),
  },
  {
    id: 'perspective',
    title: 'Blocks with perspective',
    kw: 'block perspective vanishing point depth 3-d',
    // One paragraph is enough as the root, without a fragment.
    body: () => (
      <p>
        All blocks with perspective on a page lead to one vanishing point, which comes along with the first of them.
        Drag it, and all blocks turn. Right-click a block to change its depth.
      </p>
    ),
  },
  {
    id: 'pivot',
    title: 'PivotDiagrams',
    kw: 'pivot diagram breakdown category total data',
    // The title writes the name as one word. The kw adds "pivot" and "diagram" separately for
    // those who type it as two.
    body: () => (
      <>
        <p>
          A PivotDiagram is a tree of totals. <b>Data &gt; PivotDiagram</b> makes one from an Excel workbook or another
          table. Select a node and choose <b>Add Category</b> to break it down by a column, such as region or product.
        </p>
        <p>
          <b>Add Total</b> adds sums, averages and other figures to the nodes. Nodes can be folded, merged, sorted and
          filtered, and <b>Refresh</b> reads the table again.
        </p>
      </>
    ),
  },
  {
    id: 'visualizer',
    title: 'Data Visualizer',
    kw: 'data visualizer excel table process flowchart swimlane org refresh',
    // The text says "organization chart", and kw has the short "org" for it. A new way to create
    // diagrams from a table needs its words in kw as well as a sentence here.
    body: () => (
      <>
        <p>
          <b>Data &gt; Create</b> draws a flowchart, swimlanes or an organization chart from a table: a row for each
          step or person, with a column that says what comes next or who the manager is.
        </p>
        <p>
          When the table changes, choose <b>Data Tools &gt; Refresh Diagram</b>. When you change the diagram instead,{' '}
          <b>Update Source Data</b> writes the steps back into the workbook.
        </p>
      </>
    ),
  },
  {
    id: 'network',
    title: 'Network and rack diagrams',
    kw: 'network server router switch firewall ethernet ring rack cabinet units equipment',
    // The text just says "devices". Names of single ones, such as "router", "switch" and
    // "firewall", are in kw and bring their searches here.
    body: () => (
      <ul>
        <li>
          Devices have fields for their address, maker, place and more: right-click one and choose Data, Shape Data
          Window.
        </li>
        <li>Drag the control handles of an Ethernet line or a ring onto devices to connect them.</li>
        <li>
          In a rack diagram, drop servers and other equipment onto a rack: they snap to its units and move with it. How
          many units a rack or a device has is said in its shape data.
        </li>
      </ul>
    ),
  },
  {
    id: 'software',
    title: 'UML and database diagrams',
    kw: 'uml class sequence activity state component deployment use case database entity relationship chen idef1x sql table',
    // "table" is also in the kw of the Data Visualizer topic, so alone it finds both. "sql table"
    // leaves that one out, as it has no "sql". Notations such as "chen" and "idef1x" are named in
    // kw only.
    body: () => (
      <ul>
        <li>Double-click a row of a class to change its name, attributes or operations in place.</li>
        <li>Double-click a database table to change its columns and keys.</li>
        <li>Right-click an association or relationship to set the multiplicity and roles at its ends.</li>
        <li>
          <b>Database &gt; Import SQL</b> draws the tables of a script, and <b>Export SQL</b> writes one from the tables
          on the page.
        </li>
      </ul>
    ),
  },
];
