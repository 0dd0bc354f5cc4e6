/*
 * Offers a small sales pivot as a starter. Its build adds the recordset to the document, inserts a
 * pivot for it, and then writes a total and a breakdown straight into the top shape before the
 * diagram is rebuilt from them.
 */
import { addStarters } from '../../library/templates/template.ts';
import { newRecordset } from '../recordsets/recordset.ts';
import { insertPivot } from './diagram.ts';
import { pivotDataOf } from './pivot-data.ts';
import { rebuildPivot } from './rebuild.ts';

/**
 * The first row holds the column names, which the total and the breakdown below have to repeat
 * exactly.
 */
const SALES = [
  ['Region', 'Product', 'Quarter', 'Sales'],
  ['East', 'Tea', 'Q1', '1200'],
  ['East', 'Coffee', 'Q1', '2100'],
  ['East', 'Tea', 'Q2', '1350'],
  ['West', 'Tea', 'Q1', '900'],
  ['West', 'Coffee', 'Q2', '2600'],
  ['West', 'Juice', 'Q2', '700'],
  ['North', 'Coffee', 'Q1', '1500'],
  ['North', 'Juice', 'Q2', '650'],
  ['South', 'Tea', 'Q2', '1100'],
  ['South', 'Coffee', 'Q1', '1800'],
];

addStarters('pivot', [
  {
    name: 'Starter diagram',
    build: ({ doc, page }) => {
      const recordset = newRecordset({ name: 'Sample sales', rows: SALES }, '', 'Sample sales', 'Region');
      doc.recordsets.push(recordset);
      const top = page.shapes[insertPivot(doc, page, recordset, page.w / 2, 1.3)]!;
      const pivot = pivotDataOf(top)!;
      // The sum joins the totals that the pivot already has. East, for one, comes to 1200 + 2100 +
      // 1350 = 4650.
      top.sol!.pivot = {
        ...pivot,
        totals: [...pivot.totals, { col: 'Sales', fn: 'sum' }],
        breaks: { '': { col: 'Region' } },
      };
      rebuildPivot(doc, page, top.id, recordset);
    },
  },
]);
