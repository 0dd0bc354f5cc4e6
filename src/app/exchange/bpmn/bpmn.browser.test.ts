/*
 * Checks the BPMN reader and writer in a real browser, alone and against each other. The first
 * group feeds the reader small files put together from string helpers and looks at the resulting
 * pages, texts, connections and warnings. The second starts from drawings made in code, writes
 * them and inspects the XML or reads it back. Shapes are found again by the bpmnId that the reader
 * leaves in their user data, while written elements carry ids made from the shape ids.
 */
import { describe, expect, test } from 'vitest';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { readDrawing } from '../../files/readers.ts';
import '../../library/stencils/index.ts';
import { parseXml } from '../../lib/xml.ts';
import { bpmnToDoc } from './bpmn-to-doc.ts';
import { bpmnXml } from './bpmn-xml.ts';
import './index.ts';
import { lossOf, pagesLeftOut } from './written.ts';

const MODEL = 'http://www.omg.org/spec/BPMN/20100524/MODEL';

/** What another modeler would write, with prefixes of its own. */
const file = (model: string, diagrams: string) =>
  `<?xml version="1.0"?><m:definitions xmlns:m="${MODEL}" xmlns:d="urn:di" xmlns:c="urn:c">${model}${diagrams}</m:definitions>`;
/**
 * The plane has no bpmnElement here; tests that depend on what it shows put one in with replace.
 */
const diagram = (name: string, content: string) =>
  `<d:BPMNDiagram name="${name}"><d:BPMNPlane>${content}</d:BPMNPlane></d:BPMNDiagram>`;
/**
 * The shape's own id ends in _di, which lets an edge point to the drawn shape instead of the model
 * element.
 */
const shown = (id: string, x: number, y: number, w: number, h: number, more = '') =>
  `<d:BPMNShape id="${id}_di" bpmnElement="${id}" ${more}><c:Bounds x="${x}" y="${y}" width="${w}" height="${h}"/></d:BPMNShape>`;
/**
 * An empty list of points gives an edge without waypoints, so its course has to come from the
 * shapes at its ends.
 */
const edge = (id: string, points: [number, number][], more = '') =>
  `<d:BPMNEdge bpmnElement="${id}" ${more}>${points.map(([x, y]) => `<d:waypoint x="${x}" y="${y}"/>`).join('')}</d:BPMNEdge>`;

/**
 * Expects a bpmnId on all shapes of the page, connectors included; where two share one, the later
 * shape wins.
 */
const byBpmnId = ({ shapes }: Page): Record<string, Shape> =>
  Object.fromEntries(Object.values(shapes).map(shape => [shape.user!.bpmnId, shape]));

