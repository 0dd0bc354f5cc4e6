/*
 * Builds sample UML diagrams on a builder's page, from fixed centres in page inches. Most diagrams
 * add their shapes and leave the lines to the builder, choosing sides or connection points where
 * two lines would otherwise meet. The sequence diagram goes further: it anchors each message at an
 * exact height and has the line routed again. The class diagram stores names, attributes and
 * operations as data on the shape instead of passing text.
 */
import { routeConnector } from '../../../core/connectors/route/route.ts';
import { setContainer } from '../../../core/pages/containers.ts';
import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuilder } from '../starter-builder.ts';
import type { StarterBuild } from '../template.ts';
import { at, chain, wire } from './joining.ts';

export const sequenceDiagram: StarterBuild = b => {
  b.text(5.5, 0.7, 'Sequence Diagram', 18, 6, true);
  const customer = b.add('uml.seq.actor', 2.4, 4, 'Customer');
  // Adds a lifeline with an activation bar whose centre is at y, and makes the bar a member of the
  // lifeline. It returns the bar, not the lifeline, because the messages attach to the bar.
  const called = (x: number, object: string, y: number, h: number) => {
    const lifeline = b.add('uml.seq.lifeline', x, 4, object);
    const bar = b.add('uml.seq.activation', x, y, undefined, { h });
    // A container record is put in place before the bar is assigned, and one that the lifeline
    // already has is kept.
    lifeline.cont ??= { kind: 'container', members: [] };
    setContainer(b.page, bar.id, lifeline.id);
    return bar;
  };
  // This bar covers y 2.85 to 5.05 and the next one 3.3 to 4.0, so each message height below falls
  // within the bars that it touches. Moving a message may mean resizing a bar.
  const shop = called(5.2, ':Web Shop', 3.95, 2.2);
  const database = called(8.2, ':Database', 3.65, 0.7);
  const messages = [
    ['sync', 'placeOrder()', customer, shop, 3.05],
    ['sync', 'save(order)', shop, database, 3.45],
    ['reply', 'ok', database, shop, 3.9],
    ['reply', 'confirmation', shop, customer, 4.85],
  ] as const;
  for (const [kind, text, from, to, y] of messages) {
    const line = b.connect(from, to, text, { master: `uml.seq.${kind}` });
    // Turns a page height into a point relative to the shape. For "placeOrder()" at y 3.05 on the
    // shop's bar, (3.05 - 3.95) / 2.2 + 0.5 gives about 0.09, close to the top. Across, the
    // customer is met in its middle and a bar at the edge facing the other shape: 1 when that lies
    // to the right, else 0.
    const end = (shape: Shape, other: Shape) => {
      const x = shape === customer ? 0.5 : Number(other.x > shape.x);
      return { shape: shape.id, rel: { x, y: (y - shape.y) / shape.h + 0.5 } };
    };
    line.conn = { ...line.conn!, begin: end(from, to), end: end(to, from) };
    // The connector was first made with other ends, so its path has to be worked out anew once
    // both anchors are set.
    Object.assign(line, routeConnector(b.doc, b.page, line));
  }
  // The frame spans y 3.15 to 4.25 and thus encloses "save(order)" and "ok", while the first
  // message at 3.05 and the last at 4.85 stay outside.
  b.add('uml.seq.opt', 6.55, 3.7, '[order is new]', { w: 4.9, h: 1.1 });
};

export const activityDiagram: StarterBuild = b => {
  const x = 5.5;
  b.text(x, 0.5, 'Activity Diagram', 18, 6, true);
  const begin = b.add('uml.initial', x, 1.2);
  const receive = b.add('uml.action', x, 2.1, 'Receive order');
  const decision = b.add('uml.decision', x, 3.1);
  const ship = b.add('uml.action', x - 1.65, 4.1, 'Ship');
  const backOrder = b.add('uml.action', x + 1.65, 4.1, 'Back-order');
  const merge = b.add('uml.decision', x, 5.1);
  const end = b.add('uml.act.final', x, 6);
  const flow = { master: 'uml.act.flow' };
  chain(b, [begin, receive, decision], flow);
  // Both branches leave the decision on opposite sides and are kept in a list, since the position
  // of their text is adjusted afterwards.
  const ways = [
    wire(b, at(decision, 'left'), at(ship, 'top'), flow.master, '[in stock]'),
    wire(b, at(decision, 'right'), at(backOrder, 'top'), flow.master, '[else]'),
  ];
  // Their conditions stand clear of the corners.
  for (const { conn } of ways) conn!.textPos = 0.3;
  // The branches come back on the sides that they left from, which leaves the bottom of the merge
  // for the line to the end.
  wire(b, at(ship, 'bottom'), at(merge, 'left'), flow.master);
  wire(b, at(backOrder, 'bottom'), at(merge, 'right'), flow.master);
  b.connect(merge, end, '', flow);
};

export const stateMachine: StarterBuild = b => {
  b.text(5.5, 0.8, 'State Machine Diagram', 18, 6, true);
  const begin = b.add('uml.initial', 0.9, 3.5);
  const idle = b.add('uml.st.state', 3.1, 3.5, 'Idle', { w: 2, h: 1.2 });
  const running = b.add('uml.st.state', 7, 3.5, 'Running\nentry / start motor\ndo / monitor', { w: 2, h: 1.2 });
  // The name has a compartment of its own.
  running.text!.paras[0]!.s = { spaceAfter: 5 };
  const end = b.add('uml.st.final', 10.1, 3.5);
  const transition = { master: 'uml.st.transition', route: 'straight' } as const;
  // "start" and "stop" join the same two states. The return line overrides the shared route and
  // uses point 2 at both ends, so that it does not lie on top of the straight one.
  const lines = [
    b.connect(begin, idle, '', transition),
    b.connect(idle, running, 'start [ready]', { ...transition, aPoint: 1, bPoint: 3 }),
    b.connect(running, idle, 'stop', { ...transition, route: 'rightAngle', aPoint: 2, bPoint: 2 }),
    b.connect(running, end, 'shutdown', { ...transition, aPoint: 1 }),
  ];
  // Its master says "event [guard]".
  delete lines[0]!.text;
};

