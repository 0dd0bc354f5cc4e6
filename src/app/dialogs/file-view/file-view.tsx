/** Covers the window while `store.backstage` names a page, such as "home". */
export function FileView() {
  return null;
}
