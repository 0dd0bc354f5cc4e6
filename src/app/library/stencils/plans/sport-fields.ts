/*
 * Makes sport fields by handing a `kind` to the court generator, which draws the markings. The
 * same `kind` ends the master's id, so it must be unique in the list as well as known to the
 * generator.
 */
import { genGeom, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';

/** A field of so many feet, one inch on the page for each ten. */
const courtMaster = (kind: string, name: string, length: number, width: number): Master =>
  makeMaster(`sport.${kind}`, name, genGeom('court', { kind }), length / 10, width / 10, {
    kw: keywords('sport field court recreation', name),
    style: {
      line: { color: '#ffffff', weight: 0.75 },
      char: { size: 8, color: '@dk1' },
      block: { vAlign: 'top', marginT: 2 },
    },
  });

/**
 * Length comes before width, in feet: the basketball court of 94 by 50 becomes 9.4 by 5 inches on
 * the page.
 */
export const sportFields = (): Master[] => [
  courtMaster('basketball', 'Basketball Court', 94, 50),
  courtMaster('tennis', 'Tennis Court', 78, 36),
  courtMaster('soccer', 'Soccer Field', 330, 210),
  courtMaster('football', 'Football Field', 360, 160),
  courtMaster('baseball', 'Baseball Diamond', 330, 330),
  courtMaster('volleyball', 'Volleyball Court', 60, 30),
  courtMaster('track', 'Running Track', 580, 300),
  courtMaster('pool', 'Lap Pool', 82, 52),
  courtMaster('golf', 'Putting Green', 60, 45),
  courtMaster('playground', 'Playground', 60, 40),
];
