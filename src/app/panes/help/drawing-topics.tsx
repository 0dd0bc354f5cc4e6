/*
 * Holds the help topics about drawing itself, from the first shape to layers, as data that the
 * help pane lists, searches and shows. A search looks at title and kw alone, so the wording of a
 * body has no effect on what is found. Each body is a function that builds its markup when the
 * open topic is rendered, and the command links in it then ask whether their command can run. The
 * order of the array is the order in the list, since findTopics filters without sorting. An id is
 * what a request for help names to open a topic directly.
 */
import type { HelpTopic } from './help-topic.ts';
import { CommandLink, KeyChip } from './parts.tsx';

/**
 * Spread in first place into HELP_TOPICS, so these entries come before the other topics. An id has
 * to be unique among all help topics, not just here: topicById takes the first match, and the list
 * of the pane uses the id as its key.
 */
export const DRAWING_TOPICS: readonly HelpTopic[] = [
  {
    id: 'start',
    title: 'Getting started',
    kw: 'new template begin start undo redo zoom page insert delete copy paste duplicate save link hyperlink comment',
    // The pane calls this as a plain function while it renders, so a hook used directly in here
    // would count as one of HelpPane's own and upset their order when another topic opens.
    // CommandLink is a component and can therefore use hooks of its own. The explicit blank before
    // a line break is needed because JSX drops white space that contains a newline; without it the
    // key would stick to the comma.
    body: () => (
      <>
        <p>
          Choose <b>File &gt; New</b> and pick a template. Many templates have sample drawings that you can start from.
          The shapes that fit it open in the <b>Shapes</b> window at the left.
        </p>
        <ul>
          <li>Drag shapes from the Shapes window onto the page, and type to write on the selected one.</li>
          <li>
            Point to a shape and click one of the arrows around it to add the next shape, already connected. Or draw
            lines yourself with the <CommandLink cmd="tool.connector">Connector</CommandLink> tool,{' '}
            <KeyChip k="Ctrl+3" />.
          </li>
          <li>
            Choose a look for the whole drawing on the <b>Design</b> tab.
          </li>
          <li>
            Save with <KeyChip k="Ctrl+S" />.
          </li>
        </ul>
        <p>Whatever you are looking for: type it into the search box at the top of the window.</p>
      </>
    ),
  },
  {
    id: 'shapes',
    title: 'Shapes and stencils',
    kw: 'stencil more shapes search find quick favorites my shapes symbol icon',
    // The places named here are bold text, not command links, so nothing in this topic runs a
    // command or turns grey. The hint about developer mode shows whatever the setting is, unlike
    // the one in the ribbon topics, which goes by store.settings.showDeveloper.
    body: () => (
      <>
        <p>
          Shapes come in stencils. <b>More Shapes</b> in the Shapes window opens further ones, and its <b>Search</b> tab
          looks through all of them at once.
        </p>
        <ul>
          <li>
            <b>Quick Shapes</b> gathers shapes that you use often: right-click a shape in a stencil to add it.
          </li>
          <li>
            Keep shapes of your own for other drawings: select them and choose <b>Developer &gt; Add to My Shapes</b>.
            The Developer tab shows when developer mode is on in <b>File &gt; Options &gt; Advanced</b>.
          </li>
          <li>
            Replace a shape without losing its text and connectors with <b>Home &gt; Change Shape</b>.
          </li>
        </ul>
      </>
    ),
  },
  {
    id: 'connectors',
    title: 'Connectors and glue',
    kw: 'connector glue route line jump arrow arrowhead line end',
    // The key beside the link is written out by hand. The ribbon topics read keys from the command
    // itself, but here a changed shortcut has to be changed in the text as well.
    body: () => (
      <>
        <p>
          A connector stays attached to its shapes when you move them. Drag its end onto the middle of a shape and it
          looks for the best side by itself; drag it onto a connection point and it stays there.
        </p>
        <ul>
          <li>Double-click a connector to write on it.</li>
          <li>
            Arrowheads are under <b>Home &gt; Line &gt; Arrows</b>.
          </li>
          <li>Drop a shape onto a connector to put it between the two shapes that this joins.</li>
          <li>
            <b>Design &gt; Connectors</b> makes connectors right-angled, straight or curved, and sets where lines jump
            over each other.
          </li>
          <li>
            What shapes snap and glue to is set in <CommandLink cmd="snapGlue">Snap &amp; Glue</CommandLink>,{' '}
            <KeyChip k="Alt+F9" />.
          </li>
        </ul>
      </>
    ),
  },
  {
    id: 'text',
    title: 'Text',
    kw: 'font size color bold text box type write block paragraph bullet list field page number date find replace',
    // Command names are plain strings to CommandLink, so the type checker doesn't notice a
    // misspelled one. Keys given to KeyChip pass through shownKeys before they show, while Esc is
    // ordinary text and appears as written.
    body: () => (
      <>
        <p>
          Select a shape and type, or press <KeyChip k="F2" /> to change the text that it has. Click beside the shape,
          or press Esc, when you are done.
        </p>
        <ul>
          <li>
            Fonts, colors, alignment and lists are on the <b>Home</b> tab; the{' '}
            <CommandLink cmd="textDialog">Text dialog</CommandLink>, <KeyChip k="F11" />, has everything in one place.
          </li>
          <li>
            The <b>Text Block</b> tool, <KeyChip k="Ctrl+Shift+4" />, moves and turns the text of a shape without the
            shape.
          </li>
          <li>
            <b>Insert &gt; Field</b> adds text that updates itself, such as the date, the page number or a value of the
            shape.
          </li>
        </ul>
      </>
    ),
  },
  {
    id: 'spelling',
    title: 'Spelling, language and the thesaurus',
    kw: 'spelling spell check misspelled red wavy underline dictionary custom dictionary add to dictionary ignore all repeated word king james bible proofing language download thesaurus f7',
    // Some search words stand in kw without a counterpart in the text, such as "f7", "repeated
    // word" and "thesaurus download" spelled as separate words. They lead here only through kw, so
    // shortening it to what the text says would lose those searches.
    body: () => (
      <>
        <p>
          Words that may be misspelled have a red wavy line. Right-click one to choose a better spelling, to ignore it,
          or to add it to your dictionary. <b>Review &gt; Spelling</b> goes through the whole drawing.
        </p>
        <p>
          <b>Review &gt; Language</b> sets the language of a drawing. Dictionaries that you don't have yet are
          downloaded there. The thesaurus finds other words with the same meaning, online or from a download.
        </p>
        <p>
          What counts as a mistake is set in <b>File &gt; Options &gt; Proofing</b>, and so is what is corrected while
          you type. Your own words are listed there under <b>Custom Dictionary</b>.
        </p>
      </>
    ),
  },
  {
    id: 'ink',
    title: 'Drawing with ink',
    kw: 'draw ink pen highlighter eraser sketch ink to shape pencil',
    // Both links ask enabled() for their command. While it says no, the link is disabled and its
    // tooltip explains that the drawing has nothing for it yet, so the text needn't repeat that
    // condition.
    body: () => (
      <>
        <p>
          Pick a pen or highlighter on the <b>Draw</b> tab and write on the page with a pen, a finger or the mouse. The{' '}
          <CommandLink cmd="tool.eraser">Eraser</CommandLink> removes the strokes that you drag over.
        </p>
        <p>
          Select a sketch and choose <CommandLink cmd="inkToShape">Ink to Shape</CommandLink> to turn it into straight
          lines and regular shapes.
        </p>
      </>
    ),
  },
  {
    id: 'format',
    title: 'Formatting and themes',
    kw: 'theme variant quick style fill color colour line thickness border shadow gradient transparent transparency see through effects format painter background watermark page border',
    // Spelling variants and everyday words are listed side by side in kw, such as "color" and
    // "colour", or "transparency" and "see through". The text uses just one of each, and a reader
    // who types the other still has to arrive here.
    body: () => (
      <>
        <p>
          A theme on the <b>Design</b> tab gives the whole drawing colors, fonts and effects that go together. Shapes
          follow it until you choose something else for them.
        </p>
        <ul>
          <li>
            Ready-made styles for single shapes are under <b>Home &gt; Shape Styles</b>.
          </li>
          <li>
            Fill, line, shadow, transparency and everything else about a look is in the{' '}
            <CommandLink cmd="formatShape">Format Shape pane</CommandLink>, <KeyChip k="F3" />.
          </li>
          <li>
            The Format Painter, <KeyChip k="Ctrl+Shift+P" />, copies the look of the selected shape to the one that you
            click next.
          </li>
          <li>
            For a watermark, add a page with <b>Insert &gt; Background Page</b> and write on it: it shows behind the
            drawing.
          </li>
        </ul>
      </>
    ),
  },
  {
    id: 'arrange',
    title: 'Arranging shapes',
    kw: 'align distribute group ungroup order front back rotate turn flip layout move size resize spacing protect lock grid snap guide',
    // A single list is the root, so no fragment is needed around it; one becomes necessary as soon
    // as a paragraph is put beside the list. Words such as "ungroup", "flip" and "protect" are in
    // kw but not in the text.
    body: () => (
      <ul>
        <li>While you move a shape, lines show where it is level with others. Hold Alt to place it freely.</li>
        <li>
          Line up several shapes with <CommandLink cmd="alignDialog">Align Shapes</CommandLink>, <KeyChip k="F8" />. The
          shape that you selected first stays where it is.
        </li>
        <li>
          <b>Home &gt; Position</b> spaces shapes evenly and turns the whole diagram.
        </li>
        <li>
          <b>Home &gt; Group</b> joins shapes, so that they move and resize as one.
        </li>
        <li>
          <b>Design &gt; Re-Layout Page</b> arranges connected shapes for you.
        </li>
      </ul>
    ),
  },
  {
    id: 'containers',
    title: 'Containers and swimlanes',
    kw: 'container swimlane cross functional phase list insertion bar',
    // The word "list" is in the kw of this topic and of the one about text. A search for it gives
    // both, with the text topic first because it stands earlier in the array.
    body: () => (
      <>
        <p>
          A container from <b>Insert &gt; Container</b> holds shapes together: what you drop into it moves along with
          it. The <b>Container Format</b> tab sets its look, its margins and whether it grows with its contents.
        </p>
        <p>
          Swimlanes are containers for the steps of a process. Drag a step into a lane and it belongs there. Point
          between two lanes at the edge of the chart and click the blue arrow to insert another lane; separators mark
          phases across all of them. Drag a lane or a phase by its name, and its steps go along.
        </p>
      </>
    ),
  },
  {
    id: 'layers',
    title: 'Layers',
    kw: 'layer visible print lock',
    // The words of a search narrow it, as a topic must hold every one that matters. "lock" is in
    // the kw of this topic and of the one about arranging; "lock print" leaves this one alone
    // among the drawing topics, because the other has no "print".
    body: () => (
      <>
        <p>
          Layers sort the shapes of a page, such as furniture and wiring in a plan. Choose{' '}
          <b>Home &gt; Layers &gt; Assign to Layer</b> to put the selected shapes on one.
        </p>
        <p>
          In <b>Layer Properties</b> you hide a layer, lock it against changes, leave it out when you print, or give its
          shapes a color. New shapes join the active layer.
        </p>
      </>
    ),
  },
];
