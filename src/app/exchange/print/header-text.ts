import { dateText, exactTimeText, timeText } from '../../lib/region.ts';

export interface HeaderContext {
  /** Number of the page in its drawing, from 1, and of all pages. */
  page: number;
  pages: number;
  /** Name of the page, and of the drawing's file. */
  name: string;
  file: string;
}

/** The text of a header or footer with its codes filled in, such as &p for the page's number. */
export function headerText(template: string, { page, pages, name, file }: HeaderContext): string {
  const dot = file.lastIndexOf('.');
  const now = new Date();
  const codes: Record<string, () => string> = {
    p: () => String(page),
    P: () => String(pages),
    n: () => name,
    f: () => (dot < 0 ? file : file.slice(0, dot)) || 'Drawing1',
    e: () => (dot < 0 ? '' : file.slice(dot + 1)),
    d: () => dateText(now),
    D: () => dateText(now, { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' }),
    t: () => timeText(now),
    T: () => exactTimeText(now),
    '&': () => '&',
  };
  return template.replace(/&([pPnfedDtT&])/g, (_, code: string) => codes[code]!());
}
