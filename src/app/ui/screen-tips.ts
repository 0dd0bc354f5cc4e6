/*
 * Holds the explanatory texts for commands and ribbon menus and hands them out in two ways. Texts
 * for commands are keyed by command id and written into the command objects of `C` by
 * `fillScreenTips`, so whoever reads a command's `tip` afterwards needs no access to the table.
 * Texts for menus are keyed by the label itself and looked up on demand by `menuTip`, which
 * changes nothing and gives undefined for a label without an entry. A renamed id or label
 * therefore needs its key renamed as well, or its text silently stops showing. Menus that share a
 * label share one text.
 */
import { C } from './commands.ts';

/** What commands do, for the tips under their buttons. */
const SCREEN_TIPS: Record<string, string> = {
  // Clipboard and text
  paste: 'Put what you copied on the page, or into the text you are editing.',
  cut: 'Take the selection off the page and keep it for pasting.',
  copy: 'Keep a copy of the selection for pasting here or in another program.',
  growFont: 'Make the text one size larger.',
  shrinkFont: 'Make the text one size smaller.',
  bold: 'Make the text bold.',
  italic: 'Slant the text.',
  underline: 'Draw a line under the text.',
  strike: 'Draw a line through the text.',
  fontColor: 'Change the color of the text.',
  clearFormatting: 'Remove all formatting from the selection and go back to the look of the theme.',
  alignTop: 'Move the text to the top of the shape.',
  alignMiddle: 'Center the text between the top and the bottom of the shape.',
  alignBottom: 'Move the text to the bottom of the shape.',
  indentLess: 'Move the paragraph closer to the left edge.',
  indentMore: 'Move the paragraph away from the left edge.',
  alignLeft: 'Line up the text on the left.',
  alignCenter: 'Center the text between the sides of the shape.',
  alignRight: 'Line up the text on the right.',
  justify: 'Spread the text so that both sides line up.',
  bullets: 'Turn the paragraphs into a bulleted list, or back.',
  textDirection: 'Write the text from top to bottom, or across again.',

  // Tools
  pointer: 'Select, move and resize shapes.',
  'tool.connector': 'Draw lines that stay attached when you move the shapes.',
  'tool.text': 'Add a text box, or click a shape to change its text.',
  'tool.rect': 'Drag on the page to draw a rectangle; hold Shift for a square.',
  'tool.connPoint': 'Add, move or delete the points where connectors attach to a shape.',
  'tool.textBlock': 'Move, resize or turn the text of a shape without the shape.',
  'tool.eraser': 'Drag over ink to erase it.',
  'tool.lasso': 'Draw a loop around the shapes that you want to select.',
  'tool.ink': 'Write or draw by hand on the page.',
  'tool.crop': 'Drag the edges of a picture to hide the parts you do not need.',

  // Shapes
  fillColor: 'Fill the selected shapes with a color.',
  lineColor: 'Change the color of lines and outlines.',
  bringFront: 'Put the selection in front of all other shapes.',
  sendBack: 'Put the selection behind all other shapes.',
  group: 'Join the selected shapes so that they move and resize as one.',
  ungroup: 'Take the group apart into its shapes.',
  rotateRight: 'Turn the selection a quarter turn clockwise.',
  flipH: 'Mirror the selection from left to right.',
  resetPicture: 'Undo all changes made to the look and size of the picture.',
  shapeName: 'Give the shape a name by which formulas and reports can find it.',

  // Insert
  newPage: 'Add a page to this drawing.',
  insertPicture: 'Insert pictures from this computer.',
  onlinePictures: 'Search the web for a freely usable picture and insert it.',
  insertChart: 'Insert a chart and fill in its numbers.',
  hyperlink: 'Link the shape to a web page, a file or another page.',
  textBox: 'Add text anywhere on the page.',
  screenTip: 'Write a note that shows when the pointer rests on the shape.',
  insertField: 'Insert text that updates itself, such as the date or a value of the shape.',
  insertSymbol: 'Insert a character that is not on your keyboard.',
  insertObject: 'Insert a file from another program, such as a CAD drawing.',

  // Ink
  inkToShape: 'Turn the selected ink into straight lines and regular shapes.',
  selectInk: 'Select all ink on the page.',
  deleteAllInk: 'Remove all ink from the page.',

  // Pages and windows
  autoSize: 'Let the page grow and shrink to fit the drawing.',
  presentation: 'Show the pages one after the other on the full screen.',
  'view.rulers': 'Show or hide the rulers beside the page.',
  'view.pageBreaks': 'Show where the drawing is cut into sheets when you print it.',
  'view.grid': 'Show or hide the grid that helps you to place shapes.',
  'view.guides': 'Show or hide the guides that you dragged from the rulers.',
  'view.dynamicGrid': 'Show how a shape lines up with its neighbors while you move it.',
  'view.autoConnect': 'Show arrows around a shape that add and connect the next one.',
  'view.connPoints': 'Show or hide the points where connectors can attach.',
  zoomDialog: 'Choose how large the page is shown.',
  fitWindow: 'Show the whole page in the window.',
  pageWidth: 'Make the page as wide as the window.',
  arrangeAll: 'Place all open windows side by side.',
  cascade: 'Stack all open windows so that their titles show.',

  // Data
  createFromData: 'Build a diagram from the rows of a table.',
  quickImport: 'Link the shapes on the page to a table in one step.',
  customImport: 'Choose a table and the rows and columns to bring into this drawing.',
  refreshAll: 'Read all linked tables again and update their shapes.',
  'pane.dgFields': 'Choose which data shows on the shapes, and how.',
  insertLegend: 'Add a legend that explains the colors and icons on the shapes.',
  'pane.shapeData': 'Show and edit the data of the selected shape.',
  'pane.externalData': 'Show the rows of the linked tables, ready to drag onto shapes.',
  linkData: 'Link the rows of a table to the shapes with the same values.',
  defineShapeData: 'Add, change or remove the data fields of the selected shapes.',
  shapeReports: 'List the shapes and their data in a table.',

  // Processes
  subCreateNew: 'Add a new page for the details of the selected step and link to it.',
  subLink: 'Link the selected step to a page or drawing that shows its details.',
  subFromSelection: 'Move the selected steps to a new page and leave one step in their place.',
  checkDiagram: 'Check the diagram against its rules.',
  ignoreIssue: 'Stop reporting the selected issue.',
  'pane.issues': 'Show the issues that the last check found.',
  exportProcessCsv: 'Save the steps and their connections as a table.',
  exportBpmnXml: 'Save the process as a BPMN 2.0 file for other programs.',

  // Review
  spelling: 'Check the spelling of all text in the drawing.',
  thesaurus: 'Find other words with the same meaning.',
  wordCount: 'Count the words, characters and shapes.',
  newComment: 'Add a comment to the selected shape or to the page.',
  'pane.comments': 'Show all comments and their replies.',
  deleteComment: 'Delete the selected comment.',
  nextComment: 'Go to the next comment.',
  protectDocument: 'Prevent changes to parts of this drawing.',
  shapeProtection: 'Choose what can be changed about the selected shapes.',
  behaviorDialog: 'Choose how the selected shapes act when you click, resize or group them.',
  checkAccessibility: 'Find what people with disabilities could have trouble reading.',
  altText: 'Describe the shape for people who cannot see it.',

  // Developer and stencils
  'pane.explorer': 'Show everything in this drawing as a tree.',
  'pane.shapeSheet': 'Show the cells and formulas behind the selected shape.',
  newStencil: 'Start an empty stencil for shapes of your own.',
  docStencil: 'Show the master shapes that this drawing uses.',
  addToMyShapes: 'Keep the selected shapes in your favorites for other drawings.',
  pauseRecording: 'Pause the recording of the macro, or go on with it.',
  stopRecording: 'End the recording and keep the macro.',
  devTools: "Open the developer tools of this window's web engine.",

  // Help
  help: 'Find out how things are done.',
  keyboardShortcuts: 'List all keyboard shortcuts.',
  whatsNew: 'Read what has changed in this version.',
  contactUs: 'Ask a question or tell us what could be better.',
  about: 'Show the version and the licenses of this program.',

  // Data Visualizer
  dvOpenSource: 'Open the table from which this diagram was made.',
  dvUnlink: 'Keep the diagram but end its link to the table.',

  // Containers
  fitToContents: 'Resize the container to fit what it holds.',
  lockContainer: 'Prevent shapes from being added to or removed from the container.',
  selectContents: 'Select all shapes in the container.',
  disbandContainer: 'Remove the container but keep what it holds.',

  // Organization charts
  orgRelayout: 'Arrange the whole chart again.',
  orgMoveLeft: 'Move the selected position to the left among its colleagues.',
  orgMoveRight: 'Move the selected position to the right among its colleagues.',
  orgSelectTeam: 'Select a manager together with everyone below.',
  orgInsertPicture: 'Add a picture of the person to the selected position.',
  orgTogglePictures: 'Show or hide the pictures of people.',
  orgImport: 'Build an organization chart from a table.',
  orgExport: 'Save the positions of the chart as a table.',

  // Floor plans
  openingInOut: 'Let the door or window open to the other side of the wall.',
  openingLeftRight: 'Put the hinges of the door or window on the other side.',

  // Cross-functional flowcharts
  cffAddLane: 'Add a lane for another person or department.',
  cffAddPhase: 'Add a line that starts a new phase.',
  cffTitleBar: 'Show or hide the title of the flowchart.',
  cffRotateLabels: 'Turn the names of the lanes.',

  // Timelines and calendars
  timelineConfigure: 'Change the dates and the scale of the timeline.',
  timelineAddMilestone: 'Mark a day on the timeline.',
  timelineAddInterval: 'Mark a span of time on the timeline.',
  timelineShowDate: 'Show or hide the dates of the selected markers.',
  calWeekends: 'Shade Saturdays and Sundays, or stop doing so.',

  // Brainstorming
  bsMainTopic: 'Add a main topic to the diagram.',
  bsSubtopic: 'Add a topic below the selected one.',
  bsPeer: 'Add a topic beside the selected one.',
  bsMultipleSubtopics: 'Type several topics and add them all below the selected one.',
  bsMoveToNewPage: 'Move the selected topic and everything below it to a page of its own.',
  'pane.outline': 'Show the topics as an outline.',
  bsExport: 'Save the topics as an outline file.',
  bsExportWord: 'Save the topics as a document with headings.',
  bsExportExcel: 'Save the topics as a spreadsheet.',

  // Pivot diagrams
  pivotRelayout: 'Arrange the diagram again.',
  pivotCollapse: 'Hide what lies below the selected node.',
  pivotExpandAll: 'Show every level of the diagram.',
  pivotUnmerge: 'Take the merged nodes apart again.',
  pivotSort: 'Change the order of the nodes.',
  pivotRefresh: 'Read the table again and update the diagram.',
  pivotLegend: 'Show or hide the box that names the table and its filters.',
};