describe('a BPMN file', () => {
  // Several references are missing on purpose: the lane lists no members, the pools name no
  // process, the boundary event names no host, and the flow "odd" starts at an id that doesn't
  // exist. The drawing has to settle these from the layout.
  const model = `
    <m:collaboration id="C">
      <m:participant id="shop" name="Shop"/><m:participant id="buyer" name="Buyer"/>
      <m:messageFlow id="order" name="Order" sourceRef="buyer" targetRef="start"/>
      <m:textAnnotation id="note"><m:text> Only &lt;today&gt; </m:text></m:textAnnotation>
    </m:collaboration>
    <m:process id="P">
      <m:lane id="lane"/>
      <m:startEvent id="start"><m:timerEventDefinition/></m:startEvent>
      <m:boundaryEvent id="late"><m:timerEventDefinition/></m:boundaryEvent>
      <m:userTask id="task" name="Pack"><m:dataInputAssociation id="uses"><m:sourceRef> form </m:sourceRef></m:dataInputAssociation></m:userTask>
      <m:callActivity id="call" name="Call"/>
      <m:subProcess id="sub"/>
      <m:dataObjectReference id="form" name="Form"/>
      <m:choreographyTask id="dance"/>
      <m:sequenceFlow id="bent" name="next" sourceRef="start" targetRef="task"/>
      <m:sequenceFlow id="odd" sourceRef="nowhere" targetRef="call"/>
    </m:process>`;
  // The shapes are listed in a jumbled order, small ones before the pools that hold them, so the
  // expected stacking can't come from file order alone. "dance" is of a kind without a shape here,
  // and "gone" has no element in the model.
  const first = diagram(
    'Orders',
    shown('late', 390, 190, 36, 36) +
      shown('task', 350, 120, 100, 80) +
      shown('start', 200, 140, 36, 36) +
      shown('lane', 130, 80, 980, 300, 'isHorizontal="true"') +
      shown('shop', 100, 80, 1010, 300) +
      shown('buyer', 100, 500, 1010, 60) +
      shown('call', 600, 120, 100, 80) +
      shown('sub', 800, 120, 200, 200, 'isExpanded="true"') +
      shown('form', 500, 300, 36, 50) +
      shown('note', 150, 400, 100, 40) +
      shown('dance', 100, 80, 10, 10) +
      shown('gone', 300, 300, 10, 10) +
      edge('bent', [
        [236, 158],
        [300, 158],
        [300, 170],
      ]) +
      edge('order', [
        [200, 500],
        [218, 176],
      ]) +
      edge(
        'odd',
        [
          [450, 160],
          [600, 160],
        ],
        'sourceElement="task_di"',
      ) +
      edge('uses', []),
  );

  // The four rows cover a made-up id, an id of this file with one pool to fall back on, the same
  // with two pools, where the page keeps its template name, and a proper name that is used as it
  // is.
  test.each([
    ['sid-78cf0368-95ec-4c2a-a7b9-1cfd1fb25a1c', 'one', 'Order desk'],
    ['Process_1', 'one', 'Order desk'],
    ['Process_1', 'two', 'Page-1'],
    ['Returns', 'one', 'Returns'],
  ])('whose diagram is called %s and shows the pools of "%s" has the page "%s"', (name, shows, page) => {
    const pool = (id: string) => `<m:participant id="${id}" name="Order desk"/>`;
    const pools = `<m:collaboration id="one">${pool('a')}</m:collaboration><m:collaboration id="two">${pool('b') + pool('c')}</m:collaboration>`;
    // In the replacement $& stands for the matched text, so the attribute lands right behind the
    // tag name.
    const plane = diagram(name, shown('task', 0, 0, 100, 80)).replace('<d:BPMNPlane', `$& bpmnElement="${shows}"`);
    const { doc } = bpmnToDoc(
      file(`${pools}<m:process id="Process_1"><m:task id="task"/></m:process>`, plane),
      'a.bpmn',
    );
    expect(doc.pages[0]!.name).toBe(page);
  });

  test('opens with what its diagrams show, and says what was left out', () => {
    // This diagram repeats both the name and two elements of the first, so the page name needs a
    // number and the same pool gets a shape on either page.
    const second = diagram(
      'Orders',
      shown('shop', 0, 0, 300, 3000, 'isHorizontal="false"') + shown('task', 20, 100, 100, 80),
    );
    const { doc, warnings } = bpmnToDoc(file(model, first + second), 'Plan.bpmn');
    // "gone" is not counted, as there is no model element to name.
    expect(warnings).toEqual(['Left out 1 choreographyTask: Orvandel has no BPMN shape for it.']);
    expect([doc.props.title, doc.template, doc.pages.map(({ name }) => name)]).toEqual([
      'Plan',
      'bpmn',
      ['Orders', 'Orders 2'],
    ]);
    expect(doc.pages.flatMap(faults)).toEqual([]);
    const [page, other] = doc.pages as [Page, Page];
    // The first extent is 1010 by 480, which gives 1010 / 96 + 1 = 11.521 wide; 480 / 96 + 1 = 6
    // is less than the template's 8.5, so that height stays. The second is 3000 high: 3000 / 96 +
    // 1 = 32.25.
    expect([page.w, page.h, other.h]).toEqual([11.521, 8.5, 32.25]);
    const at = byBpmnId(page);
    const home = (id: string) => page.shapes[at[id]!.memberOf ?? '']?.user?.bpmnId;
    // Membership follows from the bounds, because the model states none. The task lies in both the
    // lane and the pool and belongs to the lane, the inner of the two.
    expect(['task', 'start', 'lane', 'shop', 'buyer'].map(home)).toEqual([
      'lane',
      'lane',
      'shop',
      undefined,
      undefined,
    ]);
    // Pools, the lane and the expanded subprocess lie at the back, so they don't cover their
    // contents. The boundary event comes after the task whose edge it sits on, and connectors
    // follow all other shapes.
    expect(page.root.map(id => page.shapes[id]!.user!.bpmnId)).toEqual([
      'shop',
      'buyer',
      'lane',
      'sub',
      'task',
      'start',
      'call',
      'form',
      'note',
      'late',
      'bent',
      'order',
      'odd',
      'uses',
    ]);
    // The pool starts at 100, 80, the top left corner of the extent, so it lands exactly on the
    // half-inch margin.
    expect(shapeBounds(page, at.shop!)).toMatchObject({ x: 0.5, y: 0.5 });
    // A timer makes the boundary event a timer shape, while the start event stays a start shape in
    // spite of its own timer.
    expect([at.start, at.late, at.sub, at.task].map(shape => shape!.master)).toEqual([
      'bpmn.start',
      'bpmn.timer',
      'bpmn.expandedSub',
      'bpmn.task',
    ]);
    // The kind of task becomes a data value, the call activity shows as a heavier line, and the
    // annotation loses its outer spaces while its entities are decoded.
    expect([at.task!.data![0]!.value, at.call!.style!.line!.weight, plainTextOf(at.note)]).toEqual([
      'User',
      3,
      'Only <today>',
    ]);
    const ends = (id: string) =>
      [at[id]!.conn!.begin?.shape, at[id]!.conn!.end?.shape].map(end => page.shapes[end!]?.user?.bpmnId);
    // "odd" finds its start through the edge's sourceElement, since its sourceRef leads nowhere.
    // "uses" has one reference, with spaces around it, and ends at the task that contains it.
    expect(['bent', 'order', 'odd', 'uses'].map(ends)).toEqual([
      ['start', 'task'],
      ['buyer', 'start'],
      ['task', 'call'],
      ['form', 'task'],
    ]);
    // The three waypoints survive as a route of three points.
    expect([at.bent!.route!.length, at.bent!.conn!.route, plainTextOf(at.bent)]).toEqual([3, 'rightAngle', 'next']);
    expect([at.uses!.style!.line!.endArrow, byBpmnId(other).shop!.cont!.heading]).toEqual([4, 'top']);
  });

  test('has its labels where it says, and names what a drawing has no place for', () => {
    const label = (x: number, y: number) =>
      `<d:BPMNLabel><c:Bounds x="${x}" y="${y}" width="96" height="14"/></d:BPMNLabel>`;
    const processes = `
      <m:process id="P">
        <m:startEvent id="start" name="Begin"/><m:lane id="lane"/>
        <m:endEvent id="end" name="Done"><m:signalEventDefinition/></m:endEvent>
        <m:task id="task" name="Pack"><m:documentation>How to pack</m:documentation><m:standardLoopCharacteristics/></m:task>
        <m:sequenceFlow id="flow" name="next" sourceRef="start" targetRef="end"/>
      </m:process>
      <m:process id="Q"><m:task id="hidden"/></m:process>`;
    // The label goes in front of the closing tag. The pattern leaves off the rest of the name, so
    // it serves both shapes and edges.
    const labelled = (element: string, x: number, y: number) => element.replace(/<\/d:BPMN/, `${label(x, y)}$&`);
    const content =
      shown('P', 0, 0, 480, 480) +
      shown('lane', 0, 0, 960, 960) +
      labelled(shown('start', 96, 96, 48, 48), 72, 48) +
      shown('end', 288, 96, 48, 48) +
      labelled(shown('task', 96, 288, 96, 96), 96, 320) +
      labelled(
        edge('flow', [
          [144, 120],
          [288, 120],
        ]),
        168,
        161,
      );
    const { doc, warnings } = bpmnToDoc(file(processes, diagram('Labels', content)), 'a.bpmn');
    const [page] = doc.pages as [Page];
    const at = byBpmnId(page);
    // Marks, loops and descriptions have no picture but are kept. The frame drawn for process P
    // adds no warning.
    expect(warnings).toEqual(['Not shown, but kept for BPMN files: 1 mark of an event, 1 loop mark, 1 description.']);
    const { text } = shapeGeometry(doc, at.start!);
    // Distances are in points from the shape's top left corner. The label's middle is at 72 + 48 =
    // 120, which is 24 right of the shape's edge at 96, so 24 / 96 inch = 18 points, and left plus
    // right is twice that, 36. Negative values lie above the shape.
    expect([text.l + text.r, text.t, text.b].map(inches => Math.round(inches * 72))).toEqual([36, -40, -22]);
    // A name above its event sits at the bottom of its block, close to the shape. The task's label
    // lies inside the task and the end event has none, so neither gets a block of its own.
    expect([at.start!.style!.block!.vAlign, at.task!.textBlock, at.end!.textBlock]).toEqual([
      'bottom',
      undefined,
      undefined,
    ]);
    // The label's middle is 216, 168. The flow runs from 144 to 288 at height 120, so the label is
    // halfway along, and (168 - 120) / 96 = 0.5 inch below.
    expect([at.flow!.conn!.textPos, at.flow!.conn!.textOffset!.y]).toEqual([0.5, expect.closeTo(0.5)]);
    expect(plainTextOf(at.lane)).toBe('');
    // Q is shown as a bare frame without its task, and here the process does count as left out.
    const lonely = file(processes, diagram('Frame', shown('Q', 0, 0, 480, 480)));
    expect(bpmnToDoc(lonely, 'a.bpmn').warnings[0]).toMatch(/^Left out 1 process/);
  });

  // No label bounds are given, so the side of each name depends on what surrounds the event.
  test('has names that its connectors leave free, where it gives these no place', () => {
    const ids = ['plain', 'below', 'both', 'edge'];
    const events = ids.map(id => `<m:startEvent id="${id}" name="Begin"/><m:endEvent id="to-${id}"/>`).join('');
    const flows = [...ids, 'above'].map(id => {
      const from = id === 'above' ? 'both' : id;
      return `<m:sequenceFlow id="from-${id}" sourceRef="${from}" targetRef="to-${from}"/>`;
    });
    // Starts at the bottom of the event, 144, or at its top, 96, goes straight down or up, then
    // turns right for 80.
    const leaving = (id: string, x: number, down: number) =>
      edge(`from-${id}`, [
        [x, down > 0 ? 144 : 96],
        [x, 120 + down],
        [x + 80, 120 + down],
      ]);
    // The events have their middles at 120, 312, 504 and 696. The task spans 640 to 736 and ends
    // at height 120, so the last event sits on its lower edge and has no room above. "plain" has a
    // flow in the model but no edge in the diagram.
    const content =
      ids.map((id, i) => shown(id, 96 + 192 * i, 96, 48, 48)).join('') +
      shown('task', 640, 60, 96, 60) +
      leaving('below', 312, 96) +
      leaving('both', 504, 96) +
      leaving('above', 504, -96) +
      leaving('edge', 696, 96);
    const process = `<m:process id="P"><m:task id="task"/>${events}${flows.join('')}</m:process>`;
    const { doc } = bpmnToDoc(file(process, diagram('Names', content)), 'a.bpmn');
    const at = byBpmnId(doc.pages[0]!);
    const sides = ids.map(id => {
      const { text } = shapeGeometry(doc, at[id]!);
      // A text block whose bottom is within 0.1 inch of the shape's top counts as above, and one
      // that starts beyond the shape's middle counts as right.
      return [text.b < 0.1 ? 'above' : 'below', text.l > at[id]!.w / 2 ? 'right' : 'middle'].join(' ');
    });
    expect(sides).toEqual(['below middle', 'above middle', 'below right', 'below right']);
  });

  test('means the same when it goes out again', () => {
    const processes = `
      <m:collaboration id="C"><m:participant id="shop" name="Shop" processRef="P"/></m:collaboration>
      <m:process id="P">
        <m:subProcess id="outer" name="Outer">
          <m:subProcess id="inner"><m:eventBasedGateway id="choice"/></m:subProcess>
          <m:startEvent id="start"><m:messageEventDefinition/></m:startEvent>
          <m:endEvent id="stop"><m:terminateEventDefinition/></m:endEvent>
          <m:sequenceFlow id="inside" sourceRef="start" targetRef="stop"/>
        </m:subProcess>
        <m:boundaryEvent id="fault" attachedToRef="outer" cancelActivity="false"><m:errorEventDefinition/></m:boundaryEvent>
        <m:intermediateThrowEvent id="send"><m:messageEventDefinition/></m:intermediateThrowEvent>
        <m:callActivity id="call"/>
        <m:sequenceFlow id="after" sourceRef="fault" targetRef="send"/>
      </m:process>
      <m:process id="Called"><m:task id="called"/></m:process>`;
    const open = 'isExpanded="true"';
    // "outer" is listed after its contents, "fault" lies across its lower edge at 320, and
    // "called" belongs to another process but is drawn inside the call activity.
    const content =
      shown('inner', 240, 140, 200, 100, open) +
      shown('called', 720, 120, 80, 60) +
      shown('choice', 300, 160, 50, 50) +
      shown('start', 140, 100, 36, 36) +
      shown('stop', 140, 200, 36, 36) +
      shown('outer', 100, 80, 400, 240, open) +
      shown('fault', 282, 302, 36, 36) +
      shown('send', 382, 402, 36, 36) +
      shown('call', 600, 80, 300, 240, open) +
      shown('shop', 0, 0, 1000, 500) +
      edge('inside', []) +
      edge('after', []);
    const { doc } = bpmnToDoc(file(processes, diagram('Again', content)), 'a.bpmn');
    const [page] = doc.pages as [Page];
    const order = page.root.map(id => page.shapes[id]!.user!.bpmnId);
    // Whatever holds something must come before it in the stacking order, whichever way the
    // diagram lists them.
    expect(['shop', 'outer', 'inner', 'choice'].map(id => order.indexOf(id))).toEqual([0, 1, 3, 5]);
    expect(lossOf(page)).toBe('');

    const xml = parseXml(bpmnXml(page)!);
    const ids = Object.fromEntries(Object.entries(byBpmnId(page)).map(([id, shape]) => [id, shape.id]));
    const written = (id: string) => xml.getElementById(`Element_${ids[id]}`)!;
    // Removes the prefix from the parent's id, so a process and a subprocess can be compared by
    // the same shape id.
    const home = (id: string) => written(id).parentElement!.id.replace(/^\w+_/, '');
    // "fault" belongs beside the subprocess it is attached to, not inside it, so its parent is the
    // pool's process. "called" goes into a process made for the call activity.
    expect(['inner', 'choice', 'start', 'fault', 'send', 'called'].map(home)).toEqual(
      ['outer', 'inner', 'outer', 'shop', 'shop', 'call'].map(id => ids[id]),
    );
    expect(xml.getElementById(`Flow_${ids.inside}`)!.parentElement).toBe(written('outer'));
    // The event definition is the last child, behind any incoming and outgoing flows; elements
    // without children give undefined.
    expect(
      ['choice', 'start', 'stop', 'fault', 'send', 'call'].map(id => [
        written(id).localName,
        written(id).lastElementChild?.localName,
      ]),
    ).toEqual([
      ['eventBasedGateway', undefined],
      ['startEvent', 'messageEventDefinition'],
      ['endEvent', 'terminateEventDefinition'],
      ['boundaryEvent', 'errorEventDefinition'],
      ['intermediateThrowEvent', 'messageEventDefinition'],
      ['callActivity', undefined],
    ]);
    // The host is named by its new id, while the flag for a non-interrupting event comes through
    // unchanged.
    expect(['attachedToRef', 'cancelActivity'].map(name => written('fault').getAttribute(name))).toEqual([
      `Element_${ids.outer}`,
      'false',
    ]);
    // The source gave no calledElement; it is written because the call activity has contents,
    // which form a process of their own.
    expect(written('call').getAttribute('calledElement')).toBe(`Process_${ids.call}`);
  });

  test('goes back to the engine that runs it with the forms, conditions and messages that it came with', () => {
    // The e: attributes and elements belong to an engine, not to BPMN. The script and the form
    // text contain line breaks, a comparison sign and quotes, which must come through character
    // for character.
    const process = `
      <m:message id="paid" name="Paid"><m:extensionElements><e:key of="order"/></m:extensionElements></m:message>
      <m:process id="P" isExecutable="true" e:version="7">
        <m:extensionElements><e:form id="f1">{ "a": 1,\n  "b": 2 }</e:form></m:extensionElements>
        <m:startEvent id="start"><m:messageEventDefinition id="d" messageRef="paid"/></m:startEvent>
        <m:userTask id="task" e:assignee="me &amp; you"><m:extensionElements><e:form id="f2"/></m:extensionElements></m:userTask>
        <m:exclusiveGateway id="choice" default="no"/>
        <m:scriptTask id="script"><m:script><![CDATA[if a < 1:\n  stop()]]></m:script></m:scriptTask>
        <m:sequenceFlow id="yes" sourceRef="choice" targetRef="script"><m:conditionExpression xsi:type="m:tFormalExpression">ok</m:conditionExpression></m:sequenceFlow>
        <m:sequenceFlow id="no" sourceRef="choice" targetRef="task"/>
      </m:process>`;
    const content =
      shown('start', 0, 0, 36, 36) +
      shown('task', 200, 0, 100, 80) +
      shown('choice', 400, 0, 50, 50) +
      shown('script', 600, 0, 100, 80) +
      edge('yes', []) +
      edge('no', []);
    // The prefixes e and xsi must be declared on the root or the XML would not parse. Naming P on
    // the plane makes it the process shown, whose own settings are then kept with the page.
    const text = file(process, diagram('Engine', content))
      .replace(
        '<m:definitions',
        '<m:definitions xmlns:e="urn:engine" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"',
      )
      .replace('<d:BPMNPlane', '<d:BPMNPlane bpmnElement="P"');
    const { doc, warnings } = bpmnToDoc(text, 'a.bpmn');
    expect(warnings[0]).toMatch(
      /^Not shown, but kept for BPMN files: 1 mark of a default flow, 1 condition, 1 script\.$/,
    );
    // Selectors without a namespace match local names, so the same questions work whatever prefix
    // the writer uses.
    const said = (page: Page) => {
      const xml = parseXml(bpmnXml(page)!);
      const one = (selector: string) => xml.querySelector(selector)!;
      return [
        one('process').getAttribute('isExecutable'),
        one('process').getAttributeNS('urn:engine', 'version'),
        one('process > extensionElements').textContent,
        one('message').children.length,
        one('messageEventDefinition').getAttribute('messageRef'),
        one('userTask').getAttributeNS('urn:engine', 'assignee'),
        one('userTask > extensionElements > form').id,
        xml.getElementById(one('exclusiveGateway').getAttribute('default')!)!.getAttribute('targetRef') ===
          one('userTask').id,
        one('script').textContent,
        one('conditionExpression').textContent,
      ];
    };
    const [page] = doc.pages as [Page];
    const all = ['true', '7', '{ "a": 1,\n  "b": 2 }', 1, 'paid', 'me & you', 'f2', true, 'if a < 1:\n  stop()', 'ok'];
    expect(said(page)).toEqual(all);
    // A second trip shows that the written file holds enough to be read again without losing a
    // setting.
    expect(said(bpmnToDoc(bpmnXml(page)!, 'b.bpmn').doc.pages[0]!)).toEqual(all);
    expect(lossOf(page)).toBe('');
    // The engine's settings were made for a user task. Once the kind is Manual the form is no
    // longer written, and the loss is reported to the user.
    const other = update(doc, draft => {
      Object.values(draft.pages[0]!.shapes).find(({ user }) => user?.bpmnId === 'task')!.data![0]!.value = 'Manual';
    }).pages[0]!;
    expect(bpmnXml(other)).not.toContain('f2');
    expect(lossOf(other)).toMatch(/^1 step or flow has lost settings of another program/);
  });

  test('keeps its data associations', () => {
    const data = `
      <m:process id="P">
        <m:task id="task"><m:dataInputAssociation id="in"><m:sourceRef>form</m:sourceRef></m:dataInputAssociation>
          <m:dataOutputAssociation id="out"><m:targetRef>store</m:targetRef></m:dataOutputAssociation></m:task>
        <m:dataObjectReference id="form"/><m:dataStoreReference id="store"/>
      </m:process>`;
    const content =
      shown('task', 200, 0, 100, 80) +
      shown('form', 0, 0, 36, 50) +
      shown('store', 400, 0, 50, 50) +
      edge('in', []) +
      edge('out', []);
    // Reads without checking warnings, as the test is about where the associations end up.
    const read = (text: string) => bpmnToDoc(text, 'a.bpmn').doc.pages[0]!;
    const written = bpmnXml(read(file(data, diagram('Data', content))))!;
    const said = (xml: Document) =>
      ['dataInputAssociation', 'dataOutputAssociation', 'association'].map(name =>
        Array.from(xml.getElementsByTagNameNS('*', name), element => element.parentElement!.localName),
      );
    // Both data associations stay inside their task, and the empty third list shows that none was
    // turned into a plain association.
    expect(said(parseXml(written))).toEqual([['task'], ['task'], []]);
    expect(said(parseXml(bpmnXml(read(written))!))).toEqual([['task'], ['task'], []]);
  });

  // Cutting off the last nine characters leaves the closing root tag unfinished, so that text
  // fails as XML. The first row parses well but has no plane to draw.
  test.each([
    ['without a diagram', file(model, ''), /no diagram layout/],
    ['of another kind', '<svg xmlns="http://www.w3.org/2000/svg"/>', /not BPMN 2\.0 XML/],
    ['that is broken', file(model, first).slice(0, -9), /not BPMN 2\.0 XML/],
  ])('%s is refused with the reason', (_name, text, why) => {
    expect(() => bpmnToDoc(text, 'a.bpmn')).toThrow(why);
  });

  // The .xml ending says nothing about the kind. WSDL also has a root called definitions, in a
  // different namespace, and must not open as BPMN.
  test('is known by what it holds', async () => {
    const bytes = new TextEncoder().encode(file(model, first));
    const { doc, asCopy } = await readDrawing(bytes, '/d/Plan.xml');
    expect([doc.props.title, asCopy]).toEqual(['Plan', true]);
    const other = new TextEncoder().encode('<definitions xmlns="http://schemas.xmlsoap.org/wsdl/"/>');
    await expect(readDrawing(other, '/d/a.xml')).rejects.toThrow(/damaged, or of a kind/);
  });
});

