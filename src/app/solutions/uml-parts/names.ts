import { namedShapes } from '../../canvas/text/auto-correct.ts';

const MODELLED = /^(?:uml\.(?:class|interface|enum|package|lifeline|component)|uml\.seq\.lifeline|db\.(?:table|view))$/;
const PARTS = /^uml\.(?:(?:cmp|dep)\.(?!note)|com\.object|act\.object)/;

// The name of an object, such as "order: Order", is that in the program.
namedShapes.push(({ master = '' }) => MODELLED.test(master) || PARTS.test(master));
