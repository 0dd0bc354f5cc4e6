/*
 * Turns a field of a text into the characters that it shows, reading the time and the values of
 * page and shape from the context it is given. It keeps nothing between calls, and a value that
 * the context lacks gives an empty string.
 */
import { localDay } from '../../lib/days.ts';
import { dateText, timeText } from '../../lib/region.ts';
import type { Field, FieldContext } from '../types/index.ts';

const LONG_DATE = { year: 'numeric', month: 'long', day: 'numeric' } as const;
const MEDIUM_DATE = { ...LONG_DATE, month: 'short' } as const;

/** A date as people of the system's locale write it, unless the format says otherwise. */
function shownDate(date: Date, format: string | undefined): string {
  if (format === 'iso') return localDay(date);
  const options = format === 'long' ? LONG_DATE : format === 'medium' ? MEDIUM_DATE : undefined;
  return dateText(date, options);
}

export function fieldText({ type, fmt, arg = '' }: Field, context: FieldContext): string {
  switch (type) {
    case 'date':
      return shownDate(context.now, fmt);
    case 'time':
      return timeText(context.now);
    case 'datetime':
      // With a time behind it, a long date falls back to the form without a format; "medium" and
      // "iso" stay as they are.
      return `${shownDate(context.now, fmt === 'long' ? undefined : fmt)} ${timeText(context.now)}`;
    case 'pageName':
    case 'fileName':
    case 'title':
    case 'author':
    case 'company':
    case 'shapeName':
    case 'shapeId':
    case 'master':
    case 'width':
    case 'height':
    case 'angle':
    case 'pageNumber':
    case 'pageCount':
      // These types are also keys of the context. With `??` an angle or width of 0 is shown as
      // "0", where `||` would leave nothing.
      return String(context[type] ?? '');
    case 'prop':
      return arg && context.prop(arg);
    case 'user':
      return arg && context.user(arg);
    case 'formula':
      return context.formula?.(arg, fmt) ?? '';
    case 'area':
      return context.area ?? '';
    default:
      return arg;
  }
}
