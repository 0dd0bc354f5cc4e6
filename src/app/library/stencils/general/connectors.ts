/*
 * Builds the connector and plain line masters, all of length 1. Two helpers share the conn. prefix
 * and differ in routing: connectors are dynamic and take a route, plain lines are straight and not
 * dynamic.
 */
import { makeLineMaster } from '../../../core/catalogue/master.ts';
import type { LineStyle, Master, RouteStyle } from '../../../core/types/index.ts';

/**
 * Spreading undefined adds nothing, so without a line argument the options have no style key at
 * all, rather than one set to undefined.
 */
const connector = (key: string, name: string, route: RouteStyle, line?: LineStyle): Master =>
  makeLineMaster(`conn.${key}`, name, 1, {
    kw: 'connector line arrow',
    conn: { route, dynamic: true },
    ...(line && { style: { line } }),
  });

/**
 * Takes its keywords from the caller, so a plain line without arrowheads is not listed under
 * arrow.
 */
const plainLine = (key: string, name: string, kw: string, line?: LineStyle): Master =>
  makeLineMaster(`conn.${key}`, name, 1, {
    kw,
    conn: { route: 'straight', dynamic: false },
    ...(line && { style: { line } }),
  });

/**
 * The plain connector sets endArrow to 0 outright; leaving it out would make it the same as the
 * dynamic connector.
 */
export const connectors = (): Master[] => [
  connector('dynamic', 'Dynamic connector', 'rightAngle'),
  connector('curved', 'Line-curve connector', 'curved'),
  connector('straight', 'Straight connector', 'straight'),
  connector('doubleArrow', 'Two-way connector', 'rightAngle', { beginArrow: 13, endArrow: 13 }),
  connector('noArrow', 'Plain connector', 'rightAngle', { endArrow: 0 }),
  connector('dashed', 'Dashed connector', 'rightAngle', { pattern: 2 }),
  connector('dotted', 'Dotted connector', 'rightAngle', { pattern: 3 }),
  connector('thick', 'Thick connector', 'rightAngle', { weight: 2.25 }),
  connector('openArrow', 'Open-arrow connector', 'rightAngle', { endArrow: 1 }),
  connector('circleEnd', 'Circle-end connector', 'rightAngle', { beginArrow: 10, endArrow: 10 }),
  plainLine('line', 'Line', 'line'),
  plainLine('arrowLine', 'Arrow', 'line arrow', { endArrow: 13 }),
  plainLine('doubleLine', 'Double Arrow', 'line arrow', { beginArrow: 13, endArrow: 13 }),
];
