/** The language and region by which the system writes dates, such as "de-DE"; nothing when it doesn't say. */
export function dateLocale(env: NodeJS.ProcessEnv = process.env): string {
  const [, language, region] = /^([a-z]{2,3})_([A-Z]{2})/.exec(env.LC_ALL || env.LC_TIME || '') ?? [];
  if (region) return `${language}-${region}`;
  const usual = new Intl.DateTimeFormat().resolvedOptions().locale;
  return new Intl.Locale(usual).region ? usual : '';
}
