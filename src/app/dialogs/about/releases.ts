/*
 * Holds the release notes as data, along with the small calculation that names some templates in
 * them. The first entry also serves as the version of the program: useAppInfo shows it, and a test
 * holds it equal to package.json. The tuple type demands at least one release, so RELEASES[0]
 * needs no check.
 */
import { offeredTemplates } from '../../library/templates/catalogue.ts';

export interface ReleaseItem {
  /** Stands in bold before the text. */
  topic: string;
  /**
   * A function puts the work off until the text is wanted; the catalogue is then asked at that
   * time and not while modules load.
   */
  text: string | (() => string);
}

export interface Release {
  version: string;
  items: readonly ReleaseItem[];
}

const SAMPLES = 4;

/** Some of the templates that are there, one of each category first. */
function sampleNames(): string {
  const templates = offeredTemplates().slice(1);
  // True when the search for the category ends at the template itself. With categories A, A, B, C,
  // B the ranking is places 0, 2, 3, 1, 4, and the four samples are 0, 2, 3 and 1.
  const isFirst = (category: string, at: number) => templates.findIndex(other => other.category === category) === at;
  const ranked = [
    ...templates.filter(({ category }, at) => isFirst(category, at)),
    ...templates.filter(({ category }, at) => !isFirst(category, at)),
  ];
  return new Intl.ListFormat('en').format(ranked.slice(0, SAMPLES).map(({ name }) => name));
}

/** What each version brought, newest first; the first is this one. */
export const RELEASES: readonly [Release, ...Release[]] = [
  {
    version: '1.0.0',
    items: [
      {
        topic: 'Diagrams of every kind:',
        text: () => `templates with sample drawings, such as ${sampleNames()}.`,
      },
      {
        topic: 'Shapes for every subject:',
        text: 'more than a hundred stencils, a search over all of them, and My Shapes for your own.',
      },
      {
        topic: 'Connectors that stay connected:',
        text: 'they find their way around shapes and follow when you move them.',
      },
      {
        topic: 'Themes:',
        text: 'change the colors, lines and effects of a whole drawing, and see the result before you choose.',
      },
      { topic: 'Visio files:', text: 'open drawings, stencils and templates, and save drawings that Visio opens.' },
      {
        topic: 'Nothing is lost:',
        text: 'AutoRecover keeps a copy of unsaved work. The first page offers it after the next start.',
      },
      { topic: 'Several windows:', text: 'show one drawing in two windows; what you change in one shows in both.' },
    ],
  },
];
