/*
 * Turns a table of icons and captions into map landmarks through `captionedIcons`, with one size,
 * colour and text size for the whole set.
 */
import type { Master } from '../../../core/types/index.ts';
import { captionedIcons } from '../captioned-icon.ts';

/**
 * A row holds the icon's name, the caption and, optionally, further words. Icon and caption are
 * independent: `Building2` is shown as "Office Building". The first entry has to name an existing
 * icon, so reword the second to rename a landmark. The third adds terms that the caption lacks,
 * such as "courthouse".
 */
export const landmarks = (): Master[] =>
  captionedIcons(
    { prefix: 'landmark', words: 'landmark directional map place building', size: 0.6, color: '@dk1', charSize: 8 },
    [
      ['Landmark', 'Government Building', 'city hall courthouse'],
      ['Church', 'Place of Worship', 'church'],
      ['School', 'School'],
      ['University', 'University', 'college'],
      ['Hospital', 'Hospital'],
      ['Hotel', 'Hotel'],
      ['Store', 'Store', 'shop'],
      ['ShoppingBag', 'Shopping Mall'],
      ['Utensils', 'Restaurant'],
      ['Coffee', 'Cafe'],
      ['Fuel', 'Gas Station'],
      ['Building2', 'Office Building'],
      ['Factory', 'Factory'],
      ['Warehouse', 'Warehouse'],
      ['House', 'House'],
      ['Castle', 'Castle', 'museum historic'],
      ['Tent', 'Campground'],
      ['TreePine', 'Park', 'forest'],
      ['Mountain', 'Mountain'],
      ['Waves', 'Lake', 'water'],
      ['Fish', 'Fishing'],
      ['Plane', 'Airport'],
      ['TrainFront', 'Train Station'],
      ['Bus', 'Bus Station'],
      ['Ship', 'Harbor', 'port'],
      ['Anchor', 'Marina'],
      ['CircleParking', 'Parking'],
      ['Library', 'Library'],
      ['Theater', 'Theater', 'drama'],
      ['Stethoscope', 'Clinic'],
    ],
  );
