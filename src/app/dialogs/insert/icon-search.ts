/*
 * Matches what people type against icons, even where they use another word than the icon's name. A
 * table of everyday words is turned round once, on loading, so that each part of a name leads to
 * the words it answers to. Callers prepare an icon's texts once with iconWords, and findIcons then
 * compares a search with those texts alone. The texts are in lower case, as the search will be, so
 * a new text or meaning has to be in lower case too.
 */
import { iconCategory, iconLabel } from './icon-categories.ts';

/** What people call things, and the parts of icons' names that show them. */
const MEANINGS: readonly (readonly [called: string, shownBy: string])[] = [
  ['people person man woman team staff customer employee human', 'User Users Person Baby Contact Handshake'],
  [
    'money cash finance price cost payment pay coin currency',
    'Dollar Euro Pound Yen Rupee Franc Bitcoin Coins Piggy Wallet Banknote Credit Receipt Hand Coins',
  ],
  [
    'food eat meal restaurant lunch dinner fruit drink kitchen',
    'Utensils Pizza Apple Cake Cookie Egg Sandwich Soup Salad Carrot Croissant Cherry Grape Citrus Banana Milk Chef ' +
      'Cooking Coffee Cup Wine Beer Hamburger Candy Popcorn Donut Dessert Drumstick Beef Ham Popsicle Wheat Nut Torus',
  ],
  [
    'weather rain snow storm temperature climate sky',
    'Sun Cloud Cloudy Rain Rainbow Snow Snowflake Wind Tornado Umbrella Thermometer Lightning',
  ],
  ['idea tip innovation bulb light thinking', 'Lightbulb Brain Sparkles Lamp'],
  ['email letter post', 'Mail Mails Inbox Mailbox'],
  ['telephone call mobile cell', 'Phone Smartphone'],
  ['gear cog preferences options configuration', 'Settings Cog Sliders'],
  ['tool repair maintenance build construction', 'Wrench Hammer Drill Construction Pickaxe Shovel Axe'],
  ['location place address position', 'Map Pin Pinned Navigation Locate Compass'],
  ['warning danger attention error alert problem', 'Alert Siren Octagon'],
  ['ok yes done success tick correct approve', 'Check Thumbs'],
  ['no wrong cancel close stop error', 'X Ban Octagon'],
  ['delete remove garbage waste bin', 'Trash Recycle'],
  ['add new', 'Plus'],
  ['find magnifier magnifying glass zoom', 'Search Zoom'],
  ['security password protection safe safety privacy', 'Lock Shield Key Vault Fingerprint'],
  ['computer pc screen display hardware', 'Monitor Laptop Computer Cpu Server'],
  ['photo picture', 'Image Images Camera Aperture'],
  ['document paper page', 'File Files Notebook Newspaper Scroll'],
  ['diagram graph statistics report analytics growth sales', 'Chart Trending'],
  ['car vehicle traffic travel transport', 'Car Bus Truck Plane Train Ship Bike Tram'],
  ['airplane flight airport holiday vacation trip', 'Plane Luggage Tent Palmtree'],
  ['delivery shipping package parcel logistics', 'Truck Package Container Forklift'],
  ['shop shopping buy purchase store basket', 'Shopping Store Handbag Cart'],
  ['school education learning study university training student', 'Graduation School Book Backpack University'],
  ['work job office company', 'Briefcase Building Building2 Id'],
  ['time deadline schedule', 'Clock Timer Hourglass Alarm Calendar'],
  ['date day meeting appointment', 'Calendar'],
  ['doctor medicine medical hospital health nurse', 'Stethoscope Syringe Pill Hospital Ambulance Heart Bandage'],
  ['love like favorite', 'Heart Thumbs Star'],
  ['happy sad emotion face emoji', 'Smile Frown Meh Laugh Angry Annoyed'],
  ['internet web world website browser', 'Globe Earth Wifi'],
  ['chat talk comment discussion conversation', 'Message Messages Speech'],
  ['question help faq support', 'Question Headset Life Buoy'],
  ['law justice legal court', 'Scale Gavel Landmark'],
  ['sport game fitness win', 'Dumbbell Volleyball Trophy Medal Gamepad Dices Bike Goal'],
  ['party birthday celebration present', 'Party Cake Gift'],
  ['animal pet', 'Cat Dog Bird Fish Rabbit Squirrel Turtle Snail Paw Panda Rat Worm Bug'],
  ['plant nature garden environment eco green', 'Tree Trees Leaf Flower Flower2 Sprout Clover Recycle'],
  ['energy power electricity electric', 'Zap Plug Battery Solar Fuel'],
  ['fire hot', 'Flame Fire'],
  ['science lab chemistry research', 'Flask Atom Microscope Test Dna'],
  ['industry manufacturing production machine robot', 'Factory Cog Bot'],
  ['song audio sound', 'Music Volume Headphones Speaker Mic'],
  ['movie cinema', 'Film Video Clapperboard Popcorn'],
];