/** Gives every command that has no tip of its own the one of the table. Called once, when all commands are there. */
export function fillScreenTips(): void {
  // Goes through the texts and not through the commands, so a command without an entry here is
  // left untouched and simply has no tip unless it brought one. The loop looks at `C` only at this
  // moment: a command that is put there later, or an object that replaces one already filled,
  // doesn't get its text from this run. The order of the entries has no effect on the result,
  // since each id occurs once as a key and touches only its own command.
  for (const [id, tip] of Object.entries(SCREEN_TIPS)) {
    // An id that `C` doesn't hold is passed over without an error, so a mistyped key shows only by
    // its missing tip. Asking for an own property keeps names that objects inherit, such as
    // `toString`, from being taken for commands. Ids with a dot, such as `tool.text`, are plain
    // keys of `C` and not paths into it.
    const command = Object.hasOwn(C, id) ? C[id] : undefined;
    // Only null or undefined is filled in. If `bold` has no tip, it gets 'Make the text bold.'; if
    // it was defined with a text of its own, that one stays, and so does an empty string, which is
    // a way to keep a command without a tip although the table has one. The text is set on the
    // object in `C` itself, so everything that holds the same command sees it. For the same reason
    // a second run would leave filled commands as they are.
    if (command) command.tip ??= tip;
  }
}

