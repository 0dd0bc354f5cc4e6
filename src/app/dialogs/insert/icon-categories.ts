/**
 * Sorts icons into categories by the words in their names and turns those names into readable
 * labels. Matching is by part of the name and respects capitals, and the first category with a
 * match wins, so the order of the entries decides where words overlap: ThermometerSun falls under
 * Health because that comes before the nature category. Labels are split in two passes, first
 * after a small letter or digit and then inside a run of capitals, so ALargeSmall becomes "A Large
 * Small".
 */
const WORDS: Readonly<Record<string, string>> = {
  Arrows:
    'Arrow Chevron Move Corner Undo Redo Refresh Rotate Repeat Shuffle Expand Shrink Maximize Minimize Fold Unfold Iteration',
  People: 'User Users Person Baby Contact Accessibility Hand Smile Frown Meh Laugh Angry Annoyed',
  Communication: 'Mail Message Phone Send Inbox AtSign Bell Megaphone Voicemail Rss Share Reply Forward Speech',
  Business:
    'Chart Briefcase Dollar Euro Pound Yen Bitcoin Credit Wallet Banknote Receipt Calculator Store Shopping Building ' +
    'Factory Landmark Presentation Trending Target Award Trophy Percent Handshake Badge Kanban Gantt',
  'Files and folders': 'File Folder Archive Clipboard Notebook Book Library Paperclip Sticky',
  Devices:
    'Monitor Laptop Smartphone Tablet Printer Keyboard Mouse Server HardDrive Cpu Usb Wifi Bluetooth Battery Plug Router ' +
    'Tv Watch Camera Speaker Headphones Gamepad Projector Radio Cable Memory Microchip Satellite',
  Development:
    'Code Terminal Git Database Binary Braces Brackets Webhook Container Package Blocks Component Workflow Network Bot ' +
    'Variable Function Regex Cloud Bug',
  Security: 'Lock Unlock Key Shield Eye Fingerprint Scan Siren Vault',
  Health:
    'Heart Activity Pill Stethoscope Syringe Hospital Ambulance Thermometer Bandage Brain Bone Cross Dna Microscope ' +
    'TestTube FlaskConical Accessibility',
  'Transport and maps':
    'Car Bus Truck Plane Train TramFront Ship Bike Rocket Fuel Map Navigation Compass Anchor Route Signpost Milestone ' +
    'Globe Locate Earth Parking Sailboat Tractor',
  'Nature and weather':
    'Sun Moon Cloud Rain Snow Wind Leaf Tree Flower Mountain Waves Droplet Flame Sprout Fish Bird Cat Dog Rabbit Squirrel ' +
    'Turtle Snail Shell Clover Palmtree Rainbow Tornado Umbrella Zap Thermometer',
  'Home and food':
    'Home House Bed Bath Sofa Lamp Door Fence Warehouse Armchair Refrigerator Microwave Utensils Coffee Cup Wine Beer ' +
    'Pizza Apple Cake Cookie Egg Sandwich Soup Salad Carrot Croissant Cherry Grape Citrus Banana Milk Chef Cooking Shirt',
  Media: 'Play Pause Music Video Film Image Mic Volume Disc Clapperboard Podcast Tv Youtube Album Gallery Aperture',
  'Text and editing':
    'Text Type Bold Italic Underline Strikethrough Align List Heading Pilcrow Quote Pen Pencil Eraser Highlighter Brush ' +
    'Palette Scissors Indent Outdent Spell Languages Baseline Superscript Subscript Wrap',
  Time: 'Clock Calendar Timer Hourglass Alarm History Watch',
  Shapes:
    'Circle Square Triangle Hexagon Octagon Pentagon Diamond Star Shapes Spline Cone Cylinder Pyramid Torus Box Cuboid',
};

/**
 * Words are separated by exactly one space. Strings joined with a plus need that space at the end
 * of the first part, or two words would melt into one that matches neither; a doubled space would
 * make an empty word, which every name contains.
 */
const CATEGORIES = Object.entries(WORDS).map(([name, words]) => ({ name, words: words.split(' ') }));

/**
 * Has no words of its own: it is the answer when no category matches, so it must not become a key
 * above.
 */
const OTHER = 'Other';

/**
 * Keeps the order of the words table, with the fallback at the end.
 */
export const ICON_CATEGORIES: readonly string[] = [...Object.keys(WORDS), OTHER];

/** The first category with a word that the icon's name holds. */
export const iconCategory = (icon: string): string =>
  CATEGORIES.find(({ words }) => words.some(word => icon.includes(word)))?.name ?? OTHER;

/** The name of an icon as people read it: "Arrow Big Down". */
export const iconLabel = (icon: string): string =>
  icon.replace(/([a-z\d])([A-Z])/g, '$1 $2').replace(/([A-Z])([A-Z][a-z])/g, '$1 $2');
