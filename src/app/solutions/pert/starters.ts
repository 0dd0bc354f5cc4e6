/*
 * Adds a starter diagram for PERT charts, a small product launch. The tasks are given durations
 * alone; their dates and the critical path are worked out by `markCriticalPath` from the finished
 * links, so the figures needn't be kept in step by hand.
 */
import { at, wire } from '../../library/templates/starters/joining.ts';
import { addStarters } from '../../library/templates/template.ts';
import { markCriticalPath } from './calculate.ts';

addStarters('pert', [
  {
    name: 'Starter diagram',
    build: b => {
      b.text(5.5, 0.7, 'Product Launch', 18, 6, true);
      const task = (x: number, y: number, text: string, dur: string) => {
        const box = b.add('pert.node', x, y, text);
        // The spreads keep what the master already put into `sol` and its figures.
        box.sol = { ...box.sol, pert: { ...box.sol?.pert, dur } };
        return box;
      };
      const start = b.add('pert.start', 1, 4.25, 'Start');
      const plan = task(2.9, 4.25, 'Plan', '5');
      const software = task(5.4, 2.8, 'Write software', '8');
      const hardware = task(5.4, 5.7, 'Build hardware', '6');
      const test = task(7.9, 4.25, 'Integrate and test', '4');
      const finish = b.add('pert.finish', 9.9, 4.25, 'Finish');
      const links = [
        [start, plan],
        [plan, software],
        [software, test],
        [hardware, test],
        [test, finish],
      ] as const;
      for (const [from, to] of links) b.connect(from, to, '', { master: 'pert.link' });
      // Leaves the critical path to itself.
      wire(b, at(plan, 'bottom'), at(hardware, 'left'), 'pert.link');
      b.add('pert.legend', 9.6, 7.4);
      // Has to come after all links are drawn, since the dates follow from them. Plan, software
      // and test make 5 + 8 + 4 = 17, the longest way.
      markCriticalPath(b.page);
    },
  },
]);