/**
 * The table above turned round: from a part of a name to all its words. A part in several rows
 * gathers the words of each, so "Heart" leads to " doctor medicine medical hospital health nurse
 * love like favorite". The space in front does no harm, for the empty word it makes begins with
 * nothing that is typed. Parts are looked up with their capitals, as labels write them.
 */
const called = new Map<string, string>();
for (const [words, shownBy] of MEANINGS)
  for (const part of shownBy.split(' ')) called.set(part, `${called.get(part) ?? ''} ${words}`);

export interface IconWords {
  /** Its names as they are shown and as they are written. */
  names: string;
  /** What people call it otherwise. */
  meaning: string;
  /**
   * In lower case for the search, so not fit to be shown or to be compared with the list of
   * categories.
   */
  category: string;
}

/**
 * Older names count as well as the best one: their labels add to the names and their parts to the
 * meaning. "Heart Handshake" gets the words of Heart and of Handshake, and so is found by "love"
 * and by "people". Line breaks between the names keep a search from matching the end of one and
 * the start of the next.
 */
export function iconWords(name: string, names: readonly string[]): IconWords {
  const labels = names.map(iconLabel);
  // A set, so that a word shared by several names brings its meaning once.
  const parts = new Set(labels.flatMap(label => label.split(' ')));
  return {
    names: [...labels, ...names].join('\n').toLowerCase(),
    meaning: [...parts].map(part => called.get(part) ?? '').join(' '),
    category: iconCategory(name).toLowerCase(),
  };
}

/** The icons that a search finds: by their names first, then by what they show, and by their category last. */
export function findIcons<T extends IconWords>(icons: readonly T[], search: string): T[] {
  const query = search.trim().toLowerCase();
  // A copy, so that a caller who sorts or changes the result leaves the given list alone.
  if (!query) return [...icons];
  // For names typed with spaces in other places than the label has them: "smart phone" becomes
  // "smartphone".
  const joined = query.replace(/\s/g, '');
  // A plural finds the singular: "cars" becomes "car". Words of up to three letters stay whole, so
  // "bus" isn't cut to "bu". A word like "glass" loses a letter too, but "glas" still begins it.
  const typed = query.split(/\s+/).map(word => (word.length > 3 ? word.replace(/s$/, '') : word));
  // Every typed word must begin some word of the text, in whatever order: "med" finds "medicine"
  // but "cine" doesn't. Names are matched more loosely, anywhere inside.
  const holds = (text: string) => typed.every(word => text.split(' ').some(other => other.startsWith(word)));
  const byName = icons.filter(({ names }) => names.includes(query) || names.includes(joined));
  const byMeaning = icons.filter(({ meaning }) => holds(meaning));
  const byCategory = icons.filter(({ category }) => holds(category));
  // A set keeps the place where an icon was first added, so one that is found in several ways
  // appears once, at its best rank.
  return [...new Set([...byName, ...byMeaning, ...byCategory])];
}
