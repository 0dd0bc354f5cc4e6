import { Icon } from '../../ui/icon.tsx';

/** Cuts a text where its two lines come out as even as they can. */
function twoLines(text: string, caret: boolean): [string, string] {
  const words = text.split(' ');
  const cuts = words
    .slice(1)
    .map((_, i): [string, string] => [words.slice(0, i + 1).join(' '), words.slice(i + 1).join(' ')]);
  const width = ([first, second]: [string, string]) => Math.max(first.length, second.length + (caret ? 2 : 0));
  return cuts.reduce<[string, string]>((best, cut) => (width(cut) < width(best) ? cut : best), cuts[0] ?? [text, '']);
}

export interface LabelProps {
  text: string;
  large?: boolean;
  /** A mark that a menu opens. */
  caret?: boolean;
}

/** The caption of a control: beside a small icon one line, below a large one two. */
export function Label({ text, large = false, caret = false }: LabelProps) {
  const mark = caret && <Icon name="chevronDown" size={10} />;
  if (!large) {
    return (
      <>
        <span class="rb-label">{text}</span>
        {mark}
      </>
    );
  }
  const [first, second] = twoLines(text, caret);
  return (
    <span class="rb-label">
      <span>{first}</span>{' '}
      <span>
        {second}
        {mark}
      </span>
    </span>
  );
}