/** What menus of the ribbon offer, by their names. */
const MENU_TIPS: Readonly<Record<string, string>> = {
  'Change Case': 'Write the text in capitals or small letters.',
  Effects: 'Choose shadows, glows and other effects.',
  Align: 'Line up the selected shapes, or spread them evenly.',
  Position: 'Move, turn, space out or order the selected shapes.',
  Group: 'Join shapes into one, take them apart, or open a group.',
  Find: 'Find or replace text, or go to a page.',
  Layers: 'Put shapes on layers, and choose what the layers do.',
  Select: 'Select many shapes at once.',
  Thickness: 'Choose how thick the pen writes.',
  Orientation: 'Choose whether it lies upright or across.',
  Size: 'Choose the size of the page.',
  Colors: 'Choose other colors for the theme.',
  Connectors: 'Choose how connectors look and run.',
  'Data Graphics': 'Show the data of shapes as text, bars, icons or colors.',
  'Task Panes': 'Show or hide the panes around the page.',
  'Add-Ons': 'Run further tools, such as numbering shapes.',
  Operations: 'Join shapes, or cut them by each other.',
  'Edit Shape': 'Give the shape another outline, or edit its points.',
  Rotate: 'Turn or mirror the selected shapes.',
  Brightness: 'Make the picture lighter or darker.',
  Contrast: 'Make light and dark parts differ more or less.',
  Color: 'Choose a color.',
  Transparency: 'Let what lies behind the picture show through.',
  'Picture Border': 'Choose the line around the picture.',
  Margins: 'Choose the room around what is inside.',
  'Automatic Resize': 'Choose whether the container grows and shrinks with what it holds.',
  Style: 'Choose how the container looks.',
  'Heading Style': 'Choose where the heading stands, and how it looks.',
  Layout: 'Arrange the diagram in another way.',
  Spacing: 'Choose how far apart the positions stand.',
  'Position Type': 'Turn the selected positions into another kind.',
  'Shape Style': 'Choose how all positions look.',
  'Wall Display': 'Show walls as two lines or as one.',
  'Wall Thickness': 'Choose how thick the selected walls are.',
  'Road Width': 'Choose how wide the selected roads are.',
  'Road Type': 'Turn the selected roads into another kind.',
  Direction: 'Choose which way the diagram runs.',
  'Lane Style': 'Choose how the swimlanes look.',
  Type: 'Choose the kind of timeline.',
  Insert: 'Insert a calendar for a day, a week, a month or a year.',
  'Topic Shape': 'Give the selected topics another outline.',
  'Topic Symbols': 'Mark the selected topics with a symbol.',
  'Diagram Style': 'Choose how all topics look.',
  'Apply Shape': 'Give the selected nodes another shape.',
};

/** The description of a menu that says nothing of itself. */
export const menuTip = (label: string): string | undefined =>
  Object.hasOwn(MENU_TIPS, label) ? MENU_TIPS[label] : undefined;
