import type { Shape } from '../../../core/types/index.ts';
import type { StarterBuild } from '../template.ts';

export const chenDiagram: StarterBuild = b => {
  b.text(5.75, 0.6, "Chen's Entity-Relationship Diagram", 18, 6, true);
  const student = b.add('chen.entity', 3, 3, 'Student');
  const course = b.add('chen.entity', 8.5, 3, 'Course');
  const enrolls = b.add('chen.relationship', 5.75, 3, 'Enrolls');
  const attributes = [
    [student, 'key', 1.6, 1.6, 'StudentID'],
    [student, 'attribute', 3.4, 1.4, 'Name'],
    [student, 'multivalued', 1.6, 4.4, 'Phones'],
    [student, 'derived', 3.4, 4.7, 'Age'],
    [course, 'key', 9.9, 1.6, 'CourseID'],
    [course, 'attribute', 8.2, 1.4, 'Title'],
    [enrolls, 'attribute', 5.75, 4.6, 'Grade'],
  ] as const;
  const straight = { master: 'chen.line', route: 'straight' } as const;
  for (const [owner, kind, x, y, name] of attributes) {
    b.connect(owner, b.add(`chen.${kind}`, x, y, name), '', straight);
  }
  b.connect(student, enrolls, 'M', { ...straight, master: 'chen.total' });
  b.connect(enrolls, course, 'N', straight);
};

export const idef1xModel: StarterBuild = b => {
  b.text(5.5, 1.4, 'IDEF1X Data Model', 18, 6, true);
  const parent = b.add('idef1x.independent', 3.25, 3.2);
  const child = b.add('idef1x.dependent', 7.75, 3.2);
  b.connect(parent, child, '', { master: 'idef1x.identifying', route: 'rightAngle' });
};

/** Column name, type and key. */
type Column = readonly [name: string, type: string, key?: string];

const TABLES: readonly (readonly [name: string, x: number, y: number, columns: readonly Column[]])[] = [
  [
    'Customer',
    2.1,
    3,
    [
      ['CustomerID', 'int', 'PK'],
      ['Name', 'varchar(100)'],
      ['Email', 'varchar(255)'],
    ],
  ],
  [
    'Order',
    5.6,
    3,
    [
      ['OrderID', 'int', 'PK'],
      ['CustomerID', 'int', 'FK'],
      ['OrderDate', 'date'],
      ['Total', 'decimal'],
    ],
  ],
  [
    'Product',
    8.9,
    3,
    [
      ['ProductID', 'int', 'PK'],
      ['Name', 'varchar(100)'],
      ['Price', 'decimal'],
    ],
  ],
  [
    'OrderLine',
    7.2,
    6,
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
    b.connect(tables.get(one)!, tables.get(many)!, '', { master: 'db.oneToMany' });
  }
};
