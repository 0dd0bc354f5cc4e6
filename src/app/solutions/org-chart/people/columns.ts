/** The columns of a table of people, by their places in its header. */
export interface OrgColumns {
  name: number;
  title?: number;
  type?: number;
  /** What others name this person by; found when missing. */
  id?: number;
  reportsTo?: number;
}

/** What the columns of a table of people are called in dialogs, and the headers by which they are known. */
export const ORG_ROLES: readonly { role: keyof OrgColumns; label: string; header: RegExp }[] = [
  { role: 'name', label: 'Name', header: /^(?!.*(report|manager|supervisor|superior|department)).*(name|^employee$)/i },
  { role: 'reportsTo', label: 'Reports To', header: /report|manager|supervisor|superior|\bboss\b/i },
  { role: 'title', label: 'Title', header: /title|position(?!.*type)|^role$/i },
  { role: 'id', label: 'Unique ID', header: /^id$|employee.?id/i },
  { role: 'type', label: 'Position type', header: /type|^level$/i },
];
