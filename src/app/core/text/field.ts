import { localDay } from '../../lib/days.ts';
import type { Field, FieldContext } from '../types/index.ts';

const TIME: Intl.DateTimeFormatOptions = { hour: 'numeric', minute: '2-digit' };
const LONG_DATE: Intl.DateTimeFormatOptions = { year: 'numeric', month: 'long', day: 'numeric' };
const MEDIUM_DATE: Intl.DateTimeFormatOptions = { ...LONG_DATE, month: 'short' };

/** A date as people of the system's locale write it, unless the format says otherwise. */
function dateText(date: Date, format: string | undefined): string {
  if (format === 'iso') return localDay(date);
  const options = format === 'long' ? LONG_DATE : format === 'medium' ? MEDIUM_DATE : undefined;
  return date.toLocaleDateString(undefined, options);
}

const timeText = (date: Date) => date.toLocaleTimeString(undefined, TIME);

export function fieldText({ type, fmt, arg = '' }: Field, context: FieldContext): string {
  switch (type) {
    case 'date':
      return dateText(context.now, fmt);
    case 'time':
      return timeText(context.now);
    case 'datetime':
      return `${dateText(context.now, fmt === 'long' ? undefined : fmt)} ${timeText(context.now)}`;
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
