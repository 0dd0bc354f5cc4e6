/*
 * Checks which command the search puts first for the words that people type. The two tables pair a
 * word with the id of the expected command. The first test runs them through the shared store in
 * two states, with nothing selected and then with a box selected, and the second turns to an empty
 * drawing, where some commands can't run.
 */
import { expect, test } from 'vitest';
import '../program.ts';
import { store } from '../core/store/store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import { asleep, tellMeSearch } from '../shell/title-bar/tell-me-search.ts';

/** What people type, and the command that they mean. */
const ALWAYS = {
  save: 'save',
  'save as': 'saveAs',
  'save as pdf': 'exportPdf',
  open: 'open',
  new: 'new',
  print: 'print',
  paste: 'paste',
  theme: 'applyTheme',
  line: 'tool.line',
  timeline: 'insertTimeline',
  picture: 'insertPicture',
  photo: 'insertPicture',
  chart: 'insertChart',
  icon: 'insertIcons',
  text: 'tool.text',
  arrow: 'tool.connector',
  circle: 'tool.ellipse',
  page: 'pageSetup',
  'paper size': 'pageSize',
  watermark: 'newBackground',
  zoom: 'zoomDialog',
  grid: 'view.grid',
  layers: 'pane.layers',
  'shape data window': 'pane.shapeData',
  spell: 'spelling',
  'dark mode': 'fileOptions',
  shortcuts: 'keyboardShortcuts',
  'full screen': 'presentation',
  find: 'find',
};

/**
 * Asked only once a shape is selected; the first pass leaves these words out.
 */
const WITH_A_SHAPE = {
  copy: 'copy',
  remove: 'delete',
  font: 'fontName',
  bold: 'bold',
  numbering: 'numbering',
  'page number': 'insertField',
  color: 'fill',
  transparent: 'formatShape',
  arrowhead: 'arrows',
  dashed: 'linePattern',
  link: 'hyperlink',
  lock: 'shapeProtection',
  front: 'bringFront',
  rotate: 'rotateRight',
};

test('the command that people mean comes first', () => {
  const doc = drawing({ a: box(2, 2) });
  const first = (words: object) => Object.fromEntries(Object.keys(words).map(word => [word, tellMeSearch(word)[0]]));
  store.setDoc(doc);
  expect(first(ALWAYS)).toEqual(ALWAYS);
  store.select(['a']);
  // The first table is asked again, because a selection must not push another command ahead of,
  // say, `tool.line` for "line".
  expect(first({ ...ALWAYS, ...WITH_A_SHAPE })).toEqual({ ...ALWAYS, ...WITH_A_SHAPE });
});

test('in place of a command that cannot run now, no other one runs', () => {
  store.setDoc(drawing({}));
  for (const [word, label] of [
    ['undo', 'Undo'],
    ['group', 'Group'],
    ['delete', 'Delete'],
  ])
    expect([tellMeSearch(word!), asleep(word!)]).toEqual([[], label]);
  // A command that can run has no label here, so a result always means that it can't.
  expect(asleep('save')).toBeUndefined();
});