export const componentDiagram: StarterBuild = b => {
  b.text(5.5, 0.8, 'Component Diagram', 18, 6, true);
  const page = b.add('uml.cmp.component', 2.3, 3.4, '«component»\nWeb UI', { w: 2.8, h: 1.6 });
  const service = b.add('uml.cmp.component', 8.7, 3.4, '«component»\nOrder Service', { w: 2.8, h: 1.6 });
  const required = b.add('uml.cmp.required', 5, 3.4, 'IOrders');
  const provided = b.add('uml.cmp.provided', 5.58, 3.4, '');
  provided.flipX = true;
  const link = { master: 'uml.com.link', route: 'straight' } as const;
  // Two separate chains leave the required and the provided interface unconnected; what shows that
  // they belong together is their closeness, at x 5 and 5.58.
  chain(b, [page, required], link);
  chain(b, [provided, service], link);
};

export const deploymentDiagram: StarterBuild = b => {
  b.text(5.5, 0.8, 'Deployment Diagram', 18, 6, true);
  // The artifact is added after its device and lies inside the device's box. Only the device is
  // returned, as the network path joins devices.
  const node = (x: number, name: string, artifact: string): Shape => {
    const shape = b.add('uml.dep.node', x, 3.6, `«device»\n${name}`, { w: 3.6, h: 3 });
    b.add('uml.dep.artifact', x - 0.1, 4.2, `«artifact»\n${artifact}`, { w: 2, h: 0.9 });
    return shape;
  };
  const web = node(2.6, 'Web Server', 'shop.war');
  const database = node(8.4, 'Database Server', 'schema.sql');
  b.connect(web, database, 'TCP/IP', { master: 'uml.dep.path', route: 'straight' });
};

export const useCases: StarterBuild = b => {
  b.text(4.9, 0.8, 'Use Case Diagram', 18, 6, true);
  // The boundary covers x 3.7 to 8.3 and y 1.4 to 6.4, so the three use cases lie inside and the
  // actor at x 1.8 outside.
  b.add('uml.system', 6, 3.9, 'Online Shop', { w: 4.6, h: 5 });
  const customer = b.add('uml.actor', 1.8, 3.5, 'Customer');
  const browse = b.add('uml.useCase', 6, 2.3, 'Browse items');
  const order = b.add('uml.useCase', 6, 3.9, 'Place order');
  const pay = b.add('uml.useCase', 6, 5.5, 'Pay');
  // "Pay" gets no line from the customer, because it is reached through the include from "Place
  // order".
  for (const useCase of [browse, order]) {
    b.connect(customer, useCase, '', { master: 'uml.association', route: 'straight' });
  }
  b.connect(order, pay, '«include»', { master: 'uml.uc.include', route: 'straight' });
};

export const communicationDiagram: StarterBuild = b => {
  b.text(5.5, 0.8, 'Communication Diagram', 18, 6, true);
  const object = { w: 1.8, h: 0.7 };
  const form = b.add('uml.com.object', 2.8, 2.8, 'ui : OrderForm', object);
  const service = b.add('uml.com.object', 8.2, 2.8, 'svc : OrderService', object);
  const orders = b.add('uml.com.object', 8.2, 6.2, 'repo : OrderStore', object);
  chain(b, [form, service, orders], { master: 'uml.com.link', route: 'straight' });
  // Messages are shapes of their own, placed by number beside the middle of a link. This one is
  // 0.25 above the level link; the next is 0.25 to the right of the upright one and turned to run
  // along it. Moving an object here means moving them too.
  b.add('uml.com.message', 5.5, 2.55, '1: submit(order)');
  b.add('uml.com.message', 8.45, 4.5, '1.1: save(order)').angle = 270;
};

/**
 * Adds a class without text and hands its compartments over as structured data, replacing whatever
 * was stored under that property.
 */
const classAt = (b: StarterBuilder, x: number, y: number, name: string, attrs: string[], ops: string[]): Shape => {
  const shape = b.add('uml.class', x, y);
  shape.sol = { uml: { name, attrs, ops } };
  return shape;
};

export const classDiagram: StarterBuild = b => {
  const person = classAt(b, 5.5, 1.8, 'Person', ['- name : string', '- email : string'], ['+ contact() : void']);
  const customer = classAt(b, 3.2, 4.6, 'Customer', ['- accountId : int'], ['+ placeOrder() : Order']);
  const duties = ['- employeeId : int', '- title : string'];
  const employee = classAt(b, 7.8, 4.6, 'Employee', duties, ['+ approve() : bool']);
  const order = classAt(b, 3.2, 7, 'Order', ['- total : decimal'], ['+ ship() : void']);
  // Lines run from the subclass to the superclass, so the end at Person is the target, and both
  // meet at the same side of it.
  for (const kind of [customer, employee]) wire(b, at(kind, 'top'), at(person, 'bottom'), 'uml.inheritance');
  b.connect(customer, order, 'places', { master: 'uml.directed' });
};
