/*
 * Supplies the shapes of a database diagram: an entity and a view that share one generated table
 * geometry, and the connectors between them. The rows of a table come from its sol data, while the
 * relationships differ only in key, name and the arrows at their two ends.
 */
import { genGeom, makeLineMaster, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';

/**
 * The side named first belongs to the beginning of the line: One to Many passes 34 there and 32 at
 * the end.
 */
const relationship = (key: string, name: string, beginArrow: number, endArrow: number): Master =>
  makeLineMaster(`db.${key}`, name, 1, {
    kw: `database relationship crow foot erd ${name.toLowerCase()}`,
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { beginArrow, endArrow, beginArrowSize: 3, endArrowSize: 3 } },
  });

/** Of the name of a table while that is typed. */
const TABLE_NAME: Style = { char: { size: 9, bold: true } };

/**
 * The sample columns are built anew on each call. A column's key is optional, and the view's
 * columns have none.
 */
export const crowsFootShapes = (): Master[] => [
  makeMaster('db.table', 'Entity', genGeom('dbTable'), 2.2, 1.4, {
    kw: 'database entity table erd',
    quick: { c: 0, s: 3 },
    beh: { noResize: false, oneLine: 'only' },
    style: TABLE_NAME,
    sol: {
      table: {
        name: 'Customer',
        cols: [
          { name: 'CustomerID', type: 'int', key: 'PK' },
          { name: 'Name', type: 'varchar(100)' },
          { name: 'Email', type: 'varchar(255)' },
          { name: 'RegionID', type: 'int', key: 'FK' },
        ],
      },
    },
  }),
  makeMaster('db.view', 'View', genGeom('dbTable'), 2.2, 1, {
    kw: 'database view table erd',
    quick: { c: 4, s: 3 },
    beh: { oneLine: 'only' },
    style: TABLE_NAME,
    sol: {
      table: {
        name: 'vwActive',
        cols: [
          { name: 'CustomerID', type: 'int' },
          { name: 'Name', type: 'varchar(100)' },
        ],
      },
    },
  }),
  relationship('oneToMany', 'One to Many', 34, 32),
  relationship('oneToOneOrMany', 'One to One or More', 34, 33),
  relationship('oneToOne', 'One to One', 34, 34),
  relationship('oneToZeroOrOne', 'One to Zero or One', 34, 31),
  relationship('manyToMany', 'Many to Many', 32, 32),
  relationship('relationship', 'Relationship', 0, 0),
];
