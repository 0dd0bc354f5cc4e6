export interface ReleaseItem {
  /** Stands in bold before the text. */
  topic: string;
  text: string;
}

export interface Release {
  version: string;
  items: readonly ReleaseItem[];
}

/** What each version brought, newest first; the first is this one. */
export const RELEASES: readonly [Release, ...Release[]] = [
  {
    version: '1.0.0',
    items: [
      {
        topic: 'Diagrams of every kind:',
        text: 'templates with sample drawings for flowcharts, organization charts, networks, plans, software and schedules.',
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
        text: 'AutoRecover keeps a copy of unsaved work. You find it under File > Open after the next start.',
      },
      { topic: 'Several windows:', text: 'show one drawing in two windows; what you change in one shows in both.' },
    ],
  },
];
