/*
 * Registers three ready-made charts under 'org', each with a builder that turns rows of people
 * written out here into shapes on the starter's page. The rows go in as a table with a header, and
 * a person's manager is given by name. The first builder then changes how three teams are arranged
 * and lays out the page, while the other two center their chart and add tips.
 */
import type { StarterBuilder } from '../../library/templates/starter-builder.ts';
import { addStarters } from '../../library/templates/template.ts';
import { layoutOrgPage } from './arranging/layout.ts';
import { orgFromRows } from './people/from-rows.ts';

/**
 * The order counts, as `people` hands the places of these texts over as column numbers.
 * `reportsTo` repeats the name in another row of the same starter, and is empty for whoever stands
 * at the top.
 */
type Person = readonly [name: string, title: string, reportsTo: string, type: string];

/**
 * Gives the ids of the people's shapes, which the first starter picks from by the place of the
 * row.
 */
function people(b: StarterBuilder, rows: readonly Person[]): string[] {
  const header = ['Name', 'Title', 'Reports To', 'Type'];
  return orgFromRows(b.doc, b.page, [header, ...rows], { name: 0, title: 1, reportsTo: 2, type: 3 });
}

addStarters('org', [
  {
    name: 'Starter diagram',
    build: b => {
      // Keep the three managers in the rows right after the top one: `slice(1, 4)` below takes the
      // second to fourth ids as theirs.
      const ids = people(b, [
        ['Nora Feld', 'Chief Executive Officer', '', 'Executive'],
        ['Ivo Brandt', 'VP, Operations', 'Nora Feld', 'Manager'],
        ['Mara Lindt', 'VP, Sales', 'Nora Feld', 'Manager'],
        ['Samir Haddad', 'VP, Finance', 'Nora Feld', 'Manager'],
        ['Elif Kaya', 'Operations Lead', 'Ivo Brandt', 'Position'],
        ['Jon Aldous', 'Logistics', 'Ivo Brandt', 'Position'],
        ['Rosa Vidal', 'Account Manager', 'Mara Lindt', 'Position'],
        ['Tom Berger', 'Sales Rep', 'Mara Lindt', 'Position'],
        ['Grace Obi', 'Controller', 'Samir Haddad', 'Position'],
        ['Open Position', 'Analyst', 'Samir Haddad', 'Vacancy'],
      ]);
      // Side by side, the reports of three managers are wider than the page.
      for (const id of ids.slice(1, 4)) b.page.shapes[id]!.sol!.orgLayout = 'vr';
      // Has to follow the loop, which sets the teams' arrangement only once the shapes are there.
      layoutOrgPage(b.doc, b.page);
    },
  },
  {
    name: 'Small team',
    build: b => {
      people(b, [
        ['Elif Kaya', 'Team Lead', '', 'Manager'],
        ['Jon Aldous', 'Assistant', 'Elif Kaya', 'Assistant'],
        ['Rosa Vidal', 'Designer', 'Elif Kaya', 'Position'],
        ['Tom Berger', 'Developer', 'Elif Kaya', 'Position'],
        ['Grace Obi', 'Developer', 'Elif Kaya', 'Position'],
        ['Open Position', 'Tester', 'Elif Kaya', 'Vacancy'],
      ]);
      // Comes before the tips, so it can't move them from the places given below.
      b.center();
      const y = b.page.h - 0.9;
      b.tip(2.6, y, 'Drop a Position shape on a manager to add someone who reports to them.', 3.4);
      b.tip(8.4, y, 'Org Chart > Import builds a chart from a spreadsheet of names and managers.', 3.4);
    },
  },
  {
    name: 'Department',
    build: b => {
      people(b, [
        ['Samir Haddad', 'Director', '', 'Executive'],
        ['Mara Lindt', 'Manager, Support', 'Samir Haddad', 'Manager'],
        ['Ivo Brandt', 'Manager, Training', 'Samir Haddad', 'Manager'],
        ['Nora Feld', 'Advisor', 'Samir Haddad', 'Consultant'],
        ['Jon Aldous', 'Support Specialist', 'Mara Lindt', 'Staff'],
        ['Rosa Vidal', 'Support Specialist', 'Mara Lindt', 'Staff'],
        ['Grace Obi', 'Trainer', 'Ivo Brandt', 'Staff'],
        ['Open Position', 'Trainer', 'Ivo Brandt', 'Vacancy'],
      ]);
      b.center();
      const { w, h } = b.page;
      const tip = 'The Org Chart tab changes the layout under a manager, and can show a team on a page of its own.';
      b.tip(w / 2, h - 0.75, tip, 5);
    },
  },
]);
