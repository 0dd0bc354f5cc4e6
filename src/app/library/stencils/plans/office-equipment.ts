/*
 * Builds the plan view masters for office machines, bins, boards, lockers and chairs, by the same
 * recipe as the home furniture: a bound factory, a size in inches and paths in those inches.
 */
import type { Master } from '../../../core/types/index.ts';
import { darkerTone, outlineOnly, planCircle, planRect, planRoundRect } from './figures.ts';
import { planMasterFactory } from './recipes.ts';

/**
 * The prefix keeps these IDs apart from other groups that use the same key: `coffee` is a table
 * under `home` and a machine here.
 */
const item = planMasterFactory('ofc', 'office accessory equipment furniture');

export const officeEquipment = (): Master[] => [
  item('copier', 'Copier', 48, 28, [planRect(0, 0, 48, 28), planRect(4, 4, 30, 20), planRect(36, 6, 10, 8)]),
  item('printer', 'Laser Printer', 18, 16, [planRect(0, 0, 18, 16), planRect(3, 3, 12, 6)]),
  item('fax', 'Fax', 16, 14, [planRect(0, 0, 16, 14), planRect(2, 2, 8, 10)]),
  item('computer', 'Computer', 24, 18, [planRect(0, 0, 24, 3), planRect(6, 3, 12, 5), planRect(2, 10, 20, 7)]),
  item('laptop', 'Laptop', 14, 10, [planRect(0, 0, 14, 10), 'M0 2H14']),
  item('phone', 'Phone', 8, 9, [planRect(0, 0, 8, 9), planRect(1, 4, 6, 4)]),
  item('water', 'Water Cooler', 13, 13, [planRect(0, 0, 13, 13), planCircle(6.5, 6.5, 5)]),
  item('coffee', 'Coffee Maker', 12, 10, [planRect(0, 0, 12, 10), planCircle(6, 6, 3)]),
  item('vending', 'Vending Machine', 40, 34, [planRect(0, 0, 40, 34), planRect(3, 3, 26, 28), planRect(31, 6, 6, 10)]),
  item('trash', 'Wastebasket', 12, 12, [planCircle(6, 6, 6), outlineOnly(planCircle(6, 6, 4.5))]),
  item('recycle', 'Recycling Bin', 16, 16, [planRect(0, 0, 16, 16), outlineOnly('M5 11L8 5L11 11Z')]),
  item('whiteboard', 'Whiteboard', 72, 4, [planRect(0, 0, 72, 3), planRect(10, 3, 52, 1)]),
  item('screen', 'Projection Screen', 96, 6, [planRect(0, 2, 96, 3), 'M0 0V6M96 0V6']),
  item('shredder', 'Shredder', 16, 12, [planRect(0, 0, 16, 12), 'M2 2H14']),
  item('coatRack', 'Coat Rack', 18, 18, [planCircle(9, 9, 9), darkerTone(planCircle(9, 9, 2)), 'M9 0V18M0 9H18']),
  item('mailbox', 'Mail Slots', 36, 12, [planRect(0, 0, 36, 12), 'M6 0V12M12 0V12M18 0V12M24 0V12M30 0V12']),
  item('confChair', 'Conference Chair', 22, 24, [planRoundRect(0, 4, 22, 20, 4), planRoundRect(2, 0, 18, 6, 2)]),
  item('taskChair', 'Task Chair', 24, 24, [planCircle(12, 12, 12), planRoundRect(5, 2, 14, 6, 2)]),
  item('safe', 'Safe', 24, 24, [planRect(0, 0, 24, 24), planCircle(12, 12, 5)]),
  item('lockers', 'Lockers', 48, 18, [planRect(0, 0, 48, 18), 'M12 0V18M24 0V18M36 0V18']),
];
