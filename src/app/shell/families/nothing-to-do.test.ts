/*
 * Runs each command of a table twice on the same prepared drawing and checks that the second run
 * leaves no trace: the document stays the same object and the undo stack keeps its length. Before
 * each case, open builds the drawing anew and selects its shapes, so that the command is enabled.
 * What the first run changes is not checked, only that it ends without an error toast.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Container } from '../../core/types/index.ts';
import { enabled, run } from '../../ui/commands.ts';
import './index.ts';
import '../../library/stencils/index.ts';

const cont: Container = { kind: 'container', members: ['a'] };

/** A drawing with something for every command; all its shapes are selected. */
function open(): void {
  const doc = drawing({
    box: box(3, 3, 4, 4, { cont }),
    a: box(3, 3, 1, 1, 'Start'),
    b: box(8, 3, 1, 1, { text: { paras: [{ runs: [{ t: '1. End' }] }] }, quick: { c: 1, s: 2 } }),
    m: box(0.5, 0.5),
    g: group(8, 6, 1, 1, ['m']),
    p: box(2, 7, 1, 1, { image: { asset: 'img', brightness: 0.2 } }),
    l: line('a', 'b'),
  });
  // Membership is written on both sides: the container lists `a` among its members, and `a` names
  // the container.
  doc.pages[0]!.shapes.a!.memberOf = 'box';
  doc.pages[0]!.layers = [
    {
      id: 'ly',
      name: 'One',
      visible: true,
      print: true,
      active: true,
      lock: false,
      snap: true,
      glue: true,
      color: null,
    },
  ];
  doc.assets.img = { mime: 'image/png', data: 'data:image/png;base64,' };
  // The table applies this style by its id, "st".
  doc.styles = [{ id: 'st', name: 'Style', includes: { text: true }, style: {} }];
  store.setDoc(doc);
  // Background and border are put on first, so that the commands that remove them have something
  // to take away in their first run.
  run('applyBackground', 'flow');
  run('applyBorder', 'simple');
  // The member `m` is not selected itself, but stands in the selected group `g`.
  store.select(['box', 'a', 'b', 'g', 'p', 'l']);
}

const ref = { address: 'https://example.com' };

/** Commands that have nothing left to do when they are run again. */
test.each<[string, unknown?]>([
  ['orientation', 'portrait'],
  ['pageSize', 'A4'],
  ['fitToDrawing'],
  ['applyBackground', 'flow'],
  ['backgroundColor', '#ffeecc'],
  ['removeBackground'],
  ['applyBorder', 'simple'],
  ['removeBorder'],
  ['hyperlink', [{ id: 'hl1', ...ref }]],
  ['hyperlink', []],
  ['setShapeText', 'One\nTwo'],
  ['applyTheme', 'wisp'],
  ['applyThemeAllPages', 'wisp'],
  ['applyVariant', 2],
  ['themeColors', 'wisp'],
  ['themeEffects', 'wisp'],
  ['themeConnectors', 'wisp'],
  ['embellishment', 2],
  ['embellishment', -1],
  ['applyThemeToSelection'],
  ['removeTheme'],
  ['rerouteAll'],
  ['resetConnector'],
  ['routeStyle', 'curved'],
  ['routeDir', 'lr'],
  ['jumpStyle', 'gap'],
  ['jumpOn', 'first'],
  ['setConnectorMaster', 'conn.dynamic'],
  ['rotateDiagram', 0],
  ['setReadingOrder', ['b', 'a']],
  ['setReadingOrder', []],
  ['changeShape', 'basic.ellipse'],
  ['numberShapes', { all: true }],
  ['numberShapes', { all: true, position: 'after' }],
  ['numberShapes', { all: true, remove: true }],
  ['pictureAdjust', { brightness: 0.3, recolor: 'gray' }],
  ['pictureTransparency', 0.5],
  ['resetPicture'],
  ['containerHeading', 'left'],
  ['containerMargin', 0.5],
  ['containerResize', 'none'],
  ['fitToContents'],
  ['removeFromContainer'],
  ['applyStyle', { part: 'text', id: 'st' }],
  ['applyStyle', { part: 'line', id: '' }],
  ['moveShapes', { dx: 0, dy: 0 }],
  ['moveOffPageBreaks'],
  ['updateAlignmentBox'],
  ['resetRulerZero'],
])('%s %j leaves no step when it finds nothing to do', (command, argument) => {
  open();
  expect(enabled(command)).toBe(true);
  // Some cases change nothing even here: moveShapes with dx and dy of 0 returns before it reaches
  // store.exec.
  run(command, argument);
  // Had the first run failed, a second one without effect would say nothing about the command.
  expect(store.toast?.kind).not.toBe('error');
  // Taken only after the first run, which may add a step of its own; what counts is growth from
  // here on.
  const { doc, undoStack } = store;
  const steps = undoStack.length;
  run(command, argument);
  // Compares identity and not contents, so that a new document with equal contents fails as well.
  expect(store.doc).toBe(doc);
  expect(store.undoStack).toHaveLength(steps);
});
