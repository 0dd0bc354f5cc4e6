/*
 * Draws three database starters: an entity-relationship diagram, a pair of linked IDEF1X entities
 * and a model of four tables. Every build adds its shapes first and keeps what the builder
 * returns, because the connectors need both end shapes. Attributes are matched to their owners by
 * position in a list, while tables are found again by name through a map.
 */
import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuild } from '../template.ts';
import { at, wire } from './joining.ts';

export const chenDiagram: StarterBuild = b => {
  b.text(5.5, 0.7, "Chen's Entity-Relationship Diagram", 18, 6, true);
  // Returns the shapes in the order of the rows, which the loops below rely on to pair each with
  // its owner.
  const attributes = (y: number, kinds: readonly (readonly [kind: string, x: number, name: string])[]) =>
    kinds.map(([kind, x, name]) => b.add(`chen.${kind}`, x, y, name));
  const above = attributes(2.1, [
    ['key', 1.5, 'StudentID'],
    ['attribute', 3.5, 'Name'],
    ['key', 7.5, 'CourseID'],
    ['attribute', 9.5, 'Title'],
  ]);
  const student = b.add('chen.entity', 2.5, 4.3, 'Student');
  const enrolls = b.add('chen.relationship', 5.5, 4.3, 'Enrolls');
  const course = b.add('chen.entity', 8.5, 4.3, 'Course');
  const below = attributes(6.5, [
    ['multivalued', 1.5, 'Phones'],
    ['derived', 3.5, 'Age'],
    ['attribute', 5.5, 'Grade'],
  ]);
  // Index i pairs an owner with an attribute: 0 and 1 go to the student, 2 and 3 to the course.
  // Adding an attribute above needs an owner here at the same position, or it stays unjoined.
  for (const [i, owner] of [student, student, course, course].entries()) {
    wire(b, at(owner, 'top'), at(above[i]!, 'bottom'), 'chen.line');
  }
  for (const [i, owner] of [student, student, enrolls].entries()) {
    wire(b, at(owner, 'bottom'), at(below[i]!, 'top'), 'chen.line');
  }
  // The spread comes first in the next line, so its own master replaces this one; the second
  // connector keeps 'chen.line'.
  const straight = { master: 'chen.line', route: 'straight' } as const;
  b.connect(student, enrolls, 'M', { ...straight, master: 'chen.total' });
  b.connect(enrolls, course, 'N', straight);
};

export const idef1xModel: StarterBuild = b => {
  b.text(5.5, 0.8, 'IDEF1X Data Model', 18, 6, true);
  const parent = b.add('idef1x.independent', 2.5, 3.2, undefined, { w: 3.2, h: 1.5 });
  const child = b.add('idef1x.dependent', 8.5, 3.2, undefined, { w: 3.2, h: 1.5 });
  b.connect(parent, child, '', { master: 'idef1x.identifying', route: 'rightAngle' });
};

/** Column name, type and key. */
type Column = readonly [name: string, type: string, key?: string];

/**
 * The name is also the key for the relations, so it must be unique.
 */
const TABLES: readonly (readonly [name: string, x: number, y: number, columns: readonly Column[]])[] = [
  [
    'Customer',
    1.9,
    2.4,
    [
      ['CustomerID', 'int', 'PK'],
      ['Name', 'varchar(100)'],
      ['Email', 'varchar(255)'],
    ],
  ],
  [
    'Order',
    5.5,
    2.4,
    [
      ['OrderID', 'int', 'PK'],
      ['CustomerID', 'int', 'FK'],
      ['OrderDate', 'date'],
      ['Total', 'decimal'],
    ],
  ],
  [
    'Product',
    9.1,
    2.4,
    [
      ['ProductID', 'int', 'PK'],
      ['Name', 'varchar(100)'],
      ['Price', 'decimal'],
    ],
  ],
  [
    'OrderLine',
    7.3,
    6.2,
    [
      ['OrderID', 'int', 'PK,FK'],
      ['ProductID', 'int', 'PK,FK'],
      ['Quantity', 'int'],
    ],
  ],
];

export const databaseModel: StarterBuild = b => {
  const tables = new Map<string, Shape>();
  for (const [name, x, y, columns] of TABLES) {
    const shape = b.add('db.table', x, y, undefined, { h: 1.5 });
    // Without a key, the spread adds nothing: Name becomes { name, type }, with no key property at
    // all. A double role stays one string, 'PK,FK'.
    const cols = columns.map(([column, type, key]) => ({ name: column, type, ...(key && { key }) }));
    shape.sol = { table: { name, cols } };
    tables.set(name, shape);
  }
  const relations = [
    ['Customer', 'Order'],
    ['Order', 'OrderLine'],
    ['Product', 'OrderLine'],
  ] as const;
  for (const [one, many] of relations) {
    // The map is keyed by plain strings, so a misspelt name in the relations compiles and gives
    // undefined here.
    b.connect(tables.get(one)!, tables.get(many)!, '', { master: 'db.oneToMany' });
  }
};
