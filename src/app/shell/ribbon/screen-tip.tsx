import { useEffect, useReducer, useRef } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { hasPane } from '../../ui/pane-registry.ts';
import { px } from '../../ui/px.ts';
import { tipStyle } from './control-text.ts';

const SHOW_AFTER = 550;
const HIDE_AFTER = 300;
const WIDTH = 330;
const EDGE = 4;
/** Pixels above the lower edge of the window at which a tip begins at the latest. */
const LOWEST = 60;

interface Tip {
  title: string;
  description: string;
  /** Of the help. */
  topic: string | undefined;
  place: { left: string | undefined } | { right: string | undefined };
  top: number;
}

/** The help topic of the group in which a control of the ribbon stands. */
function topicOf(element: Element): string | undefined {
  const group = element.closest<HTMLElement>('.ribbon [data-group]');
  const tab = group?.closest<HTMLElement>('[data-tab]')?.dataset.tab;
  return tab && hasPane('help') ? `rb-${tab}-${group!.dataset.group}` : undefined;
}

function tipOf(element: HTMLElement): Tip | null {
  const style = tipStyle();
  const text = element.dataset.tip ?? '';
  if (style === 'none' || !text.trim()) return null;
  const [title = '', ...lines] = text.split('\n');
  const { left, right, bottom } = element.getBoundingClientRect();
  const { innerWidth, innerHeight } = window;
  // What users write on their shapes is shown whole.
  const isWhole = style === 'full' || element.closest('.canvas') !== null;
  return {
    title,
    description: isWhole ? lines.join(' ') : '',
    topic: topicOf(element),
    // Where a long tip would leave the window, all end with the control instead of beginning with it.
    place:
      left > innerWidth - WIDTH
        ? { right: px(Math.max(EDGE, innerWidth - right)) }
        : { left: px(Math.max(EDGE, left)) },
    top: Math.min(bottom + 6, innerHeight - LOWEST),
  };
}

const openHelp = (topic: string) => store.setPane('help', topic);

/** What the tip follows, between the events of the window. */
class Follower {
  element: HTMLElement | null = null;
  tip: Tip | null = null;
  private showing: ReturnType<typeof setTimeout> | undefined;
  private hiding: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly redraw: () => void) {}

  private readonly show = (): void => {
    // It would cover the menu that hangs from the same button.
    if (store.menu && !this.element?.closest('.menu')) return;
    this.tip = this.element && tipOf(this.element);
    this.redraw();
  };

  readonly hide = (): void => {
    clearTimeout(this.showing);
    clearTimeout(this.hiding);
    this.element = null;
    if (!this.tip) return;
    this.tip = null;
    this.redraw();
  };

  readonly onOver = ({ target }: Event): void => {
    if (!(target instanceof Element)) return;
    clearTimeout(this.hiding);
    if (target.closest('.screen-tip')) return;
    const element = target.closest<HTMLElement>('[data-tip]');
    if (element === this.element) return;
    clearTimeout(this.showing);
    if (!element) {
      if (this.tip) this.hiding = setTimeout(this.hide, HIDE_AFTER);
      else this.element = null;
      return;
    }
    this.element = element;
    if (this.tip) this.show();
    else this.showing = setTimeout(this.show, SHOW_AFTER);
  };

  readonly onPress = ({ target }: Event): void => {
    if (!(target as Element).closest?.('.screen-tip')) this.hide();
  };

  readonly onKey = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') this.hide();
    const topic = event.key === 'F1' && this.element?.isConnected && tipOf(this.element)?.topic;
    if (!topic) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    openHelp(topic);
    this.hide();
  };
}

/** The window's one ScreenTip: it explains whatever carries `data-tip` under the pointer. */
export function ScreenTipHost() {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const follower = useRef<Follower>(undefined);
  follower.current ??= new Follower(() => redraw(undefined));
  const { tip, hide, onOver, onPress, onKey } = follower.current;

  useEffect(() => {
    addEventListener('pointerover', onOver);
    addEventListener('pointerdown', onPress, true);
    addEventListener('keydown', onKey, true);
    addEventListener('blur', hide);
    return () => {
      removeEventListener('pointerover', onOver);
      removeEventListener('pointerdown', onPress, true);
      removeEventListener('keydown', onKey, true);
      removeEventListener('blur', hide);
      hide();
    };
  }, []);

  if (!tip) return null;
  const { title, description, topic, place, top } = tip;
  return (
    <div class="screen-tip" role="tooltip" style={{ ...place, top: px(top) }}>
      <strong>{title}</strong>
      {description && <p>{description}</p>}
      {topic && (
        <button
          type="button"
          onClick={() => {
            openHelp(topic);
            hide();
          }}
        >
          Tell me more
        </button>
      )}
    </div>
  );
}
