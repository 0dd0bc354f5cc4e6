/** Whether a file lies on another computer: Windows signs in there, with the user's name, as soon as it looks for it. */
export const isElsewhere = (path: string): boolean => /^[\\/]{2}/.test(path);

/** What the user should know before anything looks for such a file that a drawing names. */
export const warningOf = (path: string): string =>
  `${path} is on another computer. That computer may learn your user name and a code made from your password.`;