describe('a process', () => {
  const step = (master: string, x: number, y: number, text = '', more: Partial<Shape> = {}) =>
    box(x, y, 1, 0.75, { master, text: textOf(text), ...more });
  const flow = (from: string, to: string, master = 'bpmn.sequence', text = '') =>
    line(from, to, { master, text: textOf(text) });
  const task = (type: string) => ({
    data: [{ key: 'TaskType', label: 'Task Type', type: 'list' as const, value: type }],
  });

  // Some parts can't be written as they are: the message shape "mail", the line "f" with a loose
  // end, and the message flow "c" between two steps of the same pool.
  const process = () =>
    drawing(
      {
        pool: box(5, 2, 9, 3, { master: 'bpmn.pool', cont: { kind: 'swimlane', members: [] } }),
        start: step('flow.startEnd', 1, 1, 'Begin'),
        send: step('bpmn.task', 3, 1, 'Say "a & b"\n<now>', task('Service')),
        timer: step('bpmn.timer', 5, 1),
        data: step('bpmn.dataObject', 5, 3, 'Data'),
        open: step('bpmn.expandedSub', 7, 1, 'Open'),
        end: step('flow.startEnd', 9, 1, 'End'),
        mail: step('bpmn.message', 9, 3, 'Mail'),
        a: flow('start', 'send'),
        b: flow('send', 'timer', 'bpmn.sequence', 'yes'),
        c: flow('timer', 'open', 'bpmn.messageFlow'),
        d: flow('open', 'end'),
        e: flow('send', 'data', 'bpmn.association'),
        f: line('end', [9, 8]),
      },
      { name: 'Page-1' },
    );

  test('comes back as it was written', () => {
    const [page] = process().pages as [Page];
    const xml = bpmnXml(page)!;
    const { doc, warnings } = bpmnToDoc(xml, 'a.bpmn');
    const [back] = doc.pages as [Page];
    expect([warnings, back.name]).toEqual([[], 'Page-1']);
    const at = byBpmnId(back);
    const seen = (id: string) => [at[id]!.master, plainTextOf(at[id]), at[id]!.data?.[0]?.value];
    // Fourteen shapes went out and twelve return: "mail" and "f" are missing, and "c" is now a
    // sequence flow. The two round ends became a start and an end event by the direction of their
    // flows.
    expect(Object.keys(at).map(seen)).toEqual([
      ['bpmn.pool', '', undefined],
      ['bpmn.expandedSub', 'Open', undefined],
      ['bpmn.start', 'Begin', undefined],
      ['bpmn.task', 'Say "a & b"\n<now>', 'Service'],
      ['bpmn.timer', '', undefined],
      ['bpmn.dataObject', 'Data', undefined],
      ['bpmn.end', 'End', undefined],
      ['bpmn.sequence', '', undefined],
      ['bpmn.sequence', 'yes', undefined],
      ['bpmn.sequence', '', undefined],
      ['bpmn.sequence', '', undefined],
      ['bpmn.association', '', undefined],
    ]);
    // Both middles keep their distance of 2 inches, although the start event becomes a circle and
    // the task keeps its width.
    const { x, y } = at.Element_send!;
    expect([x - at.Element_start!.x, y - at.Element_start!.y]).toEqual([2, 0]);
    expect(at.Flow_b!.route).toHaveLength(page.shapes.b!.route!.length);
    // BPMN fixes the order of the children: incoming, outgoing, then the event definition. The s
    // flag lets the dots run across lines.
    expect(parseXml(xml).querySelector('[id=Element_timer]')!.innerHTML).toMatch(
      /incoming.*>Flow_b<.*outgoing.*>Flow_c<.*timerEventDefinition/s,
    );
  });

  // Flows lead into and out of the document shape, so it is a step. The database has just one
  // flow, which becomes an association because sequence flows can't lead to data.
  test('of a flowchart has round ends, and documents that it leads through are tasks', () => {
    const doc = drawing({
      start: step('flow.startEnd', 2, 1),
      report: step('flow.document', 2, 3),
      end: step('flow.startEnd', 2, 5),
      archive: step('flow.database', 5, 3),
      a: flow('start', 'report'),
      b: flow('report', 'end'),
      c: flow('report', 'archive'),
    });
    const xml = parseXml(bpmnXml(doc.pages[0]!)!);
    const names = ['start', 'report', 'end', 'archive'].map(id => xml.getElementById(`Element_${id}`)!.localName);
    expect(names).toEqual(['startEvent', 'task', 'endEvent', 'dataStoreReference']);
    expect(xml.getElementById('Flow_c')!.localName).toBe('association');
    const place = (element: Element) => Array.from(element.attributes, ({ value }) => Number(value));
    // The middle is 2 * 96 = 192 and 96. The shorter side, 0.75 * 96 = 72, sets the circle, so it
    // starts at 192 - 36 = 156 and 96 - 36 = 60.
    expect(place(xml.getElementById('Element_start_di')!.firstElementChild!)).toEqual([156, 60, 72, 72]);
  });

  test('of an audit has its decisions as gateways, and other pages with a process are named', () => {
    const doc = drawing({
      a: step('audit.process', 1, 1),
      b: step('audit.decision', 3, 1, 'Approved?'),
      c: flow('a', 'b'),
    });
    const [page] = doc.pages as [Page];
    expect(parseXml(bpmnXml(page)!).getElementById('Element_b')!.localName).toBe('exclusiveGateway');
    const copy = (name: string, more: Partial<Page> = {}) => ({ ...page, id: name, name, ...more });
    // The first three pages leave "Two" alone to be named, since the written page and the empty
    // one don't count; the fourth brings in the plural.
    const pages = [page, copy('Two'), copy('Empty', { root: [], shapes: {} }), copy('Three')];
    expect(pagesLeftOut(pages.slice(0, 3), page)).toMatch(/^The page "Two" is not in the file/);
    expect(pagesLeftOut(pages, page)).toMatch(/^The pages "Two" and "Three" are not in the file/);
    expect(pagesLeftOut([page], page)).toBe('');
  });

  test('is written the same when steps are grouped, and the user hears what is missing', () => {
    const doc = process();
    const [page] = doc.pages as [Page];
    const grouped = update(doc, draft => void groupShapes(draft, draft.pages[0]!, ['send', 'timer'])).pages[0]!;
    // Lines are compared as a set, because grouping may change the order of elements but must not
    // change what they say.
    const elements = (of: Page) => new Set(bpmnXml(of)!.split('\n'));
    expect(elements(grouped)).toEqual(elements(page));
    // "mail" is the message, "f" the other line and "c" the message flow that changed; grouping
    // two steps must not add to this.
    const loss = 'Not in the file: 1 message, 1 other connector or line. 1 message flow became a sequence flow.';
    expect([lossOf(page), lossOf(grouped)]).toEqual([loss, loss]);
    // A plain box is not a step, and a page without steps gives no XML at all.
    expect(bpmnXml(drawing({ a: box(1, 1) }).pages[0]!)).toBeUndefined();
  });
});
